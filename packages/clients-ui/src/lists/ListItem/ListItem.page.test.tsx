/*
 * Tests in a real browser which clicks and keys a row passes on to its owner, and which elements
 * it renders. The click tests share `mountRow`, which builds a row with two buttons inside a
 * clickable element.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { HelpPopover } from '../../menus/HelpPopover/HelpPopover';
import { mount } from '../../testing';
import { List } from '../List/List';
import { ListItem, type ListItemProps } from './ListItem';

/**
 * Returns the array to which the handlers add their names, so one comparison shows both who heard
 * a click and in what order. `props` are spread last and replace the defaults: a test that passes
 * its own `onClick` finds no 'row' in the array.
 */
function mountRow(props?: Partial<ListItemProps>) {
  const heard: string[] = [];
  mount(
    <div onClick={() => heard.push('around')}>
      <List>
        <ListItem
          onClick={() => heard.push('row')}
          action={
            <button type="button" onClick={() => heard.push('action')}>
              Call
            </button>
          }
          secondaryAction={
            <button type="button" onClick={() => heard.push('secondary action')}>
              Choose
            </button>
          }
          {...props}
        >
          Ann Lee
        </ListItem>
      </List>
    </div>,
  );
  return heard;
}

test('a row hears the clicks on it and on its second action, and keeps them', async () => {
  const heard = mountRow();
  await page.getByText('Ann Lee').click();
  await page.getByRole('button', { name: 'Call' }).click();
  await page.getByRole('button', { name: 'Choose' }).click();
  // Three clicks make four entries. 'Call' is stopped at its wrapper, so the row doesn't hear it;
  // 'Choose' bubbles on and adds 'row' after its own entry. 'around' is missing because the row
  // stops what reaches it.
  expect(heard).toEqual(['row', 'action', 'secondary action', 'row']);
});

test('what an owner leaves out by a condition takes no room', () => {
  const { container } = mount(
    <ListItem graphic={false} secondaryText="" meta="" action={false} tooltip={false}>
      Ann Lee
    </ListItem>,
  );
  const plain = mount(<ListItem>Ann Lee</ListItem>).container;
  // One wrapper left over for `false` or an empty string would make the counts differ.
  expect(container.querySelectorAll('*')).toHaveLength(plain.querySelectorAll('*').length);
});

test("a click in what a row has opened elsewhere is not the row's", async () => {
  const onClick = vi.fn();
  mountRow({ onClick, meta: <HelpPopover label="Help" description="Speaks now" /> });
  await page.getByRole('button', { name: 'Help' }).click();
  await page.getByText('Speaks now').click();
  // Covers both clicks: neither opening the popover nor clicking its text may count as the row's.
  expect(onClick).not.toHaveBeenCalled();
});

test('a row can be used by key', async () => {
  const heard = mountRow();
  // The row's own button stands first in its markup, before 'Call' and 'Choose', so one Tab
  // reaches it.
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Ann Lee' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(heard).toEqual(['row']);
});

test.each([{ disabled: true }, { readonly: true }])('a row with %o ignores clicks', async (props) => {
  const onClick = vi.fn();
  mountRow({ ...props, onClick });
  await page.getByText('Ann Lee').click();
  expect(onClick).not.toHaveBeenCalled();
});
