/*
 * Runs both reconnect rules on a fake clock and compares their verdicts step by step. Neither rule
 * sets a timer: each reads the clock when it is asked, so moving the time by hand between two
 * calls is all the tests need.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { ReconnectCoalescer } from './reconnectCoalescer';
import { TelephonyFailPolicy } from './telephonyFailPolicy';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('of several requests at once only a more urgent one gets through', () => {
  const coalescer = new ReconnectCoalescer();
  const ask = (ms: number, reason: Parameters<typeof coalescer.register>[0]) => {
    vi.advanceTimersByTime(ms);
    return coalescer.register(reason).shouldRequest;
  };
  expect(ask(0, 'periodic-ping-failed')).toBe(true);
  expect(ask(100, 'telephony-check-failed')).toBe(false);
  // At 200 ms rank 4 beats the accepted 2, and the window starts anew here: rank 4 at 400 ms is a
  // tie and dropped, while rank 2 at 500 ms comes 300 ms later and passes.
  expect(ask(100, 'network-change')).toBe(true);
  expect(ask(100, 'periodic-ping-failed')).toBe(false);
  expect(ask(100, 'manual-restart')).toBe(false);
  expect(ask(100, 'periodic-ping-failed')).toBe(true); // counted from the last accepted one
  coalescer.reset();
  expect(ask(0, 'start')).toBe(true);
});

test('a server that stays silent worries more and more, and is tried less and less often', () => {
  const policy = new TelephonyFailPolicy();
  const fail = (ms: number) => {
    vi.advanceTimersByTime(ms);
    const { escalationLevel, hasEscalated, shouldRequestReconnect, nextRetryDelayMs } = policy.registerFailure();
    return [escalationLevel, hasEscalated, shouldRequestReconnect, nextRetryDelayMs];
  };
  // The sixth delay would be 32,000 ms and is capped at 30,000, so the seventh failure, exactly
  // 30,000 ms later, is just due.
  expect(Array.from({ length: 7 }, () => fail(30_000))).toEqual([
    ['none', false, true, 1000],
    ['none', false, true, 2000],
    ['warning', true, true, 4000],
    ['warning', false, true, 8000],
    ['critical', true, true, 16_000],
    ['critical', false, true, 30_000],
    ['critical', false, true, 30_000],
  ]);
  policy.reset();
  expect(fail(0)).toEqual(['none', false, true, 1000]);
  expect(fail(400)).toEqual(['none', false, false, 600]);
});
