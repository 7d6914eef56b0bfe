/*
 * Shares one camera requester among many owners. Each owner has at most one claim, which holds its
 * start and lasts until that start has stopped. The requester asks through the hooks what to open,
 * and hands back tracks and failures, which end up in the slot `userMedia.videoTrack`. A busy
 * camera leads to a search for another one, while a refused permission mutes the camera or turns a
 * shared screen back into it. Owners must release with the same value they acquired with.
 */
import { runInAction } from 'mobx';

import { StoreService } from '@pelora/framework';
import {
  FAKE_RESOLUTION,
  FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID,
  RequesterVideoTrack,
  resolveInitAvailableDevice,
  type RequesterVideoTrackHooks,
  type VideoFailure,
  type VideoRequestData,
  type VideoStart,
} from '@pelora/requester-mediastream';

import type { MediaOwner } from '../contracts';
import { getTrackResolutions } from '../devices/resolutions';
import { ScreenShareApiFacade } from '../share/ScreenShareApiFacade';
import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';
import { discardTrack } from '../user-media/TrackSlot';

const log = createMediaLogger('UserVideoTrackService');

/**
 * `stopped` is set as soon as a release begins, and the claim stays in the map until it settles.
 * An owner is thus without a claim, open or ending, and `acquire` treats the three differently.
 */
type Claim = { start: VideoStart; stopped?: Promise<void> };
type ClaimOptions = {
  /** A preview wants the camera also while the user has muted it; a call doesn't. */
  isIgnoreMutedVideo?: boolean;
};

/** Keeps the camera open while it has an owner, and looks for another when it is busy. */
export class UserVideoTrackService extends StoreService<MediaContext> {
  private readonly claims = new Map<MediaOwner, Claim>();
  /** Those who asked again while their last claim was still ending. */
  private readonly pendingAcquireOwners = new Set<MediaOwner>();
  /**
   * `createHooks` reads `this.instance` and `this.dependencies` at once, so both must be there
   * before this class's fields are initialised.
   */
  private readonly requesterVideoTrack = new RequesterVideoTrack(this.createHooks());

  /** Fulfils when the camera has been tried, whether or not a track came of it. Never rejects. */
  async acquire(owner: MediaOwner, options: ClaimOptions = {}): Promise<void> {
    if (this.isServiceDestroyed) return;
    const claim = this.claims.get(owner);
    if (claim?.stopped) {
      // For acquire, release, acquire in quick succession, the second acquire waits here for the
      // stop and then starts afresh. If another release comes during the wait, it takes the owner
      // out of this set, and nothing starts.
      this.pendingAcquireOwners.add(owner);
      await claim.stopped;
      // `stopped` settles only after its `finally` has removed the claim, so this call finds none
      // and makes a new start. With the old claim still there it would wait again.
      if (this.pendingAcquireOwners.delete(owner)) await this.acquire(owner, options);
    } else if (!claim) {
      // An owner whose claim is open gets no second start, and the options of its repeated call
      // have no effect.
      const start = this.requesterVideoTrack.start(options);
      // Recorded before the wait, so that a release during a slow start finds the claim and can
      // stop it. A failed start keeps its claim as well, until the owner releases.
      this.claims.set(owner, { start });
      await start.promise.catch((error: unknown) => log('failed to start user video track', error));
    }
  }

  /** Never rejects. */
  async release(owner: MediaOwner): Promise<void> {
    // Comes before the look at the claim, because an acquire may be waiting for the very stop that
    // an earlier release began.
    this.pendingAcquireOwners.delete(owner);
    const claim = this.claims.get(owner);
    if (!claim) return;
    // Repeated releases share one stop. The `catch` stands before the `finally`, so a failed stop
    // is logged, still frees the owner and doesn't reject.
    claim.stopped ??= claim.start
      .stop()
      .catch((error: unknown) => log('failed to stop user video track', error))
      .finally(() => this.claims.delete(owner));
    await claim.stopped;
  }

