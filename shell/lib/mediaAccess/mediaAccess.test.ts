/*
 * Checks when the system's media questions are asked, what they return and how long the loader
 * window lives. The helper starts the request without awaiting it, so a test can act while a
 * question is still open.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { deferred } from '@pelora/utils';
import { expect, test } from 'vitest';

import { processMediaAccess } from '.';

function ask(isMac: boolean, prepare: (platform: FakePlatform) => void) {
  const platform = new FakePlatform();
  // Has to come before the request, which reads the access statuses as soon as it is called.
  prepare(platform);
  const lines: string[] = [];
  const asking = processMediaAccess({
    platform,
    osInfo: { isMac },
    title: 'Client',
    minWidth: 1410,
    minHeight: 850,
    icon: 'icon.png',
    loaderUrl: 'file:///client/loader/index.html',
    log: { info: (line) => void lines.push(line) },
  });
  return { platform, lines, asking };
}

const withoutCamera = (platform: FakePlatform) => {
  platform.mediaStatus.camera = 'not-determined';
};

test('only macOS asks, and only for what it has not granted yet', async () => {
  const elsewhere = ask(false, withoutCamera);
  const granted = ask(true, () => {});
  // Access that needs no question counts as true, even with the camera undetermined outside macOS.
  expect([await elsewhere.asking, await granted.asking]).toEqual([
    [true, true],
    [true, true],
  ]);
  expect([elsewhere.platform.calls, granted.platform.calls]).toEqual([[], []]);
});

test('a window stands behind the question until it is answered', async () => {
  const answer = deferred<boolean>();
  const { platform, lines, asking } = ask(true, (desktop) => {
    withoutCamera(desktop);
    desktop.onMediaPrompt = () => answer.promise;
  });
  // No waiting is needed before this: the window and the question are both made before the request
  // first pauses.
  platform.window.emit('ready-to-show');
  expect([platform.window.isVisible(), platform.callsOf('mediaAccess.ask')]).toEqual([true, [['camera']]]);
  answer.resolve(false);
  // The camera comes first, and the microphone is true because it was not asked for.
  expect(await asking).toEqual([false, true]);
  expect([platform.window.isDestroyed(), lines]).toEqual([true, ['getMediaAccessStatus(camera) result false']]);
});

test('a question that fails takes the window away and is told', async () => {
  const { platform, asking } = ask(true, (desktop) => {
    withoutCamera(desktop);
    desktop.onMediaPrompt = () => Promise.reject(new Error('no prompt'));
  });
  await expect(asking).rejects.toThrow('no prompt');
  // The window is closed before the rejection reaches the caller.
  expect(platform.window.isDestroyed()).toBe(true);
});
