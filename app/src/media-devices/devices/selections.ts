/*
 * Keeps the choice of speaker, microphone and camera as state-tree models built on one common
 * base. The base stores an id and derives the device from the shared list, so its views follow
 * what is plugged in. Setting a device changes just the current choice, while selecting one also
 * records its label as the preference. The microphone adds switches for sound processing, the
 * camera a resolution that is settled anew with each device, and the second camera the state of
 * its preparation.
 */
import { getParent, types, type IAnyStateTreeNode } from 'mobx-state-tree';

import type { AudioInputSettings, DeviceSelectionState, VideoDeviceSettings, VideoResolution } from '../contracts';
import { hasAutoResolution, toResolutionOption } from './resolutions';
import {
  DEVICE_KIND_AUDIO_INPUT,
  DEVICE_KIND_AUDIO_OUTPUT,
  DEVICE_KIND_VIDEO_INPUT,
  resolutionsOf,
  type SystemDevice,
  type SystemDeviceListInstance,
} from './SystemDeviceList';

/**
 * The list is reached by position: a selection has to sit exactly two levels below the node that
 * owns `devices`, so moving it in the tree breaks this.
 */
const listOf = (selection: IAnyStateTreeNode) => getParent<{ devices: SystemDeviceListInstance }>(selection, 2).devices;

/** A choice outlasts its device: it finds nothing while that is unplugged, and finds it again later. */
const createDeviceSelection = (kind: MediaDeviceKind) =>
  types
    .model({
      chosenDeviceId: types.maybe(types.string),
      /** The device that the user prefers, and that is taken again whenever it returns. */
      selectedLabel: types.maybe(types.string),
    })
    .views((self) => ({
      get candidates(): SystemDevice[] {
        return listOf(self).ofKind(kind);
      },
      get device(): SystemDevice | undefined {
        return this.candidates.find(({ deviceId }) => deviceId !== '' && deviceId === self.chosenDeviceId);
      },
      get deviceId(): string | undefined {
        return this.device?.deviceId;
      },
      get deviceLabel(): string | undefined {
        return this.device?.label;
      },
      get selectionState(): DeviceSelectionState {
        return { currentDeviceId: this.deviceId, preferredLabel: self.selectedLabel };
      },
    }))
    .actions((self) => ({
      setSelectedLabel(label: string | undefined) {
        self.selectedLabel = label;
      },
      // Copies the label of the device that is found now; with none found, the earlier preference
      // stays instead of being wiped.
      preferChosenDevice() {
        if (self.device) self.selectedLabel = self.device.label;
      },
    }));

export const AudioOutputDeviceSelection = createDeviceSelection(DEVICE_KIND_AUDIO_OUTPUT)
  .named('AudioOutputDeviceSelection')
  .actions((self) => ({
    setDeviceFromId(deviceId: string) {
      self.chosenDeviceId = deviceId;
    },
    // The id goes first, since the preference is read from the device that this id finds.
    selectDeviceFromId(deviceId: string) {
      this.setDeviceFromId(deviceId);
      self.preferChosenDevice();
    },
  }));

export const AudioInputDeviceSelection = createDeviceSelection(DEVICE_KIND_AUDIO_INPUT)
  .named('AudioInputDeviceSelection')
  .props({ isActiveEchoCancellation: true, isActiveNoiseSuppression: false })
  .views((self) => ({
    get settingsState(): AudioInputSettings {
      const { isActiveEchoCancellation, isActiveNoiseSuppression } = self;
      return { isActiveEchoCancellation, isActiveNoiseSuppression, isAvailable: self.deviceId !== undefined };
    },
  }))
  .actions((self) => ({
    // The comparison must come before the new id is stored, and it is made with the device that is
    // present. Choosing the same microphone again keeps the user's switch, but while no device is
    // found, any id turns echo cancellation back on. Noise suppression is left as it is.
    setDeviceFromId(deviceId: string) {
      // That one microphone needs none, in a headset say, tells nothing about the next.
      if (deviceId !== self.deviceId) self.isActiveEchoCancellation = true;
      self.chosenDeviceId = deviceId;
    },
    selectDeviceFromId(deviceId: string) {
      this.setDeviceFromId(deviceId);
      self.preferChosenDevice();
    },
    setEchoCancellation(isActive: boolean) {
      self.isActiveEchoCancellation = isActive;
    },
    setNoiseSuppression(isActive: boolean) {
      self.isActiveNoiseSuppression = isActive;
    },
  }));

