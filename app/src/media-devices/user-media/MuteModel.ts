import { types } from 'mobx-state-tree';

import { clampResolve } from '@pelora/utils';

export const MAX_AUDIO_VOLUME = 1000;

const clampVolume = clampResolve(0, MAX_AUDIO_VOLUME);

/**
 * Every reason why the user isn't heard or seen. "Internal" is the client's own, for want of a device; "client" is that or
 * the user's. The server's mutes count only under its control, and its block of the camera always.
 */
export const MuteModel = types
  .model({
    volumeAudio: MAX_AUDIO_VOLUME,
    /** What unmuting returns to. */
    volumeAudioSaved: MAX_AUDIO_VOLUME,
    /** Kept from an automatic answer that mutes until the user opens the microphone or the call ends. 0: it was muted. */
    volumeBeforeAutomaticMute: types.maybe(types.number),
    isMutedAudioByUser: false,
    isMutedAudioByInternal: false,
    isMutedAudioByServer: false,
    isMutedVideoByUser: false,
    isMutedVideoByInternal: false,
    isMutedVideoByServer: false,
    isBlockedVideoByServer: false,
    isServerControl: false,
  })
  .views((self) => ({
    get isMutedAudioByClient(): boolean {
      return self.isMutedAudioByUser || self.isMutedAudioByInternal;
    },
    get isMutedAudio(): boolean {
      return this.isMutedAudioByClient || (self.isServerControl && self.isMutedAudioByServer);
    },
    /**
     * What is told as off doesn't leave this computer. Without its control the server promises to mute by itself, but between
     * two people there is no server that could.
     */
    get isSilent(): boolean {
      return this.isMutedAudioByClient || self.isMutedAudioByServer;
    },
    get isMutedVideoByClient(): boolean {
      return self.isMutedVideoByUser || self.isMutedVideoByInternal;
    },
    get isMutedVideo(): boolean {
      return (
        this.isMutedVideoByClient || (self.isServerControl && self.isMutedVideoByServer) || self.isBlockedVideoByServer
      );
    },
    /** See `isSilent`. */
    get isUnseen(): boolean {
      return this.isMutedVideo || self.isMutedVideoByServer;
    },
    get isVideoEnabled(): boolean {
      return !this.isMutedVideo;
    },
  }))
  .actions((self) => ({
    setVolumeAudio(volume: number) {
      // Any other number would make the whole stored record invalid.
      const chosen = clampVolume(Math.round(volume));
      if (chosen !== self.volumeAudio) self.volumeBeforeAutomaticMute = undefined;
      self.volumeAudio = chosen;
      self.isMutedAudioByUser = self.volumeAudio === 0;
    },
    saveVolumeAudio() {
      if (self.volumeAudio !== 0) self.volumeAudioSaved = self.volumeAudio;
    },
    muteAudioFromUser() {
      this.saveVolumeAudio();
      this.setVolumeAudio(0);
    },
    muteAudioAutomatically() {
      const volume = self.isMutedAudioByUser ? 0 : self.volumeAudio;
      this.muteAudioFromUser();
      self.volumeBeforeAutomaticMute ??= volume;
    },
    endAutomaticMute() {
      this.setVolumeAudio(self.volumeBeforeAutomaticMute ?? self.volumeAudio);
      self.volumeBeforeAutomaticMute = undefined;
    },
    unmuteAudioFromClient() {
      this.setVolumeAudio(self.volumeAudioSaved);
      self.isMutedAudioByInternal = false;
    },
    muteVideoFromUser() {
      self.isMutedVideoByUser = true;
    },
    unmuteVideoFromClient() {
      self.isMutedVideoByUser = false;
      self.isMutedVideoByInternal = false;
    },
    setMutedAudioByInternal(isMuted: boolean) {
      self.isMutedAudioByInternal = isMuted;
    },
    setMutedVideoByInternal(isMuted: boolean) {
      self.isMutedVideoByInternal = isMuted;
    },
    setMutedAudioByServer(isMuted: boolean) {
      self.isMutedAudioByServer = isMuted;
    },
    setMutedVideoByServer(isMuted: boolean) {
      self.isMutedVideoByServer = isMuted;
    },
    setMutedAudioByServerIfServerControl(isMuted: boolean) {
      if (self.isServerControl) self.isMutedAudioByServer = isMuted;
    },
    setMutedVideoByServerIfServerControl(isMuted: boolean) {
      if (self.isServerControl) self.isMutedVideoByServer = isMuted;
    },
    setBlockedVideoByServer(isBlocked: boolean) {
      self.isBlockedVideoByServer = isBlocked;
    },
    setServerControl(isInForce: boolean) {
      if (self.isServerControl && !isInForce) {
        // Under its control the user's own mute counts as the server's too, and nobody would lift that half any more.
        if (self.isMutedAudioByUser) self.isMutedAudioByServer = false;
        if (self.isMutedVideoByUser) self.isMutedVideoByServer = false;
      }
      self.isServerControl = isInForce;
    },
  }));
