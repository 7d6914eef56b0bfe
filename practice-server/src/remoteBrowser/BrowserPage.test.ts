/*
 * Sends each row's messages as JSON to a fresh page and compares only the fields that the row
 * names.
 */
import { expect, test } from 'vitest';

import { BrowserPage } from './BrowserPage';

const go = (url: string) => ({ type: 'navigate', url });
/**
 * A click arrives as press and release. Only the release counts, or one click would leave two
 * marks.
 */
const click = (x: unknown) =>
  ['mousePressed', 'mouseReleased'].map((type) => ({ type: 'mouse', mouseEvent: { type, x, y: 5 } }));
/**
 * The keyUp carries the text as well, so a page that listened to both would type it twice.
 */
const press = (key: string, text = key) =>
  ['keyDown', 'keyUp'].map((type) => ({ type: 'keyboard', keyEvent: { type, key, text } }));

// In the third row the click leads to page 2, "back" to 1, the first "forward" to 2, and the
// second stays there.
test.each([
  ['a click leaves one mark and turns one page', click(7), { number: 2, marks: [{ x: 7, y: 5 }] }],
  ['back ends at the first page', [...click(1), go('back'), go('back')], { number: 1 }],
  ['forward ends at the last one', [...click(1), go('back'), go('forward'), go('forward')], { number: 2 }],
  ['keys are typed once', [...press('a'), ...press('b'), ...press('Backspace', ''), ...press('c')], { typed: 'ac' }],
  ['a reload is counted and wipes', [...click(1), ...press('a'), go('reload')], { reloads: 1, typed: '', marks: [] }],
  ['nonsense is dropped', [null, 5, { type: 'mouse' }, ...click('left')], { number: 1, marks: [] }],
])('%s', (_, messages, shown) => {
  const page = new BrowserPage('https://page.example');
  for (const message of messages) page.handleMessage(JSON.stringify(message));
  expect(page).toMatchObject(shown);
});
