/*
 * Runs `applyListChange` on lists changed from two sides.
 */
import { expect, test } from 'vitest';

import { applyListChange } from './lists';

// In the first row `b` goes, the foreign `x` stays, and `c` is added at the end.
test.each([
  ['what others added stays', ['a', 'b', 'x'], ['a', 'b'], ['a', 'c'], ['a', 'x', 'c']],
  ['what others removed stays away', ['b'], ['a', 'b'], ['a', 'b', 'c'], ['b', 'c']],
  ['both did the same', ['a', 'c'], ['a', 'b'], ['a', 'c'], ['a', 'c']],
])('of a list that two change at once, %s', (_, present, before, after, result) =>
  expect(applyListChange(present, before, after)).toEqual(result),
);
