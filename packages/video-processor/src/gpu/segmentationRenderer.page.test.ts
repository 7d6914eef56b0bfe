/*
 * Draws small painted pictures through `SegmentationRenderer` and checks single pixels of the
 * canvas. `paint` makes the camera pictures, masks and backgrounds, and `draw` renders them and
 * returns a reader for the result. The mask carries the likelihood of a person in its alpha
 * channel, which is why the masks here leave their colours at 0.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { SegmentationRenderer } from './segmentationRenderer';

const SIZE = 32;
type Color = [red: number, green: number, blue: number, alpha?: number];

let canvas: OffscreenCanvas;
let renderer: SegmentationRenderer;
beforeEach(() => {
  canvas = new OffscreenCanvas(SIZE, SIZE);
  renderer = new SegmentationRenderer(canvas);
});
afterEach(() => renderer.close());

/** An image with this colour at each place. */
function paint(getColor: (x: number, y: number) => Color): ImageData {
  const image = new ImageData(SIZE, SIZE);
  for (let pixel = 0; pixel < SIZE * SIZE; pixel += 1) {
    const [red, green, blue, alpha = 255] = getColor(pixel % SIZE, Math.floor(pixel / SIZE));
    image.data.set([red, green, blue, alpha], pixel * 4);
  }
  return image;
}

/**
 * The WebGL canvas is copied to a 2D one, whose pixels can be read with row 0 at the top. The
 * reader leaves alpha out.
 */
function draw(pictures: Parameters<SegmentationRenderer['draw']>[0]) {
  renderer.draw(pictures);
  const copy = new OffscreenCanvas(SIZE, SIZE).getContext('2d')!;
  copy.drawImage(canvas, 0, 0);
  const { data } = copy.getImageData(0, 0, SIZE, SIZE);
  return (x: number, y: number) => [...data.subarray((y * SIZE + x) * 4, (y * SIZE + x) * 4 + 3)];
}

const white = paint(() => [255, 255, 255]);
const black = paint(() => [0, 0, 0]);
const noMask = paint(() => [0, 0, 0, 0]);

test('without blur and background the picture stays as it is', () => {
  // Red tells the column and green the row, so a mirrored picture would show: upside down, (31, 0)
  // would give 248, 248, 100 instead of 248, 0, 100.
  const image = paint((x, y) => [x * 8, y * 8, 100]);
  const getPixel = draw({ image, resizedImage: black, segmentationMask: noMask, blurStrength: 0 });
  for (const [x, y] of [
    [0, 0],
    [31, 0],
    [5, 20],
  ] as const)
    expect(getPixel(x, y)).toEqual([x * 8, y * 8, 100]);
});

test.each([
  [0.4, 0],
  [0.5, 0.5],
  [0.6, 1],
])('where a person is likely by %f, %f of the camera is seen', (likelihood, share) => {
  // For 0.5 the byte is 127.5, stored as 128, or 0.502; on a straight ramp from 0.4 to 0.6 that
  // gives 0.51, within the tolerance.
  const segmentationMask = paint(() => [0, 0, 0, likelihood * 255]);
  const getPixel = draw({ image: white, resizedImage: white, segmentationMask, background: black });
  for (const value of getPixel(10, 10)) expect(Math.abs(value / 255 - share)).toBeLessThan(0.02);
});

test('the person leaves no halo in the blurred wall', () => {
  const image = paint((x) => (x < SIZE / 2 ? [255, 0, 0] : [0, 0, 255]));
  const segmentationMask = paint((x) => [0, 0, 0, x < SIZE / 2 ? 255 : 0]);
  const getPixel = draw({ image, resizedImage: image, segmentationMask });
  expect(getPixel(5, 10)).toEqual([255, 0, 0]);
  // The person is red and the wall blue, so any red right of column 15 has leaked from the person.
  for (const x of [20, 24, 31]) expect(getPixel(x, 10)[0]).toBeLessThan(10);
});

test('a lost graphics card is an error, not a black picture', () => {
  canvas.getContext('webgl')?.getExtension('WEBGL_lose_context')?.loseContext();
  expect(() => renderer.draw({ image: white, resizedImage: white, segmentationMask: noMask })).toThrow('lost');
});
