/*
 * Checks requests with a time limit under fake timers, so that seconds pass at once and the number
 * of pending timers can be counted. Real timers come back after each test.
 */
import { isCancelError } from '@pelora/async';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { deferred, hasTimeoutError, resolveAwaitedPromiseWithTimeout, resolveRejectionPromise } from './index';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Turns a failure into a value. The rejection is handled as soon as the request starts, so it can
 * be awaited later without being reported as unhandled; a success gives `undefined`.
 */
const failureOf = (promise: Promise<unknown>) =>
  promise.then(
    () => undefined,
    (error: unknown) => error,
  );

test('work that ends in time leaves no timer behind', async () => {
  const request = resolveAwaitedPromiseWithTimeout(() => Promise.resolve('done'), 100);
  expect(await request.request()).toBe('done');

  // This throws before there is a promise. The call stands inside the `try` of an async function,
  // so the timer is cleared and the caller gets a rejection.
  const failing = resolveAwaitedPromiseWithTimeout(() => {
    throw new Error('no network');
  }, 100);
  await expect(failing.request()).rejects.toThrow('no network');
  expect(vi.getTimerCount()).toBe(0);
});

test('a new request cancels the one under way and has its own time', async () => {
  const works = [deferred<string>(), deferred<string>()];
  let next = 0;
  const request = resolveAwaitedPromiseWithTimeout(() => works[next++]!.promise, 100);
  const first = failureOf(request.request());
  await vi.advanceTimersByTimeAsync(60);
  const second = failureOf(request.request());
  expect(isCancelError(await first)).toBe(true);

  // The first work ends late, while the second runs. Each run clears the timer it started itself,
  // so the second one's must still be pending after 99 of its 100 ms.
  works[0]!.resolve('late');
  await vi.advanceTimersByTimeAsync(99);
  expect(vi.getTimerCount()).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(hasTimeoutError(await second)).toBe(true);
});

test('a deadline fails after 5 s unless it is cancelled', async () => {
  const onRejected = vi.fn();
  const deadline = resolveRejectionPromise({ onRejected });
  const canceled = failureOf(deadline.request());
  deadline.cancelRequest();
  expect(await canceled).toMatchObject({ id: 'ERROR_CANCELED', moduleName: 'cancelableRejectionPromise' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(onRejected).not.toHaveBeenCalled();

  // The same object can be used again after a cancellation, and its 5000 ms start anew.
  const expired = failureOf(deadline.request());
  await vi.advanceTimersByTimeAsync(4999);
  expect(onRejected).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(hasTimeoutError(await expired)).toBe(true);
  expect(onRejected).toHaveBeenCalledTimes(1);
});
