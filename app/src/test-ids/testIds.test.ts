/*
 * Flattens the exported identifiers, however deeply nested, and fails with the list of those that
 * occur again.
 */
import { expect, test } from 'vitest';

import * as testIds from '.';

const listIds = (value: unknown): unknown[] =>
  typeof value === 'object' && value !== null ? Object.values(value).flatMap(listIds) : [value];

test('no two elements share an identifier', () => {
  const ids = listIds(testIds);
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
});
