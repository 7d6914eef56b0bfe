/*
 * Drives CopyTextAction inside a MessengerMessage through a refused write and then a granted one,
 * with the clipboard's writeText replaced by a spy. Fake timers, set before each test, let the
 * confirmation run out without a real wait.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { MessengerMessage } from '../MessengerMessage/MessengerMessage';
import { CopyTextAction } from './CopyTextAction';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('says that a text was copied only when it was', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('refused'));
  // The answers are used up in order: the first click is refused, the second succeeds.
  write.mockResolvedValueOnce();
  mount(
    <MessengerMessage
      renderCopyTextAction={() => <CopyTextAction decodedText="a < b" copyTextTitle="Copy" copiedMessage="Copied" />}
    >
      a &lt; b
    </MessengerMessage>,
  );
  const confirmation = page.getByText('Copied');
  await page.getByRole('button').click();
  // Without this wait the next check could pass before the first click had reached the clipboard.
  await expect.poll(() => write.mock.calls.length).toBe(1);
  await expect.element(confirmation).not.toBeVisible();
  await page.getByRole('button').click();
  await expect.element(confirmation).toBeVisible();
  expect(write).toHaveBeenLastCalledWith('a < b');
  vi.advanceTimersByTime(2000);
  await expect.element(confirmation).not.toBeVisible();
});
