import { expect, test } from 'vitest';

import { findDefaultDevice } from './deviceChoice';

const cameras = ['Laptop', 'Twin', 'Twin', 'Studio'].map((label, index) => ({
  id: `camera${index}`,
  deviceId: `camera${index}`,
  groupId: '',
  kind: 'videoinput',
  label,
}));

test.each([
  ['the preferred one before the last used', 'Studio', 'Laptop', 'camera3'],
  ['the last used while the preferred one is away', 'Gone', 'Studio', 'camera3'],
  ['the last used, since a shared label matches neither', 'Twin', 'Studio', 'camera3'],
  ['the first when nothing matches', 'Twin', 'Gone', 'camera0'],
])('the default is %s', (_name, selectedLabel, deviceLabel, expected) => {
  const previous = { candidates: [], deviceId: undefined, selectedLabel, deviceLabel };
  expect(findDefaultDevice(cameras, previous)?.deviceId).toBe(expected);
  expect(findDefaultDevice([{ ...cameras[0]!, deviceId: '' }], previous)).toBeUndefined();
});
