/*
 * Ties the camera to what goes on in the rest of the store. One reaction holds a claim while there
 * is a demand for video, the other watches the user's track and changes the source after a screen
 * has ended.
 */
import { runInAction } from 'mobx';

import { StoreReaction, switchReaction, watchReaction } from '@pelora/framework';
import { addEventListenerVideoTrack, removeEventListenerVideoTrack } from '@pelora/mediastream';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { MediaContext } from '../store/context';

const RETURN_TO_CAMERA_DELAY = 300;

export class AcquireVideoTrackForCall extends StoreReaction<MediaContext> {
  protected run(): () => void {
    const { mediaDemandRegistry, userVideoTrackService } = this.services;
    // The reaction itself is the owner, so several demands make one claim. It runs when demand
    // ends and on disposal, and a second release does no harm.
    const release = () => void userVideoTrackService.release(this);
    this.addDisposer(
      switchReaction(
        () => mediaDemandRegistry.hasVideoDemand(),
        () => void userVideoTrackService.acquire(this),
        release,
        { fireImmediately: true },
      ),
    );
    return release;
  }
}

/** When the screen that was the user's picture ends, the camera is the source again, but muted: nobody asked to be seen. */
export class ReturnToCameraOnEndedScreenTrack extends StoreReaction<MediaContext> {
  protected run(): () => void {
    if (this.dependencies.screenShareVideoTrackEndedBehavior === 'keep-source') return () => {};
    const { userMedia, systemDevices } = this.instance;
    const delay = new TimeoutRequester();
    const onEnded = () => delay.request(() => this.returnToCamera(), RETURN_TO_CAMERA_DELAY);
    const unlisten = (track: MediaStreamTrack | undefined) =>
      track && removeEventListenerVideoTrack(track, 'ended', onEnded);

    this.addDisposer(
      watchReaction(
        () => userMedia.videoTrack.track,
        (track, previous) => {
          // Doesn't ask for the source, which may have changed since this track was listened to.
          unlisten(previous);
          if (track && systemDevices.userDevices.isScreenShareVideoSource)
            addEventListenerVideoTrack(track, 'ended', onEnded);
        },
      ),
    );
    return () => {
      unlisten(userMedia.videoTrack.track);
      // An `ended` just before disposal would otherwise still change the source afterwards.
      delay.cancelRequest();
    };
  }

  private returnToCamera(): void {
    const { userMedia, systemDevices } = this.instance;
    const { userDevices } = systemDevices;
    // Asked again because the user may have chosen the camera during the delay, and would then be
    // muted against their wish.
    if (!userMedia.videoTrack.track || !userDevices.isScreenShareVideoSource) return;
    this.debug('mute video internally and select camera');
    // In one action, so that no observer sees the camera selected while it isn't muted yet.
    runInAction(() => {
      userMedia.setMutedVideoByInternal(true);
      userDevices.selectVideoSource('cam');
    });
  }
}
