import { join } from 'node:path';

import type { BridgeScript, ShellPlatform } from '@pelora/desktop';
import { type BridgeStartData, NAME_MAIN_WINDOW, READY_TO_INTERACT } from '@pelora/shell-bridge';

import { errorToJson } from '../utils/errorToJson';
import type { OsInfo } from '../utils/osInfo';
import type { ShellLog } from '../utils/shellLog';
import type { StartMark } from '../utils/startMarks';
import { type ConfirmedCertificates, resolveCertificateDecision } from './certificates';
import { createProcessIpc } from './createTrustedIpc';
import { DeepLinkOrchestrator, defineIncomingLinks, defineSendCallUrlToClient } from './deepLinks';
import { reportFirstScreen } from './firstScreen';
import type { GetLog } from './getLog';
import { AppExit, MainWindow, resolveCheckReadyToInteract } from './lifecycle';
import { createMainWindow, WINDOW_HEIGHT, WINDOW_WIDTH } from './mainWindow';
import { defineSendMessageToPort, type SerialPortLibrary } from './serialPort';
import { getAppSettings, processSubsequentLaunch } from './settings';
import { defineSecretRequester } from './signIn';

const OPEN_DEVTOOLS_COMMAND = 'CommandOrControl+Shift+.';
const OPEN_DEVTOOLS_DELAY = 3000;

export interface AppParameters {
  platform: ShellPlatform;
  osInfo: OsInfo;
  getLog: GetLog;
  mark: StartMark;
  version: string;
  title: string;
  /** Command line of this start. */
  argv: readonly string[];
  /** Scheme of the client's own links. */
  protocol?: string;
  /** Groups the client in the taskbar of Windows. */
  appId?: string;
  startUrl: string;
  loaderUrl?: string;
  userAgent: string;
  bridge: BridgeScript;
  /** Called once, by the client that stays. */
  readBridgeStartData: () => Promise<BridgeStartData>;
  confirmedCertificates: ConfirmedCertificates;
  iconFolder: string;
  releaseNotesBasePath?: string;
  /** Where newer versions are announced. */
  feedURL?: string;
  serialPortLibrary?: SerialPortLibrary;
  generateCryptoString?: (data: unknown) => Promise<string>;
  isOpenDevTools?: boolean;
  /** How long the page may take to clean up when the client quits, in ms. */
  exitTimeout?: number;
  /** The first screen is painted and takes input. */
  onFirstScreen: () => void;
}

