/*
 * Holds the form in which a display name and a server profile are filled in together but judged
 * apart. Values come in through the fields or `setCurrentState`, and the rules run on the snapshot
 * that `currentState` gives. Errors found while checking or saving are put on the field they
 * concern, from where the views take them into account.
 */
import { types } from 'mobx-state-tree';

import { removeDeprecatedSymbols } from '@pelora/utils';
import { requiredFieldRule } from '@pelora/validation-rules';

import {
  createServerUrlField,
  createSwitchField,
  createTextField,
  DISPLAY_NAME_DEPRECATED_SYMBOLS,
  getServerUrlRules,
  isNameTooLong,
  isValidToSend,
  NAME_MIN_LENGTH,
  ProfileCheckError,
  requiredWhen,
  resetServerErrors,
  validateOnEveryChange,
} from '../connection-profiles';

export type FirstRunFormValues = {
  displayName: string;
  serverUrl: string;
  isRegisteredUser: boolean;
  name: string;
  password: string;
};

/**
 * Control characters go first, such as a tab in pasted text: `An\tna` becomes `Anna` before the
 * listed symbols are removed.
 */
const sanitizeDisplayName = (text: string) =>
  removeDeprecatedSymbols(text.replaceAll(/\p{Cc}/gu, ''), DISPLAY_NAME_DEPRECATED_SYMBOLS);

/**
 * Expects the trimmed name of `currentState`, so three spaces have the length 0 here and not 3.
 */
function validateDisplayName(trimmedName: string) {
  if (trimmedName.length < NAME_MIN_LENGTH) return 'DISPLAY_NAME_IS_TOO_SHORT';
  return isNameTooLong(trimmedName) ? 'DISPLAY_NAME_IS_TOO_LONG' : undefined;
}

export const ConnectionProfileFormFields = types
  .model('ConnectionProfileFormFields', {
    displayName: createTextField(sanitizeDisplayName),
    serverUrl: createServerUrlField(),
    isRegisteredUser: createSwitchField(),
    name: createTextField(),
    password: createTextField(),
  })
  .views((self) => ({
    // The password is left untrimmed, as a space may belong to it.
    get currentState(): FirstRunFormValues {
      return {
        displayName: self.displayName.value.trim(),
        serverUrl: self.serverUrl.value,
        isRegisteredUser: self.isRegisteredUser.value,
        name: self.name.value.trim(),
        password: self.password.value,
      };
    },
    get isDisplayNameValid() {
      return self.displayName.error === undefined;
    },
    get isServerValidationError() {
      return self.serverUrl.isServerError || self.password.isServerError;
    },
  }))
  .views((self) => ({
    hasValid: () => self.isDisplayNameValid && [self.serverUrl, self.name, self.password].every(isValidToSend),
  }))
  .views((self) => ({
    /** The name will do, but the profile won't. */
    get isValidDisplayNameOnly() {
      // A server error at the address or password counts by itself, even while `hasValid` holds.
      return self.isDisplayNameValid && (!self.hasValid() || self.isServerValidationError);
    },
  }))
  .actions((self) => ({
    ...validateOnEveryChange(self, () => self.currentState, {
      displayName: () => [requiredFieldRule, validateDisplayName],
      serverUrl: getServerUrlRules,
      // The rules depend on the switch, so changing it alters what these two fields need though
      // their own values stay the same.
      name: ({ isRegisteredUser }) => requiredWhen(isRegisteredUser),
      password: ({ isRegisteredUser }) => requiredWhen(isRegisteredUser),
    }),
    setCurrentState(values: FirstRunFormValues) {
      self.displayName.setValue(values.displayName);
      self.serverUrl.setValue(values.serverUrl);
      self.isRegisteredUser.setValue(values.isRegisteredUser);
      self.name.setValue(values.name);
      self.password.setValue(values.password);
    },
    setServerErrors(error: unknown) {
      // Only `login` concerns the password; the other reasons are shown at the address. An error
      // of another class has no reason to read and counts as a failed save. The last branch takes
      // every reason not named before it, so a new one appears as a declined certificate until it
      // gets its own branch.
      if (!(error instanceof ProfileCheckError)) self.serverUrl.setServerError('SAVE_FAILED');
      else if (error.reason === 'login') self.password.setServerError('PASSWORD_INVALID');
      else if (error.reason === 'address') self.serverUrl.setServerError('FAILED_TO_GET_SERVER_IP');
      else if (error.reason === 'server') self.serverUrl.setServerError('SERVER_FAILED');
      else if (error.reason === 'outdatedCertificate') self.serverUrl.setServerError('CERTIFICATE_OUT_OF_DATE');
      else self.serverUrl.setServerError('CERTIFICATE_TRUST_DECLINED');
    },
    // The call goes to the imported function, not to this action. An error at the display name
    // stays.
    resetServerErrors: () => resetServerErrors(self.serverUrl, self.password),
    setDisplayNameSaveError: () => self.displayName.setServerError('SAVE_FAILED'),
  }));
