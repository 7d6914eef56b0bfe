/*
 * Runs createVideoElement in a real browser against a camera stream, a source that can't play and
 * no source at all.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { createVideoElement, releaseVideoElement } from './index';

afterEach(() => {
  vi.useRealTimers();
});

test('a stream plays, muted and in its own size', async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: { width: 320, height: 180 } });
  const video = await createVideoElement({ srcObject: stream });
  expect([video.paused, video.muted, video.width, video.height]).toEqual([false, true, 320, 180]);
  releaseVideoElement(video);
  expect(video.paused).toBe(true);
  // Releasing the video leaves the tracks live, so the test ends the camera stream itself.
  for (const track of stream.getTracks()) track.stop();
});

test('a file that is no video, and two sources at once, are errors', async () => {
  const source = 'data:text/plain,no video';
  await expect(createVideoElement({ source })).rejects.toThrow(`(source: ${source})`);
  await expect(createVideoElement({ source, srcObject: new MediaStream() })).rejects.toThrow('not both');
});

test('a video that never comes is given up after 15 seconds', async () => {
  // Only these two are faked, so other work of the browser goes on as usual. Without a source no
  // media event comes, and the timeout alone ends the wait.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const failure = expect(createVideoElement({})).rejects.toThrow('Video load timeout');
  vi.advanceTimersByTime(15_000);
  await failure;
});
