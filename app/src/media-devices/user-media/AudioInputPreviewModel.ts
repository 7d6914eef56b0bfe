/*
 * Keeps the microphone's track, the owners who want it outside a call, and the request it was
 * opened for. Nothing here opens a device: the actions record what is wanted and what arrived.
 * Comparing the confirmed request with the one in force tells whether the held track still fits.
 */
import { types } from 'mobx-state-tree';

import type { AudioTrackRequest } from '@pelora/requester-mediastream';

import type { AudioInputPreviewState, MediaOwner } from '../contracts';
import { TrackSlot } from './TrackSlot';

export type AudioInputRequest = Omit<AudioTrackRequest, 'track'>;

type Bookkeeping = {
  audioInputPreviewOwners: readonly MediaOwner[];
  /** The request in force. */
  audioInputRequest: AudioInputRequest | undefined;
  /** Each step asks for the microphone again. */
  audioInputPreviewRetryVersion: number;
  /** The request that brought the last track. */
  confirmedAudioInputPreview: AudioTrackRequest | undefined;
};

/** The microphone's track, and who wants it outside a call. */
export const AudioInputPreviewModel = types
  .model({ audioTrack: types.optional(TrackSlot, {}) })
  .volatile((): Bookkeeping => ({
    audioInputPreviewOwners: [],
    audioInputRequest: undefined,
    audioInputPreviewRetryVersion: 0,
    confirmedAudioInputPreview: undefined,
  }))
  .views((self) => ({
    get audioInputPreviewState(): AudioInputPreviewState {
      const { isAvailable, isFailed, isRequested, track } = self.audioTrack;
      return { isAvailable, isFailed, isLoading: isRequested, track };
    },
    hasAudioInputPreviewOwners(): boolean {
      return self.audioInputPreviewOwners.length > 0;
    },
    canRetryAudioInputPreview(): boolean {
      return this.hasAudioInputPreviewOwners() && self.audioInputRequest !== undefined;
    },
    /** The held track is of this microphone, and is what the request in force asks for. */
    hasCurrentAudioInputPreviewTrack(deviceId: string | undefined): boolean {
      const { confirmedAudioInputPreview: confirmed, audioInputRequest: wanted } = self;
      // The confirmed record outlives its track. After the slot has failed or was reset, its track
      // is undefined while the record still names the old one, and this comparison turns that into
      // false.
      if (!confirmed || !wanted || confirmed.track !== self.audioTrack.track) return false;
      return (
        confirmed.audioInputDeviceId === deviceId &&
        confirmed.audioInputDeviceId === wanted.audioInputDeviceId &&
        confirmed.echoCancellation === wanted.echoCancellation &&
        confirmed.sampleRate === wanted.sampleRate
      );
    },
  }))
  .actions((self) => ({
    acquireAudioInputPreview(owner: MediaOwner) {
      // Owners are a set, not a count: acquiring twice needs a single release. The array is
      // replaced, not pushed to, because volatile state is observed by reference.
      if (!self.audioInputPreviewOwners.includes(owner))
        self.audioInputPreviewOwners = [...self.audioInputPreviewOwners, owner];
    },
    releaseAudioInputPreview(owner: MediaOwner) {
      self.audioInputPreviewOwners = self.audioInputPreviewOwners.filter((listed) => listed !== owner);
    },
    clearAudioInputPreviewOwners() {
      self.audioInputPreviewOwners = [];
    },
    requestAudioInputPreviewRetry() {
      // A counter instead of a flag, so that a second retry is a change too and nobody has to
      // reset it.
      self.audioInputPreviewRetryVersion += 1;
    },
    setAudioInputRequest(request: AudioInputRequest | undefined) {
      self.audioInputRequest = request;
    },
    setConfirmedAudioTrack(request: AudioInputRequest, track: MediaStreamTrack) {
      // Record and slot change within one action, so observers don't see a new track beside the
      // old request. `setTrack` then stops the track it replaces.
      self.confirmedAudioInputPreview = { ...request, track };
      self.audioTrack.setTrack(track);
    },
  }));
