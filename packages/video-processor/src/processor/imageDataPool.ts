const IMAGE_DATA_POOL_SIZE = 3;

/** Copies bytes into images that are used in turn: each stays valid until three more of its size were taken. */
export class ImageDataPool {
  private readonly pools = new Map<string, { images: ImageData[]; next: number }>();

  toImageData(buffer: ArrayBuffer, width: number, height: number): ImageData {
    const bytes = new Uint8ClampedArray(buffer);
    // Throws, since the length doesn't fit the size.
    if (bytes.length !== width * height * 4) return new ImageData(bytes, width, height);
    const image = this.takeImage(width, height);
    image.data.set(bytes);
    return image;
  }

  clear(): void {
    this.pools.clear();
  }

  private takeImage(width: number, height: number): ImageData {
    const key = `${width}x${height}`;
    const pool = this.pools.get(key) ?? { images: [], next: 0 };
    this.pools.set(key, pool);
    const image = (pool.images[pool.next] ??= new ImageData(width, height));
    pool.next = (pool.next + 1) % IMAGE_DATA_POOL_SIZE;
    return image;
  }
}
