import { isCallLimitError, isCancelError, repeatCalls, type RepeatedCalls } from '@pelora/async';
import { CancelableUserMediaRequester } from '@pelora/mediastream';

const AUTO_RESOLUTION_ID = 'auto';
const RETRY = { callLimit: 3, delay: 300, waitTimeout: 15_000 };

export type CameraRequest = {
  videoDeviceId: string;
  resolution: { id: string; width: number; height: number; aspectRatio: number };
};

/** Opens a camera. With the automatic resolution, one that can't give the size is asked again for any of that shape. */
export class CameraCapture {
  private readonly requester = new CancelableUserMediaRequester();
  private retries: RepeatedCalls<MediaStreamTrack> | undefined;

  /** `checkCancellation` throws when the camera is no longer wanted. */
  async requestVideoTrack(request: CameraRequest, checkCancellation: () => void): Promise<MediaStreamTrack> {
    const { width, height, id } = request.resolution;
    try {
      const { videoDeviceId } = request;
      return await this.requester.requestVideoTrack({
        constraintOptions: { audio: false, videoDeviceId, width, height },
      });
    } catch (error) {
      if (isCancelError(error) || id !== AUTO_RESOLUTION_ID) throw error;
      checkCancellation();
      return this.requestVideoTrackWithAutoResolutionWithRetry(request);
    }
  }

  cancelRequest(): void {
    this.retries?.stop(); // a camera that has just opened is still handed on, to be closed
    this.requester.cancelRequest();
  }

  private async requestVideoTrackWithAutoResolutionWithRetry({ videoDeviceId, resolution }: CameraRequest) {
    const { callLimit, delay, waitTimeout } = RETRY;
    const { aspectRatio } = resolution;
    this.retries = repeatCalls(
      () =>
        this.requester.requestVideoTrack({
          constraintOptions: { audio: false, videoDeviceId, aspectRatio },
          options: { waitTimeout },
        }),
      { callLimit, delay, canRepeatAfter: (error) => error instanceof DOMException },
    );
    try {
      return await this.retries;
    } catch (error) {
      throw isCallLimitError(error) ? error.lastResult : error;
    }
  }
}
