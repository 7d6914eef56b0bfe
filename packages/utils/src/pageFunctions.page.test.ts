/*
 * Tries cookies, address parameters, events, the clipboard and full screen on a real page. These
 * tests share one document and one address, so the hooks empty the body before each test and put
 * mocks and address back after it; cookies are deleted by the test that sets them. What needs a
 * user's click goes through `click`, which runs the action inside a real one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

import {
  changeParameter,
  copyToClipboard,
  deleteCookie,
  dispatchWindowEvent,
  domUtils,
  fullscreenUtils,
  getCookie,
  getParameter,
  setCookie,
} from './index';

const address = window.location.href;
beforeEach(() => document.body.replaceChildren());
afterEach(() => {
  vi.restoreAllMocks();
  window.history.replaceState(null, '', address);
});

test('a cookie is written encoded, read as it is stored, and deleted', () => {
  setCookie('utils-name', 'ж; a=b', { expires: 60, samesite: 'strict' });
  // This name begins with the other one, so a lookup or deletion by mere prefix would hit the
  // wrong cookie.
  setCookie('utils-name2', 'other');
  // Reading doesn't decode: `ж` stays as its two UTF-8 bytes, and the semicolon, space and equals
  // sign stay escaped too.
  expect(getCookie('utils-name')).toBe('%D0%B6%3B%20a%3Db');
  deleteCookie('utils-name');
  expect([getCookie('utils-name'), getCookie('utils-name2')]).toEqual([undefined, 'other']);
  deleteCookie('utils-name2');
});

test('the attributes of a cookie are written out', () => {
  // The setter is replaced because reading `document.cookie` gives names and values but no
  // attributes.
  const write = vi.spyOn(document, 'cookie', 'set').mockImplementation(() => {});
  setCookie('a', 'b', { path: '/', secure: true, expires: new Date(0) });
  expect(write).toHaveBeenCalledWith('a=b; path=/; secure; expires=Thu, 01 Jan 1970 00:00:00 GMT');
});

test('a changed parameter adds no history entry and drops the fragment', () => {
  window.history.replaceState({ kept: 1 }, '', '?isRunnedAuto=1&room=a%20b#part');
  const { length } = window.history;
  const { pathname } = window.location;
  // An empty value removes the parameter, hence the `null` below.
  changeParameter('isRunnedAuto', '');
  changeParameter('lang', 'en');
  expect([getParameter('isRunnedAuto'), getParameter('room'), getParameter('lang')]).toEqual([null, 'a b', 'en']);
  expect(window.location).toMatchObject({ pathname, hash: '' });
  expect(window.history).toMatchObject({ length, state: { kept: 1 } });
});

test('a listener for one event hears one, or none when it is removed', () => {
  const heard = vi.fn();
  domUtils.addOnceEventListener('room', heard);
  // The function that comes back is called at once, which takes away this second listener. The
  // first one must survive that, although both share a handler.
  domUtils.addOnceEventListener('room', heard)();
  document.dispatchEvent(new Event('room'));
  document.dispatchEvent(new Event('room'));
  expect(heard).toHaveBeenCalledTimes(1);
});

test('a window event carries its data', () => {
  const received: unknown[] = [];
  window.addEventListener('room', (event) => received.push((event as Event & { data?: unknown }).data), { once: true });
  dispatchWindowEvent('room', { number: 7 });
  expect(received).toEqual([{ number: 7 }]);
});

/** A button, since the browser wants to see the user click first. */
async function click(action: () => Promise<void>) {
  // Set inside the listener and awaited after the click, so that a failed action fails the test.
  let outcome: Promise<void> | undefined;
  const button = domUtils.createDocumentElement('button', { title: 'Go' });
  button.addEventListener('click', () => void (outcome = action()), { once: true });
  domUtils.addToBodyElement(button);
  await userEvent.click(button);
  await outcome;
}

test('a page without a clipboard copies in the old way', async () => {
  // Loaded before the click: the browser forgets a click after 5 s, and then refuses to copy.
  await import('copy-to-clipboard');
  vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(undefined as never);
  const copied = new Promise<string | undefined>((resolve) => {
    // Listening in the capture phase, the document hears the event before the copied element can
    // stop it, and while the text is still selected.
    document.addEventListener('copy', () => resolve(document.getSelection()?.toString()), {
      once: true,
      capture: true,
    });
  });
  await click(() => copyToClipboard('room 7'));
  expect(await copied).toBe('room 7');

  // `execCommand` tells of failure by returning `false`, not by throwing; the caller must get a
  // rejection.
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  await expect(copyToClipboard('room 7')).rejects.toThrow('Copy failed');
});

test('an element goes to full screen and back', async () => {
  const { hasActiveFullScreen, onFullScreenChange, offFullScreenChange, toggleFullScreen } = fullscreenUtils;
  const nextChange = () =>
    new Promise<boolean>((resolve) => {
      // `onFullScreenChange` keeps listening, so the handler removes itself after one change.
      const handler = () => {
        offFullScreenChange(handler);
        resolve(hasActiveFullScreen());
      };
      onFullScreenChange(handler);
    });
  const toggle = () => toggleFullScreen(document.documentElement);

  // `nextChange()` stands first so that it listens before the switch begins. Leaving needs no
  // click, so the second `toggle` runs directly.
  expect(await Promise.all([nextChange(), click(toggle)])).toEqual([true, undefined]);
  expect(await Promise.all([nextChange(), toggle()])).toEqual([false, undefined]);
});
