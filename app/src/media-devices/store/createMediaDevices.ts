import type { MediaDevices } from '../contracts';
import type { MediaDevicesDependencies } from './context';
import { createMediaDevicesStore, type MediaDevicesOptions } from './createMediaDevicesStore';

/** The store with the browser's own recorder and player. */
export function createMediaDevices(
  dependencies: MediaDevicesDependencies,
  initialState?: MediaDevicesOptions,
): MediaDevices {
  return createMediaDevicesStore(dependencies, initialState); // PENDING devices2: pass { createRecorder, createPlayer }
}
