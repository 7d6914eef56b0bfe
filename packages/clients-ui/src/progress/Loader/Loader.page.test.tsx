/*
 * Checks that `timeoutHiding` bridges short pauses in the work, by moving a faked clock by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { Loader } from './Loader';

// Only these two functions are faked; `Date` and `requestAnimationFrame` stay real.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test('work in short steps shows as one', async () => {
  const loader = page.getByRole('progressbar');
  const { update } = mount(<Loader active timeoutHiding={500} />);
  await expect.element(loader).toBeInTheDocument();
  update(<Loader active={false} timeoutHiding={500} />);
  vi.advanceTimersByTime(400);
  // Coming back after 400 of the 500 ms cancels the pending hiding.
  update(<Loader active timeoutHiding={500} />);
  vi.advanceTimersByTime(400);
  // The wait starts afresh at the full 500 ms, so 499 aren't enough and one more is.
  update(<Loader active={false} timeoutHiding={500} />);
  vi.advanceTimersByTime(499);
  await expect.element(loader).toBeInTheDocument();
  vi.advanceTimersByTime(1);
  // The role goes as soon as `active` ends, so the locator then finds nothing.
  await expect.element(loader).not.toBeInTheDocument();
});
