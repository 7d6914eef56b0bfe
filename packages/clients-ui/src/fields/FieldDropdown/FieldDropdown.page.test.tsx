/*
 * Drives the dropdown in a real browser by mouse and by keyboard, and checks the text, the focus
 * and whether the menu is there. `Example` plays the owner that keeps the text and passes each
 * change on to a shared mock.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { FieldDropdown } from './FieldDropdown';

const onChange = vi.fn();
/**
 * Locators look their element up at each use, so they can be made before mounting and still work
 * after the menu was closed and drawn again.
 */
const field = page.getByRole('combobox', { name: 'Duration' });
const choice = page.getByRole('button', { name: '1:00' });

function Example() {
  const [value, setValue] = useState('');
  return (
    <>
      <FieldDropdown
        label="Duration"
        value={value}
        onChange={(text) => {
          setValue(text);
          onChange(text);
        }}
      >
        {({ selectAndClose }) =>
          ['0:30', '1:00'].map((time) => (
            <button key={time} type="button" onClick={() => selectAndClose(time)}>
              {time}
            </button>
          ))
        }
      </FieldDropdown>
      <button type="button">Next</button>
    </>
  );
}

test('a choice becomes the text, closes the menu and leaves the field ready for the next one', async () => {
  mount(<Example />);
  await field.click();
  await choice.click();
  await expect.element(field).toHaveValue('1:00');
  await expect.element(choice).not.toBeInTheDocument();
  // Exactly one call: the choice reaches the owner once, and focusing the field reports no text.
  expect(onChange.mock.calls).toEqual([['1:00']]);

  // The choice gave the focus back to the field, so this click brings no focus event. The menu
  // opens by the click handler around the field.
  await field.click();
  await expect.element(choice).toBeVisible();
});

test('the arrow keys lead to the choices, Escape and Tab out of them', async () => {
  mount(<Example />);
  await userEvent.tab();
  // Tab has opened the menu by focusing the field. From there the arrows go to 0:30 and then 1:00,
  // and Enter presses that button.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(field).toHaveValue('1:00');
  await expect.element(choice).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();

  // With the menu closed there are no choices to move to yet, so this key only opens it and the
  // focus stays in the field.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(choice).toBeVisible();
  // Up from the field, the first stop, wraps round to the last choice.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(choice).toHaveFocus();
  await userEvent.keyboard('{Home}');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{End}');
  await expect.element(choice).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(choice).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();

  // Typing opens the menu again after Escape has closed it.
  await userEvent.keyboard('2');
  await expect.element(choice).toBeVisible();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: 'Next' })).toHaveFocus();
  await expect.element(choice).not.toBeInTheDocument();
});

test('in a low window, many choices scroll in one place', async () => {
  mount(
    <div style={{ paddingTop: '60vh' }}>
      <FieldDropdown label="Duration">{() => <p style={{ height: '150vh' }}>Choices</p>}</FieldDropdown>
    </div>,
  );
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  // At this height the field starts 216 pixels down and the choices are 540 pixels tall, more than
  // the whole window.
  await page.viewport(800, 360);
  await field.click();
  const menu = page.getByRole('dialog').element().firstElementChild!;
  await expect.element(page.getByText('Choices')).toBeInViewport();
  // The panel itself must have nothing to scroll, or it would be a second scrolling place around
  // the choices.
  await expect.poll(() => menu.scrollHeight - menu.clientHeight).toBe(0);
});
