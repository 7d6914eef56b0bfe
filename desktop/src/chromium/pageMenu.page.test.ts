/*
 * Draws the menu in a real browser page and records which events reach the document while it is
 * used. `drawPageMenu` gives a promise that settles with the index of the chosen item, or -1 when
 * none is chosen, so each test starts the menu, acts on it and only then awaits the result.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { drawPageMenu } from './pageMenu';

test('the page hears nothing of its menu: whoever pastes into a field by it has neither left the field nor pressed elsewhere', async () => {
  document.body.insertAdjacentHTML('beforeend', '<input />');
  const field = document.body.lastElementChild as HTMLInputElement;
  // Focused before the listeners exist, so this focus is not among the events heard.
  field.focus();
  const heard: string[] = [];
  const life = new AbortController();
  onTestFinished(() => {
    life.abort();
    field.remove();
  });
  // `focus` and `blur` do not bubble, so the document hears them only while capturing.
  for (const type of ['pointerdown', 'mousedown', 'focusin', 'focusout', 'blur', 'focus'])
    document.addEventListener(type, () => heard.push(type), { capture: true, signal: life.signal });

  const chosen = drawPageMenu(
    [
      { label: 'Copy', isEnabled: false },
      { label: 'Paste', isEnabled: true },
    ],
    0,
    0,
  );
  const paste = { x: 30, y: 42 };
  // The click is aimed at the root element by position; `force` skips the check that nothing else
  // covers that point, as the menu does.
  await page.elementLocator(document.documentElement).click({ position: paste, force: true });
  expect(await chosen).toBe(1);
  expect([document.activeElement, heard]).toEqual([field, []]);

  const left = drawPageMenu([{ label: 'Paste', isEnabled: true }], 0, 0);
  await page.elementLocator(document.documentElement).click({ position: { x: 300, y: 5 }, force: true });
  // A press outside closes the menu with -1 and does reach the page. Only the first two events are
  // compared, since focus events may follow them.
  expect([await left, heard.slice(0, 2)]).toEqual([-1, ['pointerdown', 'mousedown']]);
});

test('the page hears where the press ends that has opened its menu, or a panel would go on following the mouse', async () => {
  const heard: string[] = [];
  const life = new AbortController();
  onTestFinished(() => life.abort());
  const chosen = drawPageMenu([{ label: 'Copy', isEnabled: true }], 0, 0);
  for (const type of ['pointerup', 'mouseup']) {
    document.addEventListener(type, () => heard.push(type), { signal: life.signal });
    // The release is sent from the menu itself and must bubble up to the document's listener, so a
    // menu that stopped it would leave `heard` short.
    document.querySelector('[popover]')!.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  }
  await userEvent.keyboard('{Escape}');
  expect([await chosen, heard]).toEqual([-1, ['pointerup', 'mouseup']]);
});
