const IMAGES_PER_SIZE = 2;

/** An image whose bytes are on their way through the worker has none on this side. */
const isLentOut = (image: ImageData) => image.data.length === 0;

/**
 * Images whose buffers travel to the worker and back. With one frame in flight each size has a single one, used over
 * and over.
 */
export class ImagePool {
  private readonly images = new Map<string, ImageData[]>();

  take(width: number, height: number): ImageData {
    const images = this.getImages(width, height);
    const free = images.find((image) => !isLentOut(image));
    if (free) return free;
    if (images.length >= IMAGES_PER_SIZE) images.shift();
    const image = new ImageData(width, height);
    images.push(image);
    return image;
  }

  /** Takes a buffer that came back in place of a lent one. What no size has room for is dropped. */
  giveBack(buffer: ArrayBuffer | undefined, width: number, height: number): void {
    if (!buffer?.byteLength) return;
    const images = this.getImages(width, height);
    const image = new ImageData(new Uint8ClampedArray(buffer), width, height);
    const lentOut = images.findIndex(isLentOut);
    if (lentOut !== -1) images[lentOut] = image;
    else if (images.length < IMAGES_PER_SIZE) images.push(image);
  }

  clear(): void {
    this.images.clear();
  }

  private getImages(width: number, height: number): ImageData[] {
    const key = `${width}x${height}`;
    const images = this.images.get(key) ?? [];
    this.images.set(key, images);
    return images;
  }
}
