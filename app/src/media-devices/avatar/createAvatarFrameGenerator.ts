import { createCancelError } from '@pelora/async';
import { createCanvas, getCanvasMediaStream, getContext, getImageFromDataUrl } from '@pelora/utils';

import type { StoredImage } from '../contracts';

const AVATAR_FRAME_RATE = 24;

/**
 * Turns a still picture into a video track. That has one frame only, which is enough to show it; to send it, frames must
 * keep coming, also while the window is hidden.
 */
export function createAvatarFrameGenerator() {
  // Not animation frames: they come seldom or never in a window in the tray, whose page takes itself for visible.
  let timer: ReturnType<typeof setInterval> | undefined;
  let latestRequest: symbol | undefined;
  let redraw = () => {};

  return {
    /** The caller stops the track. A newer request cancels this one. */
    async requestVideoTrack({ dataURL, width, height }: StoredImage): Promise<MediaStreamTrack> {
      const request = Symbol('request');
      latestRequest = request;
      const image = await getImageFromDataUrl(dataURL);
      if (latestRequest !== request) throw createCancelError('AvatarFrameGenerator');
      const canvas = createCanvas(width, height);
      // In memory: where the graphics card is only imitated, reading each frame back from it takes a whole core.
      const context = getContext(canvas, { willReadFrequently: true });
      const [track] = getCanvasMediaStream(canvas).getVideoTracks();
      if (!track) throw new Error('The canvas gave no track');
      context.drawImage(image, 0, 0, width, height);
      // Any drawing makes a frame, so one pixel will do.
      const pixel = context.getImageData(0, 0, 1, 1);
      redraw = () => context.putImageData(pixel, 0, 0);
      return track;
    },
    startGenerateFrames(): void {
      timer ??= setInterval(() => redraw(), 1000 / AVATAR_FRAME_RATE);
    },
    stopGenerateFrames(): void {
      clearInterval(timer);
      timer = undefined;
    },
  };
}
