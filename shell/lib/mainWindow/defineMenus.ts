/*
 * Builds the tray icon and the menus and, where updates are possible, an updater that the menus
 * offer and that is also consulted at the start. The updater and the menus depend on each other:
 * the menus call it to check, and it has them redrawn when updates are disabled. The returned
 * function ends the tray first and then the menus.
 */
import { join } from 'node:path';

import type { ShellPlatform, ShellWindow } from '@pelora/desktop';
import { SHOW_RELEASE_NOTES } from '@pelora/shell-bridge';

import type { OsInfo } from '../../utils/osInfo';
import type { ShellLog } from '../../utils/shellLog';
import type { TrustedIpc } from '../createTrustedIpc';
import { createMenus, defineTray } from '../menus';
import { sendToPage } from '../sendToPage';
import type { SettingsStore } from '../settings';
import { checkUpdatesAtStart, createUpdatesMenu, FeedUpdateClient, Updater } from '../updater';
import type { Translations } from './resolveTranslations';

interface Parameters {
  platform: ShellPlatform;
  window: ShellWindow;
  ipc: TrustedIpc;
  osInfo: OsInfo;
  log: ShellLog;
  settings: SettingsStore;
  translations: Translations;
  version: string;
  feedURL?: string;
  iconFolder: string;
  /** Without it there are no notes to show. */
  releaseNotesBasePath?: string;
  checkReadyToInteract: () => Promise<void>;
  showWindow: () => void;
  hideWindow: () => void;
  quitApp: () => void;
  quitAppRequested: () => void;
}

/** The tray icon and the menus, with the updates that they offer. Returns the end of them. */
export function defineMenus(parameters: Parameters): () => void {
  const { platform, window, ipc, osInfo, log, settings, translations, showWindow, hideWindow } = parameters;
  const { formatMessage } = translations;
  const { tray, dispose } = defineTray({
    platform,
    window,
    ipc,
    osInfo,
    iconFolder: join(parameters.iconFolder, 'tray'),
    showWindow,
  });

  // Read each time the updates menu is created. Nothing here sets it back to true.
  let isEnabledUpdateMenu = true;
  // The callback uses `menus`, declared below, so the updater must not call it while it is being
  // constructed.
  const updater = createUpdater(parameters, () => {
    isEnabledUpdateMenu = false;
    // Changing the flag alone wouldn't alter a menu that already exists.
    menus.updateMenus();
  });
  const menus = createMenus({
    platform,
    window,
    tray,
    osInfo,
    translations,
    showWindow,
    hideWindow,
    // A minimised window can still count as visible, so both are asked: visible and minimised
    // gives false.
    isShowingWindow: () => window.isVisible() && !window.isMinimized(),
    quitAppRequested: parameters.quitAppRequested,
    showReleaseNotes: parameters.releaseNotesBasePath ? () => sendToPage(window.page, SHOW_RELEASE_NOTES) : undefined,
    createUpdatesMenu:
      updater &&
      (() =>
        createUpdatesMenu({
          formatMessage,
          checkUpdates: (options) => updater.checkUpdates(options),
          settings,
          isEnabledUpdateMenu,
        })),
  });
  // The check runs on its own, and the caller gets the end function without waiting for it.
  if (updater) {
    const { checkReadyToInteract } = parameters;
    void checkUpdatesAtStart({ updater, settings, checkReadyToInteract, log });
  }
  return () => {
    dispose();
    menus.dispose();
  };
}

/** Gives nothing where no feed is provided, and on systems for which there is no installer. */
function createUpdater(parameters: Parameters, disableUpdates: () => void): Updater | undefined {
  const { platform, window, osInfo, log, translations, version, feedURL, quitApp } = parameters;
  // An empty `feedURL` counts as none. On Linux both system flags are false, so the menus get no
  // `createUpdatesMenu` and no check runs at the start.
  if (!feedURL || !(osInfo.isWin || osInfo.isMac)) return undefined;
  const { application } = platform;
  // Past the guard above, a system that isn't Windows can only be macOS, which is why two values
  // are enough for `system`.
  const client = new FeedUpdateClient({
    application,
    version,
    folder: join(application.folders.userData, 'updates'),
    system: osInfo.isWin ? 'win32' : 'darwin',
  });
  const { formatMessage } = translations;
  return new Updater({ platform, window, client, feedURL, log, formatMessage, quitApp, disableUpdates });
}
