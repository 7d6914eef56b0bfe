import { types, type IAnyModelType, type Instance } from 'mobx-state-tree';

import type { FillParameters } from '../sync/dataModels';
import { FormSyncStatusModel } from '../sync/statusModels';
import { FormStatusSync } from './FormStatusSync';
import { SyncedFieldsSubscriber } from './SyncedFieldsSubscriber';

export type FormModelOptions<FieldsType extends IAnyModelType> = {
  /** Runs once, when the form is synced for the first time. What it returns runs at the form's end. */
  onSynced?: (fields: Instance<FieldsType>) => () => void;
  /** For a form that nothing loads: it begins synced, with its initial values remembered. */
  withoutExternalSync?: boolean;
};

/**
 * A form: its fields, and the status that follows from them. `fieldsType` is made by `withRememberedState` and has a view
 * `hasValid()`; an empty snapshot must do for it.
 */
export function createFormModel<FieldsType extends IAnyModelType>(
  fieldsType: FieldsType,
  { onSynced, withoutExternalSync = false }: FormModelOptions<FieldsType> = {},
) {
  type CurrentState = Instance<FieldsType>['currentState'];
  return types
    .compose(types.model({ fields: types.optional(fieldsType, {}) }), FormSyncStatusModel)
    .views((self) => ({
      getCurrentFields(): CurrentState {
        return self.fields.currentState;
      },
    }))
    .actions((self) => ({
      fill(...parameters: FillParameters<FieldsType>) {
        self.fields.fill(...parameters);
      },
      rememberState() {
        self.fields.rememberState();
      },
      resetToRememberState() {
        self.fields.resetToRememberState();
      },
    }))
    .actions((self) => {
      const statusSync = new FormStatusSync(self);
      const syncedSubscriber = onSynced && new SyncedFieldsSubscriber<Instance<FieldsType>>(self, onSynced);
      return {
        afterCreate() {
          statusSync.subscribe();
          syncedSubscriber?.subscribe();
          if (!withoutExternalSync) return;
          self.setSyncInProgress();
          const initialState: unknown = self.getCurrentFields();
          if (initialState !== undefined) self.fields.fill(initialState);
          self.rememberState();
          self.setSynced();
        },
        beforeDestroy() {
          statusSync.unsubscribe();
          syncedSubscriber?.unsubscribe();
        },
      };
    });
}
