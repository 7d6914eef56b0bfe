/*
 * Checks in a browser that the row reports its contact's id on a click, but ignores clicks in the
 * tooltip, though that is rendered inside the row.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { ContactItem } from './ContactItem';

test('a click on the row names its contact, a click in its tooltip does not', async () => {
  const onClick = vi.fn();
  mount(
    <div style={{ width: 200 }}>
      <ContactItem dataUuid="ann" name="Ann Lee" number="1001" tooltip="Third floor, room 312" onClick={onClick} />
    </div>,
  );
  // The tooltip opens on hover, so its text can't be clicked before this.
  await userEvent.hover(page.getByText('Ann Lee'));
  await page.getByText('Third floor').click();
  expect(onClick).not.toHaveBeenCalled();
  await page.getByText('Ann Lee').click();
  expect(onClick.mock.calls).toEqual([[{ uuid: 'ann' }]]);
});
