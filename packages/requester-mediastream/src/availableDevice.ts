import { getUserMediaWithTimeout, stopStreamTracks } from '@pelora/mediastream';

import { isNotReadableVideoSource, isPermissionDeniedBySystemError, isPermissionDeniedError } from './captureErrors';
import { requesterLogger } from './logger';

const log = requesterLogger.extend('resolveInitAvailableDevice');

export type AvailableDeviceSearch = {
  type: 'audio' | 'video';
  getDevices(): readonly { deviceId?: string }[];
  getCurrentDeviceId(): string | undefined;
  /** Selects the device that was found. */
  processSetDevice(deviceId: string): void;
};

/** Looks for a device that works in place of the current one, the last in the list first. False when there is none. */
export async function resolveInitAvailableDevice(search: AvailableDeviceSearch): Promise<boolean> {
  try {
    const deviceId = await findAvailableDevice(search);
    if (deviceId) search.processSetDevice(deviceId);
    return deviceId !== undefined;
  } catch (error) {
    log('error', error);
    return false;
  }
}

async function findAvailableDevice(search: AvailableDeviceSearch): Promise<string | undefined> {
  const currentDeviceId = search.getCurrentDeviceId();
  if (!currentDeviceId) return undefined;
  for (const { deviceId } of search.getDevices().toReversed()) {
    // Without a permission the browser lists devices without their ids.
    if (!deviceId) return undefined;
    if (deviceId !== currentDeviceId && (await canOpen(search.type, deviceId))) return deviceId;
  }
  return undefined;
}

async function canOpen(type: 'audio' | 'video', deviceId: string): Promise<boolean> {
  try {
    const constraints = { audio: false, video: false, [type]: { deviceId: { exact: deviceId } } };
    await stopStreamTracks(await getUserMediaWithTimeout(constraints));
    return true;
  } catch (error) {
    log('error', {
      hasNotReadableErrorVideoSource: isNotReadableVideoSource(error),
      hasPermissionDeniedError: isPermissionDeniedError(error),
      hasPermissionDeniedBySystemError: isPermissionDeniedBySystemError(error),
    });
    return false;
  }
}