/** The client's whole life, from the lock that makes it the only one to the end of its last window. */
export function createApp(parameters: AppParameters): void {
  const { platform, osInfo, protocol, mark } = parameters;
  const { application, messages } = platform;
  /** From the moment there is a window, its page sees the lines too. */
  let currentLog = parameters.getLog();
  const log: Pick<ShellLog, 'info' | 'warn'> = {
    info: (...line) => currentLog.info(...line),
    warn: (text) => currentLog.warn(text),
  };

  const mainWindow = new MainWindow();
  const ipc = createProcessIpc(messages, mainWindow, log);
  const { checkReadyToInteract, onPageCrashed } = resolveCheckReadyToInteract({
    ipc,
    name: NAME_MAIN_WINDOW,
    channel: READY_TO_INTERACT,
  });
  const hasLock = application.requestSingleInstanceLock();
  const settings = getAppSettings(application.folders.userData);
  const isSubsequentLaunch = processSubsequentLaunch(settings);
  application.appendSwitch('enable-features', 'ExposeAllUvcControls');

  const deepLinkOrchestrator = new DeepLinkOrchestrator();
  const appExit = new AppExit({
    timeout: parameters.exitTimeout,
    onTimeout(timeout) {
      log.info(`forcing application exit after ${timeout} ms: shutdown did not complete`, false);
      application.exit(0);
    },
  });
  application.once('quit', () => appExit.dispose());
  const openExternal = (url: string) => platform.openExternal(url);
  const endSignIn = defineSecretRequester({ ipc, openExternal, deepLinkOrchestrator });
  const endCallLinks = defineSendCallUrlToClient({ deepLinkOrchestrator, mainWindow, checkReadyToInteract, log });
  const library = parameters.serialPortLibrary;
  const resetSerialPortsProcessor = defineSendMessageToPort({ library, messages, mainWindow, log });

  if (!hasLock) {
    application.quit();
    return;
  }

  const isExitStarted = () => appExit.isStarted;
  defineIncomingLinks({
    application,
    protocol,
    mainWindow,
    checkReadyToInteract,
    isExitStarted,
    deepLinkOrchestrator,
    log,
  });
  application.once('will-quit', () => {
    endSignIn();
    // The page runs on for a moment.
    ipc.dispose();
    endCallLinks();
    deepLinkOrchestrator.destroy();
    platform.shortcuts.unregisterAll();
  });
  let hasOpenedMainWindow = false;
  let hasEnded = false;
  application.once('quit', () => {
    hasEnded = true;
  });
  application.on('all-windows-closed', () => {
    // On macOS another one comes and goes before it. A main window that is gone before it was ready ends the start.
    if (!hasOpenedMainWindow) return;
    resetSerialPortsProcessor()
      .then(
        () => log.info('succeed sending "power off" message to serial port', false),
        (error: unknown) => log.info(`failed to send "power off" message to serial port: ${errorToJson(error)}`, false),
      )
      .finally(() => application.quit());
  });
  application.onCertificateError(resolveCertificateDecision(parameters.confirmedCertificates, log));

  // Takes its time on some desktops, and goes on while the platform starts.
  const bridgeStartData = parameters.readBridgeStartData();
  const start = { ...parameters, settings, isSubsequentLaunch, bridgeStartData, checkReadyToInteract };

  async function initMainWindow() {
    if (mainWindow.hasResolved()) return;
    const record = await createMainWindow({ ...start, deepLinkOrchestrator, appExit });
    hasOpenedMainWindow = true;
    currentLog = record.log;
    mainWindow.resolve(record);
    record.window.page.on('process-gone', onPageCrashed);
    record.window.once('closed', () => {
      mainWindow.clear();
      record.disposeWindow();
    });
  }

  async function launch() {
    await application.whenReady();
    mark('platform ready');
    if (osInfo.isWin && parameters.appId) {
      application.setUserModelId(parameters.appId);
      log.info(`app was registered with appId - ${parameters.appId}`);
    }
    // Only macOS asks the user before the page does.
    if (osInfo.isMac) {
      const { processMediaAccess } = await import('./mediaAccess');
      const icon = join(parameters.iconFolder, 'icon.png');
      const sizes = { minWidth: WINDOW_WIDTH, minHeight: WINDOW_HEIGHT };
      await processMediaAccess({ ...parameters, ...sizes, icon, log }).catch(logFailure);
    }
    // The desktop may be asking the user to unlock the key ring: an unseen window would take the keys meant for that. A
    // failure is told once the window loads its page.
    await bridgeStartData.catch(() => {});
    if (hasEnded) return;
    await initMainWindow();
    const { window } = await mainWindow.getWindowTools();
    reportFirstScreen(window, parameters).catch((error: unknown) =>
      log.info(`the first screen never came: ${errorToJson(error)}`, false),
    );
    const { devTools, systemShortcuts } = platform.capabilities;
    if (!devTools) return;
    const openDevTools = () => window.page.openDevTools();
    if (parameters.isOpenDevTools) setTimeout(openDevTools, OPEN_DEVTOOLS_DELAY);
    if (systemShortcuts) platform.shortcuts.register(OPEN_DEVTOOLS_COMMAND, openDevTools);
  }
  const logFailure = (error: unknown) => log.info(`failed to initialize: ${errorToJson(error)}`);
  launch().catch((error: unknown) => {
    logFailure(error);
    // Out of sight it would only keep the next start from working.
    if (!hasOpenedMainWindow) application.exit(1);
  });

  if (protocol)
    application
      .registerScheme(protocol)
      .catch((error: unknown) => log.warn(`links of the client's own scheme won't reach it: ${errorToJson(error)}`));
}
