import type { ShellWindow } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import { maskLink } from '../../utils/maskLinks';
import type { ShellLog } from '../../utils/shellLog';
import { sendToPage } from '../sendToPage';
import { CALL_URL_EVENT, type DeepLinkOrchestrator } from './DeepLinkOrchestrator';

export interface MainWindowTools {
  window: ShellWindow;
  windowActionsManager: { showWindow(): Promise<void> };
}

/** Holds the main window, and lets others wait for it. */
export interface MainWindowHolder {
  getWindowTools(): Promise<MainWindowTools>;
}

interface SendParameters {
  log: Pick<ShellLog, 'info'>;
  mainWindow: ShellWindow;
  url: string;
}

function sendUrlToClient({ log, mainWindow, url }: SendParameters): void {
  log.info(`open-url: ${JSON.stringify(maskLink(url))}`);
  sendToPage(mainWindow.page, 'open-url', url);
}

interface Parameters {
  deepLinkOrchestrator: DeepLinkOrchestrator;
  mainWindow: MainWindowHolder;
  /** Resolves once the page takes links. */
  checkReadyToInteract: () => Promise<void>;
  log: Pick<ShellLog, 'info'>;
}

/** Hands every call link to the page until the returned function is called. */
export function defineSendCallUrlToClient(parameters: Parameters): () => void {
  const { deepLinkOrchestrator, mainWindow, checkReadyToInteract, log } = parameters;
  async function deliver(url: string) {
    const { window } = await mainWindow.getWindowTools();
    // A page that stands still may be given up, and would take the link along. Then it waits for the one that comes back.
    await window.page.run(() => undefined, []).catch(checkReadyToInteract);
    sendUrlToClient({ log, mainWindow: window, url });
  }
  const sendCallUrlToClient = (url: string) => {
    deliver(url).catch((error: unknown) => log.info(`failed to send call deeplink to client: ${errorToJson(error)}`));
  };
  deepLinkOrchestrator.on(CALL_URL_EVENT, sendCallUrlToClient);
  return () => void deepLinkOrchestrator.off(CALL_URL_EVENT, sendCallUrlToClient);
}
