import { types, type IAnyModelType } from 'mobx-state-tree';

/** Marks that a command runs, for screens that show it. */
export const ActionProgressModel = types.model({ isActionInProgress: false }).actions((self) => ({
  startAction() {
    self.isActionInProgress = true;
  },
  endAction() {
    self.isActionInProgress = false;
  },
}));

export function createDataModelWithProgress<DataType extends IAnyModelType>(dataType: DataType) {
  return types.compose(types.model({ data: types.optional(dataType, {}) }), ActionProgressModel);
}
