/*
 * Measures each pause as the distance the fake clock jumps to reach the pending timer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { BackoffRequester } from './backoffRequester';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// Third pause: 1000 doubled twice is 4000, of which half is fixed, giving 2000 at chance 0 and
// 3000 at 0.5. The fourth would be 8000 and is capped at 5000.
test.each([
  [0, [500, 1000, 2000, 2500, 2500]],
  [0.5, [750, 1500, 3000, 3750, 3750]],
])('with the chance %d the pauses grow to the longest, and begin anew after a reset', (chance, pauses) => {
  vi.spyOn(Math, 'random').mockReturnValue(chance);
  const requester = new BackoffRequester(1000, 5000);
  const measure = () => {
    const start = Date.now();
    let end = 0;
    requester.request(() => (end = Date.now()));
    vi.advanceTimersToNextTimer();
    return end - start;
  };
  expect(pauses.map(measure)).toEqual(pauses);
  requester.reset();
  expect(measure()).toBe(pauses[0]);
});
