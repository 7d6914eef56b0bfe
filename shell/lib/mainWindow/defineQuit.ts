import type { ShellPlatform, ShellWindow } from '@pelora/desktop';
import { QUIT_APP, SESSION_CLEANUP_COMPLETE } from '@pelora/shell-bridge';

import type { TrustedIpc } from '../createTrustedIpc';
import { type AppExit, CloseManager } from '../lifecycle';

interface Parameters {
  platform: Pick<ShellPlatform, 'application' | 'capabilities'>;
  window: ShellWindow;
  ipc: TrustedIpc;
  appExit: AppExit;
  /** What the user no longer needs to see. */
  hideAll: () => void;
}

/** The ways in which the client quits. The page is asked first, unless an update is to be installed or the system ends the client. */
export function defineQuit({ platform, window, ipc, appExit, hideAll }: Parameters) {
  const { application, capabilities } = platform;
  const quitApp = () => {
    letQuit();
    appExit.start();
    hideAll();
    closeManager.quitApp();
  };
  const closeManager = new CloseManager({ window, ipc, quitApp, canHide: () => capabilities.hiddenWindows });
  closeManager.subscribeOnCloseWindow();
  const quitAppRequested = () => closeManager.requestQuit();
  const letQuit = application.on('before-quit', (request) => {
    request.prevent();
    quitAppRequested();
  });
  const ignoreSessionEnd = application.on('session-end', quitApp);
  ipc.onPageMessage(QUIT_APP, quitApp);
  ipc.onPageMessage(SESSION_CLEANUP_COMPLETE, () => closeManager.completeUnload());
  return {
    quitApp,
    quitAppRequested,
    dispose() {
      letQuit();
      ignoreSessionEnd();
      closeManager.unsubscribeOnCloseWindow();
    },
  };
}
