import { CertificateTrustError, type CertificateTrustFailure } from '@pelora/auth-service';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { ServerCertificateWatch } from './ServerCertificateWatch';

test('a server that is away is looked at until it is back, and only another certificate counts', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const world = observable({ isServerAway: false });
  let failure: CertificateTrustFailure = 'CERTIFICATE_REJECTED';
  const verifyCertificate = vi.fn(() => ({ promise: Promise.reject(new CertificateTrustError(failure)), abort() {} }));
  const watch = new ServerCertificateWatch({
    isServerAway: () => world.isServerAway,
    getTrustingProfile: () => ({ profileId: 'work', serverUrl: 'conf.example.org', fingerprint256: 'AA' }),
    verifyCertificate,
  });
  onTestFinished(watch.start());
  const pass = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return [watch.hasChanged(), verifyCertificate.mock.calls.length];
  };
  const setAway = (isServerAway: boolean) => runInAction(() => Object.assign(world, { isServerAway }));

  expect(await pass(60)).toEqual([false, 0]);
  setAway(true);
  expect(await pass(3)).toEqual([false, 1]);
  failure = 'CERTIFICATE_CHANGED';
  expect(await pass(30)).toEqual([true, 2]);
  setAway(false);
  expect(await pass(60)).toEqual([false, 2]);
});
