/*
 * Checks the pace of `MainStreamRecovery` with fake timers and a mocked `renegotiate`. The first
 * test follows requests through the default period of 4000 ms and the end of a call, the second a
 * renegotiation that outlasts its period and then fails.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createCall } from '../testing/createCall';
import { MainStreamRecovery } from './mainStreamRecovery';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createRecovery() {
  const { callManager } = createCall();
  const renegotiate = vi.fn(async () => true);
  // Replaced before the recovery is made, though either order works, since `renegotiate` is looked
  // up on the call manager at the time of the call.
  callManager.renegotiate = renegotiate;
  return { callManager, recovery: new MainStreamRecovery(callManager), renegotiate };
}

test('a call is renegotiated at once, and once more for all that was asked meanwhile', async () => {
  const { callManager, recovery, renegotiate } = createRecovery();
  // Asks at 0, 1000 and 2000 ms and stops at 3000, still inside the first period. The next second
  // reaches 4000, where the two later requests become one renegotiation.
  for (let second = 0; second < 3; second += 1) {
    recovery.recover();
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(renegotiate).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(renegotiate).toHaveBeenCalledTimes(2);

  // Falls into the period begun at 4000, so it merely waits; the end of the call drops it. The
  // call to `recover` after that runs at once, which shows that the period was ended too.
  recovery.recover();
  callManager.events.trigger('ended', { originator: 'remote', message: null, cause: 'Terminated' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(renegotiate).toHaveBeenCalledTimes(2);
  recovery.recover();
  expect(renegotiate).toHaveBeenCalledTimes(3);
});

test('a renegotiation that still runs, or has failed, does no harm', async () => {
  const { recovery, renegotiate } = createRecovery();
  let fail = () => {};
  renegotiate.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = () => reject(new Error('refused')))));
  recovery.recover();
  recovery.recover();
  // At 4000 the waiting request opens a second period but finds the first renegotiation unfinished
  // and skips its own; at 8000 nothing is wanted and the period ends.
  await vi.advanceTimersByTimeAsync(8000);
  expect(renegotiate).toHaveBeenCalledTimes(1);
  fail();
  // Lets the rejection reach its handler, without which the renegotiation would still count as
  // running.
  await vi.advanceTimersByTimeAsync(0);
  recovery.recover();
  expect(renegotiate).toHaveBeenCalledTimes(2);
  expect(() => recovery.setThrottleRecoveryTimeout(0)).toThrow('throttleRecoveryTimeout should be a positive integer');
});
