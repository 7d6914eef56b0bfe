/*
 * Checks the arithmetic between the X server's pixels and the browser's units, without an X
 * server: the room left for a page on each display, and the rounding of window bounds.
 */
import { expect, test } from 'vitest';

import { describeDisplays, toPixels } from './windowServer';

const left = { x: 0, y: 0, width: 1920, height: 1080 };
const right = { x: 1920, y: 0, width: 2560, height: 1440 };

// With twice the pixels, the area's top is 60 / 2 = 30, and 40 for the title bar makes 70; the
// height is 1020 / 2 - 40 = 470.
test.each([
  ['a panel on top', [left], [0, 30, 1920, 1050], 1, [{ x: 0, y: 70, width: 1920, height: 1010 }]],
  ['no window manager', [left], [], 1, [left]],
  [
    'two displays under one area',
    [left, right],
    [0, 30, 4480, 1410],
    1,
    [
      { x: 0, y: 70, width: 1920, height: 1010 },
      { x: 1920, y: 70, width: 2560, height: 1370 },
    ],
  ],
  ['an area that misses the display', [right], [0, 0, 1920, 1080], 1, [{ x: 1920, y: 40, width: 2560, height: 1400 }]],
  ['twice the pixels', [left], [0, 60, 1920, 1020], 2, [{ x: 0, y: 70, width: 960, height: 470 }]],
])('room for a page below its title bar, with %s', (_name, screens, workArea, scale, expected) => {
  expect(describeDisplays(screens, workArea, scale).map((display) => display.workArea)).toEqual(expected);
});

test.each([1, 1.25, 1.5, 1.75, 2])(
  'at a scale of %d a window that comes back touches no unit more than before',
  (scale) => {
    for (let x = 0; x < 8; x += 1) {
      // At 1.25 and x = 1, the edges 1.25 and 1801.25 round inwards to 2 and 1801, which still
      // touch units 1 to 1441.
      const pixels = toPixels({ x, y: x, width: 1440, height: 857 }, scale);
      const [left, right] = [Math.floor(pixels.x / scale), Math.ceil((pixels.x + pixels.width) / scale)];
      const [top, bottom] = [Math.floor(pixels.y / scale), Math.ceil((pixels.y + pixels.height) / scale)];
      expect([left, top, right - left, bottom - top]).toEqual([x, x, 1440, 857]);
    }
  },
);
