/*
 * Creates the media devices store for use in a browser by filling in the two sound test tools and
 * passing everything else through unchanged.
 */
import type { MediaDevices } from '../contracts';
import { AudioFilePlayer } from '../sound-tests/AudioFilePlayer';
import { createAudioRecorder } from '../sound-tests/AudioLevelRecorder';
import type { MediaDevicesDependencies } from './context';
import { createMediaDevicesStore, type MediaDevicesOptions } from './createMediaDevicesStore';

/** The store with the browser's own recorder and player. */
export function createMediaDevices(
  dependencies: MediaDevicesDependencies,
  initialState?: MediaDevicesOptions,
): MediaDevices {
  // The recorder factory is passed as it is, while the player needs a wrapper because a class
  // can't be called without `new`.
  return createMediaDevicesStore(
    dependencies,
    { createRecorder: createAudioRecorder, createPlayer: (options) => new AudioFilePlayer(options) },
    initialState,
  );
}
