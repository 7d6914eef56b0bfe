/*
 * Tests the picture-in-picture hook with a fake window request, so that a test decides when a
 * window opens and when the user leaves it. `mountHook` mounts a small view and gives back the
 * fake windows, a log of callbacks and the means to activate and unmount. The tests activate,
 * open, then leave or unmount, and compare the log.
 */
import { isCancelError } from '@pelora/async';
import { createDeferred } from '@pelora/framework';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';

import type { PipWindow } from '../../shared';
import { useActivatePip } from './useActivatePip';

function mountHook() {
  const windows: { open(): void; leave(): void; close: PipWindow['close'] }[] = [];
  const heard: string[] = [];
  // Each request adds an entry to `windows`, in the order of the calls. `open` resolves that
  // request's promise, and `leave` runs the `onClose` the hook passed in.
  const requestPictureInPicture = ({ onClose }: { onClose: () => void }) => {
    const { promise, resolve } = createDeferred<PipWindow>();
    const close = vi.fn(async () => {});
    windows.push({ close, leave: onClose, open: () => resolve({ close, removeListenerClose: () => {} }) });
    return promise;
  };
  const hooks: ReturnType<typeof useActivatePip>[] = [];
  function View() {
    const activate = useActivatePip({ requestPictureInPicture, onPipClosed: () => heard.push('pip closed') });
    useEffect(() => void hooks.push(activate));
    return null;
  }
  const root = createRoot(document.createElement('div'));
  // Renders at once, effects included, so `hooks[0]` is there when a test first activates.
  flushSync(() => root.render(<View />));
  const activate = () => hooks[0]!(document.createElement('video'), () => heard.push('window closed'));
  return { windows, heard, activate, unmount: () => root.unmount() };
}

test('a window that was overtaken closes at once, and only the newest reports that the user left it', async () => {
  const { windows, heard, activate, unmount } = mountHook();
  // The second activation starts before the first window opens, which makes the first one stale.
  const [first, second] = [activate(), activate()];
  for (const pipWindow of windows) pipWindow.open();
  await expect(first).rejects.toSatisfy(isCancelError);
  await second;
  // Each window is left twice, yet one pair of entries is expected: the overtaken window stays
  // silent, and a repeated leave isn't reported again.
  for (const pipWindow of [...windows, ...windows]) pipWindow.leave();
  unmount();
  expect(heard).toEqual(['window closed', 'pip closed']);
  expect(windows[0]!.close).toHaveBeenCalledOnce();
  expect(windows[1]!.close).not.toHaveBeenCalled();
});

test('a window goes with its view, and is asked to close once', async () => {
  const { windows, heard, activate, unmount } = mountHook();
  const opening = activate();
  windows[0]!.open();
  const handle = await opening;
  unmount();
  // The unmount has asked for the close already, so this call must not reach the fake window
  // again.
  await handle.close();
  expect(heard).toEqual(['window closed']);
  expect(windows[0]!.close).toHaveBeenCalledOnce();
});
