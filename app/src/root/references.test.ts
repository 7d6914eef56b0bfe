/*
 * Checks that registered stores end without harming their successors, and that startOnce merges
 * concurrent starts.
 */
import type { Callbacks } from '@pelora/framework';
import { expect, test, vi } from 'vitest';

import { Reference, register } from './Reference';
import { startOnce } from './startOnce';

test('a registered store ends once, and leaves its successor in place', () => {
  const reference = new Reference<{ destroy(): void }>('ConnectionState');
  expect(reference.require).toThrow('ConnectionState has not been created');
  const [first, second] = [{ destroy: vi.fn() }, { destroy: vi.fn() }];
  const [firstCopy, secondCopy] = [register(reference, first), register(reference, second)];
  firstCopy.destroy();
  // The repeated call must not reach the store again, nor clear the reference, which by now holds
  // `second`.
  firstCopy.destroy();
  expect(first.destroy).toHaveBeenCalledOnce();
  expect(reference.get()).toBe(second);
  secondCopy.destroy();
  expect(reference.get()).toBeUndefined();
});

test('callers share one start of the coordinator, and a failed one is tried again', async () => {
  const starts: Callbacks<unknown>[] = [];
  let hasStarted = false;
  const start = { execute: (_: unknown, callbacks: Callbacks<unknown> = {}) => void starts.push(callbacks) };
  const ensure = startOnce(() => ({ state: { hasStarted: () => hasStarted }, executableActions: { start } }));

  // Both calls come before any callback, so they wait on starts[0] and get the same rejection.
  const refused = Promise.allSettled([ensure(), ensure()]);
  starts[0]?.onValidationError?.();
  const failure = { status: 'rejected', reason: new Error('CallMediaCoordinator cannot start') };
  expect(await refused).toEqual([failure, failure]);

  const second = ensure();
  // With this set, the last ensure() resolves without a start, so the total is two: the refused
  // one and the retry.
  hasStarted = true;
  starts[1]?.onSuccess?.(undefined);
  await Promise.all([second, ensure()]);
  expect(starts).toHaveLength(2);
});
