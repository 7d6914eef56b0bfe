/*
 * Checks on fake timers which calls reach the wrapped function and which get the stored result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createLeadingDebounce } from './leadingDebounce';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('calls in quick succession get the first result; after a pause or a cancel the next one runs', () => {
  const call = createLeadingDebounce((number: string) => ({ number }), 300);
  const first = call('1');
  vi.advanceTimersByTime(200);
  expect(call('2')).toBe(first);
  // The second call restarted the 300 ms, so at 400 ms the window, now open until 500, still holds
  // the first result.
  vi.advanceTimersByTime(200);
  expect(call('3')).toBe(first);
  vi.advanceTimersByTime(300);
  expect(call('4')).toEqual({ number: '4' });
  call.cancel();
  expect(call('5')).toEqual({ number: '5' });
});

test('a call that failed at once does not hold up the next one', () => {
  const run = vi.fn<() => string>().mockReturnValue('called');
  run.mockImplementationOnce(() => {
    throw new Error('Invalid conference');
  });
  const call = createLeadingDebounce(run, 300);
  // The throw comes before a result is stored or a timer set, so the next call runs without any
  // pause.
  expect(call).toThrow('Invalid conference');
  expect(call()).toBe('called');
});
