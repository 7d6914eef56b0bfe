/*
 * Turns the request in force into a track in the store, or into a failure that the user can be
 * told of. A request is recorded at once, made natively after a delay, and answered through the
 * memoized requester. Each new or dropped request starts an operation in the shared relevance, and
 * an answer may change the store only while its operation is still the current one. Closing a
 * track because capture is not allowed runs on a timer of its own.
 */
import { isCancelError } from '@pelora/async';
import { StoreService } from '@pelora/framework';
import {
  isFakeAudioError,
  isMissingDevice,
  isNotReadableAudioSource,
  RequestTrackMemoized,
  resolveInitAvailableDevice,
  resolveRequestAudioTrack,
  type AudioTrackRequest,
} from '@pelora/requester-mediastream';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';
import type { AudioInputRequest } from '../user-media/AudioInputPreviewModel';
import { discardTrack } from '../user-media/TrackSlot';

const REQUEST_DELAY = 200;
const RESET_DELAY = 2000;

const log = createMediaLogger('UserAudioTrackService');

/** Keeps the microphone's track as the request in force wants it. Asking for the fake microphone closes the real one. */
export class UserAudioTrackService extends StoreService<MediaContext> {
  private readonly nativeRequester = resolveRequestAudioTrack();
  /**
   * Since requests are memoized, whoever wants the same one made afresh, or has given up its
   * track, has to clear this first.
   */
  private readonly requestMemoized = new RequestTrackMemoized<AudioTrackRequest>((request) =>
    this.requestAudioTrack(request),
  );
  private readonly debouncedRequest = new TimeoutRequester();
  private readonly delayedReset = new TimeoutRequester();
  private readonly relevance = this.createOperationRelevance();

  acquirePreview(owner: MediaOwner): void {
    if (this.isServiceDestroyed) return;
    this.instance.userMedia.acquireAudioInputPreview(owner);
    this.retryBusy();
  }

  releasePreview(owner: MediaOwner): void {
    if (!this.isServiceDestroyed) this.instance.userMedia.releaseAudioInputPreview(owner);
  }

  syncRequest(request: AudioInputRequest | undefined): void {
    if (this.isServiceDestroyed) return;
    const { userMedia } = this.instance;
    if (!request) {
      this.dropRequest();
      return;
    }
    userMedia.setAudioInputRequest(request);
    // Relevance changes now and not when the timer fires, so an answer to the previous request
    // that comes during the delay is already outdated.
    this.relevance.startOperation();
    this.debouncedRequest.request(() => {
      // The track is read when the delay is over, so that the request carries the one then in the
      // store.
      this.requestMemoized.request({ ...request, track: userMedia.audioTrack.track }).catch((error: unknown) => {
        // The fake device is answered by an error of its own kind, and cancelling is part of
        // normal work, so neither is logged.
        if (!isFakeAudioError(error) && !isCancelError(error)) log('failed to request user audio track', error);
      });
    }, REQUEST_DELAY);
  }

  /** Makes the request in force once more, whatever came of it before. */
  repeatRequest(): void {
    this.requestMemoized.clear();
    this.syncRequest(this.instance.userMedia.audioInputRequest);
  }

  /** For whoever newly needs the microphone: the program that held it may have ended, of which nothing tells. */
  retryBusy(): void {
    if (this.instance.userMedia.isFakeMic) this.repeatRequest();
  }

  retryPreview(): void {
    if (!this.isServiceDestroyed && this.instance.userMedia.canRetryAudioInputPreview()) this.repeatRequest();
  }

  /** The track goes after a while, so that a window hidden for a moment keeps it. */
  syncAvailability(hasToReset: boolean): void {
    // Whatever the new answer is, the old timer goes first: a window shown again before
    // RESET_DELAY is over keeps its track.
    this.delayedReset.cancelRequest();
    if (this.isServiceDestroyed || !hasToReset) return;
    // A native request still under way is cancelled at once; the delay is for a track that is
    // already there.
    this.nativeRequester.cancelNativeRequestAudioTrack();
    this.delayedReset.request(() => {
      this.instance.userMedia.audioTrack.reset();
      this.requestMemoized.clear();
    }, RESET_DELAY);
  }

