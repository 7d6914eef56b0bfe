/*
 * Drives a real `ChromiumWindow` against a scripted browser, page and window manager, and compares
 * what it reports and emits with what they were made to do. `change` alters the browser's state
 * behind the window's back, so the window learns of it by a later read, which `refresh`, an order
 * or a timer starts. Orders travel the other way, through `send`, and wait until `attach` has been
 * called. Where a native window takes part, it is attached before the browser's, and the promise
 * from its `show` decides when the window counts as back on the screen.
 */
import { deferred } from '@pelora/utils';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { ChromiumPage } from './chromiumPage';
import { ChromiumWindow } from './chromiumWindow';
import type { ProtocolSession } from './devToolsPipe';
import type { NativeWindow } from './windowServer';

/** A browser that does as it is told, with one window of its own. */
function createBrowser() {
  let state: Record<string, unknown> = { left: 0, top: 0, width: 900, height: 600, windowState: 'normal' };
  let isObedient = true;
  const send = async (method: string, parameters: { bounds?: object } = {}) => {
    // Merges, so an order with nothing but a `windowState` leaves place and size alone. After
    // `holdOrders` an order still resolves but changes nothing, as on a desktop that ignores it.
    if (method === 'Browser.setWindowBounds' && isObedient) state = { ...state, ...parameters.bounds };
    return { bounds: state };
  };
  return {
    send,
    on: () => () => {},
    change: (changes: object) => Object.assign(state, changes),
    holdOrders: () => void (isObedient = false),
  };
}

function openWindow({ canHide = false, startsHidden = false }) {
  const browser = createBrowser();
  const page = { isDestroyed: () => false, bringToFront: async () => true } as unknown as ChromiumPage;
  const options = { title: '', width: 900, height: 600, startsHidden, page: {} };
  const window = new ChromiumWindow(options, page, { canHide: () => canHide, report: vi.fn() });
  const heard: string[] = [];
  // Focus and blur aren't recorded, so the expected lists stay free of what `refresh(true)` and
  // `refresh(false)` emit.
  const names = ['show', 'hide', 'minimize', 'restore', 'maximize', 'unmaximize', 'move', 'resize'] as const;
  for (const name of names) window.on(name, () => heard.push(name));
  const attach = () => {
    // Equal to the bounds that the window starts with, so attaching emits neither `move` nor
    // `resize`.
    const { bounds } = { bounds: { left: 0, top: 0, width: 900, height: 600, windowState: 'normal' as const } };
    window.attach(browser as unknown as ProtocolSession, 1, bounds);
  };
  return { window, browser, heard, attach };
}

test('without a tray to come back from, a hidden window is a minimised one', async () => {
  const { window, heard, attach } = openWindow({});
  attach();
  window.show();
  window.hide();
  await vi.waitFor(() => expect(heard).toEqual(['show', 'minimize']));
  // Still visible, because `hide` hands over to `minimize` before it would set the hidden flag.
  expect([window.isVisible(), window.isMinimized()]).toEqual([true, true]);

  // Here `attach` itself gives the order: it finds the window hidden with no way back, counts it
  // as shown and minimises it.
  const atStart = openWindow({ startsHidden: true });
  atStart.attach();
  await vi.waitFor(() => expect(atStart.window.isMinimized()).toBe(true));
});

test('whoever hears that the window is to close knows whether it is minimised, although nobody has told so', async () => {
  const { window, browser, attach } = openWindow({});
  attach();
  window.show();
  await window.refresh(true);
  const states: boolean[] = [];
  window.on('close', (request) => {
    // The page of these tests has no `close`, which the window would call next if nobody prevented
    // it.
    request.prevent();
    states.push(window.isMinimized());
  });
  browser.change({ windowState: 'minimized' });
  // The page reports at the same moment that it has lost the focus.
  void window.refresh(false);
  // Joins the read that is already under way and marks more news, so the loop asks the browser
  // once more before `close` is emitted.
  await window.requestClose(false);
  expect(states).toEqual([true]);
});

test('a minimised window that the browser brings back to ask the page still counts as minimised when it is to close', async () => {
  const { window, browser, attach } = openWindow({});
  attach();
  window.show();
  browser.change({ windowState: 'minimized' });
  await window.refresh(false);
  // Must come before the browser's next change: the refresh below clears the flag, and this result
  // is then what still tells that the window was minimised.
  const wasMinimized = window.onPageAsked();
  browser.change({ windowState: 'normal' });
  await window.refresh(true);
  const states: boolean[] = [];
  window.on('close', (request) => {
    request.prevent();
    states.push(window.isMinimized());
  });
  await window.requestClose(wasMinimized);
  // `requestClose(true)` sets the flag before the listeners run and starts a read afterwards.
  // Joining that read lets the browser's `normal` win again.
  await window.refresh(true);
  expect([states, window.isMinimized()]).toEqual([[true], false]);
});

