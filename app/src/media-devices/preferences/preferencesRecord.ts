/*
 * Translates between the media store and the plain record that is kept of it. Reading serves as
 * the tracked expression of a reaction, so a store value used there causes a write when it
 * changes. Applying puts a record back through the setters of the models, in an order that matters
 * in places.
 */
import { runInAction } from 'mobx';

import type { MediaDevicesPreferences } from '@pelora/sdk';

import { findResolution } from '../devices/resolutions';
import type { MediaDevicesInstance } from '../store/MediaDevicesModel';

/** All that is remembered of the store from one start to the next, but for its two pictures. */
export function readPreferences({
  systemDevices,
  userMedia,
  shareSettings,
}: MediaDevicesInstance): MediaDevicesPreferences {
  const { audioInputDevice, audioOutputDevice, videoDevice } = systemDevices.userDevices;
  const { mode, blurStrength, selectedVideoSource } = userMedia.settingsVideoProcessing;
  // Lists are copied, which also makes a reaction depend on their items. With a volume of 300 and
  // a mute by the user, volumeAudio is 0 and the saved 300 is recorded. After an automatic mute,
  // volumeBeforeAutomaticMute holds 300, so the mute is left out of the record and the next start
  // is unmuted.
  return {
    version: 1,
    devices: [...systemDevices.devices.items],
    audioInput: {
      ...audioInputDevice.selectionState,
      echoCancellation: audioInputDevice.isActiveEchoCancellation,
      noiseSuppression: audioInputDevice.isActiveNoiseSuppression,
    },
    audioOutput: audioOutputDevice.selectionState,
    video: {
      ...videoDevice.selectionState,
      isMirrorEnabled: videoDevice.isActiveMirrorViewMode,
      resolutionId: videoDevice.selectedResolutionId,
    },
    hardware: { devicesWithoutAutoSync: [...userMedia.supportedHardwareActions.devicesWithoutAutoSync] },
    share: { resolutionId: shareSettings.resolution.id },
    userMedia: {
      // The volume of a muted microphone is 0, but unmuting has to return to the chosen one.
      audioVolume: userMedia.volumeAudio || userMedia.volumeAudioSaved,
      isMutedAudioByUser: userMedia.isMutedAudioByUser && !userMedia.volumeBeforeAutomaticMute,
      isMutedVideoByUser: userMedia.isMutedVideoByUser,
      isSelfViewHidden: userMedia.isHiddenSelfView,
    },
    videoBackground: { mode, blurStrength, selectedVideoSourceId: selectedVideoSource?.id },
  };
}

export function applyPreferences(instance: MediaDevicesInstance, record: MediaDevicesPreferences): void {
  const { systemDevices, userMedia } = instance;
  const { audioInputDevice, audioOutputDevice, videoDevice } = systemDevices.userDevices;
  const { audioInput, audioOutput, video } = record;

  // One action for the whole record: reactions run once it is complete, and do not see the new
  // camera beside the old microphone.
  runInAction(() => {
    // A record may come without a list of devices, which then counts as empty.
    systemDevices.devices.setItems(record.devices ?? []);

    videoDevice.setSelectedResolutionId(video.resolutionId);
    videoDevice.setDeviceFromId(video.currentDeviceId);
    videoDevice.setSelectedLabel(video.preferredLabel);
    videoDevice.setMirrorViewMode(video.isMirrorEnabled);

    // First the microphone: setting it switches echo cancellation on.
    if (audioInput.currentDeviceId) audioInputDevice.setDeviceFromId(audioInput.currentDeviceId);
    audioInputDevice.setSelectedLabel(audioInput.preferredLabel);
    audioInputDevice.setEchoCancellation(audioInput.echoCancellation);
    audioInputDevice.setNoiseSuppression(audioInput.noiseSuppression);

    // As with the microphone, a record without an id leaves the present device selected, while
    // label and settings are still applied.
    if (audioOutput.currentDeviceId) audioOutputDevice.setDeviceFromId(audioOutput.currentDeviceId);
    audioOutputDevice.setSelectedLabel(audioOutput.preferredLabel);

    userMedia.supportedHardwareActions.setDevicesWithoutAutoSync(record.hardware.devicesWithoutAutoSync);
    userMedia.applySystemDevicesPreferences(record.userMedia);
    userMedia.settingsVideoProcessing.applyVideoBackgroundPreferences(record.videoBackground);

    // A missing share section or an id that is not found gives undefined, and the present
    // resolution stays.
    const shareResolution = findResolution(record.share?.resolutionId);
    if (shareResolution) instance.selectShareResolution(shareResolution.id);
  });
}
