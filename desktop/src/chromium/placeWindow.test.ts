/*
 * Checks where `placeWindow` puts a window, given two displays side by side of which the left one
 * loses 68 pixels at its top.
 */
import { expect, test } from 'vitest';

import { placeWindow } from './browser';

const laptop = { x: 0, y: 68, width: 1366, height: 700 };
const wide = { x: 1366, y: 0, width: 2560, height: 1440 };
const displays = [
  { bounds: { x: 0, y: 0, width: 1366, height: 768 }, workArea: laptop },
  { bounds: wide, workArea: wide },
];
const page = { title: '', page: {} };

// The height of 740 is cut to 700. The middle is (1366 - 1000) / 2 = 183 across and 68 + (700 -
// 600) / 2 = 118 down.
test.each([
  ['is cut to the room there', {}, { x: 0, y: 68, height: 700 }],
  ['returns to its place', { x: 0, y: 50 }, { x: 0, y: 50, height: 700 }],
  ['keeps its size on a larger display', { x: 1500, y: 50, height: 1200 }, { x: 1500, y: 50, height: 1200 }],
  ['appears in the middle', { width: 1000, height: 600 }, { x: 183, y: 118, height: 600 }],
])('a window for the small display %s', (_, place, expected) => {
  const wanted = { ...page, width: 1366, height: 740, ...place };
  expect(placeWindow(wanted, displays)).toMatchObject(expected);
});
