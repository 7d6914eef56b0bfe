/*
 * Drives whole applications through start, shutdown and destruction, mostly with fakes that write
 * each step to a shared `log`, so that order can be compared line by line. Deferred promises hold
 * a step open while something else happens, and mocks that throw only once show what a second
 * attempt repeats. The cases go from the regular course to refused configurations, interrupted and
 * failed starts, failed shutdowns and late registrations.
 */
import { createDeferred } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { createApplicationSdk } from './createApplicationSdk';
import { createRecordingApplication } from './fakes';

const nothing = () => {};

test('everything starts and ends in order', async () => {
  const { sdk, log } = createRecordingApplication({
    initialize: () => log.push('initialize'),
    subscribeShutdown: () => {
      log.push('subscribe');
      return () => log.push('unsubscribe');
    },
  });
  const { lifecycle, bindings, root } = sdk;
  // Never reports a result, so it is still open when the shutdown comes; the function it returns
  // is the cancellation.
  const pending = { executeOperation: () => () => log.push('command cancelled') };
  lifecycle.own(() => log.push('disposer'));
  // Registered ahead of the ordinary callbacks and still expected after them: the `order` option
  // decides, not the registration.
  lifecycle.onShutdown(() => log.push('last'), { order: 'last' });
  // The wait before logging shows that callbacks run one after another; side by side, the second
  // would be logged first.
  lifecycle.onShutdown(async (reason) => {
    await Promise.resolve();
    log.push(`first ordinary: ${reason}`);
  });
  lifecycle.onShutdown(() => log.push('second ordinary'));
  lifecycle.onShutdownSync(() => log.push('at once'));
  lifecycle.onStart(() => {
    log.push('start callback');
    return () => log.push('end of the start callback');
  });
  bindings.effect(() => {
    log.push('effect on');
    return () => log.push('effect off');
  });

  expect(sdk.state.phase).toBe('created');
  expect(await sdk.start()).toEqual({ status: 'started' });
  // `splice(0)` also empties the log, so the next comparison sees only what came later.
  expect(log.splice(0)).toEqual(['initialize', 'storage: start', 'subscribe', 'start callback', 'effect on']);

  // Possible only after the start, when the root is open. The names are expected back in reverse.
  for (const name of ['A', 'B', 'C']) {
    const reservation = root.reserveConstruction();
    reservation.own({ name }, () => log.push(`${name} destroyed`));
    reservation.settle({ kind: 'success' });
  }
  sdk.commands.execute(pending, undefined).promise.catch((error: Error) => log.push(error.message));

  const shutdown = sdk.shutdown('user-close');
  // Compared without an `await` in between, so these steps must all have happened before
  // `shutdown` returned.
  const atOnce = ['at once', 'effect off', 'storage: captureAndFreeze', 'storage: journalSync', 'command cancelled'];
  expect(log.splice(0)).toEqual(atOnce);
  const report = await shutdown;
  // Settings are captured a second time after the callbacks, now with `flush` in place of
  // `journalSync`. The last four lines follow the order of registration: the constructor's own,
  // the test's, then the two from the start.
  expect(log).toEqual([
    'Application SDK operation canceled',
    'first ordinary: user-close',
    'second ordinary',
    'storage: captureAndFreeze',
    'storage: flush',
    'C destroyed',
    'B destroyed',
    'A destroyed',
    'last',
    'storage: close',
    'disposer',
    'unsubscribe',
    'end of the start callback',
  ]);
  expect(report).toEqual({ reason: 'user-close', errors: [], status: 'completed', unsavedData: false });
  expect(Object.isFrozen(report.errors)).toBe(true);
  expect(sdk.state).toMatchObject({ phase: 'stopped', lastShutdown: report });
  // The same promise, not just an equal report: a completed shutdown is not run again.
  expect(sdk.shutdown()).toBe(shutdown);
});

// Among the rows, an id of blanks counts as missing, and `null` is not taken for storage left out.
test.each([
  { applicationId: ' ', variant: 'desktop' },
  { applicationId: 'x', variant: 'phone' },
  { applicationId: 'x', variant: 'web', storage: { namespace: '' } },
  { applicationId: 'x', variant: 'web', storage: null },
  undefined,
])('the configuration %j is refused', (configuration) => {
  expect(() => createApplicationSdk(configuration as never)).toThrow('Invalid application SDK configuration');
});

