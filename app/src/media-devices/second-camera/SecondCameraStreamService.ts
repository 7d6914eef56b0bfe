/*
 * Lends the second camera to one owner at a time and hands the stream over to the share on commit.
 * The claim records who holds the camera and, once it is open, the stream. Since a request waits
 * twice, for the share to reset and for the camera to open, it checks after each wait whether it
 * is still current. Dropping the claim is the common way back for a new request, a release and
 * disposal.
 */
import { StoreService } from '@pelora/framework';
import { CancelableUserMediaRequester } from '@pelora/mediastream';

import type { MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';
import { discardTrack } from '../user-media/TrackSlot';

const unavailable = () => new Error('Second camera is unavailable');
const outdated = () => new Error('Second camera request is no longer current');
const discardStream = (stream: MediaStream) => stream.getTracks().forEach(discardTrack);

/**
 * Opens the second camera for one owner, who holds it from the first request, be that a failure, until its release. The
 * stream becomes the share when the owner commits it.
 */
export class SecondCameraStreamService extends StoreService<MediaContext> {
  private readonly requester = new CancelableUserMediaRequester();
  private readonly relevance = this.createOperationRelevance();
  private claim: { owner: MediaOwner; stream?: MediaStream } | undefined;

  async request({ owner }: { owner: MediaOwner }): Promise<MediaStream> {
    if (this.isServiceDestroyed) throw new Error('Second camera is disposed');
    if (this.isHeldByAnother(owner)) throw new Error('Second camera already has an owner');
    const { shareMedia, systemDevices } = this.instance;
    // The same owner may ask again: its earlier request is cancelled and a stream not yet
    // committed is closed.
    this.dropClaim();
    this.claim = { owner };
    // This has to follow dropClaim, which cancels the operations that are running and would make
    // this one outdated too.
    const operationId = this.relevance.startOperation();
    // Another kind of share is left running. The check comes before the reset, which would
    // otherwise end it.
    if (shareMedia.isShareMediaInProgress && !shareMedia.isSecondCameraSource) throw unavailable();

    await shareMedia.reset();
    if (!this.relevance.hasCurrent(operationId)) throw outdated();
    // Device and resolution are read after the wait, so a choice made in the meantime counts.
    const { deviceId, resolution } = systemDevices.userDevices.videoDeviceSecondCamera;
    if (!deviceId || !resolution) throw unavailable();
    shareMedia.setRequested('second-camera');

    const { width, height, aspectRatio } = resolution;
    const stream = await this.requester.request({
      constraintOptions: { videoDeviceId: deviceId, width, height, aspectRatio },
    });
    if (!this.relevance.hasCurrent(operationId)) {
      // This stream was not entered in a claim, so no later release would close it.
      discardStream(stream);
      throw outdated();
    }
    this.claim = { owner, stream };
    return stream;
  }

  commit(owner: MediaOwner): void {
    const stream = this.claim?.stream;
    if (!stream || this.isHeldByAnother(owner)) return;
    const { shareMedia } = this.instance;
    // The share may have been ended or replaced since the request, and then a late commit must not
    // take it over.
    if (shareMedia.isSecondCameraShareRequested) shareMedia.setMediaStream(stream);
  }

  async release(owner: MediaOwner): Promise<void> {
    if (this.isServiceDestroyed || this.isHeldByAnother(owner)) return;
    const { shareMedia } = this.instance;
    // A committed stream passes through here untouched and ends with the reset below; one not
    // committed is closed right here.
    this.dropClaim();
    if (shareMedia.isSecondCameraSource) await shareMedia.reset();
  }

  protected override onDispose(): void {
    this.dropClaim();
  }

  private isHeldByAnother(owner: MediaOwner): boolean {
    // Without a claim the camera is free, so the answer is no for whoever asks.
    return this.claim !== undefined && this.claim.owner !== owner;
  }

  /** A committed stream belongs to the share, and ends with it. */
  private dropClaim(): void {
    const stream = this.claim?.stream;
    this.claim = undefined;
    this.relevance.cancelOperations();
    this.requester.cancelRequest();
    if (stream && stream !== this.instance.shareMedia.mediaStream) discardStream(stream);
  }
}