  stopSync(): void {
    this.delayedReset.cancelRequest();
    this.dropRequest();
  }

  protected override onDispose(): void {
    const { userMedia } = this.instance;
    // Stopping leaves the track in its slot, so disposal resets it as well.
    this.stopSync();
    userMedia.clearAudioInputPreviewOwners();
    userMedia.audioTrack.reset();
  }

  private dropRequest(): void {
    const { userMedia } = this.instance;
    userMedia.setAudioInputRequest(undefined);
    userMedia.setFakeMic(false);
    // Running requests become outdated before they are cancelled, so their rejections find that
    // they are not current and leave the store alone.
    this.relevance.startOperation();
    this.debouncedRequest.cancelRequest();
    this.requestMemoized.clear();
    this.nativeRequester.cancelNativeRequestAudioTrack();
  }

  private async requestAudioTrack(request: AudioTrackRequest): Promise<MediaStreamTrack> {
    const { userMedia } = this.instance;
    const operationId = this.relevance.getCurrentOperationId();
    const isCurrent = () => this.relevance.hasCurrent(operationId);
    userMedia.audioTrack.setRequested();
    try {
      const { resultAudioTrack: track } = await this.nativeRequester.nativeRequestAudioTrack(request);
      // The request carried the store's own track, so an outdated answer may be that very one,
      // still in use, and is then left open. Another track has no holder and is discarded, and
      // after disposal so is whatever arrives.
      if (isCurrent()) {
        userMedia.setFakeMic(false);
        userMedia.setConfirmedAudioTrack(request, track);
      } else if (this.isServiceDestroyed || track !== userMedia.audioTrack.track) discardTrack(track);
      return track;
    } catch (error) {
      // The failure is dealt with before it is thrown on, because syncRequest does no more than
      // log it.
      if (isCurrent() && !isCancelError(error)) await this.handleFailure(error, isCurrent);
      throw error;
    }
  }

  private async handleFailure(error: unknown, isCurrent: () => boolean): Promise<void> {
    const { userMedia, systemDevices } = this.instance;
    const failures = this.dependencies.coreApi.audioTrackRequestFailures;
    // This is the expected end of asking for the fake device: the slot is emptied, which is what
    // closes the real microphone, and no failure is shown.
    if (isFakeAudioError(error)) {
      userMedia.setFakeMic(false);
      userMedia.audioTrack.reset();
      return;
    }
    if (isMissingDevice(error)) {
      // Not every system tells of a headset that was switched off. The new list brings another one, and its request.
      userMedia.audioTrack.reset();
      await this.services.devicesUpdaterService.refreshDevices();
      // Refreshing the list can bring a new request, whose state must not be overwritten with this
      // failure.
      if (!isCurrent()) return;
    }
    userMedia.audioTrack.setFailed();
    if (!isNotReadableAudioSource(error)) {
      failures.processFailedDueUnknownReason(error);
      return;
    }

    failures.processFailedDueMic(error);
    const microphone = systemDevices.userDevices.audioInputDevice;
    // The device was found but could not be read, perhaps because another program holds it, so the
    // other candidates are tried. Ids are read through functions, to see the state at the time of
    // each call.
    const hasFoundAnother = await resolveInitAvailableDevice({
      type: 'audio',
      getDevices: () => microphone.candidates,
      getCurrentDeviceId: () => microphone.deviceId,
      processSetDevice: (deviceId) => {
        if (isCurrent()) microphone.setDeviceFromId(deviceId);
      },
    });
    // With no other microphone to be had, this flag is what later lets retryBusy ask again.
    if (!hasFoundAnother && isCurrent()) userMedia.setFakeMic(true);
  }
}
