/*
 * Holds a media track with its status and stops a track once it is replaced or dropped. The
 * actions all go through `hold`, so the track and its status change together.
 */
import { types } from 'mobx-state-tree';

import { stopTrack } from '@pelora/mediastream';

import { createMediaLogger } from '../store/logger';

const log = createMediaLogger('TrackSlot');

type TrackStatus = 'NOT_AVAILABLE' | 'REQUESTED' | 'AVAILABLE' | 'FAILED';

/** Stops a track that nobody will wait for. */
export function discardTrack(track: MediaStreamTrack): void {
  // Stopping is asynchronous and isn't awaited; a failure is logged here, as it would otherwise be
  // an unhandled rejection.
  stopTrack(track).catch((error: unknown) => log('failed to stop track:', error));
}

/** Owns one track: whichever leaves the slot is stopped. While the next is requested, it still holds the last. */
export const TrackSlot = types
  .model('TrackSlot', { status: types.frozen<TrackStatus>('NOT_AVAILABLE') })
  .volatile((): { track: MediaStreamTrack | undefined } => ({ track: undefined }))
  .views((self) => ({
    get isNotAvailable(): boolean {
      return self.status === 'NOT_AVAILABLE';
    },
    get isRequested(): boolean {
      return self.status === 'REQUESTED';
    },
    get isAvailable(): boolean {
      return self.status === 'AVAILABLE';
    },
    get isFailed(): boolean {
      return self.status === 'FAILED';
    },
  }))
  .actions((self) => {
    function hold(track: MediaStreamTrack | undefined, status: TrackStatus) {
      // The comparison spares a track that stays: `setRequested` passes the held one back in, and
      // setting the same track twice must not stop it.
      if (self.track && self.track !== track) discardTrack(self.track);
      self.track = track;
      self.status = status;
    }

    return {
      setRequested: () => hold(self.track, 'REQUESTED'),
      setTrack: (track: MediaStreamTrack) => hold(track, 'AVAILABLE'),
      // Unlike `setRequested`, a failure gives up the last track as well.
      setFailed: () => hold(undefined, 'FAILED'),
      reset: () => hold(undefined, 'NOT_AVAILABLE'),
    };
  });
