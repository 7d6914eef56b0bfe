import { networkInterfaces } from 'node:os';
import { join } from 'node:path';

import { runAsyncCleanups } from '@pelora/async';
import { deferred } from '@pelora/utils';

import { findChromium } from '../../../scripts/chromium.mjs';
import { connectToBus, findSessionBus, type DesktopBus } from '../desktopBus/bus';
import { BusNotifications } from '../desktopBus/busNotification';
import { BusPower } from '../desktopBus/busPower';
import { BusTray } from '../desktopBus/busTray';
import { MessageRouter } from '../messageRouter';
import { CapabilityError, type Capabilities } from '../platform/capabilities';
import type { ShellPlatform } from '../platform/platform';
import { Browser } from './browser';
import { Switches } from './browserArguments';
import { listCaptureSources } from './captureSources';
import { NodeProbeSession } from './certificates';
import { ChromiumApplication } from './chromiumApplication';
import { openExternal } from './externalOpener';
import { prepareFolders } from './folders';
import { passLinksOn, registerLinkScheme } from './linkScheme';
import { claimInstance } from './singleInstance';
import { readSystemLanguages } from './systemLanguages';
import { connectToWindowServer, type WindowServer } from './windowServer';

export interface ChromiumHostOptions {
  /** Names the client's folders and its entry in the desktop's menus. */
  name: string;
  /** Names the client's folder instead. */
  folderName?: string;
  /** The page's fixed origin, and the build folder that it is served from. Without a folder a real server answers. */
  pages: { origin: string; folder?: string };
  /** Host and port of a server on 127.0.0.1 that was started with the client. It needs no `admitServer`. */
  ownServer?: string;
  /** Path of a PNG file. */
  icon?: string;
  /** Program and arguments by which links reach the client while it runs. Those of an ordinary start when left out. */
  command?: string[];
  /** This start is only for the client that runs in `folderName`. Where that has ended, it is an ordinary one. */
  isForRunningClient?: boolean;
  /** The client runs already, and has taken this start's command line. */
  onHandedOver?(): void;
  /** Told of what went wrong and was got over. */
  warn(text: string): void;
}

/** Stands for the screen where none can be asked. */
const AREA = { x: 0, y: 0, width: 1920, height: 1080 };

/** Exit code of a client whose Chromium has failed as a whole. */
export const BROWSER_LOST = 2;

/** How long the client may take to end in order once the system or the terminal wants it gone, in ms. */
const SIGNAL_PATIENCE = 5000;

/**
 * Runs a shell on the machine's own Chromium. Resolves with the exit code once the browser and everything else that the
 * host started have ended.
 */
export async function runOnChromium(
  options: ChromiumHostOptions,
  createApp: (platform: ShellPlatform) => void,
): Promise<number> {
  /** What ends each thing that was started, newest first. */
  const ends: (() => unknown)[] = [];
  let hasEnded = false;
  const own = (end: () => unknown) => {
    if (hasEnded)
      end(); // started before the end, and ready only after it
    else ends.unshift(end);
  };
  try {
    return await run(options, createApp, own);
  } finally {
    hasEnded = true;
    await runAsyncCleanups(ends, 'The client left something behind');
  }
}

