/*
 * Checks on fake timers that a pause can run out or be cancelled without affecting another one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createCancelableDelay } from './delay';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a pause ends after its time, or at once with the cancel error', async () => {
  const pause = createCancelableDelay(5000);
  const canceled = createCancelableDelay(5000);
  vi.advanceTimersByTime(1000);
  canceled.cancel();
  await expect(canceled).rejects.toMatchObject({ id: 'ERROR_CANCELED', moduleName: '' });
  expect(vi.getTimerCount()).toBe(1);

  vi.advanceTimersByTime(4000);
  // 1000 + 4000 ms are over, so the promise is already resolved and a late `cancel` can't reject
  // it.
  pause.cancel();
  await expect(pause).resolves.toBeUndefined();
});
