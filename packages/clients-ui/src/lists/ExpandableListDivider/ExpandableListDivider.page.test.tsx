/*
 * Mounts one section in a real browser and follows its folding: inactive it stays shut, turning
 * active opens it, and then the mouse and the Enter key each flip it.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { ExpandableListDivider } from './ExpandableListDivider';

test('a section opens when it gets something to show, and folds by mouse and key', async () => {
  const section = (active: boolean) => (
    <ExpandableListDivider title="Favourites" active={active}>
      Ann Lee
    </ExpandableListDivider>
  );
  const { update } = mount(section(false));
  const title = page.getByText('Favourites');
  const content = page.getByText('Ann Lee');
  // Forced, because the title's button is disabled while the section is inactive.
  await title.click({ force: true });
  await expect.element(content).not.toBeVisible();

  update(section(true));
  await expect.element(content).toBeVisible();
  await title.click();
  await expect.element(content).not.toBeVisible();
  // The click before left the focus on the title's button, so Enter presses it.
  await userEvent.keyboard('{Enter}');
  await expect.element(content).toBeVisible();
});
