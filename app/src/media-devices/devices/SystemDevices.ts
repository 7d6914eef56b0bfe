/*
 * Keeps the devices, the user's choices among them and the progress of discovery in one state
 * tree. `UserDevices` holds the selections and the video source, and picks a new second camera
 * when the main one changes. `SystemDevices` joins that with the device list and derives the
 * states that are handed out. Those derived states are computed views, so a change to the list or
 * to a choice shows up in them without further calls.
 */
import { types } from 'mobx-state-tree';

import type {
  AudioOutputTestStatus,
  DevicesState,
  DiscoveryStatus,
  SecondCameraSettings,
  SelectionsState,
  VideoSourceType,
} from '../contracts';
import { AudioInputTestModel } from '../sound-tests/AudioInputTestModel';
import {
  AudioInputDeviceSelection,
  AudioOutputDeviceSelection,
  SecondCameraSelection,
  VideoDeviceSelection,
} from './selections';
import {
  DEVICE_KIND_AUDIO_INPUT,
  DEVICE_KIND_AUDIO_OUTPUT,
  DEVICE_KIND_VIDEO_INPUT,
  SystemDeviceList,
  type SystemDevice,
} from './SystemDeviceList';

const UserDevices = types
  .model('UserDevices', {
    videoDevice: types.optional(VideoDeviceSelection, {}),
    audioInputDevice: types.optional(AudioInputDeviceSelection, {}),
    audioOutputDevice: types.optional(AudioOutputDeviceSelection, {}),
    videoDeviceSecondCamera: types.optional(SecondCameraSelection, {}),
    videoSource: types.frozen<VideoSourceType>('cam'),
  })
  .views((self) => ({
    get isScreenShareVideoSource(): boolean {
      return self.videoSource === 'screenDemonstration';
    },
    // With Front as the main camera and Side beside it, this gives Side. Without a main camera it
    // is empty, so there is no second camera before there is a first.
    get videoDevicesSecondCamera(): SystemDevice[] {
      const { deviceId, candidates } = self.videoDevice;
      return deviceId ? candidates.filter((camera) => camera.deviceId !== deviceId) : [];
    },
    // Leaves out the second camera, whose state is given by `secondCameraSettingsState`.
    get selectionsState(): SelectionsState {
      return {
        audioInput: self.audioInputDevice.selectionState,
        audioOutput: self.audioOutputDevice.selectionState,
        video: self.videoDevice.selectionState,
      };
    },
  }))
  .actions((self) => ({
    selectVideoSource(videoSource: VideoSourceType) {
      self.videoSource = videoSource;
    },
    /** Takes the first camera beside the main one, whichever the user had picked. False when there is none. */
    initDefaultSecondCamVideoDevice(): boolean {
      const second = self.videoDeviceSecondCamera;
      const deviceId = self.videoDevicesSecondCamera[0]?.deviceId;
      // The selection is left untouched here. A caller that wants it emptied does so on false, as
      // `InitDevicesResolver` does.
      if (!deviceId) return false;
      second.setDeviceFromId(deviceId);
      // Recorded as the preference just when there is none yet, so an automatic pick doesn't
      // overwrite one.
      if (!second.selectedLabel) second.preferChosenDevice();
      return true;
    },
    selectVideoDeviceFromId(deviceId: string) {
      self.videoDevice.selectDeviceFromId(deviceId);
      // Must follow the main choice, because the candidates are the cameras other than the main
      // one: choosing Side where Front was the main camera makes Front the second. It is called
      // through `this`, as the type of `self` doesn't yet include actions from the same block.
      this.initDefaultSecondCamVideoDevice();
    },
    /** A stand-in: the user still prefers the camera that they chose. */
    processSetDeviceWithUpdateSecondCamera(deviceId: string) {
      self.videoDevice.setDeviceFromId(deviceId);
      this.initDefaultSecondCamVideoDevice();
    },
  }));

export const SystemDevices = types
  .model('SystemDevices', {
    audioInputTest: types.optional(AudioInputTestModel, {}),
    audioOutputTestStatus: types.frozen<AudioOutputTestStatus>('idle'),
    devices: types.optional(SystemDeviceList, {}),
    userDevices: types.optional(UserDevices, {}),
    status: types.frozen<DiscoveryStatus>('initial'),
  })
  .views((self) => ({
    // Stays true while `DevicesUpdaterService` refreshes a list it already has, since that sets
    // "requested" only when the status isn't "available".
    get isAvailable(): boolean {
      return self.status === 'available';
    },
    get isRequested(): boolean {
      return self.status === 'requested';
    },
    get devicesState(): DevicesState {
      return {
        audioInput: self.devices.stateOfKind(DEVICE_KIND_AUDIO_INPUT),
        audioOutput: self.devices.stateOfKind(DEVICE_KIND_AUDIO_OUTPUT),
        video: self.devices.stateOfKind(DEVICE_KIND_VIDEO_INPUT),
      };
    },
    get secondCameraSettingsState(): SecondCameraSettings {
      const { videoDevicesSecondCamera, videoDeviceSecondCamera } = self.userDevices;
      const { isAvailable, resolutionId, resolutions } = videoDeviceSecondCamera.settingsState;
      // Starts from all cameras and filters afterwards, so a readable label keeps its number. With
      // two unnamed cameras and the first as the main one, the remaining one is still "Device #2".
      const devices = this.devicesState.video
        .filter((camera) => videoDevicesSecondCamera.some(({ id }) => id === camera.id))
        .map(({ deviceId, label, readableLabel }) => ({ deviceId, label, readableLabel }));
      return { deviceId: videoDeviceSecondCamera.deviceId, devices, isAvailable, resolutionId, resolutions };
    },
  }))
  .actions((self) => ({
    setStatus(status: DiscoveryStatus) {
      self.status = status;
    },
    setAudioOutputTestStatus(status: AudioOutputTestStatus) {
      self.audioOutputTestStatus = status;
    },
  }));
