/*
 * Joins the sub-models for devices, user media and sharing into one state tree, and answers the
 * questions that need more than one of them. The readiness errors follow one pattern: nothing when
 * the share can start, then the other share that is in the way, then a general error. The views
 * only read; the one action here writes the same resolution to two sub-models. Instances come from
 * the factory at the end, which supplies the part that has no default.
 */
import { types, type Instance } from 'mobx-state-tree';

import { ModelAvatar } from '../avatar/ModelAvatar';
import type { ShareMediaError, VideoBackgroundSource } from '../contracts';
import { SystemDevices } from '../devices/SystemDevices';
import { MainStreamSourceModel } from '../share/MainStreamSourceModel';
import { MediaShareSettingsModel } from '../share/MediaShareSettingsModel';
import { ModelShareMedia } from '../share/ModelShareMedia';
import { ScreenShareFormModel } from '../share/ScreenShareFormModel';
import { ShareFileFormModel } from '../share/ShareFileFormModel';
import { UserMedia } from '../user-media/UserMedia';

/**
 * `userMedia` is the only part without a default, so creating the model without it fails. The
 * other parts start from an empty snapshot.
 */
const MediaDevicesModel = types
  .model('MediaDevices', {
    avatar: types.optional(ModelAvatar, {}),
    systemDevices: types.optional(SystemDevices, {}),
    userMedia: UserMedia,
    shareFileForm: types.optional(ShareFileFormModel, {}),
    shareMedia: types.optional(ModelShareMedia, {}),
    shareSettings: types.optional(MediaShareSettingsModel, {}),
    mainStreamSource: types.optional(MainStreamSourceModel, {}),
    screenShareForm: types.optional(ScreenShareFormModel, {}),
  })
  .views((self) => ({
    get screenShareReadinessError(): ShareMediaError | undefined {
      const { shareMedia } = self;
      if (shareMedia.isScreenShareReady) return undefined;
      // The specific reasons are tested before the general one, and the first match wins: with a
      // file share and a second camera share both in progress, the file share is named.
      if (shareMedia.isFileShareInProgress) return { idOrText: 'shareScreenNotAvailableAfterShareFile' };
      if (shareMedia.isSecondCameraShareInProgress) return { idOrText: 'shareScreenNotAvailableAfterSecondCam' };
      return { idOrText: 'shareNotAvailable' };
    },
    get fileShareReadinessError(): ShareMediaError | undefined {
      const { shareMedia } = self;
      if (shareMedia.isFileShareReady) return undefined;
      if (shareMedia.isScreenShareInProgress) return { idOrText: 'shareFileNotAvailableAfterShareScreen' };
      if (shareMedia.isSecondCameraShareInProgress) return { idOrText: 'shareFileNotAvailableAfterSecondCam' };
      return { idOrText: 'shareNotAvailable' };
    },
    get isSecondCameraShareReady(): boolean {
      // Two conditions must hold: the device itself is available and the share state allows it.
      // With the camera missing and no other share in progress, the error below is therefore
      // `shareNotAvailable`.
      return (
        self.systemDevices.userDevices.videoDeviceSecondCamera.available && self.shareMedia.isSecondCameraShareReady
      );
    },
    get secondCameraShareError(): ShareMediaError | undefined {
      const { shareMedia } = self;
      // `this` reaches the getter of the same views object, which `self` does not yet have in its
      // type here.
      if (this.isSecondCameraShareReady) return undefined;
      if (shareMedia.isFileShareInProgress) return { idOrText: 'secondCamNotAvailableAfterShareFile' };
      if (shareMedia.isScreenShareInProgress) return { idOrText: 'secondCamNotAvailableAfterShareScreen' };
      return { idOrText: 'shareNotAvailable' };
    },
  }))
  .actions((self) => ({
    selectShareResolution(resolutionId: string) {
      // Both sub-models keep a resolution of their own, so they must be set together or the form
      // and the settings would disagree.
      self.shareSettings.setResolutionFromId(resolutionId);
      self.screenShareForm.setResolutionFromId(resolutionId);
    },
  }));

export interface MediaDevicesInstance extends Instance<typeof MediaDevicesModel> {}

export function createMediaDevicesModel(videoSources: readonly VideoBackgroundSource[]): MediaDevicesInstance {
  // The clone gives the model a mutable copy, apart from the caller's readonly list.
  // `structuredClone` throws on functions and DOM nodes, so sources must be plain cloneable data.
  return MediaDevicesModel.create({
    userMedia: { settingsVideoProcessing: { videoSources: structuredClone(videoSources) } },
  });
}
