import { LoadError, type ShellWindow } from '@pelora/desktop';
import { LOG_TO_FILE } from '@pelora/shell-bridge';

import type { ShellLog } from '../utils/shellLog';
import type { AppParameters } from './createApp';
import { createTrustedIpc } from './createTrustedIpc';

const WIDTH = 1410;
const HEIGHT = 850;

interface MainWindowParameters extends AppParameters {
  passwordStoreKey: Promise<string | undefined>;
}

export interface MainWindowRecord {
  window: ShellWindow;
  disposeWindow(): void;
}

/** Opens the client's one window, as large as it likes to be or as the display allows, and loads the page into it. */
export function createMainWindow(parameters: MainWindowParameters): MainWindowRecord {
  const { platform, log, title, startUrl, userAgent, bridge, bridgeStartData, mark } = parameters;
  const startData = { ...bridgeStartData };
  const { workArea } = platform.displays.getPrimary();
  const width = Math.min(WIDTH, workArea.width);
  const height = Math.min(HEIGHT, workArea.height);
  const window = platform.createWindow({
    title,
    width,
    height,
    minWidth: width,
    minHeight: height,
    backgroundColor: '#202020',
    page: { bridge: { ...bridge, startData: () => startData } },
  });
  window.once('ready-to-show', () => window.show());

  const ipc = createTrustedIpc(platform.messages, window, log);
  ipc.onPageMessage(LOG_TO_FILE, (line) => writePageLine(log, line));

  const loadPage = async () => {
    startData.passwordStoreKey = await parameters.passwordStoreKey;
    mark('page loads');
    await window.page.load(startUrl, { userAgent });
    mark('page loaded');
  };
  loadPage().catch((error: unknown) => {
    log.error(`failed to load url: ${String(error)}`);
    // An empty window tells more than none.
    if (!(error instanceof LoadError && error.code === 'ERR_ABORTED')) window.show();
  });
  return { window, disposeWindow: () => ipc.dispose() };
}

function writePageLine(log: ShellLog, line: unknown) {
  const { moduleName, appData, scope } = (line ?? {}) as Record<string, unknown>;
  if (typeof moduleName !== 'string' || typeof appData !== 'string') return log.warn('blocked invalid log line');
  return (typeof scope === 'string' && scope ? log.scope(scope) : log).info(`${moduleName} ${appData}`);
}

export function showWindow(window: ShellWindow) {
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}
