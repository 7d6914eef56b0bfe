export type BackgroundImage = { dataURL: string; width: number; height: number };

/** Addresses of one video in several sizes. */
export type BackgroundVideo = { CIF: string; '360p': string; '720p': string; '1080p': string };

/** What is shown behind the person. */
export type BackgroundSource =
  | {
      type: 'blur';
      /** From 0 to 1. */
      strength?: number;
    }
  | { type: 'image'; source: BackgroundImage }
  | { type: 'video'; source: BackgroundVideo };

/**
 * By the camera's width, though the names tell heights: a picture of 1280 x 720 gets the video of 1080 rows, and stays
 * sharp.
 */
export function getBackgroundVideoSource(video: BackgroundVideo, cameraWidth = 720): string {
  if (cameraWidth >= 1080) return video['1080p'];
  if (cameraWidth >= 720) return video['720p'];
  if (cameraWidth >= 360) return video['360p'];
  return video.CIF;
}
