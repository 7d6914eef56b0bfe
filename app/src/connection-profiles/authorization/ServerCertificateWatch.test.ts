/*
 * Walks one watch through a server's absence and return on a fake clock, checking after each step
 * both the fault and the total number of certificate checks so far.
 */
import type { CertificateCheckAnswer } from '@pelora/shell-bridge';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { ServerCertificateWatch } from './ServerCertificateWatch';

test('a server that is away is looked at until it is back, and what is wrong with its certificate is told', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Observable, so that changing it makes the watch react as it would to real ports.
  const world = observable<{ isServerAway: boolean; confirmed?: string }>({ isServerAway: false, confirmed: 'AA' });
  let answer: CertificateCheckAnswer = { status: 'REJECTED' };
  // Takes the answer as it stands when the check is made, so a new answer counts from the next
  // check on.
  const checkCertificate = vi.fn(() => ({ promise: Promise.resolve(answer), abort() {} }));
  const watch = new ServerCertificateWatch({
    isServerAway: () => world.isServerAway,
    getCurrentProfile: () => ({ serverUrl: 'conf.example.org', fingerprint256: world.confirmed }),
    checkCertificate,
  });
  onTestFinished(watch.start());
  // The async variant also lets the promises of a check settle, so the fault is up to date when it
  // is read.
  const pass = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return [watch.getFault(), checkCertificate.mock.calls.length];
  };
  const change = (changes: Partial<typeof world>) => runInAction(() => Object.assign(world, changes));

  expect(await pass(60)).toEqual([undefined, 0]);
  change({ isServerAway: true });
  // The first check comes 3 seconds after the server went away, later ones every 30. A rejected
  // check is no fault.
  expect(await pass(3)).toEqual([undefined, 1]);
  answer = { status: 'REQUIRES_CONFIRMATION', fingerprint256: 'BB' };
  expect(await pass(30)).toEqual(['changed', 2]);
  answer = { status: 'OUT_OF_DATE' };
  expect(await pass(30)).toEqual(['outOfDate', 3]);
  answer = { status: 'REQUIRES_CONFIRMATION', fingerprint256: 'AA' };
  expect(await pass(30)).toEqual([undefined, 4]);
  change({ confirmed: undefined });
  // Losing the confirmed fingerprint changes the watched profile, so asking starts over with the
  // short pause: 3 seconds suffice for the fifth check, and AA now matches nothing.
  expect(await pass(3)).toEqual(['unconfirmed', 5]);
  change({ isServerAway: false });
  // The return of the server clears the fault and ends the checks, so the count stays at 5.
  expect(await pass(60)).toEqual([undefined, 5]);
});
