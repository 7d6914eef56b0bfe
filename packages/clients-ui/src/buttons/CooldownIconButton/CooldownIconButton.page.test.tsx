/*
 * Checks that a changed value locks the button, and that changing it back or the passing of ten
 * seconds unlocks it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { CooldownIconButton } from './CooldownIconButton';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the button is locked while its action runs, and for ten seconds at most', async () => {
  const button = page.getByRole('button', { name: 'Admit' });
  const show = (value: boolean) => <CooldownIconButton icon="check" title="Admit" value={value} />;
  const { update, unmount } = mount(show(false));
  await expect.element(button).toBeEnabled();
  update(show(true));
  await expect.element(button).toBeDisabled();
  update(show(false));
  await expect.element(button).toBeEnabled();

  update(show(true));
  vi.advanceTimersByTime(9_999);
  // One millisecond before the limit the timer is still pending.
  expect(vi.getTimerCount()).toBe(1);
  vi.advanceTimersByTime(1);
  await expect.element(button).toBeEnabled();

  // The value has to return to rest before another change can start a new lock, and unmounting
  // must clear its timer.
  update(show(false));
  update(show(true));
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});
