/*
 * Holds the latest device list and answers, for one kind at a time, which devices can be used.
 * `items` is a frozen value, so the actions replace the array instead of changing its entries. The
 * views derive usable devices and their display state from it on demand.
 */
import { types, type Instance } from 'mobx-state-tree';

import type { ListedDevice } from '@pelora/system-devices';

import type { DeviceState, VideoResolution } from '../contracts';
import { VIDEO_RESOLUTIONS } from './resolutions';

export const DEVICE_KIND_VIDEO_INPUT = 'videoinput';
export const DEVICE_KIND_AUDIO_INPUT = 'audioinput';
export const DEVICE_KIND_AUDIO_OUTPUT = 'audiooutput';

/** Only cameras have resolutions. */
export type SystemDevice = ListedDevice & { resolutionIds?: string[] };

/**
 * The result follows the order of `VIDEO_RESOLUTIONS`, not that of the device's ids. Unknown ids
 * drop out, and a missing device gives an empty list.
 */
export const resolutionsOf = (device: SystemDevice | undefined): VideoResolution[] =>
  VIDEO_RESOLUTIONS.filter(({ id }) => device?.resolutionIds?.includes(id));

/**
 * A camera is judged by its resolutions, so one with an empty device id still passes here;
 * `findDefaultDevice` is what turns it down.
 */
const hasAccess = (device: SystemDevice) =>
  device.kind === DEVICE_KIND_VIDEO_INPUT ? resolutionsOf(device).length > 0 : device.deviceId !== '';

export const SystemDeviceList = types
  .model('SystemDeviceList', { items: types.frozen<readonly SystemDevice[]>([]) })
  .views((self) => ({
    /** Leaves out the devices that the page may not use. */
    ofKind(kind: MediaDeviceKind): SystemDevice[] {
      return self.items.filter((device) => device.kind === kind && hasAccess(device));
    },
    stateOfKind(kind: MediaDeviceKind): DeviceState[] {
      return this.ofKind(kind).map((device, index) => ({
        id: device.id,
        deviceId: device.deviceId,
        kind,
        label: device.label,
        readableLabel: device.label || `Device #${index + 1}`,
        hasAccess: true,
        resolutions: resolutionsOf(device).map(({ token: _token, ...size }) => size),
      }));
    },
  }))
  .actions((self) => ({
    setItems(items: readonly SystemDevice[]) {
      // The clone cuts the tie to the caller's objects, so changing those later doesn't alter the
      // store.
      self.items = structuredClone(items);
    },
    // Setting an empty list for a camera makes it disappear from `ofKind`. An unknown id leaves
    // every entry as it is.
    setResolutions(id: string, resolutions: readonly VideoResolution[]) {
      const resolutionIds = resolutions.map((resolution) => resolution.id);
      self.items = self.items.map((device) => (device.id === id ? { ...device, resolutionIds } : device));
    },
  }));

export type SystemDeviceListInstance = Instance<typeof SystemDeviceList>;
