import type { Application, Clipboard } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import { maskLink, maskLinks } from '../../utils/maskLinks';
import type { MainWindowHolder, MainWindowTools } from './callLinks';
import type { DeepLinkOrchestrator } from './DeepLinkOrchestrator';
import { getUrlFromArgv, getUrlFromClipboard } from './links';

interface Destination {
  /** Without one no link is taken. */
  protocol?: string;
  /** Resolves once the page takes links. */
  checkReadyToInteract: () => Promise<void>;
  deepLinkOrchestrator: DeepLinkOrchestrator;
}

interface FirstStart extends Destination {
  argv: readonly string[];
  isSubsequentLaunch: boolean;
  clipboard: Pick<Clipboard, 'readText'>;
}

/** The link that this client was started with. An invitation that led to its installation waits in the clipboard. */
export async function maybeSendUrlToClient(start: FirstStart): Promise<void> {
  const { isSubsequentLaunch, protocol, argv, checkReadyToInteract, clipboard, deepLinkOrchestrator } = start;
  const url =
    getUrlFromArgv({ protocol, argv }) ??
    (isSubsequentLaunch ? undefined : await getUrlFromClipboard({ protocol, clipboard }));
  if (url === undefined) return;
  await checkReadyToInteract();
  deepLinkOrchestrator.notifyAboutDeepLink(url);
}

interface IncomingLinks extends Destination {
  application: Application;
  mainWindow: MainWindowHolder;
  /** The client is about to end and shows itself no more. */
  isExitStarted: () => boolean;
  /** False keeps a line from the page. */
  log: { info(text: string, isSendToClient?: boolean): void };
}

/** Links that reach the running client: from another start of it, and on macOS from the system. */
export function defineIncomingLinks(parameters: IncomingLinks): () => void {
  const { application, protocol, mainWindow, checkReadyToInteract, isExitStarted, deepLinkOrchestrator, log } =
    parameters;

  async function showWindow({ window, windowActionsManager }: MainWindowTools) {
    try {
      await windowActionsManager.showWindow();
    } catch (error) {
      // Some desktops never give the focus away. The user sees the window all the same.
      if (!window.isVisible() || window.isMinimized()) throw error;
      log.info(`the window is shown without the focus: ${errorToJson(error)}`);
    }
  }

  async function deliver(url: string) {
    await checkReadyToInteract();
    deepLinkOrchestrator.notifyAboutDeepLink(url);
  }

  async function takeCommandLine(argv: string[]) {
    const tools = await mainWindow.getWindowTools();
    const maskedCommandLine = JSON.stringify(maskLinks(argv));
    log.info(`second instance open-url# ${maskedCommandLine}`);
    try {
      await showWindow(tools);
      const url = getUrlFromArgv({ protocol, argv });
      if (url) await deliver(url);
    } catch {
      log.info(`failed to show window: ${maskedCommandLine}`);
    }
  }

  async function takeLink(link: string) {
    log.info(`will-finish-launching open-url# ${JSON.stringify(maskLink(link))}`);
    const url = getUrlFromArgv({ protocol, argv: [link] });
    if (!url) return;
    await application.whenReady();
    await showWindow(await mainWindow.getWindowTools());
    await deliver(url);
  }

  const logFailure = (error: unknown) => log.info(`failed to show window: ${errorToJson(error)}`);
  const removals = [
    application.on('second-instance', (argv) => {
      if (isExitStarted()) log.info('second instance ignored during exit', false);
      else takeCommandLine(argv).catch(logFailure);
    }),
    application.on('open-url', (request, link) => {
      request.prevent();
      if (isExitStarted()) log.info('open-url ignored during exit', false);
      else takeLink(link).catch(logFailure);
    }),
  ];
  return () => {
    for (const remove of removals) remove();
  };
}
