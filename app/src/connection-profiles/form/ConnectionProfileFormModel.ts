/*
 * Describes the values of the profile form, the rules they must meet and the field on which a
 * failed check shows. The rules get the values of the whole form, which is how the authorization
 * switch can make name and password required. Errors from the checks come in separately: the save
 * action clears them before a run and sets them again if the run fails.
 */
import { types } from 'mobx-state-tree';

import { createFormModel, withRememberedState } from '@pelora/framework';
import { requiredFieldRule } from '@pelora/validation-rules';

import { ProfileCheckError } from '../checks/ProfileChecks';
import { isNameTooLong, NAME_MIN_LENGTH } from '../settings/displayName';
import {
  createServerUrlField,
  createSwitchField,
  createTextField,
  getServerUrlRules,
  isValidToSend,
  requiredWhen,
  resetServerErrors,
  validateOnEveryChange,
} from './profileFields';

export type ProfileFormValues = {
  profileName: string;
  serverUrl: string;
  isEnabledAuthorization: boolean;
  name: string;
  password: string;
};

/**
 * The lower limit counts characters of the string, while the upper one is left to `isNameTooLong`.
 * The codes returned here stand for the error, and `undefined` means that the name is fine.
 */
function profileNameRule(profileName: string) {
  if (profileName.length < NAME_MIN_LENGTH) return 'PROFILE_NAME_MIN_LENGTH';
  return isNameTooLong(profileName) ? 'PROFILE_NAME_MAX_BYTES' : undefined;
}

const ProfileAuthFormModel = types
  .model('ProfileAuthForm', {
    profileName: createTextField(),
    serverUrl: createServerUrlField(),
    isEnabledAuthorization: createSwitchField(),
    name: createTextField(),
    password: createTextField(),
  })
  .views((self) => ({
    // Leading spaces of the profile name are dropped here, so "  Office" is saved as "Office".
    // Trailing ones stay, and the other values are given as the fields hold them.
    get currentState(): ProfileFormValues {
      return {
        profileName: self.profileName.value.trimStart(),
        serverUrl: self.serverUrl.value,
        isEnabledAuthorization: self.isEnabledAuthorization.value,
        name: self.name.value,
        password: self.password.value,
      };
    },
    // The switch is left out because it has no rule of its own; it acts through the rules for name
    // and password.
    hasValid: () => [self.profileName, self.serverUrl, self.name, self.password].every(isValidToSend),
  }))
  .actions((self) => ({
    ...validateOnEveryChange(self, () => self.currentState, {
      profileName: () => [requiredFieldRule, profileNameRule],
      serverUrl: getServerUrlRules,
      // Taken from the switch's present value: with authorization off, an empty name or password
      // is no obstacle to saving.
      name: ({ isEnabledAuthorization }) => requiredWhen(isEnabledAuthorization),
      password: ({ isEnabledAuthorization }) => requiredWhen(isEnabledAuthorization),
    }),
    setCurrentState(values: ProfileFormValues) {
      self.profileName.setValue(values.profileName);
      self.serverUrl.setValue(values.serverUrl);
      self.isEnabledAuthorization.setValue(values.isEnabledAuthorization);
      self.name.setValue(values.name);
      self.password.setValue(values.password);
    },
    setServerErrors(error: unknown) {
      // Cancellations arrive as they are, not as a `ProfileCheckError`, so they leave no message
      // on a field.
      if (!(error instanceof ProfileCheckError)) return;
      // A refused login shows on the password, every other reason on the server address. The last
      // branch takes whatever isn't named before it, which now is `certificate`; a new reason
      // needs its own branch or it would read as declined trust.
      if (error.reason === 'login') self.password.setServerError('SERVER_AUTH_PASSWORD_INVALID');
      else if (error.reason === 'address') self.serverUrl.setServerError('SERVER_IP_UNAVAILABLE');
      else if (error.reason === 'server') self.serverUrl.setServerError('SERVER_FAILED');
      else if (error.reason === 'outdatedCertificate') self.serverUrl.setServerError('CERTIFICATE_OUT_OF_DATE');
      else self.serverUrl.setServerError('CERTIFICATE_TRUST_DECLINED');
    },
    // These are the two fields that `setServerErrors` can mark. If it starts to mark another, that
    // field belongs here too, or its error would outlast the next save.
    resetServerErrors: () => resetServerErrors(self.serverUrl, self.password),
  }));

export const ConnectionProfileFormModel = createFormModel(withRememberedState(ProfileAuthFormModel), {
  withoutExternalSync: true,
});
