/*
 * Feeds the main stream from two sides: the user's own video track, and the first video track of a
 * share that is directed to the user's video.
 */
import { StoreReaction, watchReaction } from '@pelora/framework';

import type { MediaContext } from '../store/context';

export class UserMainStreamSourceReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { userMedia, mainStreamSource } = this.instance;
    return watchReaction(
      () => userMedia.videoTrackForCall,
      (track) => mainStreamSource.setUserSource(track),
    );
  }
}

export class ShareMainStreamSourceReaction extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { shareMedia, mainStreamSource } = this.instance;
    // Runs once at the start, so a share that already exists is not missed. Without such a share
    // the track is undefined, and passing that on withdraws the share source.
    return watchReaction(
      () => shareMedia.mediaStreamToUserVideo?.getVideoTracks()[0],
      (track) => mainStreamSource.setShareSource(track),
      { fireImmediately: true },
    );
  }
}
