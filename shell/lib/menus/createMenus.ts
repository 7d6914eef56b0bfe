/*
 * Builds the menu trees and hands them to the window, the application, the tray and the dock. A
 * tree is a snapshot of its sources, so a change shows only once the tree is built and set again.
 * A change of locale runs updateMenus for the menu bar and the tray, while the listed window
 * events renew the tray menu alone. The returned dispose ends both kinds of listening.
 */
import type { MenuItem, ShellPlatform, ShellWindow, Tray } from '@pelora/desktop';
import { messagesDescriptors } from '@pelora/translations';

import { createEditItems, createMenuItems, type MenuSources, type MenuTranslations } from './createMenuItems';

function createAppMenu(applicationName: string, sources: MenuSources): MenuItem[] {
  const { quit, settings, releaseNotes } = createMenuItems(sources);
  const { formatMessage } = sources.translations;
  const { cut, copy, paste, selectAll } = createEditItems(formatMessage);
  return [
    { label: applicationName, submenu: [quit] },
    { label: formatMessage(messagesDescriptors.edit), submenu: [cut, copy, paste, selectAll] },
    settings,
    ...(releaseNotes ? [{ label: formatMessage(messagesDescriptors.help), submenu: [releaseNotes] }] : []),
  ];
}

/** Without a menu bar it also offers the release notes, and brings back the window that shows them. */
function createTrayMenu(sources: MenuSources, hasMenuBar = true): MenuItem[] {
  const { settings, releaseNotes, separator, windowToggle, quit } = createMenuItems(sources);
  // The window comes first, since the notes appear in it. The copy made below keeps the entry's
  // label and replaces only its click.
  const click = () => {
    sources.showWindow();
    releaseNotes?.click();
  };
  const help = releaseNotes && !hasMenuBar ? [{ ...releaseNotes, click }] : [];
  return [settings, ...help, separator, windowToggle, quit];
}

interface Parameters extends MenuSources {
  platform: Pick<ShellPlatform, 'application' | 'capabilities'>;
  window: ShellWindow;
  /** Absent on a desktop without one. */
  tray?: Tray;
  translations: MenuTranslations & { onChangeLocale: (listener: () => void) => () => void };
}

/** The menus of the application, of its tray icon and, on macOS, of its dock icon. */
export function createMenus({ platform, window, tray, ...sources }: Parameters) {
  const { application, capabilities } = platform;
  const { osInfo, translations } = sources;

  // Without a tray the optional call stops before its argument, so no tray menu is built at all.
  const updateTrayMenu = () => tray?.setMenu(createTrayMenu(sources, capabilities.menuBar));
  const updateMenus = () => {
    if (capabilities.menuBar) {
      const menu = createAppMenu(application.name, sources);
      window.setMenu(menu);
      application.setMenu(menu);
    }
    updateTrayMenu();
  };

  updateMenus();
  if (osInfo.isMac && capabilities.dockMenu) application.setDockMenu(createTrayMenu(sources));

  // The window entry of the tray reads Restore or Minimize depending on whether the window shows,
  // so these events have to rebuild it.
  const visibilityEvents = ['show', 'hide', 'enter-full-screen'] as const;
  const stateEvents = osInfo.isMac ? [] : (['minimize', 'restore', 'maximize'] as const);
  // Each registration hands back its own removal. Running them stops the updates, but the menus
  // already set stay.
  const removals = [
    ...[...visibilityEvents, ...stateEvents].map((name) => window.on(name, updateTrayMenu)),
    translations.onChangeLocale(updateMenus),
  ];
  return {
    /** Reads anew all that the menus show. */
    updateMenus,
    dispose() {
      for (const remove of removals) remove();
    },
  };
}
