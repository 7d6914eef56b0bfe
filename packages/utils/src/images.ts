import { CANVAS_BACKGROUND_COLOR, createCanvas, fill, renderImageToCanvas } from './canvas';
import { resize, type ScaledSize, type Size } from './imageSizes';

/** Makes addresses for objects in memory. Missing where there is no window. */
export const domUrl: typeof URL | undefined = globalThis.window?.URL;

/** Rejects with the error event of the image. */
export function loadImage(src: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.addEventListener('load', () => resolve(image));
    image.addEventListener('error', reject);
    image.src = src;
  });
}

/** Also takes the address of an object in memory, and releases that object once the image is loaded. */
export async function getImageFromDataUrl(url: string): Promise<HTMLImageElement> {
  if (!domUrl) throw new Error('DOM_URL is required');
  const image = await loadImage(url);
  domUrl.revokeObjectURL(url);
  return image;
}

export function getImageSize({
  image,
  desiredWidth,
  desiredHeight,
}: {
  image: Size;
  desiredWidth: number;
  desiredHeight: number;
}): ScaledSize {
  return resize({ width: image.width, height: image.height, desiredWidth, desiredHeight });
}

export type ResizeImageOptions = {
  maxWidth: number;
  maxHeight: number;
  /** Size of the whole picture, with the image in its middle. By default as large as the image turns out. */
  widthCapture?: number;
  heightCapture?: number;
  imageSmoothingQuality?: ImageSmoothingQuality;
};

/** Shrinks an image to fit, on white where it is transparent, and gives it as a data URL. */
export function resizeImage(
  image: HTMLImageElement,
  { maxWidth, maxHeight, widthCapture, heightCapture, imageSmoothingQuality }: ResizeImageOptions,
): Size & { dataURL: string } {
  const { width, height } = getImageSize({ image, desiredWidth: maxWidth, desiredHeight: maxHeight });
  const canvas = createCanvas(widthCapture ?? width, heightCapture ?? height);
  const place = { x: (canvas.width - width) / 2, y: (canvas.height - height) / 2, width, height };

  fill(canvas, { width: canvas.width, height: canvas.height, color: CANVAS_BACKGROUND_COLOR });
  fill(canvas, { ...place, color: '#ffffff' });
  renderImageToCanvas(image, canvas, { ...place, imageSmoothingQuality });
  return { dataURL: canvas.toDataURL(), width: canvas.width, height: canvas.height };
}
