/*
 * Connects the dialog's state to the camera through coreApi. One service tries whether a
 * controllable track can be had, opens it for the dialog, puts it into the state and stops it on
 * release or disposal. The other delays the constraints and sends them one after another, for as
 * long as their track is still the one in the state. Both check that they haven't been destroyed
 * before they act on late results.
 */
import { createDebugLogger } from '@pelora/features';
import { type OperationOutcome, StagedOperationService, StoreService } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { Constraints } from './cameraControls';
import type { ExtendedVideoSettingsCoreApi } from './ExtendedVideoSettingsCoreApi';
import type { ExtendedVideoSettingsInstance } from './PanTiltZoomTrack';

export type ServiceContext = {
  instance: ExtendedVideoSettingsInstance;
  dependencies: { coreApi: ExtendedVideoSettingsCoreApi };
};

/** In ms. A camera's motor can't follow each step of a slider. */
const SEND_DELAY = 300;

const debugTrack = createDebugLogger('ExtendedVideoSettings: PanTiltZoomTrackService');
const debugSending = createDebugLogger('ExtendedVideoSettings: VideoConstraintsService');

export class PanTiltZoomTrackService extends StagedOperationService<ServiceContext, void, MediaStreamTrack> {
  async checkPanTiltZoomAvailability(): Promise<void> {
    const { coreApi } = this.dependencies;
    try {
      // The track is opened only as a trial and stopped at once. The modal becomes available after
      // both steps succeed; a failure is logged and leaves the flag as it was.
      await coreApi.stopVideoTrack(await coreApi.requestPanTiltZoomTrack());
      if (!this.isServiceDestroyed) this.instance.setIsModalAvailable(true);
    } catch (error) {
      debugTrack('failed to request is available video constraints modal:', error);
    }
  }

  openVideoConstraints(): void {
    this.instance.activateModal();
    // After a failure the status is 'failed', so opening the dialog again doesn't ask by itself. A
    // direct call of requestPanTiltZoomTrack still can, as it only looks for a missing track.
    if (this.instance.panTiltZoomTrack.requestStatus === 'idle') this.requestPanTiltZoomTrack();
  }

  requestPanTiltZoomTrack(): void {
    if (!this.isServiceDestroyed && !this.instance.panTiltZoomTrack.track) void this.runOperation();
  }

  /** A dialog that was opened again while it was leaving keeps its track. */
  releasePanTiltZoomTrack(): void {
    if (this.isServiceDestroyed || this.instance.isModalActive) return;
    this.cancelOperation();
    // The track has to be stopped before setTrack drops the reference to it. Clearing it also sets
    // the status to 'idle', which lets the next opening request a new one.
    this.#stop(this.instance.panTiltZoomTrack.track);
    this.instance.panTiltZoomTrack.setTrack(undefined);
  }

  protected override onStart(): void {
    this.instance.panTiltZoomTrack.setRequestStatus('loading');
  }

  protected prepare(): Promise<MediaStreamTrack> {
    return this.dependencies.coreApi.requestPanTiltZoomTrack();
  }

  protected beforeApply(track: MediaStreamTrack): MediaStreamTrack {
    return track;
  }

  protected apply(track: MediaStreamTrack): void {
    this.instance.panTiltZoomTrack.setTrack(track);
  }

  protected override onError({ error }: { error: unknown }): void {
    debugTrack('failed to request video track:', error);
    this.instance.panTiltZoomTrack.setRequestStatus('failed');
  }

  protected override onFinally({
    prepared,
    outcome,
  }: {
    prepared?: MediaStreamTrack;
    outcome: OperationOutcome<void>;
  }): void {
    // A track that was obtained but didn't end in success has no owner in the state, so nothing
    // else would stop it and the camera would stay on.
    if (outcome.status !== 'success') this.#stop(prepared);
  }

  protected override onDispose(): void {
    this.#stop(this.instance.panTiltZoomTrack.track);
  }

  /**
   * Callers don't wait for the stop, so a rejection is caught and logged here.
   */
  #stop(track: MediaStreamTrack | undefined): void {
    if (!track) return;
    this.dependencies.coreApi
      .stopVideoTrack(track)
      .catch(debugTrack.resolveDebugByMessage('failed to stop video track:'));
  }
}

/** Sends the last of many quick changes, and never two at a time. */
export class VideoConstraintsService extends StoreService<ServiceContext> {
  readonly #timer = new TimeoutRequester();
  #sending = Promise.resolve();

  sendConstraints(track: MediaStreamTrack, constraints: Constraints): void {
    const send = async () => {
      // Checked when its turn comes, not when it is scheduled: the track may have been released or
      // replaced during the delay or while an earlier send was running.
      if (this.isServiceDestroyed || this.instance.panTiltZoomTrack.track !== track) return;
      await this.dependencies.coreApi.sendVideoConstraints(track, constraints);
    };
    // Each call starts the wait again: changes at 0, 100 and 200 ms lead to one send at about 500
    // ms, with the last constraints.
    this.cancelSending();
    this.#timer.request(() => {
      // Hangs on the previous send, so a slow camera gets the next constraints only after the last
      // are settled. The catch keeps the chain resolved; without it one failure would skip all
      // later sends.
      this.#sending = this.#sending.then(send).catch(debugSending.resolveDebugByMessage('failed to send constraints:'));
    }, SEND_DELAY);
  }

  /**
   * Drops only what still waits for the timer. A send that has joined the chain goes on.
   */
  cancelSending(): void {
    this.#timer.cancelRequest();
  }

  override dispose(): void {
    this.cancelSending();
  }
}
