/*
 * Checks in a browser where the focus goes after a click, and that a double click deletes only
 * once. A field labelled Message stands for whoever is writing: the focus tests click a control by
 * mouse or press it as a screen reader does, then look at the focus, the typed text or the
 * selection. The table of places feeds two of the tests, so a place added there is checked by
 * both.
 */
import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { ButtonInfo, IconButton, Tooltip } from './buttons';
import { Messenger, MessengerMessage } from './chat';
import { CheckboxField, ExtendedDialPadKeys } from './controls';
import { DialpadField } from './fields';
import { Menu } from './menus';
import { Snackbar } from './overlays';
import { mount, pressByScreenReader } from './testing';

/**
 * A locator looks its element up at each use, so this one serves the render of whichever test is
 * running.
 */
const message = page.getByLabelText('Message');
const button = <button type="button">Press</button>;
const ignore = () => {};

/**
 * Each entry must show one button named Press, since the tests find it by that name.
 */
const places: Record<string, ReactElement> = {
  'in the chat': <Messenger>{button}</Messenger>,
  "in a menu of the chat's": (
    <Messenger>
      <Menu parentOpen renderAnchor={() => null}>
        {button}
      </Menu>
    </Messenger>
  ),
  'on a dial pad': <ExtendedDialPadKeys muted buttons={['Press']} />,
  'in a dial field': <DialpadField value="1" icon={button} />,
  'that closes a toast': <Snackbar closeActionText="Press" onHide={ignore} />,
  'that closes a bubble': <Tooltip closeTitle="Press" onClose={ignore} />,
};

test.each(Object.keys(places))('whoever is writing goes on after a click on a button %s', async (where) => {
  mount(
    <>
      <input aria-label="Message" />
      {places[where]}
    </>,
  );
  await message.click();
  await page.getByRole('button', { name: 'Press' }).click();
  // The keys go to whatever has the focus, so the field gets the text only if the click left it
  // there.
  await userEvent.keyboard('on');
  await expect.element(message).toHaveValue('on');
});

test.each([...Object.keys(places), 'that gives up the focus of a mouse', 'with two lines'])(
  'a screen reader stays at the button that it has pressed %s',
  async (where) => {
    // Only the screen reader's case is tested for these, so they are kept out of the shared table.
    const others: typeof places = {
      'that gives up the focus of a mouse': <IconButton title="Press" />,
      'with two lines': <ButtonInfo>Press</ButtonInfo>,
    };
    mount(
      <>
        <input aria-label="Message" />
        {places[where] ?? others[where]}
      </>,
    );
    await message.click();
    const pressed = page.getByRole('button', { name: 'Press' });
    pressByScreenReader(pressed);
    await expect.element(pressed).toHaveFocus();
  },
);

test('in the chat nothing else that is clicked stops the writing, be it a tick, a link or the edge of a menu', async () => {
  mount(
    <Messenger>
      <input aria-label="Message" />
      <CheckboxField label="Tick" />
      <a href="#there">Link</a>
      <Menu parentOpen renderAnchor={() => null}>
        Edge
      </Menu>
    </Messenger>,
  );
  await message.click();
  // For the link it is enough that Messenger prevents the default of the press. A tick takes the
  // focus when its label is clicked, and the menu's edge is no button, link or label, so there the
  // focus handler has to give it back.
  for (const text of ['Tick', 'Link', 'Edge']) {
    // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
    await page.getByText(text).click();
    expect(document.activeElement).toBe(message.element());
  }
});

test('a toast that a click closes leaves the focus with whoever is writing, wherever it is clicked', async () => {
  mount(
    <>
      <input aria-label="Message" />
      <Snackbar autoHide onHide={ignore}>
        Saved
      </Snackbar>
    </>,
  );
  await message.click();
  await page.getByText('Saved').click();
  await expect.element(message).toHaveFocus();
});

test('after a click on a key nobody has the focus who could not write there: Space is to talk', async () => {
  mount(
    <>
      <DialpadField readOnly label="Sent" />
      <ExtendedDialPadKeys muted buttons={['1']} />
    </>,
  );
  const key = page.getByRole('button', { name: '1' });
  // Neither a button nor a read-only field matches :read-write, so neither counts as writing and
  // both have to lose the focus.
  for (const focused of [key, page.getByLabelText('Sent')]) {
    (focused.element() as HTMLElement).focus();
    // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
    await key.click();
    expect(document.activeElement).toBe(document.body);
  }
});

test('the text of a message can be selected, and a click on it ends the writing', async () => {
  mount(
    <Messenger>
      <MessengerMessage renderCopyTextAction={() => null}>Hello</MessengerMessage>
      <input aria-label="Message" />
    </Messenger>,
  );
  await message.click();
  // The text is no button, link or label, so the press keeps its default: it selects the word and
  // takes the focus from the field.
  await page.getByText('Hello').dblClick();
  expect([getSelection()?.toString(), document.activeElement]).toEqual(['Hello', document.body]);
});

test('a double click deletes one message, though the next one has moved to its place', async () => {
  const onDelete = vi.fn();
  mount(
    <MessengerMessage
      deleteButton
      deleteButtonTitle="Delete"
      onDeleteClick={onDelete}
      renderCopyTextAction={() => null}
    >
      Hello
    </MessengerMessage>,
  );
  // The mock removes nothing, so both clicks land on one button, just as the second would on the
  // next message's button after a move.
  await page.getByRole('button', { name: 'Delete' }).dblClick();
  expect(onDelete).toHaveBeenCalledTimes(1);
});
