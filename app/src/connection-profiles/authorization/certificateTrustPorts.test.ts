import { createCertificateTrustManager } from '@pelora/auth-service';
import { expect, onTestFinished, test, vi } from 'vitest';

import { createServerTrust } from './certificateTrustPorts';

test.each([
  ['nobody may let a stored login through to its server with another certificate', true, 'conf.example.org', 0],
  ['a profile without a login is asked about it', false, 'conf.example.org', 1],
  ['another server is asked about', true, 'other.example.org', 1],
])('for a call, %s', async (_, isRegisteredUser, serverUrl, questions) => {
  const showSslCertificateConfirmation = vi.fn(() => Promise.resolve());
  const manager = createCertificateTrustManager({
    coreApi: {
      hideAllNotifications() {},
      hideSslCertificateConfirmation() {},
      showFailedToSaveCertificateTrust() {},
      showSslCertificateConfirmation,
      subscribeProfileIds: () => () => {},
    },
    serverApi: {
      checkSslCertificate: () => ({
        promise: Promise.resolve({ status: 'REQUIRES_CONFIRMATION', fingerprint256: 'NEW' }),
        abort() {},
      }),
      sendCertificateConfirmation: () => Promise.resolve(),
    },
    storageApi: {
      open: () => Promise.resolve(),
      close() {},
      getAll: () => Promise.resolve([{ profileId: 'work', origin: 'conf.example.org', fingerprint256: 'OLD' }]),
      put: () => Promise.resolve(),
      delete: () => Promise.resolve(),
    },
  });
  onTestFinished(() => manager.destroy());
  const { confirmServer } = createServerTrust(manager, { currentProfileId: 'work', isRegisteredUser });
  const end = await confirmServer({ serverUrl }).promise.then(
    () => 'confirmed',
    () => 'refused',
  );
  expect([end, showSslCertificateConfirmation.mock.calls.length]).toEqual([
    questions ? 'confirmed' : 'refused',
    questions,
  ]);
});
