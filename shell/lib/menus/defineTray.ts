/*
 * Creates the tray icon where the platform has a place for it, and connects it with the window and
 * the page. Clicks bring the window back, and call states sent by the page go to the processor,
 * which picks the icon. Without a tray the same listeners exist, but their updates end at the
 * missing processor.
 */
import type { ShellPlatform, ShellWindow, Tray } from '@pelora/desktop';
import { CHANGE_TRAY_ICON } from '@pelora/shell-bridge';

import type { OsInfo } from '../../utils/osInfo';
import type { TrustedIpc } from '../createTrustedIpc';
import { resolveTrayIcons, TrayProcessor } from './TrayProcessor';

interface Parameters {
  platform: Pick<ShellPlatform, 'application' | 'capabilities' | 'createTray'>;
  window: Pick<ShellWindow, 'page'>;
  ipc: Pick<TrustedIpc, 'onPageMessage'>;
  osInfo: OsInfo;
  iconFolder: string;
  showWindow: () => void;
}

/** The icon that brings the window back. Some desktops have no place for one. */
export function defineTray({ platform, window, ipc, osInfo, iconFolder, showWindow }: Parameters): {
  tray?: Tray;
  dispose(): void;
} {
  const icons = resolveTrayIcons(iconFolder);
  const tray = platform.capabilities.tray
    ? platform.createTray({
        icon: osInfo.isMac ? icons.iconTrayTemplate : icons.iconTrayBase,
        tooltip: platform.application.name,
      })
    : undefined;
  const processor = tray && new TrayProcessor({ tray, icons, osInfo });
  tray?.on('click', showWindow);
  tray?.on('double-click', showWindow);
  ipc.onPageMessage(CHANGE_TRAY_ICON, (state) => {
    // The page may send anything: a missing state counts as an empty one, and only a literal true
    // as active, so 'yes' gives false.
    const { isCallActive, isShareInProgress } = (state ?? {}) as Record<string, unknown>;
    processor?.updateTrayIcon({ isCallActive: isCallActive === true, isShareInProgress: isShareInProgress === true });
  });
  // A page that is loaded anew has lost its call, and never says so.
  const removeLoadListener = window.page.on('start-loading', () =>
    processor?.updateTrayIcon({ isCallActive: false, isShareInProgress: false }),
  );
  // The load listener goes first, so that no page load reaches a processor already disposed of.
  const dispose = () => {
    removeLoadListener();
    processor?.dispose();
  };
  return { tray, dispose };
}