test('a shutdown overtakes the start', async () => {
  const initialized = createDeferred();
  const { sdk, log } = createRecordingApplication({ initialize: () => initialized.promise });
  const start = sdk.start();
  // One turn lets the start get into `initialize`. Without it the start would be cancelled before
  // the host was called, and the check after `initialize` would go untested.
  await Promise.resolve();
  const shutdown = sdk.shutdown();
  initialized.resolve();
  expect(await start).toEqual({ status: 'failed', errors: [new Error('Application SDK start canceled')] });
  expect(await shutdown).toMatchObject({ status: 'completed' });
  // The start was waiting in `initialize` when the phase changed, so it must give up before the
  // next step.
  expect(log).not.toContain('storage: start');
  const afterwards = [new Error('Application SDK cannot be started after shutdown')];
  expect(await sdk.start()).toEqual({ status: 'failed', errors: afterwards });
  expect(sdk.state.phase).toBe('stopped');
});

test('a failed start ends what had begun', async () => {
  const { sdk, log } = createRecordingApplication();
  const failure = new Error('No module');
  // Registered before the failing callback, so it is already on when the start fails and has to be
  // switched off, ahead of the storage.
  sdk.bindings.effect(() => () => log.push('effect off'));
  sdk.lifecycle.onStart(() => {
    throw failure;
  });
  expect(await sdk.start()).toEqual({ status: 'failed', errors: [failure] });
  expect(log).toEqual(['storage: start', 'effect off', 'storage: close']);
  expect(sdk.state.phase).toBe('failed');
});

test('nothing is torn down until a failed callback has succeeded', async () => {
  const { sdk, log } = createRecordingApplication();
  // Throws at the first call only; the second shutdown finds it working.
  const hangUp = vi.fn<() => void>().mockImplementationOnce(() => {
    throw new Error('Still in a call');
  });
  const other = vi.fn<() => void>();
  sdk.lifecycle.onShutdown(hangUp);
  sdk.lifecycle.onShutdown(other);
  sdk.lifecycle.own(() => log.push('disposer'));
  await sdk.start();

  // Unsaved data is reported although no write failed: with storage, a callback that failed may
  // have left settings uncaptured.
  expect(await sdk.shutdown()).toMatchObject({
    status: 'failed',
    unsavedData: true,
    errors: [new Error('Still in a call')],
  });
  expect(log).not.toContain('disposer');
  expect(await sdk.shutdown()).toMatchObject({ status: 'completed', unsavedData: false });
  // The second shutdown repeats the failed callback but not the one that had succeeded.
  expect([hangUp.mock.calls.length, other.mock.calls.length]).toEqual([2, 1]);
  expect(log.filter((line) => line === 'disposer')).toHaveLength(1);
});

test('settings that could not be written keep the page alive, unless it is destroyed', async () => {
  const { sdk, log, fail } = createRecordingApplication();
  sdk.lifecycle.onShutdown(() => log.push('last'), { order: 'last' });
  sdk.lifecycle.own(() => log.push('disposer'));
  await sdk.start();
  // Stays in force, so the flush fails again during `destroy`.
  fail.add('flush');
  expect(await sdk.shutdown()).toMatchObject({ status: 'failed', unsavedData: true });
  expect(sdk.state.phase).toBe('failed');
  expect(log).not.toContain('disposer');

  const report = await sdk.destroy();
  // Just one error, because each pass collects its own list; the failure of the first shutdown is
  // not carried over.
  expect(report).toMatchObject({ status: 'failed', unsavedData: true, errors: [new Error('flush failed')] });
  expect(log.at(-1)).toBe('disposer');
  // Destroying accepts the loss and runs the disposers, but `last` callbacks need everything
  // saved.
  expect(log).not.toContain('last');
  expect(sdk.state.phase).toBe('destroyed');
  expect(await sdk.destroy()).toBe(report);
});

