/*
 * Runs the whole root in a browser page and checks how it ends: on unload, after a screen has
 * failed, after a failed shutdown, and without a shell. The tests read the outcome from what the
 * shell was sent, from the page's phase, and from unload(), which tells whether the page still
 * holds its unload.
 */
import { deferred } from '@pelora/utils';
import { types } from 'mobx-state-tree';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { IN_WORKSPACE, startTestPage } from '../testing';

/** True when the page holds its unload. */
const unload = () =>
  !window.dispatchEvent(
    Object.defineProperty(new Event('beforeunload', { cancelable: true }), 'returnValue', { writable: true }),
  );

test('a page that is to go ends in order, saves, and only then tells the shell', async () => {
  const { root, shell, show } = await startTestPage({ stored: IN_WORKSPACE });
  show(<button type="button">Somewhere</button>);
  await expect.element(page.getByRole('button')).toBeVisible();
  await root.appSettingsCommands.setWidthAside(412);

  const order: string[] = [];
  const hook = () => order.push(`hook, inert: ${root.container.inert}`);
  root.registerUniqueShutdownHook(hook);
  // Registering the same hook again replaces the first registration, so `order` has one entry for
  // it.
  root.registerUniqueShutdownHook(hook);
  root.constructOwned(() => ({ destroy: () => order.push('older') }));
  // Made last, so it ends first. Its unbinding function runs before its destroy(), while the
  // object is still whole.
  root.constructOwned(
    () => ({ destroy: () => order.push('newer') }),
    () => () => order.push('unbound'),
  );

  expect(unload()).toBe(true);
  expect(shell.sent('sendSessionCleanupComplete')).toEqual([]);
  await root.unloadOrchestrator.close();
  expect(order).toEqual(['hook, inert: true', 'unbound', 'newer', 'older']);
  // The width of 412 set above must have reached the storage by the time close() resolves.
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"widthAside":412');
  expect(shell.sent('sendSessionCleanupComplete')).toHaveLength(1);
  // Once all has ended there is nothing left to hold the page for.
  expect(unload()).toBe(false);
});

/**
 * Shows a component that throws while rendering. With `isStuck`, a shutdown hook waits for `end`,
 * so the application cannot finish ending until the test resolves it.
 */
async function failScreen({ isStuck = false } = {}) {
  const reported: unknown[] = [];
  const listening = new AbortController();
  onTestFinished(() => listening.abort());
  // Before all others, for whom it would be a failure of the test.
  const report = (event: ErrorEvent) => {
    event.stopImmediatePropagation();
    reported.push(event.error);
  };
  // The controller itself serves as the options object, because it has a `signal` property. Its
  // abort() removes the listener.
  window.addEventListener('error', report, listening);
  const startAnew = vi.fn();
  const { root, show } = await startTestPage({ stored: IN_WORKSPACE, startAnew });
  const end = deferred();
  if (isStuck) root.addShutdownHook(() => end.promise);
  const failure = new Error('A field is missing');
  const Failing = () => {
    throw failure;
  };
  show(<Failing />);
  return { root, startAnew, failure, reported, end };
}

test('a screen that fails ends the application in order, and then has the page loaded anew', async () => {
  const { root, startAnew, failure, reported } = await failScreen();
  // The second argument is true when the application has ended in order, and false when the reload
  // did not wait for that.
  await expect.poll(() => startAnew.mock.calls).toEqual([[failure, true]]);
  expect([reported, root.applicationPage.state.phase, unload()]).toEqual([[failure], 'stopped', false]);
});

test('after a screen has failed, the page is loaded anew although the application never ends', async () => {
  // Taken before the spy is set; otherwise the mock below would call itself.
  const { setTimeout: start } = globalThis;
  const timers = vi.spyOn(globalThis, 'setTimeout');
  onTestFinished(() => timers.mockRestore());
  // Only the delay of 20,000 ms shrinks to 0. Other timers keep theirs.
  timers.mockImplementation((run, ms) => start(run, ms === 20_000 ? 0 : ms));
  const { root, startAnew, failure, end } = await failScreen({ isStuck: true });
  await expect.poll(() => startAnew.mock.calls).toEqual([[failure, false]]);
  expect([root.applicationPage.state.phase, unload()]).toEqual(['shutting-down', false]);
  // Lets the waiting hook go, so that the shutdown still completes before the test is over.
  end.resolve();
  await expect.poll(() => root.applicationPage.state.phase).toBe('stopped');
});

test('after a shutdown that failed the shell is not told that all is clean', async () => {
  const { root, shell } = await startTestPage({ stored: IN_WORKSPACE });
  const Child = types.model({});
  const owned = root.constructOwnedModel(() => Child.create());
  // The model that the root owns becomes a child of another tree, and this makes its end fail
  // until drop() takes it out.
  const parent = types
    .model({ child: types.maybe(Child) })
    .actions((self) => ({ drop: () => void (self.child = undefined) }))
    .create({ child: owned });

  await expect(root.unloadOrchestrator.close()).rejects.toThrow('Application shutdown failed');
  expect(shell.sent('sendSessionCleanupComplete')).toEqual([]);
  // With the cause gone, the shutdown at the test's end gets through.
  parent.drop();
});

test('without a shell the page goes without a question, and keeps running if it stays after all', async () => {
  const { root } = await startTestPage({ stored: IN_WORKSPACE, shellApi: { isMocked: true } });
  expect(unload()).toBe(false);
  // Lets work queued by the unload run first, so that an unwanted shutdown would show.
  await Promise.resolve();
  expect(root.isRunning()).toBe(true);
});
