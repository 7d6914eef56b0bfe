/*
 * Moves a real pointer from the anchor to the panel and then away from both, in one mounted menu.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { HoverMenu } from './HoverMenu';

test('the panel is there while the pointer is on its anchor or on it', async () => {
  mount(
    <div style={{ display: 'flex', gap: 300 }}>
      <HoverMenu renderAnchor={() => <span>Ann Lee</span>}>ann.lee@example.org</HoverMenu>
      <p>Elsewhere</p>
    </div>,
  );
  const panel = page.getByText('ann.lee@example.org');
  await userEvent.hover(page.getByText('Ann Lee'));
  await expect.element(panel).toBeVisible();
  // On the way the pointer leaves the anchor, and this alone must not close the panel.
  await userEvent.hover(panel);
  await expect.element(panel).toBeVisible();
  await userEvent.hover(page.getByText('Elsewhere'));
  await expect.element(panel).not.toBeInTheDocument();
});
