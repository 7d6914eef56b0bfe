/*
 * Checks in a browser that a missing microphone blocks playing and seeking but not discarding, and
 * that discarding moves the focus to the large button.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { AudioInputTestPlayer } from './AudioInputTestPlayer';

test('without its microphone a recording can still be discarded', async () => {
  const onCancel = vi.fn();
  const player = (isAvailable: boolean) => (
    <AudioInputTestPlayer
      phase="ready"
      isAvailable={isAvailable}
      isRecorded
      elapsedMs={0}
      durationMs={4000}
      primaryLabel="Listen"
      positionLabel="Position"
      deleteLabel="Delete"
      onPrimary={() => {}}
      onSeek={() => {}}
      onCancel={onCancel}
    />
  );
  const { update } = mount(player(false));
  const listen = page.getByRole('button', { name: 'Listen' });
  await expect.element(listen).toBeDisabled();
  await expect.element(page.getByRole('slider', { name: 'Position' })).toHaveAttribute('aria-disabled', 'true');
  await page.getByRole('button', { name: 'Delete' }).click();
  expect(onCancel).toHaveBeenCalledOnce();

  // The microphone has to be back for this part: a disabled button cannot take the focus that
  // discarding hands to it.
  update(player(true));
  await page.getByRole('button', { name: 'Delete' }).click();
  await expect.element(listen).toHaveFocus();
});
