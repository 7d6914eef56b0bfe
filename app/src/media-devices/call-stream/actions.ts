/*
 * Connects the capture actions to the store's services and keeps no state of its own. Previews,
 * activity and level subscriptions come in pairs, and the second of a pair needs the owner or
 * subscriber given to the first. The request for a call's stream is the one asynchronous action,
 * and it can be cancelled.
 */
import type { CallStreamCancellation, CallStreamRequest, CaptureActions } from '../contracts';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

/**
 * Cancelling takes an argument of its own type, which names the owner and may carry an onFinally
 * callback.
 */
export const captureActions: ActionFactories<CaptureActions> = {
  acquireAudioInputPreview: syncAction(({ services }, owner) => services.userAudioTrackService.acquirePreview(owner)),
  releaseAudioInputPreview: syncAction(({ services }, owner) => services.userAudioTrackService.releasePreview(owner)),
  acquireVideoPreview: syncAction(({ services }, owner) => services.videoPreviewService.acquire(owner)),
  releaseVideoPreview: syncAction(({ services }, owner) => services.videoPreviewService.release(owner)),
  requestMediaStreamForCall: asyncAction<CallStreamRequest | undefined, MediaStream, CallStreamCancellation>(
    ({ services }, request) => services.mediaStreamForCallRequester.request(request),
    { onCancel: ({ services }, cancellation) => services.mediaStreamForCallRequester.cancelRequest(cancellation) },
  ),
  updateMediaActivity: syncAction(({ services }, activity) => services.mediaDemandRegistry.update(activity)),
  releaseMediaActivity: syncAction(({ services }, owner) => services.mediaDemandRegistry.release(owner)),
  subscribeMicrophoneLevel: syncAction(({ services }, subscriber) =>
    services.microphoneLevelService.subscribe(subscriber),
  ),
  unsubscribeMicrophoneLevel: syncAction(({ services }, subscriber) =>
    services.microphoneLevelService.unsubscribe(subscriber),
  ),
};