  startForCall(): { promise: Promise<void>; stop(): Promise<void> } {
    if (this.isServiceDestroyed) throw new Error('UserVideoTrackService is disposed');
    // A new symbol for each call keeps the claims apart: stopping one call leaves the camera to
    // the others.
    const owner = Symbol('call');
    return { promise: this.acquire(owner), stop: () => this.release(owner) };
  }

  protected override onDispose(): void {
    // The releases aren't awaited, so the slot is emptied while the stops are still running.
    for (const owner of this.claims.keys()) void this.release(owner);
    this.instance.userMedia.videoTrack.reset();
  }

  private get userDevices() {
    return this.instance.systemDevices.userDevices;
  }

  /** Then the screen is captured by `ScreenSourceVideoTrackReaction`, and this service stands aside. */
  private get isScreenOfSelectedSource(): boolean {
    // With the system picker this is false even for a shared screen, which then goes through the
    // requester under the fake device id from `getWantedVideo`.
    const hasPicker = this.dependencies.screenShareVideoTrackRequestBehavior === 'system-picker';
    return !hasPicker && this.userDevices.isScreenShareVideoSource;
  }

  /**
   * Claims that are ending don't count, so a failure that arrives after the last release neither
   * mutes the user nor changes the camera.
   */
  private hasActiveOwner(): boolean {
    return !this.isServiceDestroyed && [...this.claims.values()].some(({ stopped }) => !stopped);
  }

  /** The requester's last steps outlast the store, so every hook first asks whether that still lives. */
  private createHooks(): RequesterVideoTrackHooks {
    const { systemDevices, screenShareForm, userMedia } = this.instance;
    const slot = userMedia.videoTrack;
    const screens = new ScreenShareApiFacade(this.dependencies.coreApi.screenShare);
    const lives = () => !this.isServiceDestroyed;

    return {
      screenShareApiFacade: {
        requestShare: (request) => screens.requestShare(request),
        updateConstraintsVideoTrack: (track, resolution) => screens.updateConstraintsVideoTrack(track, resolution),
        cancelRequest: () => {
          // While the selected source is the picture, the screen request isn't this service's to
          // cancel. After disposal the cancel is passed on, and `lives()` is asked first so that
          // the store isn't read then.
          if (!lives() || !this.isScreenOfSelectedSource) screens.cancelRequest();
        },
      },
      getDataForRequest: ({ isIgnoreMutedVideo }) => (lives() ? this.getWantedVideo(isIgnoreMutedVideo) : undefined),
      getVideoTrack: () => (lives() ? slot.track : undefined),
      hasAvailableDevices: () => lives() && systemDevices.isAvailable,
      hasRequestedDevices: () => lives() && systemDevices.isRequested,
      // True for a camera's track that is left when the devices have gone. A shared screen needs
      // no camera, so its track doesn't count.
      hasAvailableToReset: () =>
        lives() && !systemDevices.isAvailable && !this.userDevices.isScreenShareVideoSource && slot.track !== undefined,
      hasNotAvailableVideoTrack: () => lives() && systemDevices.isAvailable && slot.isNotAvailable,
      // The one question answered with true after disposal, since a store that is gone processes
      // nothing.
      hasStoppedProcessVideoTrack: () => !lives() || !userMedia.videoTrackProcessed,
      onBeforeRequest: () => {
        if (lives()) slot.setRequested();
      },
      // Has no check of its own, because a track that arrives too late must still reach
      // `takeTrack` to be discarded.
      onSuccess: ({ resultVideoTrack }) => this.takeTrack(resultVideoTrack),
      onFailed: (failure) => {
        if (this.hasActiveOwner()) this.handleFailure(failure);
      },
      onNotAvailable: () => {
        if (!lives()) return;
        // The slot then belongs to the capture of the selected source, and a reset from here would
        // drop that track.
        const isScreenCaptured = this.isScreenOfSelectedSource && systemDevices.isAvailable && screenShareForm.sourceId;
        if (!isScreenCaptured) slot.reset();
      },
    };
  }

