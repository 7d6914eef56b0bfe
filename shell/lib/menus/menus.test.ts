/*
 * Runs the tray, the application menus and the context menu of the page together against a fake
 * platform. The start function wires them up around one window that is not shown yet, and a test
 * then clicks entries, emits events or sends messages as the page would. Results are read from
 * what the fake has recorded: its menus, icons and calls. The helpers outline and find turn a menu
 * tree into text or walk it by labels, so that a test need not know positions.
 */
import type { MenuItem } from '@pelora/desktop';
import { FakePlatform, type FakePlatformOptions } from '@pelora/desktop/fake';
import { locale as catalogue, type Locale, type MessageDescriptor } from '@pelora/translations';
import { afterEach, expect, test, vi } from 'vitest';

import { resolveOsInfo } from '../../utils/osInfo';
import { createTrustedIpc } from '../createTrustedIpc';
import { createContextMenu } from './createContextMenu';
import { createMenus } from './createMenus';
import { defineTray } from './defineTray';

// One test below installs fake timers. Restoring them here also covers the case that it fails
// halfway.
afterEach(() => void vi.useRealTimers());

function createTranslations() {
  const listeners = new Set<() => void>();
  let locale: Locale = 'en';
  return {
    getLocale: () => locale,
    setLocale: (next: string) => {
      locale = next as Locale;
      // The locale is already replaced when the listeners run, so menus rebuilt by them read the
      // new one.
      for (const listener of listeners) listener();
    },
    // An id without an entry in the catalogue comes back as it is, which makes a missing text
    // visible in the outline.
    formatMessage: ({ id }: MessageDescriptor) => catalogue[locale][id] ?? id,
    onChangeLocale: (listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

interface Setup extends FakePlatformOptions {
  system?: NodeJS.Platform;
  description?: string;
  createUpdatesMenu?: () => MenuItem;
}

function start({ system = 'linux', description = '', createUpdatesMenu, ...options }: Setup = {}) {
  const platform = new FakePlatform(options);
  const window = platform.createWindow({ title: '', width: 1, height: 1, page: {} });
  const osInfo = resolveOsInfo({ platform: system, release: '', description });
  const translations = createTranslations();
  // A warning about a rejected message would throw here, so the messages in these tests have to
  // come from the main frame of the window's own page.
  const ipc = createTrustedIpc(platform.messages, window, { warn: expect.unreachable });
  const quitAppRequested = vi.fn();
  const showReleaseNotes = vi.fn();
  const [showWindow, hideWindow] = [() => window.show(), () => window.hide()];
  // The tray has to exist before createMenus, which puts the menu on it.
  const { tray, dispose } = defineTray({ platform, window, ipc, osInfo, iconFolder: '/tray', showWindow });
  createMenus({
    platform,
    window,
    tray,
    osInfo,
    translations,
    showWindow,
    hideWindow,
    // A minimized window can still count as visible, so both are asked. The tray entry follows
    // this answer.
    isShowingWindow: () => window.isVisible() && !window.isMinimized(),
    quitAppRequested,
    showReleaseNotes,
    createUpdatesMenu,
  });
  return { platform, window, translations, quitAppRequested, showReleaseNotes, dispose };
}

/** The labels as they stand under each other, with the menus' own in brackets. */
const outline = (menu: MenuItem[]): string =>
  menu.map(({ label, type, submenu }) => (label ?? type ?? '') + (submenu ? ` (${outline(submenu)})` : '')).join(', ');

/** The entry at the end of a path of labels. */
function find(menu: MenuItem[], ...[label, ...rest]: string[]): MenuItem {
  // Labels are compared in the current language, and the first match wins. A missing one throws
  // with the outline of that level, so a bare call of find is an assertion too.
  const item = menu.find((entry) => entry.label === label);
  if (!item) throw new Error(`No "${label}" in: ${outline(menu)}`);
  return rest.length > 0 ? find(item.submenu ?? [], ...rest) : item;
}

test('the menus hold what a user looks for there', () => {
  const { platform, window, quitAppRequested } = start({ createUpdatesMenu: () => ({ label: 'Updates' }) });
  const languages = 'Language (English, Russian, German, French, Spanish, Chinese, Vietnamese)';
  expect(outline(platform.application.menu)).toBe(
    `Client (Quit), Edit (Cut, Copy, Paste, Select all), Settings (${languages}, Updates), Help (Release notes)`,
  );
  // The window and the application get the same tree, so a difference here means that only one of
  // them was set.
  expect(window.menu).toEqual(platform.application.menu);
  expect(outline(platform.trays[0]?.menu ?? [])).toBe(`Settings (${languages}, Updates), separator, Restore, Quit`);
  find(platform.application.menu, 'Client', 'Quit').click?.({ checked: false });
  expect(quitAppRequested).toHaveBeenCalledOnce();
  // The system is linux by default, and the dock menu is set on macOS only.
  expect(platform.application.dockMenu).toEqual([]);
});

test('on macOS the dock has a menu too, and the system quits', () => {
  const { platform } = start({ system: 'darwin' });
  expect(find(platform.application.dockMenu, 'Quit')).toMatchObject({ role: 'quit' });
});

test('the tray hides a window that shows, and brings back any other', () => {
  const { platform, window } = start();
  // A function, because window events replace the menu: an array kept from before would still hold
  // the old label.
  const menu = () => platform.trays[0]?.menu ?? [];
  find(menu(), 'Restore').click?.({ checked: false });
  expect(window.isVisible()).toBe(true);
  window.minimize();
  // Nothing is clicked here. The lookup itself proves that minimizing has turned the entry back to
  // Restore.
  find(menu(), 'Restore');
  window.restore();
  find(menu(), 'Minimize').click?.({ checked: false });
  expect(window.isVisible()).toBe(false);
  // A click on the icon shows the window, whereas the entry in its menu toggles it.
  platform.trays[0]?.emit('click');
  expect(window.isVisible()).toBe(true);
});

test('a language chosen in a menu is at once that of all menus', () => {
  const { platform } = start();
  find(platform.application.menu, 'Settings', 'Language', 'German').click?.({ checked: true });
  // The menus are read only after the click, which changes the locale and so has both rebuilt.
  // Finding the German labels proves the rebuilding, and the single checked entry proves that the
  // mark has moved from English.
  for (const menu of [platform.application.menu, platform.trays[0]?.menu ?? []]) {
    const { submenu = [] } = find(menu, 'Einstellungen', 'Sprache');
    expect(submenu.filter(({ checked }) => checked).map(({ label }) => label)).toEqual(['Deutsch']);
  }
});

test('without a menu bar the tray offers the release notes, in a window that shows', () => {
  const { platform, window, showReleaseNotes } = start({ capabilities: { menuBar: false } });
  // The window starts hidden, so only the click on the entry can have made it visible below.
  expect(window.isVisible()).toBe(false);
  find(platform.trays[0]?.menu ?? [], 'Release notes').click?.({ checked: false });
  expect(window.isVisible()).toBe(true);
  expect(showReleaseNotes).toHaveBeenCalledOnce();
});

test('a desktop without tray and menu bar gets neither', () => {
  const { platform, window } = start({ capabilities: { tray: false, menuBar: false } });
  // The message is still listened for without a tray. It has to pass without an error and without
  // bringing an icon into being.
  platform.messages.receive({ page: window.page, isMainFrame: true }, 'change-tray-icon', { isCallActive: true });
  expect([platform.trays, platform.callsOf('application.setMenu')]).toEqual([[], []]);
});

test('the tray shows a share before a call, and neither once the page is loaded anew', () => {
  const { platform, window } = start();
  const show = (isCallActive: boolean, isShareInProgress: boolean) => {
    const state = { isCallActive, isShareInProgress };
    platform.messages.receive({ page: window.page, isMainFrame: true }, 'change-tray-icon', state);
    return platform.trays[0]?.icon;
  };
  // A share outranks a call: with both active the share icon shows, and the call icon returns once
  // the share ends while the call goes on.
  expect([show(true, false), show(true, true), show(true, false), show(false, false)]).toEqual([
    '/tray/call-active.png',
    '/tray/share-active.png',
    '/tray/call-active.png',
    '/tray/blue/icon.png',
  ]);
  show(true, true);
  // No message follows the reload. The start of loading alone has to clear the call and the share.
  window.page.reload();
  expect(platform.trays[0]?.icon).toBe('/tray/blue/icon.png');
});

test('a panel that loses icons gets this one ten times, always the current one', async () => {
  vi.useFakeTimers();
  // This system description is what leads to the repeated setting of the icon. The other tests
  // leave it empty.
  const { platform, window, dispose } = start({ description: 'ID=altlinux\nVERSION_ID="10.4"\n' });
  await vi.advanceTimersByTimeAsync(0);
  // Counted before the message, so that the calls made at the start stay out of the comparison.
  const before = platform.callsOf('tray.setIcon').length;
  const state = { isCallActive: true, isShareInProgress: false };
  platform.messages.receive({ page: window.page, isMainFrame: true }, 'change-tray-icon', state);
  await vi.advanceTimersByTimeAsync(60_000);
  // The call at index before is the immediate change of the icon. Skipping it leaves nine repeats,
  // ten calls in all. The comparison is exact, so a late repeat of the first icon would fail it as
  // well.
  const later = platform.callsOf('tray.setIcon').slice(before + 1);
  expect(later.map(([path]) => path)).toEqual(Array.from({ length: 9 }, () => '/tray/call-active.png'));
  dispose();
  expect(platform.trays[0]?.isDestroyed).toBe(true);
});

// In the expected text a plus marks an enabled entry and a minus a disabled one. Without a
// selection Cut and Copy are disabled even though the page reports that it can do both, and
// outside an editable field Cut and Paste are left out.
test.each([
  [{ isEditable: true, selectionText: '' }, '-Cut, -Copy, +Paste, separator, +Select all'],
  [{ isEditable: true, selectionText: 'a' }, '+Cut, +Copy, +Paste, separator, +Select all'],
  [{ isEditable: false, selectionText: 'a' }, '+Copy, separator, +Select all'],
])('the menu of the page for %o is %s', (found, expected) => {
  const { platform, window, translations, quitAppRequested } = start();
  const { formatMessage } = translations;
  const remove = createContextMenu({ platform, window, formatMessage, quitAppRequested });
  const can = { canCut: true, canCopy: true, canPaste: true, canSelectAll: true };
  window.page.emit('context-menu', { x: 3, y: 4, ...can, ...found });
  // Separators have no label, so their type stands in for it and they get no sign.
  const names = window.page.menu.map(({ label, type, enabled }) => (label ? (enabled ? '+' : '-') + label : type));
  expect(names.join(', ')).toBe(expected);
  remove();
  expect(window.page.hasListeners('context-menu')).toBe(false);
});

test('without menu bar and tray the menu of the page offers to quit', () => {
  const { platform, window, translations, quitAppRequested } = start({
    capabilities: { menuBar: false, hiddenWindows: false },
  });
  createContextMenu({ platform, window, formatMessage: translations.formatMessage, quitAppRequested });
  const found = { canCut: false, canCopy: false, canPaste: false, canSelectAll: true };
  // Nothing is selected or editable here, and Quit has to be offered all the same.
  window.page.emit('context-menu', { x: 3, y: 4, isEditable: false, selectionText: '', ...found });
  find(window.page.menu, 'Quit').click?.({ checked: false });
  expect(quitAppRequested).toHaveBeenCalledOnce();
});
