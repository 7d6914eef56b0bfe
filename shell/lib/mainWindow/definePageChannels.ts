/*
 * Connects the page's messages to its window, the autostart setting and the log. Messages cause an
 * action without an answer, while requests return a result, such as the contents of the log files.
 * Values from the page are of unknown type, so the handlers here check them before use. The one
 * delayed action, showing the window after `source-changed`, is cancelled by the returned
 * function.
 */
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';

import type { ShellPlatform, ShellWindow } from '@pelora/desktop';
import {
  ACTIVATE_FULLSCREEN_MODE,
  DEACTIVATE_FULLSCREEN_MODE,
  DISABLE_FULLSCREEN_MODE,
  ENABLE_FULLSCREEN_MODE,
  GET_LOG_FILES,
  HIDE_TO_TRAY,
  LOG_TO_FILE,
  MINIMIZE_WINDOW,
  SHOW_WINDOW,
} from '@pelora/shell-bridge';
import { TimeoutRequester } from '@pelora/timeout-requester';

import { MAIN_LOG, MAIN_OLD_LOG } from '../../utils/logFile';
import type { OsInfo } from '../../utils/osInfo';
import type { ShellLog } from '../../utils/shellLog';
import type { TrustedIpc } from '../createTrustedIpc';
import { ARG_AUTO_RUN } from './openWindow';

const SOURCE_CHANGED_DELAY = 700;

interface Parameters {
  platform: Pick<ShellPlatform, 'application' | 'capabilities'>;
  window: ShellWindow;
  ipc: TrustedIpc;
  osInfo: Pick<OsInfo, 'isMac'>;
  log: ShellLog;
  showWindow: (isByUser?: boolean) => void;
  hideWindow: () => void;
  openExternalURL: (url: unknown) => void;
}

/** What the page may do with its window and its log. Returns the end of what would still come. */
export function definePageChannels(parameters: Parameters): () => void {
  const { platform, window, ipc, osInfo, log, showWindow, hideWindow, openExternalURL } = parameters;
  const lateShow = new TimeoutRequester();

  ipc.onPageMessage(ACTIVATE_FULLSCREEN_MODE, () => window.setFullScreen(true));
  ipc.onPageMessage(DEACTIVATE_FULLSCREEN_MODE, () => window.setFullScreen(false));
  ipc.onPageMessage(MINIMIZE_WINDOW, () => window.minimize());
  ipc.onPageMessage(HIDE_TO_TRAY, hideWindow);
  ipc.onPageMessage(SHOW_WINDOW, (options) => {
    // A message without options becomes an empty object, since destructuring null or undefined
    // would throw. Only a literal true counts as the user's wish: 1 or 'true' gives false.
    const { isByUser } = (options ?? {}) as Record<string, unknown>;
    showWindow(isByUser === true);
  });
  ipc.onPageMessage('open-external-url', openExternalURL);
  // Called without an argument, so the window comes by itself and not as the user's wish.
  ipc.onPageMessage('source-changed', () => lateShow.request(() => showWindow(), SOURCE_CHANGED_DELAY));
  // A string such as 'false' would be truthy and switch the autostart on, so anything but a
  // boolean is ignored.
  ipc.onPageMessage('autorun-changed', (isAutoRun) => {
    if (typeof isAutoRun === 'boolean') toggleAutoRun(platform, isAutoRun);
  });
  ipc.onPageMessage(LOG_TO_FILE, (line) => writePageLine(log, line));

  // Makes a handler for each of the two requests. Outside macOS the request is still answered, but
  // the window stays as it is.
  const setFullScreenable = (isFullScreenable: boolean) => () => {
    if (osInfo.isMac) window.setFullScreenable(isFullScreenable);
  };
  ipc.handlePageRequest(ENABLE_FULLSCREEN_MODE, setFullScreenable(true));
  ipc.handlePageRequest(DISABLE_FULLSCREEN_MODE, setFullScreenable(false));
  ipc.handlePageRequest(GET_LOG_FILES, async () => {
    const { logs } = platform.application.folders;
    // Both files are read at once. As `read` never rejects, a missing old log leaves its own entry
    // undefined and the other intact.
    const [mainLogFile, mainOldLogFile] = await Promise.all([MAIN_LOG, MAIN_OLD_LOG].map((name) => read(logs, name)));
    return { mainLogFile, mainOldLogFile };
  });
  return () => lateShow.cancelRequest();
}

/**
 * Does nothing on platforms without login items. For an executable at /apps/client the second
 * argument is 'client', and the last one marks the start as automatic.
 */
function toggleAutoRun({ application, capabilities }: Parameters['platform'], openAtLogin: boolean): void {
  if (!capabilities.loginItem) return;
  const path = application.executable;
  application.setLoginItem({
    openAtLogin,
    openAsHidden: true,
    path,
    arguments: ['--processStart', basename(path), '--process-start-args', ARG_AUTO_RUN],
  });
}

function writePageLine(log: ShellLog, line: unknown): void {
  const { moduleName, appData, scope } = (line ?? {}) as Record<string, unknown>;
  // Both texts are required, while a missing, empty or non-string `scope` just means the
  // unlabelled log. 'calls' and 'started' become 'calls started', and `false` keeps the line from
  // going back to the page it came from.
  if (typeof moduleName !== 'string' || typeof appData !== 'string') return log.warn('blocked invalid log line');
  return (typeof scope === 'string' && scope ? log.scope(scope) : log).info(`${moduleName} ${appData}`, false);
}

async function read(folder: string, name: string): Promise<Uint8Array | undefined> {
  try {
    // A `Buffer` may be a view of a larger block of memory, so offset and length are needed to
    // cover just the file's bytes.
    const { buffer, byteOffset, length } = await readFile(join(folder, name));
    // On its way to the page a `Buffer` would become a list of millions of numbers first.
    return new Uint8Array(buffer, byteOffset, length);
  } catch (error) {
    console.log('error', error);
    return undefined;
  }
}
