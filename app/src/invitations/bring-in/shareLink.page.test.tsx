/*
 * Runs the share field in a browser page with the clipboard's write function replaced, first by
 * one that fails and then by one that succeeds. After each click it checks the button's text, and
 * at the end what was written.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { findAccessibilityFaults, startQuietPage } from '../../testing';
import { ShareConferenceLinkField } from './ShareConferenceLinkField';

const LINK = 'https://vcs.example/client?conference=1234&pin=NTY3OA%3D%3D';

test('the share field says "Done" only after a copy that succeeded', async () => {
  const { show } = await startQuietPage();
  show(<ShareConferenceLinkField serverUrl="vcs.example" conference="1234" pin={5678} />);
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('Not focused'));
  // Puts the real clipboard function back even when an assertion fails.
  onTestFinished(() => writeText.mockRestore());
  const field = page.getByRole('textbox', { name: 'Share the link below to invite other users' });
  // Matches both texts, so one locator finds the button before and after the change.
  const button = page.getByRole('button', { name: /^(Copy|Done)$/ });
  await expect.element(field).toHaveValue(LINK);

  await button.click();
  // Without this wait, the check for "Copy" could pass before the failure has happened.
  await expect.poll(() => writeText.mock.settledResults).toMatchObject([{ type: 'rejected' }]);
  expect(await findAccessibilityFaults(field.element().closest('.share-link')!)).toEqual([]);
  expect(button.element()).toHaveTextContent('Copy');

  writeText.mockResolvedValue();
  await button.click();
  await expect.element(button).toHaveTextContent('Done');
  expect(writeText).toHaveBeenLastCalledWith(LINK);
});
