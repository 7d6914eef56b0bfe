/*
 * Checks in a browser which clicks on an `Accordion` reach its owner. The header, the keyboard and
 * the switch should report once per action, and what stands in `meta` should report nothing.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { Menu } from '../../menus/Menu/Menu';
import { mount } from '../../testing';
import { Accordion } from './Accordion';

test('the whole header opens it, and so does the keyboard, but not what stands at its end', async () => {
  const onClick = vi.fn();
  const { update } = mount(<Accordion label="Camera" meta={<button type="button">Help</button>} onClick={onClick} />);
  await page.getByText('Camera').click();
  expect(onClick).toHaveBeenCalledTimes(1);
  // Focus goes to the button with the arrow. Enter makes the browser click it, and that click
  // bubbles up to the header's handler.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(onClick).toHaveBeenCalledTimes(2);
  await page.getByRole('button', { name: 'Help' }).click();
  expect(onClick).toHaveBeenCalledTimes(2);

  // With `hasOpened` off the header has no click handler, so the count stays at two.
  update(<Accordion label="Camera" hasOpened={false} onClick={onClick} />);
  await page.getByText('Camera').click();
  expect(onClick).toHaveBeenCalledTimes(2);
});

// React passes a popover's events up through the component tree, wherever its elements lie. The
// click must stop before the header, yet keep its default action, or the box would not get
// checked.
test('what a menu at the end of the header holds can be used', async () => {
  const onClick = vi.fn();
  const menu = (
    <Menu renderAnchor={({ toggle }) => <IconButton icon="more_vert" title="More" onClick={toggle} />}>
      <input type="checkbox" aria-label="Sort by name" />
    </Menu>
  );
  mount(<Accordion label="Contacts" meta={menu} onClick={onClick} />);
  await page.getByRole('button', { name: 'More' }).click();
  const box = page.getByRole('checkbox');
  await box.click();
  await expect.element(box).toBeChecked();
  expect(onClick).not.toHaveBeenCalled();
});

// The browser follows a click on the label with one on the input. Without a filter the header
// would count two.
test('a header with a switch reports one click, and what was switched', async () => {
  const [onClick, onChange] = [vi.fn(), vi.fn()];
  mount(<Accordion label="Blur" toggleContent onClick={onClick} onChange={onChange} />);
  await page.getByText('Blur').click();
  expect(onClick).toHaveBeenCalledOnce();
  expect(onChange.mock.calls).toEqual([[true]]);
});
