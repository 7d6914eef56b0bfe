import { observable, runInAction, when } from 'mobx';

import { createAbortableRequest } from '@pelora/async';
import type { AudioProcessor } from '@pelora/audio-utils';
import { StoreService } from '@pelora/framework';

import type { CallStreamCancellation, CallStreamRequest, MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';
import { createMediaLogger } from '../store/logger';

const DEFAULT_OWNER = { kind: 'media-stream-for-call' };

/** A camera or an effect that hangs must keep nobody from a call. */
const PICTURE_PATIENCE = 5000;

const log = createMediaLogger('MediaStreamRequester');

/** One owner's request, from its beginning until the owner cancels it or asks again. */
type Claim = {
  cancellation: AbortController;
  video: { promise: Promise<void>; stop(): Promise<void> };
  stream?: MediaStream;
  cleanup?: Promise<void>;
};

/** Puts together what a call sends: one picture, and the mixed sound. */
export class MediaStreamRequester extends StoreService<MediaContext> {
  private readonly claims = new Map<MediaOwner, Claim>();

  constructor(
    context: MediaContext,
    private readonly audioProcessor: AudioProcessor,
  ) {
    super(context);
  }

  async request({ owner = DEFAULT_OWNER, ...kind }: CallStreamRequest = {}): Promise<MediaStream> {
    if (this.isServiceDestroyed) throw new Error('MediaStreamForCallRequester is disposed');
    this.cancelRequest({ owner });
    this.services.userAudioTrackService.retryBusy();
    const claim = { cancellation: new AbortController(), video: this.services.userVideoTrackService.startForCall() };
    this.claims.set(owner, claim);
    const { promise, abort } = createAbortableRequest(() => this.buildStream(claim, kind), 'MediaStreamRequester');
    claim.cancellation.signal.addEventListener('abort', abort);
    try {
      return await promise;
    } catch (error) {
      void this.cancel(owner, claim);
      throw error;
    }
  }

  /** `onFinally` runs once the owner's hold on the camera has ended. */
  cancelRequest({ owner = DEFAULT_OWNER, onFinally }: CallStreamCancellation = {}): void {
    const claim = this.claims.get(owner);
    const cleanup = claim ? this.cancel(owner, claim) : Promise.resolve();
    cleanup.then(onFinally).catch((error: unknown) => log('onFinally failed', error));
  }

  protected override onDispose(): void {
    for (const owner of this.claims.keys()) this.cancelRequest({ owner });
  }

  private cancel(owner: MediaOwner, claim: Claim): Promise<void> {
    claim.cancellation.abort(new Error('MediaStream request is not actual'));
    claim.cleanup ??= claim.video.stop().finally(() => {
      // The mixed sound goes on, and would keep every stream that it has been in, with the camera's track of that time.
      for (const track of claim.stream?.getTracks() ?? []) claim.stream?.removeTrack(track);
      if (this.claims.get(owner) === claim) this.claims.delete(owner);
    });
    return claim.cleanup;
  }

  private async buildStream(claim: Claim, kind: CallStreamRequest): Promise<MediaStream> {
    const { signal } = claim.cancellation;
    await this.waitForPicture(claim, kind);
    await when(() => !this.instance.userMedia.videoTrackAvatar.isRequested, { signal });
    signal.throwIfAborted();
    const videoTrack = await this.getVideoTrack(kind, signal);
    signal.throwIfAborted();
    if (!videoTrack) throw new Error('MediaStream is not exist');
    const audioTrack = this.audioProcessor.getResult();
    log('audioTrack: ', { enabled: audioTrack.enabled, muted: audioTrack.muted });
    claim.stream = new MediaStream([videoTrack, audioTrack]);
    return claim.stream;
  }

  /** A picture that comes later than this takes the avatar's place in the call. */
  private async waitForPicture(claim: Claim, { isScreencast }: CallStreamRequest): Promise<void> {
    const { signal } = claim.cancellation;
    const { systemDevices, userMedia } = this.instance;
    const isCameraTried = observable.box(false);
    void claim.video.promise.then(() => runInAction(() => isCameraTried.set(true)));
    // Until then the browser may be asking the user, who isn't to find themselves in the room with the question unread.
    await when(() => !systemDevices.isRequested, { signal });
    const timeout = isScreencast ? undefined : PICTURE_PATIENCE;
    await when(() => isCameraTried.get() && !userMedia.isProcessingVideoTrack, { signal, timeout }).catch(() => {
      signal.throwIfAborted();
      log('no picture yet');
    });
  }

  private getVideoTrack({ isScreencast, isPresentationSecondStreamCall }: CallStreamRequest, signal: AbortSignal) {
    const { userMedia } = this.instance;
    if (!isScreencast) return userMedia.videoTrackForCall;
    if (!isPresentationSecondStreamCall) return userMedia.videoTrack.track;
    const stub = this.services.stubVideoTrackService.start();
    signal.addEventListener('abort', stub.stop);
    return stub.promise;
  }
}
