/*
 * Runs SessionTimers on a fake clock and records what it asks of its owner after a response has
 * set the time and the refresher.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { IncomingResponse } from '../messages/incomingMessage';
import { SessionTimers } from './sessionTimers';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Of 90 seconds the refresher waits half, 45, and the other side 90 - min(32, 30) = 60. Half of
// 4294967295 seconds is more than setTimeout can hold; without the cap it would fire at once.
test.each([
  ['90;refresher=uac', 45, ['refresh UPDATE']],
  ['90;refresher=uas', 60, ['expired']],
  ['4294967295;refresher=uac', 3600, []],
  ['4294967295;refresher=uas', 3600, []],
])('a call of %s has heard after %d s: %j', (sessionExpires, seconds, expected) => {
  const events: string[] = [];
  const timers = new SessionTimers(true, 'UPDATE', {
    refresh: (method) => events.push(`refresh ${method}`),
    handleExpired: () => events.push('expired'),
  });
  const response = new IncomingResponse();
  response.setHeader('Session-Expires', sessionExpires);
  timers.handleResponse(response);
  // Stops one millisecond short, so that a timer which fires too early fails the test as well.
  vi.advanceTimersByTime(seconds * 1000 - 1);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(events).toEqual(expected);
  timers.stop();
});
