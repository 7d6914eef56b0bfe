/*
 * Checks the keeper and the restoring together, with a settings store in a temporary folder and a
 * window of the fake platform. `open` follows the order that the keeper needs: it builds the
 * keeper, creates the window from its state and tracks it before showing and focusing it. Each
 * test puts a value into the settings or moves the window, then looks at the keeper's state, the
 * stored one or the window's bounds.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { FakePlatform } from '@pelora/desktop/fake';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { getAppSettings, type SettingsStore } from '../settings';
import { createWindowStateKeeper } from '.';

const toDisplay = (x: number) => {
  const area = { x, y: 0, width: 1920, height: 1080 };
  return { bounds: area, workArea: area };
};
const sizes = { width: 1410, height: 850, minWidth: 1410, minHeight: 850 };
const initial = { width: 1410, height: 850, isMaximized: false };

let folder: string;
let settings: SettingsStore;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'placement-'));
  settings = getAppSettings(folder);
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Asks for the settings of the folder again instead of trusting the keeper's own state.
 */
const readStored = () => getAppSettings(folder).get('windowState.main');

function open(system: 'isWin' | 'isMac' | 'isLinux' = 'isLinux', displays = [toDisplay(0)]) {
  // The computed key overrides one of the two flags. With 'isLinux' both stay false, which is how
  // the factory arrives at the Linux keeper.
  const osInfo = { isWin: false, isMac: false, [system]: true };
  const keeper = createWindowStateKeeper(osInfo, { windowName: 'main', settings, sizes, displays });
  const window = new FakePlatform().createWindow({ title: '', ...keeper.windowState, page: {} });
  keeper.track(window);
  window.show();
  window.focus();
  return { keeper, window };
}

const state = { x: 10, y: 20, width: 1500, height: 900, isMaximized: false };

// With one display 1920 wide at 0, x may go down to -1728. So -1700 is kept while -1800 is
// refused, and 3000 lies beyond the upper end of 2112.
test.each([
  ['nothing', undefined, initial],
  ['a place', state, state],
  ['too little room', { ...state, width: 2000, height: 500 }, { ...state, width: 1410, height: 850 }],
  ['hardly on the display', { ...state, x: -1700 }, { ...state, x: -1700 }],
  ['off the display', { ...state, x: -1800 }, initial],
  ['a display that is gone', { ...state, x: 3000 }, initial],
  ['no place', { x: 'left' }, initial],
])('from %s', (_name, stored, expected) => {
  settings.set('windowState.main', stored);
  expect(open().keeper.windowState).toEqual(expected);
  expect(readStored()).toEqual(expected);
});

test('a second display counts', () => {
  // The first display accepts x only up to 2112. The second, at 1920, accepts 192 to 4224, which
  // holds both the left edge at 2500 and the right edge at 4000.
  const far = { ...state, x: 2500 };
  settings.set('windowState.main', far);
  expect(open('isLinux', [toDisplay(0), toDisplay(1920)]).keeper.windowState).toEqual(far);
});

test('the place is kept while the window moves', () => {
  const { window } = open();
  window.setBounds(state);
  expect(readStored()).toEqual(state);
});

test('on macOS a maximised window keeps its former place', () => {
  const { window } = open('isMac');
  window.setBounds(state);
  window.maximize();
  // The stored flag is still false at this event, so x becomes 0 and the flag true. The next event
  // finds it true and leaves y at 20.
  window.setBounds({ x: 0 });
  window.setBounds({ y: 0 });
  expect(readStored()).toMatchObject({ x: 0, y: 20, isMaximized: true });
});

test('on Windows only the window in use is followed, and it comes back where it was', () => {
  const { window } = open('isWin');
  window.setBounds(state);
  window.blur();
  // The blur has removed the listeners, so x 500 is never stored. Showing the window again then
  // sets it back to the stored 10.
  window.setBounds({ x: 500 });
  expect(readStored()).toEqual(state);
  window.hide();
  window.show();
  expect(window.getBounds()).toMatchObject({ x: 10, width: 1500 });
});
