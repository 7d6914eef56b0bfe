/*
 * Measures with fake timers how long `startAnew` waits before it reloads the page. `measurePause`
 * lets a page live for some minutes, has it fail, and returns the time that passes until no timer
 * is left.
 */
import { msPerMinute } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { startAnew } from './startAnew';

const reload = vi.fn();
vi.mock('./startNotice', () => ({ showStartNotice: () => {} }));

beforeEach(() => {
  const stored = new Map<string, string>();
  vi.stubGlobal('location', { reload });
  vi.stubGlobal('document', { documentElement: { lang: 'en' } });
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  // Equal jitter draws only half of a pause by lot. With 0 the other half remains: 2, 4, 8 and 10
  // minutes become 1, 2, 4 and 5.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Of a page that fails after so many minutes. In minutes, too. */
async function measurePause(lifetime: number, hasEnded = true) {
  // Sets the page's clock back to zero, as a reload would, while the stored count stays.
  vi.useFakeTimers();
  await vi.advanceTimersByTimeAsync(lifetime * msPerMinute);
  const failedAt = performance.now();
  const returned = startAnew(new Error('A field is missing'), hasEnded);
  await vi.runAllTimersAsync();
  await returned;
  return (performance.now() - failedAt) / msPerMinute;
}

test('a page comes back at once, and ever later when it keeps failing soon after, but soon when it has not ended', async () => {
  const pauses: number[] = [];
  // A lifetime of 60 is beyond the limit of 10 minutes, so the count begins again there.
  for (const lifetime of [60, 1, 0, 0, 0, 60, 1]) pauses.push(await measurePause(lifetime));
  expect(pauses).toEqual([0, 1, 2, 4, 5, 0, 1]);
  expect(await measurePause(0, false)).toBeCloseTo(1 / 6);
  expect(reload).toHaveBeenCalledTimes(8);
});
