/*
 * Exercises the root from outside: constructions are reserved or run, the root is held, and the
 * census shows what became of each record. Deferred promises and mocks fix the order of events, so
 * that a hold or a late resource arrives at a chosen moment. Each test makes its own root, which
 * is why ids start again at `construction:1`.
 */
import { createDeferred } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { ApplicationRoot } from './ApplicationRoot';

/**
 * Matches by id and name only; the cast lets the matcher stand where an error is expected.
 */
const canceled = expect.objectContaining({ id: 'ERROR_CANCELED', name: 'AbortError' }) as Error;
const succeed = { kind: 'success' } as const;
const fail = (error: unknown) => ({ kind: 'failure', error }) as const;
const getStates = (root: ApplicationRoot) => root.getCensus().records.map(({ id, state }) => `${id} ${state}`);

test('a failed construction gives back what it acquired, newest first', async () => {
  const root = new ApplicationRoot();
  const released: string[] = [];
  const reservation = root.reserveConstruction();
  // A plain function, because the clean-up receives the resource as `this`, which an arrow
  // function would ignore.
  const release = function (this: { name: string }) {
    released.push(this.name);
  };
  reservation.own({ name: 'first' }, release);
  reservation.own({ name: 'second' }, release);
  reservation.settle(fail(new Error('No camera')));
  // `settle` returns nothing to wait for, so the end of the clean-up is awaited through the hold.
  await root.hold().prepared;
  expect(released).toEqual(['second', 'first']);
  expect(getStates(root)).toEqual(['construction:1 rolled-back']);
  expect(root.getCensus().records[0]).toMatchObject({ retained: 0, error: new Error('No camera') });
  expect(() => reservation.checkpoint()).toThrow('Synchronous construction has already settled');
});

test('a construction is undone when the root was held meanwhile', async () => {
  const root = new ApplicationRoot();
  const release = vi.fn<() => void>();
  const made = createDeferred();
  const running = root.runConstruction(async ({ own }) => {
    const store = own({}, release);
    await made.promise;
    return store;
  });
  const reservation = root.reserveConstruction();
  reservation.own({}, release);
  const lease = root.hold();
  // The gate refuses before the commit, so the reservation is still active and can be settled as a
  // failure below.
  expect(() => reservation.settle(succeed)).toThrow(canceled);
  expect(() => root.reserveConstruction()).toThrow(canceled);
  reservation.settle(fail('gone'));
  // The factory finishes only after the hold. Its store is owned already and so is not held twice:
  // one release here and one for the reservation make two.
  made.resolve();
  await expect(running).rejects.toEqual(canceled);
  await lease.prepared;
  expect(release).toHaveBeenCalledTimes(2);
});

// Neither factory owns anything. Only `deny` vouches for that; a plain throw leaves it unknown
// what was made, and so the hold is rejected with the same error.
test.each([
  ['denies before it had anything', true, 'denied'],
  ['fails without telling what it holds', false, 'unknown-partial'],
])('a factory that %s', async (_name, isDenied, state) => {
  const root = new ApplicationRoot();
  const error = new Error('No licence');
  const construction = root.runConstruction(({ deny }) => {
    if (isDenied) deny(error);
    throw error;
  });
  await expect(construction).rejects.toBe(error);
  expect(getStates(root)).toEqual([`construction:1 ${state}`]);
  const { prepared } = root.hold();
  if (isDenied) await expect(prepared).resolves.toMatchObject({ scope: 'local-admission' });
  else await expect(prepared).rejects.toBe(error);
});

test('what nobody can release blocks until a clean-up is handed in', async () => {
  const root = new ApplicationRoot();
  const store = {};
  // The returned store is adopted without a clean-up. The construction still commits, and the lack
  // shows only once a release is tried.
  await root.runConstruction(() => store);
  const missing = new Error('Acquired resource has no cleanup handle');
  await expect(root.retryCleanup('construction:1')).rejects.toEqual(missing);
  await expect(root.hold().prepared).rejects.toEqual(missing);
  await expect(root.retryCleanup('construction:2')).rejects.toThrow('Unknown construction record');
});