export const VideoDeviceSelection = createDeviceSelection(DEVICE_KIND_VIDEO_INPUT)
  .named('VideoDeviceSelection')
  .props({ selectedResolutionId: types.maybe(types.string), isActiveMirrorViewMode: true })
  .views((self) => ({
    get resolutions(): VideoResolution[] {
      return resolutionsOf(self.device);
    },
    get resolution(): VideoResolution | undefined {
      return this.resolutions.find(({ id }) => id === self.selectedResolutionId);
    },
    // A camera counts as available once its resolution is settled, not as soon as the device is
    // found.
    get available(): boolean {
      return this.resolution !== undefined;
    },
    get settingsState(): VideoDeviceSettings {
      return {
        isActiveMirrorViewMode: self.isActiveMirrorViewMode,
        isAvailable: this.available,
        resolutionId: this.resolution?.id,
        resolutions: this.resolutions.map(toResolutionOption),
      };
    },
  }))
  .actions((self) => {
    // Keeps the resolution if the camera offers it, else takes the automatic one, else the first.
    // With 1080p chosen and a camera that offers auto, CIF and 360p, the id becomes auto. With no
    // resolutions to pick from, the old id is left and can match again later.
    function chooseResolution() {
      const resolution = self.resolution ?? self.resolutions.find(hasAutoResolution) ?? self.resolutions[0];
      if (resolution) self.selectedResolutionId = resolution.id;
    }

    return {
      setDeviceFromId(deviceId: string | undefined) {
        self.chosenDeviceId = deviceId;
        chooseResolution();
      },
      selectDeviceFromId(deviceId: string) {
        this.setDeviceFromId(deviceId);
        self.preferChosenDevice();
      },
      /** What the chosen camera has turned out to offer. */
      setResolutions(resolutions: readonly VideoResolution[]) {
        if (!self.device) return;
        // The resolutions are kept with the device in the shared list, and must be there before
        // the choice is made from them.
        listOf(self).setResolutions(self.device.id, resolutions);
        chooseResolution();
      },
      // Expects an id from `resolutions`: with another one `resolution` is undefined, and the
      // camera counts as unavailable. Does nothing while no camera is found.
      setResolutionFromId(id: string) {
        if (self.device) self.selectedResolutionId = id;
      },
      // Works without a device too, so a resolution can be put in place first and is kept if the
      // camera set later offers it.
      setSelectedResolutionId(id: string | undefined) {
        self.selectedResolutionId = id;
      },
      setMirrorViewMode(isActive: boolean) {
        self.isActiveMirrorViewMode = isActive;
      },
    };
  });

type Preparation = { deviceId: string; status: 'loading' | 'ready' | 'failed' };

export const SecondCameraSelection = VideoDeviceSelection.named('SecondCameraSelection')
  .props({ preparation: types.frozen<Preparation | undefined>() })
  .views((self) => {
    // A status counts only for the camera that is chosen now. If 'a' is ready and the choice moves
    // to 'b', neither ready nor failed holds, so the second camera reads as loading until a result
    // for 'b' is set.
    const hasStatus = (status: Preparation['status']) =>
      self.preparation?.status === status && self.preparation.deviceId === self.deviceId;
    return {
      get isPrepared(): boolean {
        return hasStatus('ready');
      },
      get isPreparationFailed(): boolean {
        return hasStatus('failed');
      },
      /** Also while nobody has asked for a preparation. */
      get isPreparationLoading(): boolean {
        return !this.isPrepared && !this.isPreparationFailed;
      },
    };
  })
  .actions((self) => ({
    setPreparation(preparation: Preparation | undefined) {
      self.preparation = preparation;
    },
  }));
