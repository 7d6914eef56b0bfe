/*
 * Helpers for browser tests: a watched `getUserMedia`, device ids by kind, resolutions and a
 * mocked screen capture. The watcher still opens streams through the browser and collects their
 * tracks, so that a test can ask which are live and the rest are stopped at its end.
 */
import { onTestFinished, vi } from 'vitest';

import type { ScreenCapture, VideoResolution } from '../index';

/** Watches over what the browser opens: camera and microphone are the browser's own fakes. */
export function watchUserMedia() {
  const opened: MediaStreamTrack[] = [];
  const { mediaDevices } = navigator;
  // Taken before the spy replaces the method, or the mock would call itself. It is bound because
  // the browser's method needs `mediaDevices` as its `this`.
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  const getUserMedia = vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation(async (constraints) => {
    const stream = await open(constraints);
    opened.push(...stream.getTracks());
    return stream;
  });
  // This hook needs a running test, so `watchUserMedia` has to be called inside one.
  onTestFinished(() => {
    getUserMedia.mockRestore();
    for (const track of opened) track.stop();
  });
  return { getUserMedia, liveTracks: () => opened.filter(({ readyState }) => readyState === 'live') };
}

export async function findDeviceIds(kind: MediaDeviceKind): Promise<string[]> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.filter((device) => device.kind === kind).map(({ deviceId }) => deviceId);
}

export function createResolution(id: string, width: number, height: number): VideoResolution {
  return { id, width, height, aspectRatio: width / height, token: { id } };
}

/** Screens that show nothing. */
export function createScreenCapture() {
  // Each share brings a new canvas stream, while an update gives back the same track, as a resize
  // in place does.
  return {
    requestShare: vi.fn<ScreenCapture['requestShare']>(() =>
      Promise.resolve(document.createElement('canvas').captureStream()),
    ),
    updateConstraintsVideoTrack: vi.fn<ScreenCapture['updateConstraintsVideoTrack']>((track) => Promise.resolve(track)),
    cancelRequest: vi.fn<ScreenCapture['cancelRequest']>(),
  };
}
