/*
 * Drives one wrapper with a mocked function and a mocked comparison, so that call counts and
 * arguments show when the stored result is used and when the work runs again.
 */
import { expect, test, vi } from 'vitest';

import { createSkipDuplicatedCalls } from './index';

test('a call with the same parameters gives the last result again', () => {
  const isSame = vi.fn((last?: { id: number }, next?: { id: number }) => last?.id === next?.id);
  const load = vi.fn(({ id }: { id: number }) => `result ${id}`);
  const { skipDuplicatedCalls, updateParams } = createSkipDuplicatedCalls(load, isSame);

  expect([skipDuplicatedCalls({ id: 1 }), skipDuplicatedCalls({ id: 1 })]).toEqual(['result 1', 'result 1']);
  expect(load).toHaveBeenCalledTimes(1);
  expect(isSame).toHaveBeenNthCalledWith(1, undefined, { id: 1 });

  updateParams({ id: 2 });
  expect(skipDuplicatedCalls({ id: 2 })).toBe('result 1');
  // Id 1 is compared with the 2 that `updateParams` stored, not with the last parameters that were
  // loaded, so `load` runs a second time.
  expect(skipDuplicatedCalls({ id: 1 })).toBe('result 1');
  expect(load).toHaveBeenCalledTimes(2);
});
