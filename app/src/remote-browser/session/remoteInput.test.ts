/*
 * Checks how clicks map to the source frame and which keys carry text.
 */
import { expect, test } from 'vitest';

import { mapVideoClickToSource, toRemoteKeyEvent } from './remoteInput';

/**
 * An 800 by 600 frame is scaled by 1.5 in this box and leaves bands of 200 at the sides. An 800 by
 * 400 frame is scaled by 2 and leaves 50 above and below, so y 60 maps to (60 - 50) / 2 = 5.
 */
const BOX = { width: 1600, height: 900 };

test.each([
  ['in the left band', { x: 199, y: 450 }, { width: 800, height: 600 }, undefined],
  ['on the right edge', { x: 1400, y: 900 }, { width: 800, height: 600 }, { x: 800, y: 600 }],
  ['between two points', { x: 203.75, y: 3 }, { width: 800, height: 600 }, { x: 2.5, y: 2 }],
  ['in the upper band', { x: 800, y: 49 }, { width: 800, height: 400 }, undefined],
  ['under the upper band', { x: 800, y: 60 }, { width: 800, height: 400 }, { x: 400, y: 5 }],
  ['before the first frame', { x: 800, y: 450 }, { width: 0, height: 0 }, undefined],
])('a click %s', (_, point, frame, source) => {
  expect(mapVideoClickToSource(point, BOX, frame)).toEqual(source);
});

test('only a key that types has a text', () => {
  const held = { altKey: false, ctrlKey: false, shiftKey: true, metaKey: false };
  expect(toRemoteKeyEvent({ ...held, key: 'A', code: 'KeyA' })).toMatchObject({ text: 'A', modifiers: ['Shift'] });
  expect(toRemoteKeyEvent({ ...held, key: 'Enter', code: 'Enter' })).toMatchObject({ text: '', key: 'Enter' });
});
