/*
 * Runs the capture functions on the browser's own `getUserMedia`, held back behind a gate. Each
 * test calls `permit` early or late, and so decides whether a request is cancelled or timed out
 * before its stream comes. The streams that come are collected in `streams`, where tests read the
 * states of their tracks and the cleanup stops them.
 */
import { isCancelError } from '@pelora/async';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import {
  addEventListenerInactiveMediaStream,
  CancelableUserMediaRequester,
  getUserMediaWithTimeout,
  MediaStreamConstraintsUpdater,
} from './index';

/** The streams that the browser has given, also those that nobody waited for any more. */
let streams: MediaStream[];
/** Until it is called, the browser asks the user for permission. */
let permit: () => void;

beforeEach(() => {
  streams = [];
  const { promise: permission, resolve } = Promise.withResolvers<void>();
  permit = resolve;
  // Taken before the spy is set: afterwards this would be the mock, which would call itself
  // without end.
  const getUserMedia = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (constraints) => {
    await permission;
    const stream = await getUserMedia(constraints);
    streams.push(stream);
    return stream;
  });
});

afterEach(() => {
  vi.restoreAllMocks();
  // Also stops what a failed test left running, so no camera stays open for the next one.
  for (const track of streams.flatMap((stream) => stream.getTracks())) track.stop();
});

/** The width that the camera was last asked for. What it gives also depends on others who use it, in other pages. */
const widthOf = (track: MediaStreamTrack) => track.getConstraints().width;

const states = () => streams.flatMap((stream) => stream.getTracks()).map(({ readyState }) => readyState);

test('a request replaced while the browser asks for permission leaves no camera open', async () => {
  const requester = new CancelableUserMediaRequester();
  // The handler is attached at once and turns the rejection into a value, so it never counts as
  // unhandled.
  const replaced = requester.request().catch((error: unknown) => error);
  const wanted = requester.requestVideoTrack();
  expect(await replaced).toSatisfy(isCancelError);
  permit();
  const track = await wanted;
  // Two streams come although one request was cancelled: the cancel does not take back the call to
  // the browser.
  await expect.poll(states).toHaveLength(2);
  // Sorted, because either stream may come first. Polled, because the replaced one is stopped only
  // after it has come.
  await expect.poll(() => states().toSorted()).toEqual(['ended', 'live']);
  expect([track.readyState, requester.requested]).toEqual(['live', false]);
});

test('a stream that comes after the time limit is stopped', async () => {
  // The gate is still closed, so the limit of 1 ms surely passes first.
  await expect(getUserMediaWithTimeout({ video: true }, { waitTimeout: 1 })).rejects.toThrow(
    'Waiting time is ending for constraints {"video":true}',
  );
  permit();
  await expect.poll(states).toEqual(['ended']);
});

// Empty options ask for video without sound. The camera opens, no audio track is found, and the
// stream is stopped before the error is thrown, so its state needs no polling.
test('a request without a microphone gives no sound and leaves the camera off', async () => {
  permit();
  await expect(new CancelableUserMediaRequester().requestAudioTrack({})).rejects.toThrow('no track of this kind');
  expect(states()).toEqual(['ended']);
});

test('a running camera changes its size, and keeps it when it refuses', async () => {
  permit();
  const track = await new CancelableUserMediaRequester().requestVideoTrack({ constraintOptions: { width: 640 } });
  const updater = new MediaStreamConstraintsUpdater();
  expect(await updater.updateConstraintsVideoTrack(track, { width: 320, height: 240 })).toBe(track);
  expect(widthOf(track)).toBe(320);
  // No camera is that wide, so the browser refuses. The update still fulfils, and the track keeps
  // the 320 from before.
  await updater.updateConstraintsVideoTrack(track, { minWidth: 100_000 });
  expect([widthOf(track), updater.requested]).toEqual([320, false]);
});

test('a cancelled update changes no further track', async () => {
  permit();
  const [first, second] = await Promise.all(
    [1, 2].map(() => new CancelableUserMediaRequester().requestVideoTrack({ constraintOptions: { width: 640 } })),
  );
  const updater = new MediaStreamConstraintsUpdater();
  const update = updater.updateConstraints(new MediaStream([first!, second!]), { width: 320 });
  // Cancels before the first track is done. The updater's counter moves on, so the check before
  // the second track says no and that one stays at 640.
  updater.cancelRequest();
  await expect(update).rejects.toSatisfy(isCancelError);
  await updater.updateConstraintsVideoTrack(first!, { width: 160 });
  expect([first!, second!].map(widthOf)).toEqual([160, 640]);
});

test('the end of a stream is heard until the listener is removed', async () => {
  permit();
  const ended = vi.fn();
  const forgotten = vi.fn();
  const stream = await new CancelableUserMediaRequester().request();
  // Registers and removes in one go: the second pair of parentheses calls the returned function.
  addEventListenerInactiveMediaStream(stream, forgotten)();
  const isOver = new Promise<void>((resolve) => {
    addEventListenerInactiveMediaStream(stream, () => {
      ended();
      resolve();
    });
  });
  // `stop` fires no `ended` event on the track itself, so the one call expected below comes from
  // the stream's `inactive`.
  for (const track of stream.getTracks()) track.stop();
  await isOver;
  expect([ended.mock.calls.length, forgotten.mock.calls.length]).toEqual([1, 0]);
});
