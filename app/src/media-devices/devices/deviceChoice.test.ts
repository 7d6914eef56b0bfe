/*
 * Pins down the order in which `findDefaultDevice` tries its candidates, and how it settles a
 * label that two devices share.
 */
import { expect, test } from 'vitest';

import { findDefaultDevice } from './deviceChoice';

/**
 * The index makes the ids, so the two cameras named Twin are camera1 and camera2.
 */
const cameras = ['Laptop', 'Twin', 'Twin', 'Studio'].map((label, index) => ({
  id: `camera${index}`,
  deviceId: `camera${index}`,
  groupId: '',
  kind: 'videoinput',
  label,
}));

// After the title come the preferred label, the last label, the expected id and the id in use.
// "Twin" matches two cameras: with camera2 in use it gives camera2, and without an id the search
// moves on to Studio.
test.each<[string, string, string, string, string?]>([
  ['the preferred one before the last used', 'Studio', 'Laptop', 'camera3'],
  ['the last used while the preferred one is away', 'Gone', 'Studio', 'camera3'],
  ['the last used, since a shared label matches neither', 'Twin', 'Studio', 'camera3'],
  ['the one in use of two that share the label', 'Twin', 'Twin', 'camera2', 'camera2'],
  ['the first when nothing matches', 'Twin', 'Gone', 'camera0'],
])('the default is %s', (_name, selectedLabel, deviceLabel, expected, deviceId) => {
  const previous = { candidates: [], deviceId, selectedLabel, deviceLabel };
  expect(findDefaultDevice(cameras, previous)?.deviceId).toBe(expected);
  // A lone camera without an id is no choice, not even as the first in the list.
  expect(findDefaultDevice([{ ...cameras[0]!, deviceId: '' }], previous)).toBeUndefined();
});
