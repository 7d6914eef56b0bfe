/*
 * Checks who may close a picture-in-picture window and who hears that it was left, with a fake
 * browser in place of the native function. Each request puts a window in `windows`, and the test
 * decides when it opens and when the user leaves it.
 */
import { createDeferred } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { createPictureInPictureRequester } from './createPictureInPictureRequester';

/**
 * An empty object is enough: the requester only uses the video as a key and hands it on.
 */
const video = {} as HTMLVideoElement;

/** A browser whose windows open when `open` is called for them, in the order of the requests. */
function createBrowser() {
  const windows: { open(): void; leave(): void; close: ReturnType<typeof vi.fn<() => Promise<void>>> }[] = [];
  const requester = createPictureInPictureRequester(async (_video, leave) => {
    const opened = createDeferred();
    const close = vi.fn<() => Promise<void>>(async () => {});
    windows.push({ open: opened.resolve, leave, close });
    await opened.promise;
    return { close, removeListenerClose: () => {} };
  });
  return { windows, ...requester };
}

test('a window that opens after the end of its request closes at once', async () => {
  const { windows, request, stop } = createBrowser();
  const asked = request({ video, onClose: () => {} });
  // Attached before `stop`, which rejects the request; otherwise the rejection would come with
  // nobody to handle it.
  const refusal = expect(asked).rejects.toThrow('Picture-in-picture request canceled');
  await stop();
  await refusal;
  // There is no handle to close until the native promise resolves.
  expect(windows[0]?.close).not.toHaveBeenCalled();
  windows[0]?.open();
  await vi.waitFor(() => expect(windows[0]?.close).toHaveBeenCalledTimes(1));
});

test('only the newest request for a video closes its window', async () => {
  const { windows, request } = createBrowser();
  const requests = [request({ video, onClose: () => {} }), request({ video, onClose: () => {} })];
  // Both windows are listed already, since a request reaches the native function before its first
  // wait.
  for (const { open } of windows) open();
  const [older, newer] = await Promise.all(requests);
  await older?.close();
  expect(windows[0]?.close).not.toHaveBeenCalled();
  windows[1]?.close.mockRejectedValueOnce(new Error('busy'));
  // Two calls at once share one attempt and its failure. The failure clears that attempt, so the
  // next call tries again, which makes two in all.
  await expect(Promise.all([newer?.close(), newer?.close()])).rejects.toThrow('busy');
  await newer?.close();
  expect(windows[1]?.close).toHaveBeenCalledTimes(2);
});

test('the user leaves a window once, and a released one in silence', async () => {
  const { windows, request, stop } = createBrowser();
  const onClose = vi.fn<() => void>();
  const requests = [request({ video, onClose }), request({ video, onClose })];
  for (const { open } of windows) open();
  const [, released] = await Promise.all(requests);
  released?.removeListenerClose();
  for (const { leave } of [...windows, ...windows]) leave();
  expect(onClose).toHaveBeenCalledTimes(1);
  await stop();
  // Leaving and releasing each took their window off the list that `stop` works through.
  expect(windows[1]?.close).not.toHaveBeenCalled();
});

test('a browser without such windows says so', async () => {
  await expect(createPictureInPictureRequester().request({ video, onClose: () => {} })).rejects.toThrow(
    'requestPictureInPicture is not supported',
  );
});
