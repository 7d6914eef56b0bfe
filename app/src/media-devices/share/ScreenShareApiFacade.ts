/*
 * Turns a chosen resolution and an optional maximum into width and height limits, then hands the
 * request to the injected screen share API. A new capture and a change to a running track use the
 * same calculation, so a resolution means the same in both.
 */
import type { ScreenCapture } from '@pelora/requester-mediastream';

import type { ScreenShareRequester, SizeLimits } from '../contracts';
import { hasAutoResolution } from '../devices/resolutions';

type Resolution = { id: string; width: number; height: number };

/** Without a maximum, the automatic resolution leaves a source its own size. */
function resolveCropConstraints(resolution: Resolution, maxResolution?: Resolution): SizeLimits {
  if (hasAutoResolution(resolution) && !maxResolution) return {};
  // Each side is capped on its own: 1920x1080 under a maximum of 1280x720 gives 1280 and 720. A
  // missing maximum counts as Infinity and so never lowers a side.
  return {
    maxWidth: Math.min(resolution.width, maxResolution?.width ?? Infinity),
    maxHeight: Math.min(resolution.height, maxResolution?.height ?? Infinity),
  };
}

/** Captures screens in terms of resolutions. */
export class ScreenShareApiFacade implements ScreenCapture {
  constructor(private readonly screenShareApi: ScreenShareRequester) {}

  requestShare(request: { sourceId: string; resolution?: Resolution; maxResolution?: Resolution }) {
    const { sourceId, resolution, maxResolution } = request;
    // Without a resolution the limits stay undefined, and spreading undefined adds no keys, so a
    // maximum given alone has no effect.
    const limits = resolution && resolveCropConstraints(resolution, maxResolution);
    return this.screenShareApi.requestShare({ sourceId, ...limits });
  }

  async updateConstraintsVideoTrack(track: MediaStreamTrack, resolution: Resolution, maxResolution?: Resolution) {
    await this.screenShareApi.requestUpdateVideoTrack(track, resolveCropConstraints(resolution, maxResolution));
    return track;
  }

  cancelRequest(): void {
    this.screenShareApi.cancelRequest();
  }
}