test('a resource that comes during the clean-up waits for the next one', async () => {
  const root = new ApplicationRoot();
  const release = vi.fn<() => void>();
  const reservation = root.reserveConstruction();
  // Owning during the clean-up throws, yet the record keeps the newcomer as deferred, so that it
  // isn't lost.
  reservation.own({}, () => {
    expect(() => reservation.own({}, release)).toThrow('Construction received a resource after settlement');
  });
  reservation.settle(succeed);
  const lease = root.hold();
  // A hold leaves committed constructions alone, so the first clean-up starts with the retry
  // below.
  await lease.prepared;
  const deferred = new Error('Resource acquired during cleanup needs a later cleanup attempt');
  // This attempt releases the first resource and reports the second, which came too late for its
  // list. The next attempt takes it up, and the state goes from `unknown-partial` to
  // `rolled-back`.
  await expect(root.retryCleanup('construction:1')).rejects.toEqual(deferred);
  expect(getStates(root)).toEqual(['construction:1 unknown-partial']);
  expect(release).not.toHaveBeenCalled();
  await root.retryCleanup('construction:1');
  expect(getStates(root)).toEqual(['construction:1 rolled-back']);
  expect(release).toHaveBeenCalledOnce();
});

test('a failed clean-up keeps the resource, and several failures come together', async () => {
  const root = new ApplicationRoot();
  const isBusy = vi.fn<() => boolean>(() => true);
  const release = () => {
    if (isBusy()) throw new Error('Busy');
  };
  await root.runConstruction(({ own }) => {
    // Two different objects with the same clean-up count as two resources, since the value is
    // compared too. Both fail, so the errors come under one common message, while a single error
    // is passed on as it is.
    own({}, release);
    own({}, release);
  });
  await expect(root.retryCleanup('construction:1')).rejects.toThrow('Failed to clean construction resources');
  expect(root.getCensus().records[0]).toMatchObject({ state: 'cleanup-failed', retained: 2 });
  isBusy.mockReturnValue(false);
  // A failed release keeps its clean-up function, so the same call can succeed later and bring
  // `retained` from 2 to 0.
  await root.retryCleanup('construction:1');
  expect(root.getCensus().records[0]).toMatchObject({ state: 'rolled-back', retained: 0 });
});

test('the root opens with the last lease, and tells each change once', async () => {
  const root = new ApplicationRoot();
  const heard: boolean[] = [];
  root.subscribeLifecycle(() => heard.push(root.getLifecycleState().isHeld));
  // Two holds but one change of state: subscribers hear `true` once, and `false` only when the
  // second lease goes.
  const [first, second] = [root.hold(), root.hold()];
  expect(await first.release()).toEqual({ kind: 'held' });
  // Releasing again gives the same promise, so a repeated call can't count as another lease.
  expect(first.release()).toBe(first.release());
  const receipt = await second.retryPreparation();
  receipt.assertCurrentLocal();
  expect(await second.release()).toEqual({ kind: 'open' });
  expect(heard).toEqual([true, false]);
  expect(() => receipt.assertCurrentLocal()).toThrow('Local receipt is stale');
  await expect(second.retryPreparation()).rejects.toThrow('Local lease has been released');
  root.reserveConstruction().settle(succeed);
  expect(root.getCensus().work).toMatchObject({ accepting: true, generation: 1 });
});

test('the root stays held when somebody can not bear its opening', async () => {
  const root = new ApplicationRoot();
  const refusal = new Error('Not yet');
  let isReady = false;
  // Throws at the opening only, so the hold itself goes through.
  root.subscribeLifecycle(() => {
    if (!root.getLifecycleState().isHeld && !isReady) throw refusal;
  });
  const lease = root.hold();
  // The failed release puts the root back to held and leaves the lease usable, so that it can be
  // released again.
  await expect(lease.release()).rejects.toBe(refusal);
  expect(root.getLifecycleState()).toEqual({ isHeld: true });
  expect(() => root.reserveConstruction()).toThrow(canceled);
  isReady = true;
  expect(await lease.release()).toEqual({ kind: 'open' });
  // This is a history: the refusal stays listed though the later opening succeeded.
  expect(root.getCensus().observerErrors).toEqual([refusal]);
});

test('nothing is constructed while the application does not run', async () => {
  const root = new ApplicationRoot(() => false);
  expect(() => root.reserveConstruction()).toThrow('Application SDK Root is not open');
  await expect(root.runConstruction(() => 1)).rejects.toThrow('Application SDK Root is not open');
  // The check comes before a record is added, so refused calls leave no trace in the census.
  expect(getStates(root)).toEqual([]);
});
