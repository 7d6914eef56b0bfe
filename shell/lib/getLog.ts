import type { ShellWindow } from '@pelora/desktop';

import { errorToJson } from '../utils/errorToJson';
import { createShellLog, type LogOutput, type ShellLog } from '../utils/shellLog';
import { sendToPage } from './sendToPage';

/** Makes a log. One that is made with the main window shows its lines to that window's page too. */
export type GetLog = (mainWindow?: ShellWindow) => ShellLog;

export function resolveGetLog(version: string, output: LogOutput): GetLog {
  let isReadySendLogToClient = false;

  /** Lines wait until the page has loaded for the first time: before that nobody there listens. */
  function resolveSendLogToClient({ page }: ShellWindow) {
    const ready = isReadySendLogToClient
      ? Promise.resolve()
      : new Promise<void>((resolve) => {
          page.once('finish-load', () => {
            isReadySendLogToClient = true;
            resolve();
          });
        });
    return (text: string) => {
      ready
        .then(() => sendToPage(page, 'log', text))
        .catch((error: unknown) => console.log(`failed to send log to file: ${errorToJson(error)}`));
    };
  }

  return (mainWindow) => createShellLog(version, output, mainWindow && resolveSendLogToClient(mainWindow));
}
