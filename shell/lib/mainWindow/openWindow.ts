import { getCommonRoom } from '@pelora/desktop';
import type { BridgeStartData } from '@pelora/shell-bridge';

import type { MainWindowParameters } from './createMainWindow';
import { createWindowStateKeeper } from '../windowState';

/** Says that the system started the client at login, and not the user. */
export const ARG_AUTO_RUN = '--hidden';

/** What the window likes to have, and needs at least where the display is large enough. */
export const WINDOW_WIDTH = 1410;
export const WINDOW_HEIGHT = 850;

export type OpenedWindow = ReturnType<typeof openWindow>;

/** Opens the main window where it was the last time. It appears once its page has painted. */
export function openWindow(parameters: MainWindowParameters) {
  const { platform, osInfo, settings, appExit, argv, bridge, title } = parameters;
  const isRunnedAuto = argv.includes(ARG_AUTO_RUN) || platform.application.getLoginItem().wasOpenedAtLogin;

  const { workArea } = platform.displays.getPrimary();
  const width = Math.min(WINDOW_WIDTH, workArea.width);
  const height = Math.min(WINDOW_HEIGHT, workArea.height);
  const displays = platform.displays.getAll();
  const room = getCommonRoom(displays);
  const minWidth = Math.min(width, room.width);
  const minHeight = Math.min(height, room.height);
  const keeper = createWindowStateKeeper(osInfo, {
    windowName: 'main',
    settings,
    sizes: { width, height, minWidth, minHeight },
    displays,
  });
  const { isMaximized: _, ...place } = keeper.windowState;

  /** What the page finds at its start. It is complete before the page loads. */
  const startData: BridgeStartData = { isWindows7: osInfo.isWindows7 };
  const window = platform.createWindow({
    title,
    ...place,
    minWidth,
    minHeight,
    backgroundColor: '#202020',
    startsHidden: isRunnedAuto,
    page: { bridge: { ...bridge, startData: () => startData } },
  });
  const showInitialWindow = () => {
    if (!appExit.isStarted && !isRunnedAuto && !window.isDestroyed()) window.show();
  };
  window.once('ready-to-show', showInitialWindow);
  keeper.track(window);
  return { window, isRunnedAuto, startData, showInitialWindow };
}
