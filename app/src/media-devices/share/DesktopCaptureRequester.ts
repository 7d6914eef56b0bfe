import { CancelableRequest } from '@pelora/async';
import { stopStreamTracks } from '@pelora/mediastream';

import type { ScreenShareRequester, SizeLimits } from '../contracts';

type DesktopRequest = { sourceId: string } & SizeLimits;

const asLimit = (pixels: number | undefined) => (pixels !== undefined && pixels > 0 ? pixels : undefined);

function captureDesktop({ sourceId, maxWidth, maxHeight }: DesktopRequest): Promise<MediaStream> {
  const mandatory = {
    chromeMediaSource: 'desktop',
    chromeMediaSourceId: sourceId,
    ...(asLimit(maxWidth) && { maxWidth }),
    ...(asLimit(maxHeight) && { maxHeight }),
  };
  // The browser's own dialect for a source that the shell has listed; no standard knows it.
  return navigator.mediaDevices.getUserMedia({ audio: false, video: { mandatory } as MediaTrackConstraints });
}

/** A capture of which only the newest request counts. */
export function createCaptureRequest<Request>(moduleName: string, capture: (request: Request) => Promise<MediaStream>) {
  return new CancelableRequest(capture, {
    moduleName,
    // The cancelled caller never sees this stream, and the screen would stay captured.
    afterCancelRequest: (late) => void late.then(stopStreamTracks).catch(() => {}),
  });
}

export function applySizeLimits(track: MediaStreamTrack, { maxWidth, maxHeight }: SizeLimits): Promise<void> {
  return track.applyConstraints({ width: { max: asLimit(maxWidth) }, height: { max: asLimit(maxHeight) } });
}

/** Captures a screen or a window by its id. A new request cancels the pending one. */
export class DesktopCaptureRequester implements ScreenShareRequester {
  readonly requestUpdateVideoTrack = applySizeLimits;
  private readonly capture = createCaptureRequest('DesktopCaptureRequester', captureDesktop);

  requestShare(request: DesktopRequest): Promise<MediaStream> {
    return this.capture.request(request);
  }

  cancelRequest(): void {
    this.capture.cancelRequest();
  }
}
