/*
 * Checks the starting shares, the limits and the chosen sizes of a media panel.
 */
import { expect, test } from 'vitest';

import { getMediaPanelSize } from './mediaPanelSize';

const right = { isRight: true, availableSize: 1200 };
const below = { isRight: false, availableSize: 400 };

// For 1200 px: 25% is 300 and 40% is 480. For a height of 400, 35% is 140, which also lowers the
// usual minimum of 160.
test.each([
  ['a quarter of a wide area', right, { width: 300, maxWidth: 480 }],
  ['a third of a low area, and no less', below, { height: 140, minHeight: 140, maxHeight: 200 }],
  ['a high area lets it shrink', { ...below, availableSize: 1000 }, { height: 350, minHeight: 160, maxHeight: 500 }],
])('a panel starts with its share: %s', (_name, placement, size) => {
  expect(getMediaPanelSize(placement, undefined, undefined)).toEqual(size);
});

test('each side has the size that the user chose for it', () => {
  expect(getMediaPanelSize(right, 410, 180)).toMatchObject({ width: 410 });
  expect(getMediaPanelSize(below, 410, 180)).toMatchObject({ height: 180 });
});
