/*
 * Checks on a fake clock how a pending timeout and a promised delay are replaced, run out and are
 * cancelled.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { DelayRequester, isDelayCanceledError } from './delayRequester';
import { TimeoutRequester } from './timeoutRequester';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a new timeout replaces the pending one and counts as requested until cancelled', () => {
  const timeout = new TimeoutRequester();
  const ran: string[] = [];
  timeout.request(() => ran.push('first'), 100);
  vi.advanceTimersByTime(99);
  // At 99 ms the first has one millisecond left; the second is due at 199, which the next advance
  // just reaches.
  timeout.request(() => ran.push('second'), 100);
  vi.advanceTimersByTime(100);
  expect([ran, timeout.requested]).toEqual([['second'], true]);
  timeout.cancelRequest();
  expect(timeout.requested).toBe(false);
});

test('a delay lasts its own or the default time; a newer one or a cancel rejects it with "canceled"', async () => {
  const delay = new DelayRequester(1000);
  const superseded = delay.request();
  const short = delay.request(200);
  await expect(superseded).rejects.toThrow('canceled');
  vi.advanceTimersByTime(200);
  // The short delay has run out by now, so this cancel must not turn its result into a rejection.
  delay.cancelRequest();
  await expect(short).resolves.toBeUndefined();

  const onEnd = vi.fn();
  delay.request().then(onEnd, onEnd);
  await vi.advanceTimersByTimeAsync(999);
  expect(onEnd).not.toHaveBeenCalled();
  delay.cancelRequest();
  // Moves no time, but lets the rejection reach the spy.
  await vi.advanceTimersByTimeAsync(0);
  expect(isDelayCanceledError(onEnd.mock.calls[0]?.[0])).toBe(true);
});
