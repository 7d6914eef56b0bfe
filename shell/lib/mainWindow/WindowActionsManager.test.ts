/*
 * Runs the window manager against a fake platform and reads the result from the calls that
 * platform records. `acceptsFocus` and `canRaise` play desktops that refuse the focus or can raise
 * a window without it. Time is faked, so the waits between tries pass only when a test advances
 * them.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createWindowActionsManager } from './WindowActionsManager';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function open({ isMac = false, isShowForbidden = false } = {}) {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const manager = createWindowActionsManager(
    { isMac },
    { window, application: platform.application, isShowForbidden: () => isShowForbidden },
  );
  return { platform, window, manager };
}

test('a window that the desktop keeps in the back is asked for five times', async () => {
  const { platform, window, manager } = open();
  window.acceptsFocus = false;
  // The rejection comes while the timers advance, so it has to be caught here and not at the later
  // `await`.
  const shown = manager.showWindow().catch((error: unknown) => String(error));
  // With 300 ms between them, the five tries fall at 0, 300, 600, 900 and 1200 ms. By 1500 ms the
  // call has given up.
  await vi.advanceTimersByTimeAsync(1499);
  expect(platform.callsOf('window.focus')).toHaveLength(5);
  await vi.advanceTimersByTimeAsync(1);
  expect(await shown).toContain('limit');
});

test('a page whose window takes the keyboard without its user hears of it before, each time', async () => {
  const { platform, window, manager } = open();
  window.acceptsFocus = false;
  const shown = manager.showWindow({ isByUser: false }).catch(() => {});
  // The first try has failed at 0 ms; the one at 300 ms finds the window willing.
  await vi.advanceTimersByTimeAsync(299);
  window.acceptsFocus = true;
  await vi.advanceTimersByTimeAsync(1);
  await shown;
  window.blur();
  await manager.showWindow();
  const steps = platform.recorder.calls.map(({ name }) => name).filter((name) => /focus|send/.test(name));
  // Two tries by itself give two pairs of message and focus. The last focus is the user's own and
  // has no message before it.
  expect(steps).toEqual(['page.send', 'window.focus', 'page.send', 'window.focus', 'window.focus']);
});

test('a window that is hidden between two tries stays hidden', async () => {
  const { window, manager } = open();
  window.acceptsFocus = false;
  const shown = manager.showWindow();
  await vi.advanceTimersByTimeAsync(100);
  // Hiding raises the counter that `showWindow` noted at its start, so the check at 300 ms ends
  // the tries, and `shown` resolves instead of rejecting.
  await manager.hideWindow();
  await vi.advanceTimersByTimeAsync(200);
  expect(window.isVisible()).toBe(false);
  await shown;
});

test('a window that comes by itself leaves the focus where it is, and minimised when the user is rid of it', async () => {
  const { platform, window, manager } = open();
  window.canRaise = true;
  window.minimize();
  await manager.showWindow({ isByUser: false });
  expect([window.isVisible(), window.isMinimized(), window.isFocused()]).toEqual([true, false, false]);
  window.minimize();
  // A successful `raise` is final. Were it not, a later try within these two seconds would restore
  // the window.
  await vi.advanceTimersByTimeAsync(2000);
  expect([window.isMinimized(), platform.callsOf('window.focus')]).toEqual([true, []]);
  await manager.showWindow();
  expect(window.isFocused()).toBe(true);
});

test('nothing is done for a window in front, nor for a client that ends', async () => {
  const { platform, manager } = open();
  await manager.showWindow();
  await manager.showWindow();
  expect(platform.callsOf('window.show')).toHaveLength(1);

  const ending = open({ isShowForbidden: true });
  await ending.manager.showWindow();
  expect(ending.window.isVisible()).toBe(false);
});

test('macOS leaves the full screen before it hides the window and the application', async () => {
  const { platform, window, manager } = open({ isMac: true });
  window.show();
  window.setFullScreen(true);
  // Only the calls made from here on count, without those that prepared the window.
  const before = platform.calls.length;
  await manager.hideWindow();
  expect(platform.calls.slice(before).map(({ name }) => name)).toEqual([
    'window.setFullScreen',
    'window.hide',
    'application.hide',
  ]);
});