test('a window that the desktop never minimises counts as minimised when it is to close once more', async () => {
  const { window, browser, attach } = openWindow({});
  attach();
  window.show();
  browser.holdOrders();
  const states: boolean[] = [];
  window.on('close', (request) => {
    request.prevent();
    states.push(window.isMinimized());
    // Without a tray this orders minimising, which marks the window as sent down. The held order
    // leaves the browser at `normal`, so the mark stays until the next request.
    window.hide();
  });
  await window.requestClose(false);
  // Whoever wants it back meanwhile isn't rid of it.
  window.focus({ isByUser: true });
  await window.requestClose(false);
  await window.requestClose(false);
  await window.refresh(true);
  // The first request comes before any order, and the user's focus cleared the mark before the
  // second. The mark left by the second makes the third count as minimised, until the last refresh
  // reads `normal`.
  expect([states, window.isMinimized()]).toEqual([[false, false, true], false]);
});

test('a window is where it lands half a second after it was minimised or came back, and nowhere before', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { window, browser, heard, attach } = openWindow({});
  attach();
  window.show();
  // Some window managers wait a moment, and tell nobody.
  browser.holdOrders();
  window.minimize();
  await vi.advanceTimersByTimeAsync(100);
  browser.change({ windowState: 'minimized' });
  expect(window.isMinimized()).toBe(false);
  // 100 + 400 ms reach the 500 of `FLIGHT_TIME`, counted from the order. The timer then reads the
  // state that nobody reported.
  await vi.advanceTimersByTimeAsync(400);
  expect(window.isMinimized()).toBe(true);

  browser.change({ windowState: 'normal', left: 700, top: 900 });
  await window.refresh(true);
  // The read that finds the window restored starts a new flight first and therefore skips the
  // bounds: x stays 0 instead of becoming 700.
  expect([window.isMinimized(), window.getBounds().x]).toEqual([false, 0]);
  browser.change({ left: 50, top: 60 });
  await vi.advanceTimersByTimeAsync(500);
  expect(window.getBounds()).toMatchObject({ x: 50, y: 60 });
  // A single `move`, from 0, 0 to 50, 60: the place in between was never taken over.
  expect(heard).toEqual(['show', 'minimize', 'restore', 'move']);
});

test('a maximised window keeps that state, and its bounds, while it is minimised', async () => {
  const { window, browser, heard, attach } = openWindow({ canHide: true });
  attach();
  window.show();
  browser.change({ windowState: 'maximized', width: 1600, height: 1000 });
  await window.refresh(true);
  browser.change({ windowState: 'minimized', width: 1, height: 1 });
  await window.refresh(false);
  expect([window.isMaximized(), window.getBounds().width]).toEqual([true, 1600]);
  browser.change({ windowState: 'maximized', width: 1600, height: 1000 });
  await window.refresh(true);
  // No second `resize` or `maximize` on the way back, since 1600x1000 and the maximised state were
  // kept all along.
  expect(heard).toEqual(['show', 'resize', 'maximize', 'minimize', 'restore']);

  window.minimize();
  await vi.waitFor(() => expect(window.isMinimized()).toBe(true));
  window.restore();
  await vi.waitFor(() => expect([window.isMinimized(), window.isMaximized()]).toEqual([false, true]));
});

test('a hidden window keeps its place, wherever it lies without its frame', async () => {
  const { window, browser, heard, attach } = openWindow({ canHide: true });
  attach();
  window.show();
  window.hide();
  browser.change({ left: 1, top: 22 });
  // Ends without asking the browser, because the window is hidden, so 1, 22 changes no bounds and
  // emits no `move`.
  await window.refresh(false);
  expect([window.getBounds(), heard]).toEqual([{ x: 0, y: 0, width: 900, height: 600 }, ['show', 'hide']]);
});

