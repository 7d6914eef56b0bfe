/*
 * Tracks one share through its request, success or failure, for a screen, a file or the second
 * camera alike. `setRequested` names the source, `setMediaStream` or `setFailed` gives the
 * outcome, and `reset` ends it. The views derive from status, source and destination who may start
 * a share and where its stream goes. Changes of the streams run through `setStreams`, which stops
 * the tracks that are no longer held.
 */
import { types, type Instance } from 'mobx-state-tree';

import { stopTrack } from '@pelora/mediastream';

import type { ShareDestination, ShareMediaError, ShareMediaState, ShareSourceType } from '../contracts';
import { createMediaLogger } from '../store/logger';

const log = createMediaLogger('ModelShareMedia');

type ShareMediaStatus = 'NOT_AVAILABLE' | 'REQUESTED' | 'AVAILABLE' | 'FAILED';
type Streams = {
  mediaStream: MediaStream | undefined;
  /** Is sent in place of `mediaStream` while it is set. */
  priorityMediaStream: MediaStream | undefined;
};

/** The one thing that is shared at a time. It owns its streams: a track that neither holds any more is stopped. */
export const ModelShareMedia = types
  .model('ModelShareMedia', {
    status: types.frozen<ShareMediaStatus>('NOT_AVAILABLE'),
    sourceType: types.frozen<ShareSourceType | undefined>(),
    destination: types.frozen<ShareDestination>('presentation'),
    /** The call allows a share to begin. */
    isReady: true,
    isEnabledCaptureAudio: false,
    isHiddenShareView: false,
  })
  .volatile((): Streams & { error: ShareMediaError | undefined } => ({
    mediaStream: undefined,
    priorityMediaStream: undefined,
    error: undefined,
  }))
  .views((self) => {
    const isInProgress = () => self.status === 'REQUESTED' || self.status === 'AVAILABLE';
    const isAvailable = (source: ShareSourceType) => self.status === 'AVAILABLE' && self.sourceType === source;
    // The source in progress stays ready, and the others are blocked. While a screen is shared,
    // `screen` is ready and `file` is not; after a failure or an end each may start, as long as
    // `isReady` holds.
    const isReadyFor = (source: ShareSourceType) => self.isReady && (!isInProgress() || self.sourceType === source);

    return {
      get isShareMediaInProgress(): boolean {
        return isInProgress();
      },
      get isSecondCameraSource(): boolean {
        return self.sourceType === 'second-camera';
      },
      get isScreenShareInProgress(): boolean {
        return isInProgress() && self.sourceType === 'screen';
      },
      get isFileShareInProgress(): boolean {
        return isInProgress() && self.sourceType === 'file';
      },
      get isSecondCameraShareInProgress(): boolean {
        return isInProgress() && this.isSecondCameraSource;
      },
      get isSecondCameraShareRequested(): boolean {
        return self.status === 'REQUESTED' && this.isSecondCameraSource;
      },
      get isScreenShareAvailable(): boolean {
        return isAvailable('screen');
      },
      get isFileShareAvailable(): boolean {
        return isAvailable('file');
      },
      get isSecondCameraShareAvailable(): boolean {
        return isAvailable('second-camera');
      },
      // Leaves the second camera out, which has views of its own.
      get isMediaSharingAvailable(): boolean {
        return isAvailable('screen') || isAvailable('file');
      },
      get isScreenShareReady(): boolean {
        return isReadyFor('screen');
      },
      get isFileShareReady(): boolean {
        return isReadyFor('file');
      },
      get isSecondCameraShareReady(): boolean {
        return isReadyFor('second-camera');
      },
    };
  })
  .views((self) => ({
    get mediaSharingMediaStream(): MediaStream | undefined {
      return self.isSecondCameraSource ? undefined : self.mediaStream;
    },
    get secondCameraMediaStream(): MediaStream | undefined {
      return self.isSecondCameraSource ? self.mediaStream : undefined;
    },
    // This view and `mediaStreamToUserVideo` exclude each other by destination, so a stream is
    // never sent both ways.
    get mediaStreamToPresentation(): MediaStream | undefined {
      return self.destination === 'user-video' ? undefined : (self.priorityMediaStream ?? self.mediaStream);
    },
    get mediaStreamToUserVideo(): MediaStream | undefined {
      return self.destination === 'user-video' ? (self.priorityMediaStream ?? self.mediaStream) : undefined;
    },
    get isShareViewAvailable(): boolean {
      return self.isScreenShareAvailable && this.mediaStreamToPresentation !== undefined;
    },
    get shareMediaState(): ShareMediaState {
      const { destination, isEnabledCaptureAudio, isReady, priorityMediaStream, mediaStream } = self;
      const common = { destination, isEnabledCaptureAudio, isReady, priorityStream: priorityMediaStream };
      // A share of the second camera is reported here as not available, whatever its real status
      // is.
      const status = self.isSecondCameraSource ? 'NOT_AVAILABLE' : self.status;
      if (status === 'REQUESTED') return { ...common, status: 'requested' };
      if (status === 'FAILED')
        return { ...common, status: 'failed', error: self.error ?? { idOrText: 'shareNotAvailable' } };
      // A priority stream alone does not make the share available: without `mediaStream` the state
      // stays `not-available`, though `priorityStream` is still reported.
      if (status !== 'AVAILABLE' || !mediaStream) return { ...common, status: 'not-available' };
      return {
        ...common,
        status: 'available',
        stream: priorityMediaStream ?? mediaStream,
        presentationStream: this.mediaStreamToPresentation,
        userVideoStream: this.mediaStreamToUserVideo,
      };
    },
  }))
  .actions((self) => {
    const getTracks = () => [self.mediaStream, self.priorityMediaStream].flatMap((stream) => stream?.getTracks() ?? []);

    /** The change is made at once; the promise waits for the tracks that it ends. */
    async function setStreams(streams: Partial<Streams>): Promise<void> {
      const before = getTracks();
      // Has to run before the first `await`, while the calling action is still open, because the
      // model refuses changes outside an action.
      Object.assign(self, streams);
      const kept = getTracks();
      try {
        // Tracks are compared by identity over both streams. If a stream with tracks a and v1 is
        // replaced by one with a and v2, only v1 is stopped, and v1 goes on too if the other
        // stream still holds it.
        await Promise.all(before.filter((track) => !kept.includes(track)).map(stopTrack));
      } catch (error) {
        log('failed to stop share media tracks:', error);
      }
    }

    // Leaves `sourceType` and the streams alone; `reset` clears those itself.
    function end() {
      self.status = 'NOT_AVAILABLE';
      self.isHiddenShareView = false;
    }

    return {
      setRequested(sourceType: ShareSourceType) {
        self.error = undefined;
        self.sourceType = sourceType;
        self.status = 'REQUESTED';
      },
      setMediaStream(mediaStream: MediaStream) {
        // A stream that arrives after a reset or a failure is refused here, so it cannot revive a
        // share that has ended. The caller still holds that stream, since the model has not taken
        // it over.
        if (self.status !== 'REQUESTED')
          throw new Error('setMediaStream is available to set only with requested status');
        self.status = 'AVAILABLE';
        // The promise can be dropped because `setStreams` catches a failed stop itself. Tracks
        // left from an earlier share end here, unless the new stream carries them too.
        void setStreams({ mediaStream });
      },
      // Swaps the stream within a running share, so status, source and destination stay as they
      // are.
      replaceMediaStream(mediaStream: MediaStream): Promise<void> {
        if (self.status !== 'AVAILABLE' || !self.mediaStream)
          throw new Error('replaceMediaStream requires an available share');
        return setStreams({ mediaStream });
      },
      replacePriorityMediaStream(priorityMediaStream: MediaStream | undefined): Promise<void> {
        // With neither stream left there is nothing to send, so the share ends. If `mediaStream`
        // exists, clearing the priority stream just lets it through again.
        if (!priorityMediaStream && !self.mediaStream) end();
        return setStreams({ priorityMediaStream });
      },
      // Without an error the state falls back to `shareNotAvailable`. The error is kept until the
      // next `setRequested`.
      setFailed(error: ShareMediaError | undefined) {
        self.error = error;
        self.status = 'FAILED';
      },
      setReady(isReady: boolean) {
        self.isReady = isReady;
      },
      setCaptureAudio(isEnabled: boolean) {
        self.isEnabledCaptureAudio = isEnabled;
      },
      setDestination(destination: ShareDestination) {
        self.destination = destination;
      },
      setShareViewHidden(isHidden: boolean) {
        self.isHiddenShareView = isHidden;
      },
      // Returns the share to its defaults but keeps `isReady` and `isEnabledCaptureAudio`, which
      // outlast a single share. Awaiting the result means that the old tracks have been dealt
      // with.
      reset(): Promise<void> {
        end();
        self.sourceType = undefined;
        self.destination = 'presentation';
        return setStreams({ mediaStream: undefined, priorityMediaStream: undefined });
      },
      // Runs when the model is destroyed, so a capture does not outlive its owner. The hook cannot
      // wait for the tracks.
      beforeDestroy() {
        void setStreams({ mediaStream: undefined, priorityMediaStream: undefined });
      },
    };
  });

export type ShareMediaInstance = Instance<typeof ModelShareMedia>;
