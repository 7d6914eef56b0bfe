/*
 * Checks when repeated calls go on and how they end: by a final result, a refused failure, the
 * limit, a goal or a cancellation. Fake timers drive the default pause of 300 ms, and their async
 * variants also let promise callbacks run. The first call is made within `repeatCalls` itself, so
 * the counts include it before any time has passed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { isCallLimitError, isRepeatCanceledError, repeatCalls } from './repeatCalls';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const abnormalClose = { code: 1006 };
const retryAbnormalClose = (error: unknown) => error === abnormalClose;

test('a failed call is repeated after the pause until one succeeds', async () => {
  const call = vi.fn<() => Promise<string>>().mockRejectedValueOnce(abnormalClose).mockResolvedValue('connected');
  const calls = repeatCalls(call, { canRepeatAfter: retryAbnormalClose });
  await vi.advanceTimersByTimeAsync(299);
  expect(call).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(await calls).toBe('connected');
  expect(call).toHaveBeenCalledTimes(2);
});

test('a failure that may not be repeated is passed on unchanged', async () => {
  const call = vi.fn(() => Promise.reject(new Error('Forbidden')));
  await expect(repeatCalls(call, { canRepeatAfter: retryAbnormalClose })).rejects.toThrow('Forbidden');
  // Without `canRepeatAfter` no failure may be repeated, so both runs make a single call.
  await expect(repeatCalls(call)).rejects.toThrow('Forbidden');
  expect(call).toHaveBeenCalledTimes(2);
});

test('the limit error comes one pause after the last call and tells how that ended', async () => {
  const call = vi.fn(() => Promise.reject(abnormalClose));
  const onEnd = vi.fn();
  repeatCalls(call, { canRepeatAfter: retryAbnormalClose, callLimit: 3 }).catch(onEnd);
  // Calls come at 0, 300 and 600 ms, and the limit is noticed after the third pause, at 900.
  await vi.advanceTimersByTimeAsync(899);
  expect([call.mock.calls.length, onEnd.mock.calls.length]).toEqual([3, 0]);
  await vi.advanceTimersByTimeAsync(1);
  const error: unknown = onEnd.mock.calls[0]?.[0];
  expect(error).toMatchObject({ message: 'call limit (3) is reached', lastResult: abnormalClose });
  expect([isCallLimitError(error), isRepeatCanceledError(error)]).toEqual([true, false]);

  // The limit is checked before the first call, so the count stays at 3.
  await expect(repeatCalls(call, { callLimit: 0 })).rejects.toThrow('call limit (0) is reached');
  expect(call).toHaveBeenCalledTimes(3);
});

test('a result can ask for another call', async () => {
  const tries = [false, true];
  const download = repeatCalls(() => ({ isSuccessful: tries.shift() }), {
    isFinalResult: ({ isSuccessful }) => isSuccessful === true,
  });
  await vi.advanceTimersByTimeAsync(300);
  expect(await download).toEqual({ isSuccessful: true });
});

test('a goal is looked at before the first call, after each call and after each pause', async () => {
  let isShown = true;
  const show = vi.fn(() => 'asked');
  const options = { isComplete: () => isShown, callLimit: 2 };
  expect(await repeatCalls(show, options)).toBeUndefined();
  expect(show).not.toHaveBeenCalled();

  isShown = false;
  const shown = repeatCalls(show, options);
  await vi.advanceTimersByTimeAsync(300);
  expect(show).toHaveBeenCalledTimes(2);
  isShown = true;
  // The goal is asked before the limit: at 600 ms both are reached, and the last result wins over
  // the limit error.
  await vi.advanceTimersByTimeAsync(300);
  expect(await shown).toBe('asked');
});

test('cancelling ends the wait at once, stopping only after the call under way', async () => {
  const ends: ((result: string) => void)[] = [];
  const call = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        ends.push(resolve);
      }),
  );
  const options = { isFinalResult: (result: string) => result === 'final' };

  const canceled = repeatCalls(call, options);
  canceled.cancel();
  // The call under way never ends in this test, so it is `cancel` alone that ends this wait.
  const error = await canceled.catch((reason: unknown) => reason);
  expect(error).toMatchObject({ message: 'canceled' });
  expect(isRepeatCanceledError(error)).toBe(true);

  const [finished, unfinished, pausing] = [1, 2, 3].map(() => repeatCalls(call, options));
  // Index 0 belongs to the cancelled run, so 3 is the call of `pausing`. That run is 100 ms into
  // its pause when `stop` comes, while the other two still have a call under way.
  ends[3]?.('not yet');
  await vi.advanceTimersByTimeAsync(100);
  for (const calls of [finished, unfinished, pausing]) calls?.stop();
  ends[1]?.('final');
  ends[2]?.('not yet');
  expect(await finished).toBe('final');
  await expect(unfinished).rejects.toMatchObject({ message: 'canceled', lastResult: 'not yet' });
  await expect(pausing).rejects.toMatchObject({ message: 'canceled', lastResult: 'not yet' });
  // Gives a leftover pause the chance to run out: four calls mean that none followed the first of
  // each run.
  await vi.runAllTimersAsync();
  expect(call).toHaveBeenCalledTimes(4);
});
