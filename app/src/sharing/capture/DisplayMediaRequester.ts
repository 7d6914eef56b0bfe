import { applySizeLimits, createCaptureRequest, type ScreenShareRequester } from '../../media-devices';

type DisplayRequest = { audio?: boolean; sourceId?: string };

const CHOICES = { systemAudio: 'exclude', selfBrowserSurface: 'exclude', surfaceSwitching: 'include' };

/** Captures what the user picks in the browser's own list. A new request cancels the pending one. */
export class DisplayMediaRequester implements ScreenShareRequester {
  readonly requestUpdateVideoTrack = applySizeLimits;
  private readonly capture = createCaptureRequest('DisplayMediaRequester', ({ audio = false }: DisplayRequest) =>
    navigator.mediaDevices.getDisplayMedia({ audio, video: true, ...CHOICES }),
  );

  requestShare(request: DisplayRequest): Promise<MediaStream> {
    return this.capture.request(request);
  }

  cancelRequest(): void {
    this.capture.cancelRequest();
  }
}
