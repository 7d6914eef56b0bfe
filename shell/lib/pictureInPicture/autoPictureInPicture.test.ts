/*
 * Drives automatic picture-in-picture against a fake platform, with no browser and no real window.
 * `start` wires a shown window, the IPC and the feature together and answers the page's runs
 * itself. The tests then send page messages or window events and read from `runs` what the page
 * was last asked for: a target to float, or null to close. Runs are asynchronous, so `settle` has
 * to stand between a cause and its expectation.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { expect, test, vi } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { defineAutoPictureInPicture } from './defineAutoPictureInPicture';

/**
 * Resolves in a later turn of the event loop, once the waiting promise callbacks have run, so a
 * run and the follow-up that it causes are both over.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));
const target = { testId: 'speaker', streamId: 'stream' };

/** The page answers each run with true. `runs` holds the target of each, or null. */
function start({ isMac = false } = {}) {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  window.show();
  const runs: unknown[] = [];
  const sessions: unknown[] = [];
  // The values come in the parameter order of `updatePictureInPicture`: target, owner, session.
  window.page.onRun = (_fn, [wanted, , session], options) => {
    runs.push(wanted);
    sessions.push(session);
    // Opening a floating window needs a gesture of the user in the browser; closing one does not.
    expect(options?.userGesture).toBe(wanted !== null);
    return true;
  };
  const warn = vi.fn();
  const ipc = createTrustedIpc(platform.messages, window, { warn });
  const pictureInPicture = defineAutoPictureInPicture({ window, ipc, log: { warn }, osInfo: { isMac } });
  const receive = (channel: string, ...values: unknown[]) =>
    platform.messages.receive({ page: window.page, isMainFrame: true }, channel, ...values);
  return { window, runs, sessions, warn, pictureInPicture, receive };
}

test('the target floats while the window is in the background, also before a call is reported', async () => {
  const { window, runs, sessions, receive } = start();
  receive('set-auto-picture-in-picture-target', target);
  await settle();
  window.minimize();
  await settle();
  window.page.emit('media-started-playing'); // dealt with already
  await settle();
  window.restore();
  await settle();
  // Null while the window is still shown, the target once it is minimised, null after the restore.
  // The playback event added no run, since the page had already answered true.
  expect(runs).toEqual([null, target, null]);
  window.hide();
  await settle();
  expect(runs.at(-1)).toEqual(target);
  // Index 1 is the first stay in the background, index 3 the second. A dismissal is remembered by
  // session, so it must not carry over.
  expect(sessions[3]).not.toBe(sessions[1]);
});

test.each<[string, (client: ReturnType<typeof start>) => void]>([
  ['the end of the call', ({ receive }) => receive('call-status', { isCallActive: false })],
  ['a cleared target', ({ receive }) => receive('set-auto-picture-in-picture-target')],
  ['a reload', ({ window }) => window.page.reload()],
  ['the end of the client', ({ pictureInPicture }) => pictureInPicture.dispose()],
  ['the window coming back', ({ pictureInPicture }) => pictureInPicture.setWindowVisibility(true)],
])('%s closes the floating window', async (_name, end) => {
  const client = start();
  // Hidden before the target is named, the reverse of the order in the test above.
  client.window.hide();
  client.receive('set-auto-picture-in-picture-target', target);
  await settle();
  expect(client.runs.at(-1)).toEqual(target);
  end(client);
  await settle();
  expect(client.runs.at(-1)).toBeNull();
});

test('a window that could only be minimised instead of hidden comes back from the taskbar', async () => {
  const { window, runs, pictureInPicture, receive } = start();
  receive('set-auto-picture-in-picture-target', target);
  window.minimize();
  // Now the window counts as both hidden and minimised. Restoring it must clear both, or the video
  // would go on floating over a visible window.
  pictureInPicture.setWindowVisibility(false);
  await settle();
  expect(runs.at(-1)).toEqual(target);
  window.restore();
  await settle();
  expect(runs.at(-1)).toBeNull();
});

test('what changes during a run is made up for by one more', async () => {
  const { window, runs, receive } = start();
  window.hide();
  await settle();
  // Emptied in place, because `onRun` keeps pushing into this same array.
  runs.length = 0;
  // All three arrive in one turn: "a" starts a run, "b" and "c" come while it is under way, and
  // the one run that follows takes the latest, "c".
  for (const testId of ['a', 'b', 'c']) receive('set-auto-picture-in-picture-target', { ...target, testId });
  await settle();
  expect(runs).toEqual([
    { ...target, testId: 'a' },
    { ...target, testId: 'c' },
  ]);
});

test('a video that could not float yet is tried again when playback starts', async () => {
  const { window, receive, warn } = start();
  const run = vi.fn().mockResolvedValueOnce(false).mockRejectedValueOnce(new Error('refused')).mockResolvedValue(true);
  window.hide();
  await settle();
  // Replaced after the run caused by hiding has settled, so that run is not counted below.
  window.page.onRun = run;
  receive('set-auto-picture-in-picture-target', target);
  // The message causes the first run (false), the first event the second (refused), the second
  // event the third (true). The third event finds nothing left to do.
  for (let attempt = 0; attempt < 3; attempt += 1) {
    await settle();
    window.page.emit('media-started-playing');
  }
  await settle();
  expect(run).toHaveBeenCalledTimes(3);
  expect(warn.mock.calls).toEqual([['failed to update automatic picture-in-picture: refused']]);
});

test('what the page sends is checked, and the old target stays', async () => {
  const { window, runs, warn, receive } = start();
  // Accepted, but without the extra field: the last expectation would fail if `more` reached the
  // page.
  receive('set-auto-picture-in-picture-target', { ...target, more: 1 });
  // One character over the limit of 256.
  receive('set-auto-picture-in-picture-target', { ...target, testId: 'x'.repeat(257) });
  receive('set-auto-picture-in-picture-target', 'speaker');
  receive('call-status', { isCallActive: 'no' });
  expect(warn.mock.calls.flat()).toEqual([
    'blocked invalid automatic picture-in-picture target',
    'blocked invalid automatic picture-in-picture target',
    'blocked invalid automatic picture-in-picture call status',
  ]);
  window.hide();
  await settle();
  expect(runs.at(-1)).toEqual(target);
});

test('on macOS a window that lies behind others counts as hidden once it has lost the focus', async () => {
  // `setImmediate` stays real, as `settle` would otherwise never resolve.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { window, runs, receive } = start({ isMac: true });
  receive('set-auto-picture-in-picture-target', target);
  window.focus();
  // The event alone, while the window still reports itself visible and focused: the delayed check
  // must leave it as shown.
  window.emit('hide');
  vi.runAllTimers();
  await settle();
  expect(runs).not.toContainEqual(target);
  window.emit('hide');
  // The focus goes after the event but before the check runs, which now counts the window as
  // hidden.
  window.blur();
  vi.runAllTimers();
  await settle();
  expect(runs.at(-1)).toEqual(target);
  vi.useRealTimers();
});
