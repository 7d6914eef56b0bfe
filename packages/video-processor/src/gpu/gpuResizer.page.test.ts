/*
 * Runs `GpuResizer` on a picture of four pixels to check row order, scaling and the reuse of
 * buffers. Each test gets a new resizer and so an empty pool; the closing afterwards returns early
 * where the test has already closed it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { GpuResizer } from './gpuResizer';

let resizer: GpuResizer;
beforeEach(() => {
  resizer = new GpuResizer();
});
afterEach(() => resizer.close());

/** Two pixels above two others: 10 and 20, 30 and 40 of red. */
const source = new ImageData(new Uint8ClampedArray([10, 20, 30, 40].flatMap((red) => [red, 0, 0, 255])), 2, 2);
const getReds = ({ data }: ImageData) => [...data].filter((_, index) => index % 4 === 0);

/** As if the buffer were posted to a worker. */
const send = ({ data }: ImageData) => structuredClone(data.buffer, { transfer: [data.buffer] });

test('pictures are read from their top, in both sizes', () => {
  const { full, resized } = resizer.resizeDual({
    source,
    fullWidth: 2,
    fullHeight: 2,
    resizedWidth: 4,
    resizedHeight: 2,
  });
  expect(getReds(full)).toEqual([10, 20, 30, 40]);
  // Twice the width with nearest sampling repeats each pixel, so 10, 20 becomes 10, 10, 20, 20
  // without mixed values.
  expect(getReds(resized)).toEqual([10, 10, 20, 20, 30, 30, 40, 40]);
});

test('a buffer that came back is used again, one that is away never', () => {
  const sent = send(resizer.resize(source, 2, 2));
  const second = resizer.resize(source, 2, 2);
  expect(getReds(second)).toEqual([10, 20, 30, 40]);
  // With the second buffer away too, only the returned one can serve the next call.
  send(second);
  resizer.returnBuffers({ resizedBuffer: sent, resizedWidth: 2, resizedHeight: 2 });
  expect(resizer.resize(source, 2, 2).data.buffer).toBe(sent);
});

test('a closed one refuses to work', () => {
  resizer.close();
  expect(() => resizer.resize(source, 2, 2)).toThrow('context is not defined');
});
