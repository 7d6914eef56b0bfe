import type { BridgeScript, ShellPlatform, ShellWindow } from '@pelora/desktop';
import type { BridgeStartData } from '@pelora/shell-bridge';

import type { ShellLog } from '../utils/shellLog';
import type { StartMark } from '../utils/startMarks';
import { createMainWindow, showWindow } from './createMainWindow';
import { waitForFirstScreen } from './firstScreen';
import { type ConfirmedCertificates, resolveCertificateDecision } from './security/confirmedCertificates';

export interface AppParameters {
  platform: ShellPlatform;
  log: ShellLog;
  mark: StartMark;
  title: string;
  startUrl: string;
  userAgent: string;
  bridge: BridgeScript;
  bridgeStartData: BridgeStartData;
  /** Called once, by the client that stays. */
  readPasswordStoreKey: () => Promise<string | undefined>;
  confirmedCertificates: ConfirmedCertificates;
  /** The first screen is painted and takes input. */
  onFirstScreen: () => void;
}

/** The client's whole life, from the lock that makes it the only one to the end of its last window. */
export function createApp(parameters: AppParameters): void {
  const { platform, log, mark, confirmedCertificates, onFirstScreen } = parameters;
  const { application } = platform;
  let mainWindow: ShellWindow | undefined;

  if (!application.requestSingleInstanceLock()) {
    application.quit();
    return;
  }
  // Takes its time on some desktops, and runs while the platform starts.
  const passwordStoreKey = parameters.readPasswordStoreKey();
  application.on('second-instance', () => {
    if (mainWindow) showWindow(mainWindow);
  });
  application.on('all-windows-closed', () => application.quit());
  application.onCertificateError(resolveCertificateDecision(confirmedCertificates, log));

  application
    .whenReady()
    .then(async () => {
      mark('platform ready');
      const { window, disposeWindow } = createMainWindow({ ...parameters, passwordStoreKey });
      mainWindow = window;
      window.once('closed', () => {
        mainWindow = undefined;
        disposeWindow();
      });

      await new Promise<void>((resolve) => {
        window.once('ready-to-show', resolve);
      });
      const { pageStarted, firstPaint, firstScreen } = await waitForFirstScreen(window);
      mark('page started', pageStarted);
      mark('first paint', firstPaint);
      mark('first screen', firstScreen);
      onFirstScreen();
    })
    .catch((error: unknown) => log.error(`failed to initialize: ${String(error)}`));
}
