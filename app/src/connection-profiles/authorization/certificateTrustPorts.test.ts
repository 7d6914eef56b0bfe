/*
 * Runs the real trust manager with the ports made from the connection settings, and checks for
 * which servers an unknown certificate is put to the user and for which it is refused outright.
 * The server, storage and notificator are fakes, so each case depends only on the stored profiles
 * and the address called.
 */
import { createCertificateTrustManager } from '@pelora/auth-service';
import { createFakeNotificator } from '@pelora/notifications';
import { CORPORATE_PROFILE_UUID } from '@pelora/sdk';
import { expect, onTestFinished, test } from 'vitest';

import { createConnectionSettingsStore } from '../settings/createConnectionSettingsStore';
import { createCertificateTrustCoreApi, createServerTrust } from './certificateTrustPorts';

const profile = (uuid: string, sipServerUrl: string, isRegisteredUser: boolean) => ({
  uuid,
  profileName: uuid,
  sipServerUrl,
  isRegisteredUser,
});

// Refusal without a question goes to hosts of profiles with a login, whether or not the profile is
// the current one. Hosts are compared without regard to case, a final dot or the port:
// "CHOSEN.example.:8443" matches chosen.example. The whole host has to match, so one that merely
// begins with chosen.example is asked about, as are the hosts of the guest and the corporate
// profile.
test.each([
  ['chosen.example', 'refused', 0],
  ['CHOSEN.example.:8443', 'refused', 0],
  ['unchosen.example', 'refused', 0],
  ['without-login.example', 'confirmed', 1],
  ['provided.example', 'confirmed', 1],
  ['chosen.example.evil.example', 'confirmed', 1],
])('a call to %s with an unknown certificate is %s after %i questions', async (serverUrl, end, questions) => {
  const { state: settings } = createConnectionSettingsStore();
  settings.addConnectionProfile(profile('chosen', 'chosen.example', true));
  settings.addConnectionProfile(profile('unchosen', 'unchosen.example:444', true));
  settings.addConnectionProfile(profile('guest', 'without-login.example', false));
  settings.addConnectionProfile(profile(CORPORATE_PROFILE_UUID, 'provided.example', true));
  settings.setCurrentConnectionProfile({ uuid: 'chosen' });
  const { notificator, calls } = createFakeNotificator();
  const manager = createCertificateTrustManager({
    coreApi: createCertificateTrustCoreApi(notificator, settings),
    serverApi: {
      // Every check reports a certificate that needs confirming, and the empty storage below holds
      // no earlier confirmation, so no case is settled by trust given before.
      checkSslCertificate: () => ({
        promise: Promise.resolve({ status: 'REQUIRES_CONFIRMATION', fingerprint256: 'NEW' }),
        abort() {},
      }),
      sendCertificateConfirmation: () => Promise.resolve(),
    },
    storageApi: {
      open: () => Promise.resolve(),
      close() {},
      getAll: () => Promise.resolve([]),
      put: () => Promise.resolve(),
      delete: () => Promise.resolve(),
    },
  });
  onTestFinished(() => manager.destroy());
  const outcome = await createServerTrust(manager, settings)
    .confirmServer({ serverUrl })
    .promise.then(
      () => 'confirmed',
      () => 'refused',
    );
  // The number of questions is checked with the outcome, since a refusal alone would not show
  // whether the user had been asked.
  expect([outcome, calls.filter(([path]) => path.endsWith('Certificate.show')).length]).toEqual([end, questions]);
});