  private getWantedVideo(isIgnoreMutedVideo: boolean): VideoRequestData | undefined {
    const { systemDevices, userMedia } = this.instance;
    if (!systemDevices.isAvailable || this.isScreenOfSelectedSource) return undefined;
    if (this.userDevices.isScreenShareVideoSource) {
      const videoDeviceId = FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID;
      return { videoDeviceId, resolutionVideo: FAKE_RESOLUTION, screenShareSourceId: '' };
    }
    const { deviceId, resolution } = this.userDevices.videoDevice;
    // With the video muted, a preview's request still gets the camera, and a call's gets
    // undefined. A screen from the system picker has returned above, so the mute doesn't hold it
    // back.
    if (!deviceId || !resolution || !(userMedia.isVideoEnabled || isIgnoreMutedVideo)) return undefined;
    return { videoDeviceId: deviceId, resolutionVideo: resolution, screenShareSourceId: '' };
  }

  private takeTrack(track: MediaStreamTrack): void {
    if (this.isServiceDestroyed) {
      discardTrack(track);
      return;
    }
    const slot = this.instance.userMedia.videoTrack;
    const camera = this.userDevices.videoDevice;
    // The user may have chosen the next camera meanwhile, which is not to get this one's resolutions.
    const isOfChosenCamera = track.getSettings().deviceId === camera.deviceId;
    runInAction(() => {
      // Must run before `setTrack`, after which the two tracks would be equal and no new camera
      // would get its resolutions. One action lets observers see both changes together.
      if (track !== slot.track && isOfChosenCamera) camera.setResolutions(getTrackResolutions(track));
      slot.setTrack(track);
    });
  }

  private handleFailure(failure: VideoFailure): void {
    const { userMedia } = this.instance;
    const failures = this.dependencies.coreApi.videoTrackRequestFailures;
    userMedia.videoTrack.setFailed();
    // A busy camera doesn't mute the user yet: that waits until the search has found no other.
    if (failure.isNotReadableErrorVideoSource) {
      failures.processFailedDueCamera(failure.error);
      void this.giveWayToAnotherCamera();
      return;
    }
    failures.processFailedDueUnknownReason(failure.error);
    // Only a refused permission changes what the user has chosen. After any other unknown failure
    // the source and the mute stay as they are.
    if (!failure.isPermissionDeniedError && !failure.isPermissionDeniedBySystemError)
      log('user video track request failed', failure.error);
    else if (this.userDevices.isScreenShareVideoSource) this.userDevices.selectVideoSource('cam');
    else userMedia.setMutedVideoByInternal(true);
  }

  private async giveWayToAnotherCamera(): Promise<void> {
    const { userDevices } = this;
    // Remembered before the search, to notice a choice made meanwhile. If A is busy, the user
    // picks B and the search then finds C, `isStillChosen` is false: B stays, and nothing is
    // muted.
    const busyDeviceId = userDevices.videoDevice.deviceId;
    const isStillChosen = () => !this.isServiceDestroyed && userDevices.videoDevice.deviceId === busyDeviceId;
    const hasFoundAnother = await resolveInitAvailableDevice({
      type: 'video',
      getDevices: () => userDevices.videoDevice.candidates,
      getCurrentDeviceId: () => busyDeviceId,
      processSetDevice: (deviceId) => {
        if (isStillChosen()) userDevices.processSetDeviceWithUpdateSecondCamera(deviceId);
      },
    });
    // Without an owner nobody is waiting for a picture, and a mute would only surprise the next
    // call.
    if (!hasFoundAnother && isStillChosen() && this.hasActiveOwner())
      this.instance.userMedia.setMutedVideoByInternal(true);
  }
}