/** A window manager that obeys. Its browser hears nothing of it. */
function createNativeWindow(heard: string[] = [], state = { isMinimized: false, fillsScreen: false }): NativeWindow {
  const hear = (name: string) => () => void heard.push(name);
  const ignore = () => {};
  return {
    hide: hear('hide'),
    async show({ x, y, width, height }) {
      // Cleared at the call, not when the promise resolves, so a second `raise` right after the
      // first neither hides nor shows the window again.
      state.isMinimized = false;
      heard.push(`show ${width}x${height}+${x}+${y}`);
    },
    raise: hear('raise'),
    activate: hear('activate'),
    canRaise: () => true,
    // Undefined makes the window fall back on the focus that is passed to `refresh`.
    isActive: () => undefined,
    isMinimized: () => state.isMinimized,
    fillsScreen: async () => state.fillsScreen,
    leaveFullScreen: ignore,
    setTransparent: ignore,
    setAlwaysOnTop: ignore,
    onChange: ignore,
    onStateChange: ignore,
  };
}

test.each([
  { what: 'of ordinary size', filling: {}, told: 'minimized' },
  {
    what: 'that was maximised',
    filling: { windowState: 'maximized', left: 0, top: 0, width: 1600 },
    told: 'minimized',
  },
  { what: 'in full screen', filling: { windowState: 'fullscreen', left: 0, top: 0, width: 1600 }, told: 'fullscreen' },
  { what: 'in full screen by the window manager', filling: { left: 0, top: 0, width: 1600 }, told: 'minimized' },
])(
  'a minimised window $what that is raised appears anew without its browser, which would take the focus',
  async ({ filling, told }) => {
    const { window, browser, attach } = openWindow({});
    const heard: string[] = [];
    const state = { isMinimized: false, fillsScreen: false };
    expect(window.raise()).toBe(false);
    window.attachNative(createNativeWindow(heard, state));
    attach();
    window.show();
    browser.change({ left: 50, top: 60 });
    await window.refresh(true);
    // In the last case the browser still says `normal`, and this answer alone keeps 1600x600 at 0,
    // 0 from becoming the bounds to return to.
    state.fillsScreen = 'width' in filling;
    browser.change(filling);
    await window.refresh(true);
    // `raise` goes by this flag and not by the browser's answer, which in the full-screen case
    // stays `fullscreen` while the window is minimised.
    state.isMinimized = true;
    browser.change({ windowState: told });
    await window.refresh(false);
    expect([window.raise(), window.raise()]).toEqual([true, true]); // a call and its share end at once
    await vi.waitFor(() => expect(heard).toEqual(['hide', 'show 900x600+50+60', 'raise', 'raise']));
    // An order to restore would have replaced the `windowState`, so finding it as it was told
    // shows that the browser was given none.
    const { bounds } = await browser.send('Browser.getWindowBounds');
    expect(bounds).toMatchObject({ windowState: told });
  },
);

test('what the browser says of a window that is still on its way back from the tray is no place to remember', async () => {
  const { window, browser, heard, attach } = openWindow({ canHide: true });
  const native = createNativeWindow();
  const mapped = deferred();
  native.show = () => mapped.promise;
  window.attachNative(native);
  attach();
  window.show();
  window.hide();
  browser.change({ left: 1, top: 22 });
  window.show();
  await window.refresh(false);
  // The pending `show` makes the refresh pass over the browser, as it does for a hidden window.
  expect(window.getBounds()).toMatchObject({ x: 0, y: 0 });
  browser.change({ left: 0, top: 0, windowState: 'maximized' });
  mapped.resolve();
  // Once `show` resolves the window refreshes by itself and finds `maximized`. A `move` in the
  // list would mean that 1, 22 had been taken over.
  await vi.waitFor(() => expect(heard).toEqual(['show', 'hide', 'show', 'maximize']));
});

test('without a tray, a window that is hidden on its way back is minimised once it is there, and not in vain before', async () => {
  const { window, browser, attach } = openWindow({});
  // Minimised from the start, so that `raise` hides the window and shows it anew, which leaves it
  // on its way until `mapped` resolves.
  const native = createNativeWindow([], { isMinimized: true, fillsScreen: false });
  const mapped = deferred();
  native.show = () => mapped.promise;
  window.attachNative(native);
  attach();
  window.show();
  window.raise();
  window.hide();
  await window.refresh(false);
  const { bounds } = await browser.send('Browser.getWindowBounds');
  // The order from `hide` waits for `show` and hasn't reached the browser yet; it is sent once
  // `mapped` resolves.
  expect(bounds).toMatchObject({ windowState: 'normal' });
  mapped.resolve();
  await vi.waitFor(() => expect(window.isMinimized()).toBe(true));
});
