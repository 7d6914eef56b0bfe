/*
 * Pins down the limits and the rounding of `resize`, `getViewport` and `resizeCover`.
 */
import { expect, test } from 'vitest';

import { getViewport, resize, resizeCover } from './index';

const wide = { width: 1920, height: 1080 };

test('a picture is only ever shrunk to fit', () => {
  expect(resize({ ...wide, desiredWidth: 640, desiredHeight: 640 })).toEqual({ scale: 1 / 3, width: 640, height: 360 });
  expect(resize({ ...wide, desiredWidth: 4000, desiredHeight: 4000 })).toEqual({ ...wide, scale: 1 });
});

test('a viewport also grows, and a missing side sets no limit', () => {
  const picture = { width: 300, height: 200 };
  // The width alone would allow 1.5, but the side given as 0 counts as a ratio of 1, and the
  // smaller ratio wins.
  expect(getViewport({ ...picture, desiredWidth: 450, desiredHeight: 0 })).toEqual({ ...picture, scale: 1 });
  expect(getViewport({ ...picture, desiredWidth: 450, desiredHeight: 400 })).toEqual({
    scale: 1.5,
    width: 450,
    height: 300,
  });
});

test('a covering picture is cut off evenly and leaves no gap', () => {
  const cover = resizeCover({ ...wide, desiredWidth: 640, desiredHeight: 640 });
  // 1920 * 640 / 1080 is 1137.8, cut to 1137; half of 640 - 1137 is -248.5.
  expect(cover).toEqual({ scale: 640 / 1080, width: 1137, height: 640, x: -248.5, y: 0 });
  // Tries many divisors, since for some of them `side * (640 / side)` lands just below 640.
  for (let side = 1; side < 2000; side += 1)
    expect(resizeCover({ width: side, height: side, desiredWidth: 640, desiredHeight: 360 }).width).toBe(640);
});
