import { applySizeLimits, createCaptureRequest, type ScreenShareRequester } from '../../media-devices';
import type { DesktopCapture } from '../contracts';

type DisplayRequest = Partial<Parameters<ScreenShareRequester['requestShare']>[0]> & { audio?: boolean };

const CHOICES = { systemAudio: 'exclude', selfBrowserSurface: 'exclude', surfaceSwitching: 'include' };

/** What there is to choose where only the browser can list the real screens and windows: its own list, for either kind. */
export const listDisplaySources: DesktopCapture['getSources'] = async ({ types }) =>
  types.map((type) => ({ id: type, name: type, thumbnailDataURL: '' }));

/** Captures what the user picks in the browser's own list. A new request cancels the pending one. */
export class DisplayMediaRequester implements ScreenShareRequester {
  readonly requestUpdateVideoTrack = applySizeLimits;
  private readonly capture = createCaptureRequest(
    'DisplayMediaRequester',
    ({ audio = false, sourceId, maxWidth, maxHeight }: DisplayRequest) => {
      const displaySurface = sourceId === 'window' ? 'window' : 'monitor';
      const video = { displaySurface, width: { max: maxWidth }, height: { max: maxHeight } };
      return navigator.mediaDevices.getDisplayMedia({ audio, video: sourceId ? video : true, ...CHOICES });
    },
  );

  requestShare(request: DisplayRequest): Promise<MediaStream> {
    return this.capture.request(request);
  }

  cancelRequest(): void {
    this.capture.cancelRequest();
  }
}
