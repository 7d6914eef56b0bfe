/*
 * Checks in a browser whether the click of an icon button bubbles and what it does to the focus.
 * Each test mounts its own elements and finds the buttons by the name that their title or text
 * gives them.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { Button } from '../Button/Button';
import { IconButton } from './IconButton';

test('in a clickable row, an icon button keeps its click to itself and a button does not', async () => {
  const onRow = vi.fn();
  const onClick = vi.fn();
  mount(
    <div onClick={onRow}>
      <IconButton icon="close" title="Remove" onClick={onClick} />
      <IconButton icon="help" title="Help" />
      <Button onClick={onClick}>Open</Button>
    </div>,
  );
  await page.getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Help' }).click();
  // The one call comes from Remove. Help has no handler, yet its click doesn't reach the row
  // either.
  expect([onClick.mock.calls.length, onRow.mock.calls.length]).toEqual([1, 0]);
  await page.getByRole('button', { name: 'Open' }).click();
  // Button shares the handler and lets its click bubble, so both counts rise by one: 1 and 0
  // become 2 and 1.
  expect([onClick.mock.calls.length, onRow.mock.calls.length]).toEqual([2, 1]);
});

test('an icon button gives up the focus to a click by mouse, unless it is told to keep it, and to no key', async () => {
  mount(
    <>
      <IconButton icon="mic" title="Microphone" />
      <IconButton icon="search" title="Search" blurAfterClick={false} />
    </>,
  );
  const microphone = page.getByRole('button', { name: 'Microphone' });
  // The key comes before the mouse because Enter needs a focused button, and the mouse click below
  // takes the focus away.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(microphone).toHaveFocus();
  await microphone.click();
  // With nothing focused, the browser reports the body as the active element.
  expect(document.activeElement).toBe(document.body);
  await page.getByRole('button', { name: 'Search' }).click();
  expect(document.activeElement).toBe(page.getByRole('button', { name: 'Search' }).element());
});
