import { readFile } from 'node:fs/promises';

/** Width, height and the pixels, four bytes each: opacity, red, green, blue. */
export type IconPixmap = [width: number, height: number, pixels: Buffer];

/** The icon in every size that lies beside it: "icon.png", "icon@2x.png", "icon@3x.png". */
export async function readIcon(path: string): Promise<IconPixmap[]> {
  const { PNG } = await import('pngjs');
  const files = ['', '@2x', '@3x'].map((size) =>
    readFile(path.replace(/(\.png)$/i, `${size}$1`)).catch(() => undefined),
  );
  return (await Promise.all(files))
    .filter((file) => file !== undefined)
    .map((file) => {
      const { width, height, data } = PNG.sync.read(file);
      const pixels = Buffer.alloc(data.length);
      for (let at = 0; at < data.length; at += 4)
        pixels.writeUInt32BE(((data.readUInt32BE(at) >>> 8) | ((data[at + 3] ?? 0) << 24)) >>> 0, at);
      return [width, height, pixels];
    });
}
