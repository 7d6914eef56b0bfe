/*
 * Builds the read side of the public API: groups of small functions that look up the state tree at
 * the moment they are called. Nothing is copied when the object is built, so it can be created
 * once and still give current answers. Because the observable fields are read inside the
 * functions, a MobX reaction or observer that calls them tracks those fields and runs again when
 * they change. Several functions only rename a field, while a few combine, negate or wrap what
 * they read.
 */
import type { AudioProcessor } from '@pelora/audio-utils';

import type { MediaDevicesState } from '../contracts';
import { readPreferences } from '../preferences/preferencesRecord';
import type { MediaDevicesInstance } from './MediaDevicesModel';

export function createPublicState(instance: MediaDevicesInstance, audioProcessor: AudioProcessor): MediaDevicesState {
  // These sub-models are looked up once and held by the functions below, so those rely on the same
  // nodes staying in the tree. Take only models out here: a plain value taken out at this point
  // would be frozen at its first state and no longer tracked.
  const { avatar, mainStreamSource, screenShareForm, shareFileForm, shareMedia, shareSettings } = instance;
  const { systemDevices, userMedia } = instance;
  const { userDevices } = systemDevices;
  const secondCamera = userDevices.videoDeviceSecondCamera;

  return {
    audioProcessor,
    // A getter, so each access reads the preferences anew. The clone is the caller's own: changing
    // it does not touch the state, and two reads never give the same object.
    get systemDevicesPreferencesSnapshot() {
      return structuredClone(readPreferences(instance));
    },
    avatar: {
      getCropSource: () => avatar.cropSource,
      getError: () => avatar.avatarUploaderError,
      getImage: () => avatar.image,
      // Turns a boolean into a name: every image that is not the base one counts as custom.
      getKind: () => (avatar.isBaseImage ? 'base' : 'custom'),
      getPersistence: () => avatar.avatarUploaderPersistenceState,
      isApplying: () => avatar.isAvatarUploaderApplying,
    },
    mediaSharing: {
      getCaptureStream: () => shareMedia.mediaSharingMediaStream,
      getFile: () => shareFileForm.shareFileState,
      // Asks the root model, because the reason is worked out there; readiness itself comes
      // straight from `shareMedia`.
      getFileShareReadinessError: () => instance.fileShareReadinessError,
      getMedia: () => shareMedia.shareMediaState,
      getResolution: () => shareSettings.resolution,
      getScreenShareReadinessError: () => instance.screenShareReadinessError,
      getScreenSources: () => screenShareForm.screenShareSourcesState,
      getSettings: () => shareSettings.shareSettingsState,
      hasEnabledCaptureAudio: () => shareMedia.isEnabledCaptureAudio,
      hasFileShareAvailable: () => shareMedia.isFileShareAvailable,
      hasFileShareReady: () => shareMedia.isFileShareReady,
      hasScreenShareAvailable: () => shareMedia.isScreenShareAvailable,
      hasScreenShareReady: () => shareMedia.isScreenShareReady,
      hasShareAvailable: () => shareMedia.isMediaSharingAvailable,
      hasShareViewAvailable: () => shareMedia.isShareViewAvailable,
      hasShareViewHidden: () => shareMedia.isHiddenShareView,
      // The exact opposite of `hasShareViewAvailable`, and not the same as hidden, which is a
      // separate field.
      hasShareViewUnavailable: () => !shareMedia.isShareViewAvailable,
    },
    mainStream: { getSource: () => mainStreamSource.sourceState },
    secondCamera: {
      getSettings: () => systemDevices.secondCameraSettingsState,
      getShareError: () => instance.secondCameraShareError,
      getShareStream: () => shareMedia.secondCameraMediaStream,
      hasPreparationFailed: () => secondCamera.isPreparationFailed,
      hasPreparationLoading: () => secondCamera.isPreparationLoading,
      hasPrepared: () => secondCamera.isPrepared,
      hasShareAvailable: () => shareMedia.isSecondCameraShareAvailable,
      // Unlike the file and screen share, this asks the root model, which also requires the second
      // camera device to be available. Reading `shareMedia.isSecondCameraShareReady` here would
      // report ready without a camera.
      hasShareReady: () => instance.isSecondCameraShareReady,
      hasShareRequested: () => shareMedia.isSecondCameraShareRequested,
    },
    videoBackground: { getState: () => userMedia.videoBackgroundState },
    systemDevices: {
      getAudioInputPreview: () => userMedia.audioInputPreviewState,
      getAudioInputSettings: () => userDevices.audioInputDevice.settingsState,
      getAudioInputTest: () => systemDevices.audioInputTest.getState(),
      // Wraps the status in a new object at each call, so compare `status` and not the object
      // itself.
      getAudioOutputTest: () => ({ status: systemDevices.audioOutputTestStatus }),
      getDevices: () => systemDevices.devicesState,
      getHardwareSync: () => userMedia.supportedHardwareActions.hardwareSyncState,
      getSelections: () => userDevices.selectionsState,
      getSelfView: () => userMedia.selfViewState,
      getStatus: () => systemDevices.status,
      getUserMediaSettings: () => userMedia.userSettingsState,
      getVideoDeviceSettings: () => userDevices.videoDevice.settingsState,
      getVideoPreview: () => userMedia.videoPreviewState,
      getVideoSource: () => userDevices.videoSource,
      // A fixed list that does not depend on which devices are present. Each call makes a new
      // array, so a caller can't change it for others.
      getVideoSources: () => ['cam', 'screenDemonstration'],
      hasSelfViewHidden: () => userMedia.isHiddenSelfView,
      hasVideoEnabled: () => userMedia.isVideoEnabled,
    },
  };
}
