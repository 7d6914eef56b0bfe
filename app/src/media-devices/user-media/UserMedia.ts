/*
 * Joins the mutes, the microphone and the camera into the user's side of the store, and derives
 * which picture is shown and which is sent. The choice runs in steps: the processed track or the
 * bare camera is showable, the preview falls back to the avatar, and a call also takes the avatar
 * when the user is unseen. The state getters repack these values for readers outside, while the
 * actions just record what they are told.
 */
import { types, type Instance } from 'mobx-state-tree';

import type { MediaDevicesPreferences } from '@pelora/sdk';

import { VideoProcessingSettings } from '../background/VideoProcessingSettings';
import type { SelfViewState, UserMediaSettings, VideoBackgroundState, VideoPreviewState } from '../contracts';
import { SupportedHardwareActions } from '../headset/SupportedHardwareActions';
import { AudioInputPreviewModel } from './AudioInputPreviewModel';
import { MAX_AUDIO_VOLUME, MuteModel } from './MuteModel';
import { TrackSlot } from './TrackSlot';

/** The user's own sound and picture. */
export const UserMedia = types
  .compose('UserMedia', MuteModel, AudioInputPreviewModel)
  .props({
    settingsVideoProcessing: VideoProcessingSettings,
    supportedHardwareActions: types.optional(SupportedHardwareActions, {}),
    /** The camera, or the screen while that is the video source. */
    videoTrack: types.optional(TrackSlot, {}),
    videoTrackAvatar: types.optional(TrackSlot, {}),
    /** Every microphone is busy, as far as the last try tells. */
    isFakeMic: false,
    /** The background's processor is starting or stopping. */
    isProcessingVideoTrack: false,
    isHiddenSelfView: true,
    isRequestedStatusPermission: false,
  })
  .volatile((): { videoTrackProcessed: MediaStreamTrack | undefined } => ({ videoTrackProcessed: undefined }))
  .views((self) => ({
    /** Who hides their room is never seen in it: without the processed track there is no picture of the camera. */
    get videoTrackShowable(): MediaStreamTrack | undefined {
      // While an active background is still starting, there is no processed track, so this is
      // undefined and the preview and the call fall back to the avatar.
      return self.videoTrackProcessed ?? (self.settingsVideoProcessing.isActive ? undefined : self.videoTrack.track);
    },
    get videoTrackPreview(): MediaStreamTrack | undefined {
      // The mutes aren't asked here, so a camera track that is still held shows in the preview
      // even while a call would get the avatar.
      return this.videoTrackShowable ?? self.videoTrackAvatar.track;
    },
    get isNeedToUseAvatar(): boolean {
      // `isUnseen` is wider than `isMutedVideo`: with `isMutedVideoByServer` true and
      // `isServerControl` false, the video counts as not muted, yet the avatar is sent.
      return self.isUnseen || !this.videoTrackShowable;
    },
    get videoTrackForCall(): MediaStreamTrack | undefined {
      return this.isNeedToUseAvatar ? self.videoTrackAvatar.track : this.videoTrackShowable;
    },
    hasMutedRealMic(): boolean {
      // False with a fake microphone even while muted, since there is no real one to open.
      return !self.isFakeMic && self.isMutedAudio;
    },
    get canHideSelfView(): boolean {
      // At most one of this and `canShowSelfView` holds, and with the video muted neither does.
      return self.isVideoEnabled && !self.isHiddenSelfView;
    },
    get canShowSelfView(): boolean {
      return self.isVideoEnabled && self.isHiddenSelfView;
    },
  }))
  .views((self) => ({
    get selfViewState(): SelfViewState {
      const { track, isAvailable, isRequested } = self.videoTrack;
      // A track with a `canvas` property is captured from a canvas, so it doesn't count as a valid
      // picture. A requested slot counts even before its track arrives. `isValid` speaks of the
      // camera's slot, whereas `videoTrack` may be the avatar.
      return {
        isValid: isRequested || (isAvailable && track !== undefined && !('canvas' in track)),
        isLoading: isRequested || self.videoTrackAvatar.isRequested,
        videoTrack: self.videoTrackForCall,
      };
    },
    get videoPreviewState(): VideoPreviewState {
      const { videoTrack, videoTrackAvatar } = self;
      return {
        isFailed: videoTrack.isFailed,
        isLoading: self.isProcessingVideoTrack || videoTrack.isRequested || videoTrackAvatar.isRequested,
        isAvatarTrackAvailable: videoTrackAvatar.isAvailable,
        isAvatarTrackFailed: videoTrackAvatar.isFailed,
        isRealTrackAvailable: videoTrack.isAvailable,
        isRealTrackNotAvailable: videoTrack.isNotAvailable,
        previewTrack: self.videoTrackPreview,
        realTrack: videoTrack.track,
      };
    },
    get userSettingsState(): UserMediaSettings {
      // `isMutedAudioAutomatically` compares with undefined because 0 is a real value: the user
      // was already muted when the automatic mute came.
      return {
        audioVolume: self.volumeAudio,
        maxAudioVolume: MAX_AUDIO_VOLUME,
        isFakeMic: self.isFakeMic,
        isMutedAudio: self.isMutedAudio,
        isMutedAudioByClient: self.isMutedAudioByClient,
        isMutedAudioByServer: self.isMutedAudioByServer,
        isMutedAudioByUser: self.isMutedAudioByUser,
        isMutedAudioAutomatically: self.volumeBeforeAutomaticMute !== undefined,
        isMutedVideo: self.isMutedVideo,
        isMutedVideoByServer: self.isMutedVideoByServer,
        isMutedVideoByUser: self.isMutedVideoByUser,
        isBlockedVideoByServer: self.isBlockedVideoByServer,
        isServerControl: self.isServerControl,
        isRequestedStatusPermission: self.isRequestedStatusPermission,
        isSelfViewHidden: self.isHiddenSelfView,
      };
    },
    get videoBackgroundState(): VideoBackgroundState {
      const { mode, blurStrength, background, selectedVideoSource, videoSources } = self.settingsVideoProcessing;
      // A change of resolution keeps the track; only the slot's status tells that its settings are new.
      const { track, status: _status } = self.videoTrack;
      // `getSettings` isn't observable, so its values are as fresh as the last recomputation;
      // without a track they are an empty object. Copying the sources makes this getter depend on
      // the whole list.
      return {
        mode,
        blurStrength,
        image: background.videoBackgroundImageState,
        isProcessing: self.isProcessingVideoTrack,
        selectedVideoSourceId: selectedVideoSource?.id,
        videoSources: [...videoSources],
        videoTrackSettings: track?.getSettings() ?? {},
      };
    },
  }))
  .actions((self) => ({
    applySystemDevicesPreferences(stored: MediaDevicesPreferences['userMedia']) {
      // The order matters: the volume is set and saved before the mute sets it to 0. Stored as 600
      // and muted, it ends at 0 with 600 saved, so unmuting returns to 600. A stored 0 isn't saved
      // and leaves the earlier saved volume, at first `MAX_AUDIO_VOLUME`.
      self.setVolumeAudio(stored.audioVolume);
      self.saveVolumeAudio();
      if (stored.isMutedAudioByUser) self.muteAudioFromUser();
      // Assigned in both directions, so a stored false lifts the user's mute, but not one set for
      // want of a device.
      self.isMutedVideoByUser = stored.isMutedVideoByUser;
      self.isHiddenSelfView = stored.isSelfViewHidden;
    },
    setFakeMic(isFake: boolean) {
      self.isFakeMic = isFake;
    },
    setSelfViewHidden(isHidden: boolean) {
      self.isHiddenSelfView = isHidden;
    },
    setRequestedStatusPermission(isRequested: boolean) {
      self.isRequestedStatusPermission = isRequested;
    },
    setVideoTrackProcessed(track: MediaStreamTrack | undefined) {
      // Not a slot: the track replaced here isn't stopped, so that stays with whoever sets it.
      self.videoTrackProcessed = track;
    },
    setProcessingVideoTrack(isProcessing: boolean) {
      self.isProcessingVideoTrack = isProcessing;
    },
  }));

export interface UserMediaInstance extends Instance<typeof UserMedia> {}
