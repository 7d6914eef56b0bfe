/*
 * Checks the resizing on one-column grids small enough to work out by hand.
 */
import { expect, test } from 'vitest';

import { resizeRows } from './resizeRows';

const createGrid = (rows: number, stride: number, values?: number[]) => ({
  values: values ? new Float32Array(values) : new Float32Array(rows * stride),
  rows,
  columns: 1,
  stride,
});

// From 2 rows to 4 the scale is 0.5, so the places are 0, 0.25, 0.75 and 1 once clamped; times 8
// that is 0, 2, 6, 8.
test.each([
  [[0, 8], 4, [0, 2, 6, 8]],
  [[0, 2, 6, 8], 2, [1, 7]],
  [[1, 2, 3], 3, [1, 2, 3]],
])('rows %j become %d: %j', (rows, count, expected) => {
  const target = createGrid(count, 1);
  resizeRows(createGrid(rows.length, 1, rows), target);
  expect([...target.values]).toEqual(expected);
});

test('numbers that the target has no place for are left out', () => {
  const target = createGrid(2, 3);
  resizeRows(createGrid(2, 4, [1, 2, 3, 9, 4, 5, 6, 9]), target);
  expect([...target.values]).toEqual([1, 2, 3, 4, 5, 6]);
});
