import { types, type IAnyModelType, type Instance } from 'mobx-state-tree';

import { ActionProgressModel } from '../models/ActionProgressModel';
import { FillSyncSubscriber } from './FillSyncSubscriber';
import { PaginationSyncStatusModel, SyncStatusModel } from './statusModels';

export type FillParameters<DataType> =
  Instance<DataType> extends { fill(...parameters: infer Given): unknown } ? Given : never;

/**
 * Data with the state of its loading. `dataType` has an action `fill`, and an empty snapshot must do for it. A `fill`
 * makes a loading model synced when it is called from outside the model; one that another action calls doesn't.
 */
export function createSyncedDataModel<DataType extends IAnyModelType>(dataType: DataType) {
  return types.compose(types.model({ data: types.optional(dataType, {}) }), SyncStatusModel).actions((self) => {
    const subscriber = new FillSyncSubscriber(self);
    return {
      fill(...parameters: FillParameters<DataType>) {
        self.data.fill(...parameters);
      },
      afterCreate: () => subscriber.subscribe(),
      beforeDestroy: () => subscriber.unsubscribe(),
    };
  });
}

export function createSyncedDataModelWithProgress<DataType extends IAnyModelType>(dataType: DataType) {
  return types.compose(createSyncedDataModel(dataType), ActionProgressModel);
}

/** A list with the state of its loading. `dataType` has the actions `fill(items)`, which adds a page, and `reset()`. */
export function createPaginatedDataModel<DataType extends IAnyModelType>(dataType: DataType) {
  return types
    .compose(types.model({ data: types.optional(dataType, {}) }), PaginationSyncStatusModel)
    .actions((self) => ({
      fill(items: FillParameters<DataType>[0], isNextPageAvailable: boolean, appliedSearch: string) {
        self.data.fill(items);
        self.setIsNextPageAvailable(isNextPageAvailable);
        self.setAppliedSearch(appliedSearch);
      },
      reset() {
        self.resetState();
        self.data.reset();
      },
    }));
}
