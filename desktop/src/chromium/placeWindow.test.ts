import { expect, test } from 'vitest';

import { placeWindow } from './browser';

const laptop = { x: 0, y: 28, width: 1366, height: 740 };
const wide = { x: 1366, y: 0, width: 2560, height: 1440 };
const displays = [
  { bounds: { x: 0, y: 0, width: 1366, height: 768 }, workArea: laptop },
  { bounds: wide, workArea: wide },
];
const page = { title: '', minWidth: 1366, page: {} };

test.each([
  ['leaves room for the title bar', 40, {}, { x: 0, y: 68, height: 700, minHeight: 700 }],
  ['takes all where nobody adds one', 0, {}, { x: 0, y: 28, height: 740, minHeight: 740 }],
  ['returns to its place', 40, { x: 0, y: 50 }, { x: 0, y: 50, height: 700, minHeight: 700 }],
  ['keeps its size on a larger display', 40, { x: 1500, y: 50, height: 1200 }, { x: 1500, y: 50, height: 1200 }],
])('a window that is as large as the small display %s', (_, titleBarHeight, place, expected) => {
  const wanted = { ...page, width: 1366, height: 740, minHeight: 740, ...place };
  expect(placeWindow(wanted, { displays, titleBarHeight })).toMatchObject(expected);
});
