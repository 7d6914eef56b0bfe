/*
 * Draws on real canvases in a browser and reads single pixels back. `createImage` makes a picture
 * of one colour and sends it through a blob and its address to an image element, which the tests
 * then shrink, compose or draw. `pixel` gives red, green, blue and alpha as one text.
 */
import { expect, test } from 'vitest';

import { canvasUtils, imageUtils } from './index';

const { createCanvas, fill, getContext, renderImageToCanvas, repaint } = canvasUtils;

const pixel = (canvas: HTMLCanvasElement, x: number, y: number) =>
  [...getContext(canvas).getImageData(x, y, 1, 1).data].join(' ');

async function createImage(color: string, width: number, height: number) {
  const canvas = createCanvas(width, height);
  fill(canvas, { width, height, color });
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  const url = URL.createObjectURL(blob!);
  // Loading releases the address, so the `url` returned here is already dead; the first test
  // relies on that.
  return { url, image: await imageUtils.getImageFromDataUrl(url) };
}

test('an image is shrunk into the middle of the picture', async () => {
  const { image, url } = await createImage('#ff0000', 200, 100);
  await expect(imageUtils.loadImage(url), 'the object behind the address is released').rejects.toBeInstanceOf(Event);

  // 200 x 100 shrinks to 100 x 50 and lies from y = 25 to 75, so the pixels at 10 and 90 show the
  // background.
  const result = imageUtils.resizeImage(image, { maxWidth: 100, maxHeight: 100, heightCapture: 100 });
  expect(result).toMatchObject({ width: 100, height: 100 });
  const canvas = createCanvas(100, 100);
  renderImageToCanvas(await imageUtils.loadImage(result.dataURL), canvas);
  expect([pixel(canvas, 50, 10), pixel(canvas, 50, 50), pixel(canvas, 50, 90)]).toEqual([
    '32 32 32 255',
    '255 0 0 255',
    '32 32 32 255',
  ]);
});

test('composing one picture does not change how the next one is drawn', async () => {
  const { image } = await createImage('#00ff00', 10, 10);
  const canvas = createCanvas(20, 10);
  getContext(canvas, { alpha: true });
  // With `copy`, drawing also clears what lies outside the new shape. Were it still set for the
  // blue `fill`, the green half would be gone.
  renderImageToCanvas(image, canvas, { alpha: true, globalCompositeOperation: 'copy' });
  repaint(canvas, true);
  fill(canvas, { x: 10, width: 10, height: 10, color: '#0000ff' });
  expect([pixel(canvas, 5, 5), pixel(canvas, 15, 5)]).toEqual(['0 255 0 255', '0 0 255 255']);
});

test('a captured canvas gives a picture', async () => {
  const canvas = createCanvas(64, 32);
  fill(canvas, { width: 64, height: 32 });
  const stream = canvasUtils.getCanvasMediaStream(canvas);
  const video = document.createElement('video');
  // Browsers let a video start without a click only when it is muted.
  video.muted = true;
  video.srcObject = stream;
  const played = video.play();
  // Playing needs a frame, and a captured canvas gives one when it is drawn on, so `played` is
  // awaited only after this.
  repaint(canvas);
  await played;
  expect([video.videoWidth, video.videoHeight]).toEqual([64, 32]);
  for (const track of stream.getTracks()) track.stop();
});
