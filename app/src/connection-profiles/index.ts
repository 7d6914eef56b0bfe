export type * from './contracts';

// The settings, and their rules
export { createConnectionSettingsStore } from './settings/createConnectionSettingsStore';
export {
  cleanDisplayName,
  DISPLAY_NAME_DEPRECATED_SYMBOLS,
  isNameTooLong,
  NAME_MIN_LENGTH,
} from './settings/displayName';
export { isValidConnectionSettings, isValidPin } from './settings/rules';
export * from './settings/seedConnectionSettings';
export * from './settings/UserSettingsForm';

// Signing the current profile in
export * from './authorization/certificateTrustPorts';
export { ConnectionSettingsProfilesSource } from './authorization/ConnectionSettingsProfilesSource';
export { createProfileAuthorization } from './authorization/createProfileAuthorization';
export { ProfileAuthorizationSynchronizer } from './authorization/ProfileAuthorizationSynchronizer';
export { type CertificateFault, ServerCertificateWatch } from './authorization/ServerCertificateWatch';
export { AuthorizationFailureGate } from './notices/AuthorizationFailureGate';
export { ServerFaultNote } from './notices/ServerFaultNote';
export { ShouldUpdateInfo } from './notices/ShouldUpdateInfo';

export { resolveHasRefusedLogin } from './checks/resolveHasRefusedLogin';

// For any form that stores a profile
export { ConnectionProfileSaveAction } from './checks/ConnectionProfileSaveAction';
export { ProfileCheckError, ProfileChecks, type ProfileCheckPorts } from './checks/ProfileChecks';
export * from './form/profileFields';
export { ProfileTextField } from './form/ProfileTextField';
