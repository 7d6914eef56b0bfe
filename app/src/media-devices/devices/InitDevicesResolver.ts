/*
 * Brings a new device list into the store and settles which camera, microphone and speaker are in
 * use. `initDevices` copies how each kind stood, replaces the list, and compares the two to see
 * whether an input must be chosen again. `chooseInput` then sets the device and publishes a
 * notice, and its result decides whether that input is muted internally. The copies have to be
 * taken before the list is replaced, because the comparison needs both states.
 */
import type { ListedDevice } from '@pelora/system-devices';

import type { InputKind } from '../core/notifications';
import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';
import { describeChoice, findDefaultDevice, hasToReselectDevice, type PreviousChoice } from './deviceChoice';
import { VIDEO_RESOLUTIONS } from './resolutions';
import { DEVICE_KIND_VIDEO_INPUT, type SystemDevice } from './SystemDeviceList';

const log = createMediaLogger('InitDevicesResolver');

type Selection = PreviousChoice & { setDeviceFromId(deviceId: string): void; preferChosenDevice(): void };

/**
 * Copies the values out of a live selection. If the selection itself were kept, the later
 * comparison would set the new state against itself.
 */
const remember = ({ candidates, deviceId, deviceLabel, selectedLabel }: PreviousChoice): PreviousChoice => ({
  candidates,
  deviceId,
  deviceLabel,
  selectedLabel,
});

/** Takes in a new list of devices, chooses among them where that is needed, and tells the user what has changed. */
export class InitDevicesResolver {
  constructor(private readonly context: Pick<MediaContext, 'instance' | 'dependencies'>) {}

  initDevices(listed: readonly ListedDevice[], { shouldReselectDevices }: { shouldReselectDevices: boolean }): void {
    const { systemDevices, userMedia } = this.context.instance;
    const { coreApi, shouldResolveAudioDevices = true } = this.context.dependencies;
    const { userDevices } = systemDevices;
    const { videoDevice, videoDeviceSecondCamera, audioInputDevice, audioOutputDevice } = userDevices;
    const camera = remember(videoDevice);
    const microphone = remember(audioInputDevice);
    const speaker = remember(audioOutputDevice);

    // Comes before the choosing, which may publish; any later, it would wipe out the new notices.
    coreApi.systemDeviceNotifications.clear();
    systemDevices.devices.setItems(listed.map((device) => this.withResolutions(device)));
    // Reads `videoDevice` after the list was replaced, while `camera` still holds the state from
    // before.
    const isCameraDue = shouldReselectDevices || hasToReselectDevice(camera, videoDevice);
    const isMicrophoneDue = shouldReselectDevices || hasToReselectDevice(microphone, audioInputDevice);
    log('processDevices', { isCameraDue, isMicrophoneDue });

    if (isCameraDue) {
      // Muted when there is no camera to choose, and released from this mute as soon as one is
      // chosen.
      userMedia.setMutedVideoByInternal(!this.chooseInput('video', videoDevice, camera));
      // The second camera is picked from those beside the main one, so it has to wait for the main
      // choice. With a single camera left, it is emptied.
      if (!userDevices.initDefaultSecondCamVideoDevice()) videoDeviceSecondCamera.setDeviceFromId(undefined);
    }
    // The cameras are settled by now. Without audio resolving, the new list is still in the store,
    // but this method chooses no microphone or speaker.
    if (!shouldResolveAudioDevices) return;
    if (isMicrophoneDue)
      userMedia.setMutedAudioByInternal(!this.chooseInput('audioInput', audioInputDevice, microphone));
    // The speaker is looked up at every new list, without a notice or a mute. When none is found,
    // no new one is set.
    const defaultSpeaker = findDefaultDevice(audioOutputDevice.candidates, speaker);
    if (defaultSpeaker) audioOutputDevice.setDeviceFromId(defaultSpeaker.deviceId);
  }

  /** What a camera offers is known only of those that were opened. */
  private withResolutions(device: ListedDevice): SystemDevice {
    if (device.kind !== DEVICE_KIND_VIDEO_INPUT) return device;
    const { videoDevice, videoDeviceSecondCamera } = this.context.instance.systemDevices.userDevices;
    // Runs while the old list is still in place, so resolutions learned for the two selected
    // cameras carry over. Any other camera is given the ids of all `VIDEO_RESOLUTIONS`.
    const known = [videoDevice.device, videoDeviceSecondCamera.device].find((camera) => camera?.id === device.id);
    return { ...device, resolutionIds: known?.resolutionIds ?? VIDEO_RESOLUTIONS.map(({ id }) => id) };
  }

  /** False when there is nothing to choose. */
  private chooseInput(deviceKind: InputKind, selection: Selection, previous: PreviousChoice): boolean {
    const chosen = findDefaultDevice(selection.candidates, previous);
    if (chosen) {
      selection.setDeviceFromId(chosen.deviceId);
      // The first automatic choice becomes the preference. An existing preference is left alone:
      // while Headset stands in for a preferred Desk, the return of Desk can still be recognised
      // and leads back to it.
      if (!selection.selectedLabel) selection.preferChosenDevice();
    }
    const notice = describeChoice(chosen, previous);
    log('resolveProcessInitDefaultDevice', { deviceKind, notice: notice?.kind });
    if (notice) this.context.dependencies.coreApi.systemDeviceNotifications.publish({ deviceKind, ...notice });
    return chosen !== undefined;
  }
}
