/*
 * Drives the interval requesters with a fake clock, mostly against a poll that answers after 100
 * ms. The clock is moved by its async variant, which lets promise callbacks run between timers, so
 * that an answer can schedule the next cycle within one advance. The guarded tests await `start`
 * instead, since its promise covers the first cycle with its callbacks.
 */
import { createCancelError } from '@pelora/async';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createGuardedIntervalRequester, createIntervalRequester, NOT_STARTED_ERROR } from './intervalRequester';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Answers each poll with its parameter after 100 ms. */
const createPoll = () =>
  vi.fn(
    (room: string) =>
      new Promise<string>((resolve) => {
        setTimeout(() => resolve(`state of ${room}`), 100);
      }),
  );

test('the interval counts from the end of a request and triples while asked to', async () => {
  const request = createPoll();
  let isSlow = false;
  const calls: string[] = [];
  const requester = createIntervalRequester({
    request,
    requestInterval: 1000,
    hasIncreaseInterval: () => isSlow,
    onSuccess: (result) => calls.push(result),
  });
  requester.start('room', { onSuccessRequest: () => calls.push('start callback') });
  // The answer comes at 100, so the next request is due at 1100, one millisecond after this point.
  await vi.advanceTimersByTimeAsync(1099);
  expect(request).toHaveBeenCalledTimes(1);
  expect(calls).toEqual(['start callback', 'state of room']);
  isSlow = true;
  // The flag is read when an answer schedules the next cycle. The pause already running stays at
  // 1000: the second request starts at 1100, is answered at 1200, and the tripled pause ends at
  // 4200. This stops at 4199.
  await vi.advanceTimersByTimeAsync(1 + 100 + 2999);
  expect(request).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(request).toHaveBeenCalledTimes(3);
});

test('a failure pauses the polling until a retry, or not at all', async () => {
  const request = vi.fn(() => Promise.reject(new Error('offline')));
  const onFail = vi.fn<(error: unknown, retry: () => void) => void>();
  const requester = createIntervalRequester({ request, requestInterval: 1000, onFail });
  requester.start();
  await vi.advanceTimersByTimeAsync(5000);
  expect(request).toHaveBeenCalledTimes(1);
  // The second argument is `retry`, which schedules a cycle after the usual interval and doesn't
  // request at once.
  onFail.mock.calls[0]?.[1]();
  await vi.advanceTimersByTimeAsync(1000);
  expect([request.mock.calls.length, onFail.mock.calls.length]).toEqual([2, 2]);

  // The first requester is waiting for another `retry` and has no timer pending, so it can't add
  // to the new count. The second one requests at 0, 1000 and 2000.
  request.mockClear();
  createIntervalRequester({ request, requestInterval: 1000, isDontStopOnFail: true }).start();
  await vi.advanceTimersByTimeAsync(2000);
  expect(request).toHaveBeenCalledTimes(3);
});

test('a throw in a success callback is a failure', async () => {
  const onFail = vi.fn();
  const error = new Error('unreadable answer');
  const onSuccess = () => {
    throw error;
  };
  // The callbacks run in the same `try` as the request, so the throw skips the scheduling and
  // reaches `onFail`.
  createIntervalRequester({ request: createPoll(), requestInterval: 1000, onSuccess, onFail }).start('room');
  await vi.advanceTimersByTimeAsync(100);
  expect(onFail).toHaveBeenCalledWith(error, expect.any(Function));
});

test('a stopped or restarted request calls nobody and schedules nothing', async () => {
  const request = createPoll();
  const onSuccess = vi.fn();
  const onFail = vi.fn();
  const requester = createIntervalRequester({ request, requestInterval: 1000, onSuccess, onFail });
  requester.start('old room');
  // Starting anew raises the cycle number, so the old room's answer finds itself outdated and is
  // dropped.
  requester.start('new room');
  await vi.advanceTimersByTimeAsync(100);
  expect(onSuccess.mock.calls).toEqual([['state of new room']]);

  await vi.advanceTimersByTimeAsync(1000);
  // The clock stands at 1100, where the third request has just gone out. Its answer at 1200 must
  // reach no callback, hence three requests but one success.
  requester.stop();
  await vi.advanceTimersByTimeAsync(5000);
  expect(request).toHaveBeenCalledTimes(3);
  expect(onSuccess).toHaveBeenCalledTimes(1);
  expect(onFail).not.toHaveBeenCalled();
});

test('a success callback may restart the requester, and only the new start goes on', async () => {
  const request = createPoll();
  const requester = createIntervalRequester({ request, requestInterval: 50 });
  // The old cycle still tries to schedule after this callback, but it is no longer current. The
  // new start requests at 100, is answered at 200 and repeats at 250; an old cycle that went on
  // would have requested at 150.
  requester.start('old', { onSuccessRequest: () => requester.start('new') });
  await vi.advanceTimersByTimeAsync(100 + 100 + 50);
  expect(request.mock.calls).toEqual([['old'], ['new'], ['new']]);
});

test('a guarded request waits until it is possible, and a refusal counts as a failure', async () => {
  const refusal = new Error('Conference request is not possible');
  // Refuses once and fulfils from then on. The gate is asked again in the next cycle, 1000 ms
  // after the refusal, and only then is the request made.
  const gate = vi.fn<() => Promise<void>>().mockRejectedValueOnce(refusal).mockResolvedValue(undefined);
  const request = createPoll();
  const onFail = vi.fn();
  const options = { request, requestInterval: 1000, isDontStopOnFail: true, onFail };
  const requester = createGuardedIntervalRequester({ ...options, whenPossibleRequest: gate });
  await requester.start('room');
  expect(onFail).toHaveBeenCalledWith(refusal, expect.any(Function));
  expect(request).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(request).toHaveBeenCalledTimes(1);
});

// Both errors leave the cycle before the fail callbacks and before any scheduling, so
// `isDontStopOnFail` doesn't keep the polling alive here.
test.each([
  ['a cancellation', createCancelError()],
  ['the not-started error', NOT_STARTED_ERROR],
])('%s of the gate is no failure', async (_name, error) => {
  const onFail = vi.fn();
  const whenPossibleRequest = () => Promise.reject(error);
  const options = { request: createPoll(), requestInterval: 1000, isDontStopOnFail: true, onFail };
  await createGuardedIntervalRequester({ ...options, whenPossibleRequest }).start('room');
  await vi.advanceTimersByTimeAsync(1000);
  expect(onFail).not.toHaveBeenCalled();
});

test('a request whose gate opens after the stop is not made', async () => {
  const request = createPoll();
  // Does nothing until the gate is asked, which replaces it with the resolver of the gate's
  // promise.
  let open = () => {};
  const whenPossibleRequest = () =>
    new Promise<void>((resolve) => {
      open = resolve;
    });
  const requester = createGuardedIntervalRequester({ request, requestInterval: 1000, whenPossibleRequest });
  const firstCycle = requester.start('room');
  requester.stop();
  open();
  // However the wait at the gate ends, the stop has made this cycle outdated, and it returns
  // before the request. Awaiting it ensures the check below comes after that point.
  await firstCycle;
  expect(request).not.toHaveBeenCalled();
});
