/*
 * Checks the full picker in a browser: the order of the recent emoji, the mark in the nav during
 * and after a scroll, and the arrow keys.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { EmojiPickerFull } from './EmojiPickerFull';

/**
 * A picked emoji stands in the recent group and in its own, so buttons are looked up within one
 * group.
 */
const getGroup = (id: string) => page.elementLocator(document.querySelector(`[data-group-id="${id}"]`)!);
const getActive = () => document.querySelector('nav [aria-current]')?.getAttribute('title');

test('what is picked comes first among the recent ones, and once', async () => {
  const onSelect = vi.fn();
  mount(<EmojiPickerFull onSelect={onSelect} />);
  for (const name of ['ALIEN', 'GHOST', 'ALIEN'])
    // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
    await getGroup('smileys').getByRole('button', { name, exact: true }).click();

  expect(onSelect.mock.calls).toEqual([['ALIEN'], ['GHOST'], ['ALIEN']]);
  const recent = getGroup('recent').getByRole('button').elements();
  expect(recent.map((button) => button.getAttribute('aria-label'))).toEqual(['ALIEN', 'GHOST']);
});

test('the mark goes to the chosen group at once, and follows the user afterwards', async () => {
  const { container } = mount(<EmojiPickerFull onSelect={() => {}} />);
  // Collects each group that is marked along the way. If those passed by the smooth scroll
  // counted, they would turn up here beside "food".
  const marked = new Set<unknown>();
  new MutationObserver(() => marked.add(getActive())).observe(container, { subtree: true, attributes: true });
  const body = getGroup('flags').element().parentElement!;

  // Listens before the click, so that the end of the scroll can't be missed.
  const ended = new Promise((resolve) => {
    body.addEventListener('scrollend', resolve, { once: true });
  });
  await page.getByRole('button', { name: 'food', exact: true }).click();
  expect(getActive()).toBe('food');
  await ended;
  expect([...marked]).toEqual(['food']);

  body.scrollTo({ top: 0 });
  await expect.poll(getActive).toBe('smileys');
});

// Down and up cancel out whatever the number of columns, which leaves one step right from LAUGHING
// to ALIEN.
test('the arrow keys walk through a group', async () => {
  mount(<EmojiPickerFull onSelect={() => {}} />);
  (getGroup('smileys').getByRole('button', { name: 'LAUGHING', exact: true }).element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowUp}');
  await expect.element(getGroup('smileys').getByRole('button', { name: 'ALIEN', exact: true })).toHaveFocus();
});
