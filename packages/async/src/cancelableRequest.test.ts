/*
 * Checks how a caller gives up waiting for asynchronous work: its promise rejects with a cancel
 * record, while the work runs on without it. Targets settled by hand let the tests choose whether
 * the outcome or the cancel comes first. The last test forces a garbage collection to show that a
 * finished request holds no result.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

import { expect, test, vi } from 'vitest';

import { createAbortableRequest } from './abortableRequest';
import { CancelableRequest } from './cancelableRequest';

/** A target whose calls stay pending until the test ends them. */
function createTarget() {
  const calls: { name: string; resolve(result: string): void; reject(error: Error): void }[] = [];
  const target = (name: string) =>
    new Promise<string>((resolve, reject) => {
      calls.push({ name, resolve, reject });
    });
  return { calls, target };
}

test('a newer request cancels the pending one, whose late result is dropped', async () => {
  const { calls, target } = createTarget();
  const afterCancelRequest = vi.fn();
  const request = new CancelableRequest(target, { moduleName: 'connect', afterCancelRequest });

  const first = request.request('first');
  const second = request.request('second');
  calls[0]?.resolve('late');
  calls[1]?.resolve('done');

  await expect(first).rejects.toMatchObject({
    id: 'ERROR_CANCELED',
    name: 'Canceled',
    message: 'Promise is canceled',
    moduleName: 'connect',
  });
  expect(await second).toBe('done');
  expect(afterCancelRequest).toHaveBeenCalledTimes(1);
  // What the abandoned work delivers can still be released.
  expect(await afterCancelRequest.mock.calls[0]?.[0]).toBe('late');
});

test('a request counts as pending until its caller learns the outcome', async () => {
  const { calls, target } = createTarget();
  const request = new CancelableRequest(target);
  request.cancelRequest();
  expect([request.requested, request.canceled]).toEqual([false, false]);

  const failing = request.request('failing');
  expect([request.requested, request.cancelablePromise]).toEqual([true, failing]);
  calls[0]?.reject(new Error('no answer'));
  // The check sits in the caller's own handler, so `requested` has to be false by then and not
  // some turns later. Should `failing` not reject, the next line tells.
  await failing.catch(() => expect(request.requested).toBe(false));
  await expect(failing).rejects.toThrow('no answer');

  const canceled = request.request('canceled');
  request.cancelRequest();
  expect([request.requested, request.canceled]).toEqual([false, true]);
  await expect(canceled).rejects.toMatchObject({ id: 'ERROR_CANCELED' });
});

test('a target that fails at once or cancels its own request rejects the caller', async () => {
  const failing = new CancelableRequest((): Promise<void> => {
    throw new Error('no device');
  });
  await expect(failing.request()).rejects.toThrow('no device');

  // The body runs before the target has returned its promise, so the cancel arrives while the
  // request is still being started.
  const request: CancelableRequest<[], void> = new CancelableRequest(async () => request.cancelRequest());
  await expect(request.request()).rejects.toMatchObject({ id: 'ERROR_CANCELED' });
  expect(request.requested).toBe(false);
});

test('an abort releases the caller, but changes nothing once the work is done', async () => {
  const { target } = createTarget();
  const pending = createAbortableRequest(() => target('pending'));
  pending.abort();
  await expect(pending.promise).rejects.toMatchObject({ id: 'ERROR_CANCELED' });

  const done = createAbortableRequest(async () => 'done');
  await done.promise;
  // `waiting.abort` was cleared when the work ended, so this call finds nothing to reject.
  done.abort();
  expect(await done.promise).toBe('done');
});

test('an abort that is kept for long keeps no outcome', async () => {
  setFlagsFromString('--expose-gc');
  // `gc` appears only in contexts created after the flag is set, hence the new one.
  const collect = runInNewContext('gc') as () => void;
  // A function of its own keeps the result out of the test's variables: just `abort` and a weak
  // reference leave it.
  const run = async () => {
    const { promise, abort } = createAbortableRequest(async () => ({ call: 'over' }));
    return { abort, outcome: new WeakRef(await promise) };
  };
  const { abort, outcome } = await run();
  // A reference that was just made holds until the next turn.
  await new Promise(setImmediate);
  collect();
  expect(outcome.deref()).toBeUndefined();
  // Used after the collection, so that `abort` and what it closes over stay reachable during it.
  abort();
});
