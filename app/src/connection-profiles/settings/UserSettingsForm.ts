import { types, type Instance } from 'mobx-state-tree';

import { resolveSetter } from '@pelora/framework';
import { removeDeprecatedSymbols } from '@pelora/utils';

import { DISPLAY_NAME_DEPRECATED_SYMBOLS, findDisplayNameError } from './displayName';

const FormFieldItem = types
  .model('FormFieldItem', { id: types.identifier, value: types.maybe(types.string), isActiveError: false })
  .actions((self) => ({
    setValue: resolveSetter(self)('value'),
    activateError() {
      self.isActiveError = true;
    },
  }));

const UserSettingsFormModel = types
  .model('UserSettingsForm', { fieldDisplayName: FormFieldItem })
  .views((self) => ({
    /** As it is typed: a space at its front may be one between two names, of which the first is yet to come. */
    get displayName() {
      return self.fieldDisplayName.value;
    },
    /** As it is stored. */
    get trimmedDisplayName() {
      return self.fieldDisplayName.value?.trim();
    },
    /** The id of its message. */
    get errorDisplayName() {
      return findDisplayNameError(self.fieldDisplayName.value);
    },
    /** The user has left the field once, so that it may look wrong. */
    get isActiveErrorDisplayName() {
      return self.fieldDisplayName.isActiveError;
    },
    get valid(): boolean {
      return this.errorDisplayName === undefined;
    },
  }))
  .actions((self) => ({
    setDisplayName: (value: string | undefined) =>
      self.fieldDisplayName.setValue(value && removeDeprecatedSymbols(value, DISPLAY_NAME_DEPRECATED_SYMBOLS)),
    setActiveErrorDisplayName: () => self.fieldDisplayName.activateError(),
  }));

export type UserSettingsForm = Instance<typeof UserSettingsFormModel>;

/** A form for the display name alone. It starts nothing, so it needs no end. */
export function createUserSettingsFormStore({ displayName = '' } = {}): { userSettingsFormStore: UserSettingsForm } {
  const fieldDisplayName = { id: 'displayName', value: displayName };
  return { userSettingsFormStore: UserSettingsFormModel.create({ fieldDisplayName }) };
}
