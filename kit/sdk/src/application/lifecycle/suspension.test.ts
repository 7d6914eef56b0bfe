/*
 * Checks the pause of the whole application through the log that hooks and storage share. Each
 * test registers hooks that write a line when they sleep, wake or commit, then compares the lines
 * with the expected order. Failures come from mocks that reject once, and deferred promises hold a
 * hook halfway so that a shutdown can fall into the middle of a step.
 */
import { createDeferred } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { createRecordingApplication } from '../fakes';

type Hook = { suspend: () => unknown; resume: () => unknown; commit: () => void };

async function start(host?: Parameters<typeof createRecordingApplication>[0]) {
  const application = createRecordingApplication(host);
  const { sdk, log } = application;
  const addHook = (name: string, hook: Partial<Hook> = {}) =>
    sdk.lifecycle.onSuspend({
      suspend: () => {
        // Written before the hook's own function runs, so a failing or waiting hook is in the log
        // too.
        log.push(`${name} sleeps`);
        return hook.suspend?.();
      },
      resume: () => {
        log.push(`${name} wakes`);
        return hook.resume?.();
      },
      commit: () => {
        log.push(`${name} runs`);
        hook.commit?.();
      },
    });
  await sdk.start();
  // Empties the array in place, because the application goes on writing to this very one. The
  // lines of the start are dropped.
  log.length = 0;
  return { ...application, addHook };
}

test('the page of the desktop is never suspended', async () => {
  const { sdk } = await start({ canSuspend: () => false });
  expect(() => sdk.lifecycle.suspend()).toThrow('Application SDK suspension was not admitted');
  expect(sdk.state.isSuspended).toBe(false);
});

test('the pause lasts until the last holder lets go, and ends in reverse order', async () => {
  const { sdk, log, addHook } = await start();
  addHook('A');
  addHook('B');
  const first = sdk.lifecycle.suspend();
  const second = sdk.lifecycle.suspend();
  await Promise.all([first.prepared, second.prepared]);
  // Expected before the first hook sleeps and again after the last, with the flush behind the
  // second pair. Two holders cause one pause, so no hook is listed twice.
  const capture = ['storage: captureAndFreeze', 'storage: journalSync'];
  // `splice(0)` returns the lines and empties the log, so the next check sees new ones only.
  expect(log.splice(0)).toEqual([...capture, 'A sleeps', 'B sleeps', ...capture, 'storage: flush']);
  expect(sdk.state.isSuspended).toBe(true);
  expect(() => sdk.root.reserveConstruction()).toThrow('Application SDK Root is not open');
  expect(() => addHook('late')).toThrow('Application SDK is closed or suspended');

  // One lease of two is gone, so nothing may wake yet.
  await first.resume();
  expect(log).toEqual([]);
  await second.resume();
  // Both hooks wake before either commits, and the commits follow the order of waking.
  expect(log).toEqual(['B wakes', 'A wakes', 'B runs', 'A runs', 'storage: resume']);
  expect(sdk.state.isSuspended).toBe(false);
  // Settled right away, so that the reservation doesn't stay open.
  sdk.root.reserveConstruction().settle({ kind: 'success' });
  await expect(first.retryPreparation()).rejects.toThrow('Application SDK suspension is no longer held');
});

test('a retried pause calls only those who failed', async () => {
  const { sdk, log, addHook } = await start();
  // Rejects on the first call only; the second returns undefined, which lets the retry succeed.
  const suspend = vi.fn<() => unknown>().mockRejectedValueOnce(new Error('Busy'));
  addHook('A', { suspend });
  addHook('B');
  const handle = sdk.lifecycle.suspend();
  await expect(handle.prepared).rejects.toEqual(
    new AggregateError([new Error('Busy')], 'Application SDK suspend failed'),
  );
  log.length = 0;
  await handle.retryPreparation();
  // B left `needsPause` when it fell asleep, so the retry passes it by.
  expect(log).toEqual(['A sleeps', 'storage: captureAndFreeze', 'storage: journalSync', 'storage: flush']);
});

test('who can not wake takes the others back into the pause', async () => {
  const { sdk, log, addHook } = await start();
  const resume = vi.fn<() => unknown>().mockRejectedValueOnce(new Error('No network'));
  addHook('A', { resume });
  addHook('B');
  const handle = sdk.lifecycle.suspend();
  await handle.prepared;
  log.length = 0;
  await expect(handle.resume()).rejects.toThrow('Application SDK resume failed');
  // A goes back to sleep right after its own failure, B only in the roll-back at the end. No line
  // says `runs`, since an error keeps the commits from starting.
  expect(log.splice(0)).toEqual([
    'B wakes',
    'A wakes',
    'A sleeps',
    // The storage was awake too.
    'storage: captureAndFreeze',
    'storage: journalSync',
    'B sleeps',
  ]);
  expect(sdk.state.isSuspended).toBe(true);
  // The lease went with the first attempt, so the count is still zero and this call tries again.
  await handle.resume();
  expect(sdk.state.isSuspended).toBe(false);
});

test('a shutdown within the pause leaves everything asleep', async () => {
  const { sdk, addHook, log } = await start();
  // Keeps A in the middle of falling asleep until the shutdown has begun.
  const isPaused = createDeferred();
  addHook('A', { suspend: () => isPaused.promise });
  const handle = sdk.lifecycle.suspend();
  const shutdown = sdk.shutdown();
  isPaused.resolve();
  // The hook itself succeeds; the handle rejects because the application is ending by the time the
  // preparation is done.
  await expect(handle.prepared).rejects.toThrow('Application SDK suspend canceled');
  expect(await shutdown).toMatchObject({ status: 'completed' });
  expect(log).not.toContain('A wakes');
  expect(sdk.state.isSuspended).toBe(true);
  // Resolves without waking anyone, as the suspension is over.
  await handle.resume();
  expect(sdk.state.phase).toBe('stopped');
});

test('a shutdown while the page wakes sends it back to sleep', async () => {
  const { sdk, addHook, log } = await start();
  const isAwake = createDeferred();
  const hasBegun = createDeferred();
  addHook('A');
  addHook('B', {
    resume: () => {
      hasBegun.resolve();
      return isAwake.promise;
    },
  });
  const handle = sdk.lifecycle.suspend();
  await handle.prepared;
  log.length = 0;
  const resumed = handle.resume();
  // Makes sure that B has begun to wake before the shutdown starts.
  await hasBegun.promise;
  const shutdown = sdk.shutdown();
  isAwake.resolve();
  await Promise.all([resumed, shutdown]);
  // B finishes waking after the end was declared and is put back to sleep. A doesn't appear, since
  // the loop stops before its turn. The filter leaves out the lines of the storage.
  expect(log.filter((line) => /^[AB] /.test(line))).toEqual(['B wakes', 'B sleeps']);
});