test('without storage a failure is reported, and everything ends all the same', async () => {
  const sdk = createApplicationSdk({ applicationId: 'test', variant: 'desktop' });
  const dispose = vi.fn<() => void>();
  const failure = new Error('Still in a call');
  sdk.lifecycle.onShutdown(() => Promise.reject(failure));
  sdk.lifecycle.own(dispose);
  await sdk.start();
  const shutdown = sdk.shutdown();
  // The report has no `unsavedData` at all without storage; `false` would fail this comparison.
  expect(await shutdown).toEqual({ reason: 'manual', errors: [failure], status: 'failed' });
  expect(dispose).toHaveBeenCalledOnce();
  // With nothing left to save, the failed shutdown is final, and a further call gets the same
  // promise.
  expect(sdk.shutdown()).toBe(shutdown);
});

test('who takes part in the shutdown may not wait for it', async () => {
  const { sdk } = createRecordingApplication();
  const refusals: string[] = [];
  // Keeps the message of each refusal, and resolves either way, so the test can wait for it.
  const join = () =>
    sdk.shutdown().then(nothing, (error: Error) => {
      refusals.push(error.message);
    });
  const joined = createDeferred();
  const isSaved = createDeferred();
  sdk.lifecycle.onShutdown(async () => {
    // Called while the callback itself is running, which gives the first refusal. A callback that
    // really waited here would block the shutdown that waits for it.
    joined.resolve(join());
    await isSaved.promise;
  });
  await sdk.start();
  const shutdown = sdk.shutdown();
  await joined.promise;
  // Now asked from outside any disposer, but the callback still hangs on `isSaved`, so the second
  // refusal applies.
  await join();
  isSaved.resolve();
  await shutdown;
  expect(refusals).toEqual([
    'A disposer cannot await its own application SDK lifecycle',
    'Application SDK lifecycle cannot be joined while shutdown cleanup is pending',
  ]);
});

test('a construction that could not be undone is tried again by the next shutdown', async () => {
  const { sdk } = createRecordingApplication();
  await sdk.start();
  // Fails once, which leaves the construction in the root for the next shutdown to retry.
  const destroyStore = vi.fn<() => void>().mockImplementationOnce(() => {
    throw new Error('Busy');
  });
  await sdk.root.runConstruction(({ own }) => own({}, destroyStore));
  const report = await sdk.shutdown();
  expect(report).toMatchObject({ status: 'failed', unsavedData: true });
  // The root's clean-up wraps its failures, even a single one, in an `AggregateError`.
  expect(report.errors).toEqual([new AggregateError([new Error('Busy')], 'Application Root cleanup failed')]);
  expect(await sdk.shutdown()).toMatchObject({ status: 'completed' });
  expect(destroyStore).toHaveBeenCalledTimes(2);
});

test('registrations end with the application, and late ones are ended at once', async () => {
  const { sdk } = createRecordingApplication();
  const once = vi.fn<() => void>();
  const early = sdk.lifecycle.own(once);
  early();
  // A second call of the same end has no effect, as the count of 1 below shows.
  early();
  const dropped = vi.fn<() => void>();
  // Ended before the start, so the callback never runs.
  sdk.lifecycle.onStart(dropped)();
  await sdk.start();
  const late = vi.fn<() => void>();
  // After the start the callback runs at once, so `cancel` already has its clean-up to call.
  const cancel = sdk.lifecycle.onStart(() => late);
  cancel();
  expect(late).toHaveBeenCalledOnce();
  await sdk.shutdown();
  // The shutdown adds no calls: what was ended by hand is not ended again.
  expect([once.mock.calls.length, dropped.mock.calls.length, late.mock.calls.length]).toEqual([1, 0, 1]);

  // A disposer given to an ended application is called at once, while the other registrations are
  // refused with an error.
  sdk.lifecycle.own(once);
  expect(once).toHaveBeenCalledTimes(2);
  expect(() => sdk.lifecycle.onStart(nothing)).toThrow('Application SDK is closed or suspended');
  expect(() => sdk.lifecycle.onShutdown(nothing)).toThrow('Application SDK is closed');
  expect(() => sdk.services.createRequestSignal()).toThrow('Application SDK is not running');
});
