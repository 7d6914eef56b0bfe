/*
 * Checks what needs no real camera: tables of input and result for the pure functions, and
 * hand-made tracks with only the members that the tested function reads. The mocks on those tracks
 * count and record the calls, which shows what was skipped, refused or repeated.
 */
import { afterEach, expect, test, vi } from 'vitest';

import {
  applyAdvancedCapabilities,
  createMediaStreamConstraints,
  hasSomeCapability,
  resolvePanTiltZoomPosition,
  stopTrack,
  type CaptureOptions,
} from './index';

afterEach(() => vi.useRealTimers());

// Sound depends on the device id: `audio: true` alone gives false. `echoCancellation: false`
// stays, since only video members are dropped when falsy. A width of 0 is dropped, and video with
// no member left becomes plain true.
test.each<[CaptureOptions, MediaStreamConstraints]>([
  [{}, { audio: false, video: true }],
  [
    { audio: true, video: false },
    { audio: false, video: false },
  ],
  [
    { audioDeviceId: 'mic', echoCancellation: false, sampleRate: 16000, video: false },
    { audio: { deviceId: { exact: 'mic' }, echoCancellation: false, sampleRate: 16000 }, video: false },
  ],
  [
    { audio: false, audioDeviceId: 'mic', videoDeviceId: '', width: 0 },
    { audio: false, video: true },
  ],
  [
    { videoDeviceId: 'cam', width: 1280, maxWidth: 1920, minHeight: 360, aspectRatio: 1.5 },
    {
      audio: false,
      video: {
        deviceId: { exact: 'cam' },
        width: { ideal: 1280, max: 1920 },
        height: { min: 360 },
        aspectRatio: { ideal: 1.5 },
      },
    },
  ],
])('%o asks for %o', (options, constraints) => {
  expect(createMediaStreamConstraints(options)).toEqual(constraints);
});

test('a camera is told only what it offers and has set otherwise, and a refusal stops nothing', async () => {
  // The first call fails and later ones succeed, so a second recorded call proves that the run
  // went on.
  const applyConstraints = vi.fn().mockRejectedValueOnce(new Error('refused')).mockResolvedValue(undefined);
  const track = {
    // An empty object counts as offered, false does not. Of the five settings below, zoom (2 to 3)
    // and focusDistance (not set yet) are applied; pan is already 0, torch is false and tilt is
    // missing.
    getCapabilities: () => ({ zoom: { min: 1, max: 5 }, pan: { min: 0, max: 9 }, focusDistance: {}, torch: false }),
    getSettings: () => ({ zoom: 2, pan: 0 }),
    applyConstraints,
  } as Partial<MediaStreamTrack> as MediaStreamTrack;

  await applyAdvancedCapabilities(track, {
    zoom: { value: 3 },
    pan: { value: 0 },
    torch: { value: true },
    tilt: { value: 1 },
    focusDistance: { value: 7, mode: { focusMode: 'manual' } },
  });
  expect(applyConstraints.mock.calls).toEqual([
    [{ advanced: [{ zoom: 3 }] }],
    [{ advanced: [{ focusMode: 'manual', focusDistance: 7 }] }],
  ]);
  expect([hasSomeCapability(track, ['torch', 'tilt']), hasSomeCapability(track, ['torch', 'pan'])]).toEqual([
    false,
    true,
  ]);
});

test.each([
  { currentPosition: 5, isMoveToLeft: true, next: 2 },
  { currentPosition: 5, isMoveToLeft: false, next: 8 },
  { currentPosition: -9, isMoveToLeft: true, next: -10 },
  { currentPosition: 9, isMoveToLeft: false, next: 10 },
])('a camera at $currentPosition moves to $next', ({ next, ...step }) => {
  // Steps of 3 are cut off at the range: -9 - 3 = -12 becomes -10, and 9 + 3 = 12 becomes 10.
  expect(resolvePanTiltZoomPosition({ ...step, capabilities: { min: -10, max: 10 }, panSpeed: 3 })).toBe(next);
});

test('a track that does not stop at once is told again', async () => {
  vi.useFakeTimers();
  const stop = vi.fn();
  const track = {
    stop,
    // A getter, so each reading looks at the calls so far: the track is live until `stop` was
    // called three times.
    get readyState() {
      return stop.mock.calls.length < 3 ? 'live' : 'ended';
    },
  } as Partial<MediaStreamTrack> as MediaStreamTrack;
  const stopped = stopTrack(track);
  // Moves the fake clock far enough for the repeats; the async form also lets promises run between
  // the timers.
  await vi.advanceTimersByTimeAsync(600);
  await stopped;
  // The track has ended by now, so this must add no fourth call.
  await stopTrack(track);
  expect(stop).toHaveBeenCalledTimes(3);
});
