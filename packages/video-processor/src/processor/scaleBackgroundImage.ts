import { getContext, loadImage, resizeCover } from '@pelora/utils';

import type { BackgroundImage } from './backgroundSource';

/** The image's pixels in the camera's size: it covers the whole, and what juts out is cut off evenly. */
export async function scaleBackgroundImage(
  { dataURL, width, height }: BackgroundImage,
  size: { width?: number; height?: number } = {},
): Promise<ImageData> {
  const canvas = new OffscreenCanvas(size.width ?? width, size.height ?? height);
  const context = getContext(canvas, { willReadFrequently: true });
  const image = await loadImage(dataURL).catch((cause: unknown) => {
    throw new Error('The background image cannot be decoded', { cause });
  });
  const place = resizeCover({ width, height, desiredWidth: canvas.width, desiredHeight: canvas.height });
  context.drawImage(image, place.x, place.y, place.width, place.height);
  return context.getImageData(0, 0, canvas.width, canvas.height);
}
