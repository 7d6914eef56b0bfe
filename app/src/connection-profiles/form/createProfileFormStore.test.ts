/*
 * Runs the real form store on a real settings store, with the server, the certificates and the
 * navigation replaced by fakes. The tests type through the public fields, as the view does. Those
 * that save wait for onFinally, which comes after a failed save too, and then look at the field
 * errors or at what the settings hold.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { CertificateTrustError, type CertificateTrustFailure } from '@pelora/auth-service';
import { createErrorByStatus } from '@pelora/fetch-json';

import { createConnectionSettingsStore } from '../settings/createConnectionSettingsStore';
import { createProfileFormStore, type ProfileFormOptions, type ProfileFormPorts } from './createProfileFormStore';

const passing = <Value>(value: Value) => ({ promise: Promise.resolve(value), abort() {} });
/**
 * A function, so that the rejection is made when the form asks for it and not while the test is
 * still being set up.
 */
const failing = (reason: CertificateTrustFailure = 'CERTIFICATE_REJECTED') => ({
  promise: Promise.reject(new CertificateTrustError(reason)),
  abort() {},
});

/**
 * The defaults describe the plain case: a new profile, no wish to log in, a certificate probe that
 * passes and a server that answers. Settings can be handed in, so that a test may store a profile
 * before the form opens.
 */
function openForm(
  confirmServerCertificate = () => passing(undefined),
  options: ProfileFormOptions = { isRegisteredUser: false },
  settings = createConnectionSettingsStore(),
  isServerAway = false,
) {
  const rememberConfirmedCertificate = vi.fn();
  const checkLogin = vi.fn(() => passing({ name: '', password: '' }));
  const ports: ProfileFormPorts = {
    connectionSettingsStore: settings.state,
    serverApi: {
      // The rejection here has the default reason, whatever the probe was told to say. An
      // out-of-date error on the address can therefore come from the probe alone.
      requestServerIp: () => (isServerAway ? failing() : passing({ isUnifiedAuth: false })),
      // checkAuth gives back the mock itself, so a test can change the answer to the login or see
      // that no login was tried.
      checkAuth: () => checkLogin,
    },
    certificateTrustApi: {
      confirmServerCertificate,
      verifyProfileCertificate: () => failing(),
      rememberConfirmedCertificate,
      clearDraftCertificate() {},
    },
    confirmRemoveConnectionProfile: async () => {},
    resumeAuthorization() {},
    goBack() {},
  };
  const form = createProfileFormStore(ports, options);
  // Registered as soon as the stores exist, so they are destroyed even when an assertion throws.
  onTestFinished(() => [form, settings].forEach((store) => store.destroy()));
  return { ...form, settings: settings.state, checkLogin, rememberConfirmedCertificate };
}

test.each([
  ['getProfileNameField', '  A', '  A', 'PROFILE_NAME_MIN_LENGTH'],
  ['getProfileNameField', 'A ', 'A ', undefined],
  ['getProfileNameField', 'ä'.repeat(101), 'ä'.repeat(101), 'PROFILE_NAME_MAX_BYTES'],
  ['getServerUrlField', ' HTTPS://www.www. example.org:8443 ', 'www.example.org:8443', undefined],
  ['getServerUrlField', 'https://conf.example.org/', 'conf.example.org', undefined],
  ['getServerUrlField', 'https:/', 'https:/', 'URL_NOT_VALID'],
  ['getServerUrlField', 'example', 'example', 'URL_NOT_VALID'],
  ['getServerUrlField', ' ', '', 'FIELD_IS_REQUIRED'],
] as const)('%s takes "%s"', (getField, typed, value, error) => {
  const field = openForm().state[getField]();
  field.setValue(typed);
  expect([field.getValue(), field.getError()]).toEqual([value, error]);
});

test('with the switch off a half-typed login is stored unchecked; a failed probe leaves it to the address, and the trust as it is', async () => {
  const { state, executableActions, settings, checkLogin, rememberConfirmedCertificate } = openForm(() => failing());
  state.getProfileNameField().setValue('Work');
  state.getServerUrlField().setValue('example.org');
  state.getAuthorizationField().setValue(true);
  state.getNameField().setValue('anna');
  // With the switch on, a name without a password holds the save back.
  expect(executableActions.save.canExecute()).toBe(false);

  state.getAuthorizationField().setValue(false);
  await new Promise<void>((onFinally) => executableActions.save.execute(undefined, { onFinally }));
  // The name outlives the switch: it is stored although the profile is a guest's.
  expect(settings.currentConnectionProfile).toMatchObject({ isRegisteredUser: false, enteredName: 'anna' });
  expect(checkLogin).not.toHaveBeenCalled();
  expect(rememberConfirmedCertificate).not.toHaveBeenCalled();
  expect(state.hasSaveInProgress()).toBe(false);
});

test.each([
  ['CERTIFICATE_REJECTED', 'SERVER_IP_UNAVAILABLE'],
  ['CERTIFICATE_OUT_OF_DATE', 'CERTIFICATE_OUT_OF_DATE'],
] as const)('after the probe has said %s, a server that can not be reached is told as %s', async (reason, error) => {
  // In the first row both failures say CERTIFICATE_REJECTED and the address is told that the
  // server is unavailable. In the second only the probe says out of date, and that must win over
  // the failed request.
  const { state, executableActions } = openForm(() => failing(reason), undefined, undefined, true);
  state.getProfileNameField().setValue('Work');
  state.getServerUrlField().setValue('example.org');
  await new Promise<void>((onFinally) => executableActions.save.execute(undefined, { onFinally }));
  expect(state.getServerUrlField().getError()).toBe(error);
});

test.each([
  [401, 'SERVER_AUTH_PASSWORD_INVALID', undefined],
  [404, undefined, 'SERVER_FAILED'],
])('a login that is answered with %i blames the password as %s, the server as %s', async (status, login, server) => {
  const { state, executableActions, checkLogin } = openForm();
  checkLogin.mockReturnValue({ promise: Promise.reject(createErrorByStatus(status)), abort() {} });
  state.getProfileNameField().setValue('Work');
  state.getServerUrlField().setValue('example.org');
  state.getAuthorizationField().setValue(true);
  state.getNameField().setValue('anna');
  state.getPasswordField().setValue('secret');
  await new Promise<void>((onFinally) => executableActions.save.execute(undefined, { onFinally }));
  expect([state.getPasswordField().getError(), state.getServerUrlField().getError()]).toEqual([login, server]);
});

test.each([true, false])('the account of a stored guest is switched on to log in: %s', (isRegisteredUser) => {
  const settings = createConnectionSettingsStore();
  const guest = { profileName: 'Work', sipServerUrl: 'example.org', isRegisteredUser: false };
  const { uuid } = settings.state.addConnectionProfile({ ...guest, enteredName: '', enteredPassword: '' });
  // The form must get the same settings store that holds the guest, or the uuid would lead to
  // nothing. The stored switch is off, so the expected value is simply the option.
  const { state } = openForm(undefined, { uuid, isRegisteredUser }, settings);
  expect(state.getServerUrlField().getValue()).toBe('example.org');
  expect(state.getAuthorizationField().getValue()).toBe(isRegisteredUser);
});