async function run(
  options: ChromiumHostOptions,
  createApp: (platform: ShellPlatform) => void,
  own: (end: () => unknown) => void,
): Promise<number> {
  const { name, warn } = options;
  const folders = prepareFolders(options.folderName ?? name, process.env);
  const isHeadless = process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;
  const ready = deferred();
  const finished = deferred<number>();
  const languages = readSystemLanguages(process.env);
  const messages = new MessageRouter();
  const switches = new Switches();
  let windowServer: WindowServer | undefined;
  let tray: BusTray | undefined;

  const instance = await claimInstance(join(folders.userData, 'running'), (commandLine) =>
    application.emit('second-instance', commandLine),
  );
  if (instance.isFirst && options.isForRunningClient) {
    instance.release();
    return run({ ...options, folderName: undefined, command: undefined, isForRunningClient: false }, createApp, own);
  }
  if (instance.isFirst) own(instance.release);
  const program = findChromium();
  if (instance.isFirst && !program) throw new Error('Chromium is missing: install it, or name it in PELORA_CHROMIUM');

  const sessionBus = findSessionBus(process.env);
  const connect = async (address?: string) => {
    const bus = await connectToBus(warn, address);
    if (bus) own(bus.close);
    return bus;
  };
  let session: Promise<DesktopBus | undefined> | undefined;
  const connectSession = () => (session ??= sessionBus ? connect(sessionBus) : Promise.resolve(undefined));
  const power = new BusPower({ name, connectSession, warn });
  const notifications = new BusNotifications(name, connectSession);

  const browser = new Browser({
    program: program ?? '',
    profileFolder: folders.profile,
    windowClass: name,
    languages,
    pages: options.pages,
    switches,
    messages,
    isHeadless,
    windowServer: () => windowServer,
    canHide: () => capabilities.hiddenWindows,
    ownServer: options.ownServer,
    acceptsCertificate: (error) => application.acceptsCertificate(error),
    onWindowClosed: () => application.onAllWindowsClosed(),
    onStartFailed(reason) {
      if (application.hasEnded) return;
      finished.reject(new Error(`Chromium ended before it had opened a window.\n${reason}`.trim()));
      application.exit(1);
    },
    onLost: () => application.exit(BROWSER_LOST),
    warn,
  });
  own(() => browser.end());
  /** Settles once the client that runs already has this start's command line. */
  let handedOver: Promise<void> | undefined;
  const application = new ChromiumApplication({
    name,
    systemLocale: languages[0] ?? 'en',
    folders,
    switches,
    claimLock() {
      if (!instance.isFirst) handedOver = instance.handOver(process.argv).then(options.onHandedOver);
      return instance.isFirst;
    },
    ready: ready.promise,
    registerScheme(scheme) {
      // The desktop knows nothing of the terminal's settings.
      const browserChoice = process.env.PELORA_CHROMIUM && program ? ['env', `PELORA_CHROMIUM=${program}`] : [];
      const describe = (command: string[]) => ({
        name,
        command: [...browserChoice, ...command],
        icon: options.icon,
        windowClass: name,
        scheme,
      });
      const ordinary = describe([process.execPath, ...process.argv.slice(1, 2)]);
      const present = options.command ? describe(options.command) : ordinary;
      own(() => {
        try {
          passLinksOn(present, ordinary, folders.applications);
        } catch (error) {
          warn(`Links still look for the client that has ended: ${String(error)}`);
        }
      });
      return registerLinkScheme(present, folders.applications);
    },
    admitServer: (host) => browser.certificates.admit(host),
    closeWindows: () => browser.close(),
    end: finished.resolve,
  });

  const capabilities: Capabilities = {
    // Without a tray the user could never bring the window back.
    get hiddenWindows() {
      return isHeadless || (windowServer !== undefined && (tray?.isShown ?? false));
    },
    severalWindows: false,
    tray: sessionBus !== undefined,
    notifications: sessionBus !== undefined,
    displayBlocker: sessionBus !== undefined,
    menuBar: false,
    contextMenu: true,
    dockMenu: false,
    messageBox: false,
    taskbarProgress: false,
    get alwaysOnTop() {
      return windowServer !== undefined;
    },
    loginItem: false,
    systemShortcuts: false,
    devTools: !isHeadless,
  };
  const platform: ShellPlatform = {
    capabilities,
    application,
    messages,
    power,
    displays: {
      getPrimary: () => windowServer?.displays[0] ?? { bounds: AREA, workArea: AREA },
      getAll: () => windowServer?.displays ?? [{ bounds: AREA, workArea: AREA }],
    },
    clipboard: {
      readText: () => browser.openPage().readClipboard(),
      writeText: (text) => browser.openPage().writeClipboard(text),
    },
    shortcuts: {
      register() {
        throw new CapabilityError('systemShortcuts');
      },
      unregisterAll() {}, // there can be none
    },
    messageBoxes: { show: () => Promise.reject(new CapabilityError('messageBox')) },
    mediaAccess: { getStatus: () => 'granted', ask: () => Promise.resolve(true) },
    createWindow: (windowOptions) => browser.openWindow(windowOptions),
    createTray({ icon, tooltip }) {
      if (!capabilities.tray) throw new CapabilityError('tray');
      tray = new BusTray({ name, icon, tooltip, connectSession, warn });
      return tray;
    },
    createNotification: (notification) => notifications.create(notification),
    createProbeSession: () => new NodeProbeSession(),
    getCaptureSources: (captureOptions) => Promise.resolve(listCaptureSources(captureOptions)),
    openExternal,
    isOnline,
  };

  const leave = () => {
    application.endSession();
    // A page that hangs must not keep the system waiting.
    setTimeout(() => application.exit(0), SIGNAL_PATIENCE).unref();
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, leave);
    own(() => process.off(signal, leave));
  }

  // On its way while the shell reads its settings.
  const hasXServer = instance.isFirst && !isHeadless && Boolean(process.env.DISPLAY);
  const connecting = hasXServer ? connectToWindowServer(warn) : undefined;
  own(async () => (await connecting)?.close());
  createApp(platform);
  windowServer = await connecting;
  if (!application.hasEnded) {
    ready.resolve();
    // Comes after what the shell does once it is ready: sleep can wait until the first window is on its way.
    application
      .whenReady()
      .then(async () => {
        const system = await connect();
        if (system) await power.watchSleep(system);
      })
      .catch((error: unknown) => warn(`Sleep goes unnoticed: ${String(error)}`));
  }
  const code = await finished.promise;
  await handedOver;
  return code;
}

/** Whether any network but the computer's own has given it an address. */
function isOnline(): boolean {
  return Object.values(networkInterfaces()).some((addresses) =>
    addresses?.some(({ internal, address }) => !internal && !/^(169\.254\.|fe80:)/i.test(address)),
  );
}
