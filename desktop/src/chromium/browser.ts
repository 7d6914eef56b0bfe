import type { Protocol } from 'devtools-protocol';

import type { MessageRouter } from '../messageRouter';
import type { CertificateError } from '../platform/application';
import { CapabilityError } from '../platform/capabilities';
import type { Display } from '../platform/services';
import type { WindowOptions } from '../platform/window';
import { browserArguments, type Switches } from './browserArguments';
import { endBrowser, endsWithin, startBrowser, type BrowserProcess } from './browserProcess';
import { clearStaleLock, getCrashFolder, prepareProfile, removeCrashReports } from './browserProfile';
import { CertificateGate } from './certificateGate';
import { ChromiumPage } from './chromiumPage';
import { ChromiumSession } from './chromiumSession';
import { ChromiumWindow } from './chromiumWindow';
import { BrowserEndedError, type DevToolsPipe, type ProtocolSession, repeatUntilActive } from './devToolsPipe';
import { PageFiles } from './pageFiles';
import { keepPageStorage, restorePageStorage } from './pageStorage';
import type { WindowServer } from './windowServer';

export interface BrowserSurroundings {
  program: string;
  profileFolder: string;
  windowClass: string;
  languages: readonly string[];
  /** The page's origin, and the build folder that it is served from. Without a folder a real server answers. */
  pages: { origin: string; folder?: string };
  switches: Switches;
  messages: MessageRouter;
  isHeadless: boolean;
  windowServer(): WindowServer | undefined;
  canHide(): boolean;
  ownServer?: string;
  acceptsCertificate(error: CertificateError): boolean;
  onWindowClosed(): void;
  /** The browser ended before it had opened its window. */
  onStartFailed(reason: string): void;
  /** The browser failed, and took the open window along. */
  onLost(): void;
  warn(text: string): void;
}

/** A client may run for weeks, so the end of a run is too seldom. */
const KEEP_INTERVAL = 600_000;
/** Time for the first window, in ms. On a slow disk it may need a third of it. */
const WINDOW_PATIENCE = 180_000;
/** Time for all to be written down at the end, in ms. A busy disk may need some seconds. */
const STORE_PATIENCE = 15_000;
const PAGES = [{ type: 'page' }];
const NET_INTERNALS = 'chrome://net-internals/#dns';
const NOBODY = 'https://nobody.invalid';

/** The browser's process with its one window. It starts when the window is made. */
export class Browser {
  readonly certificates: CertificateGate;
  #process: BrowserProcess | undefined;
  #window: ChromiumWindow | undefined;
  #targetId: string | undefined;
  /** Settles once what the page has stored last is written down. Set when the page has left. */
  #stored: Promise<void> | undefined;

  constructor(private readonly surroundings: BrowserSurroundings) {
    this.certificates = new CertificateGate({
      ownServer: surroundings.ownServer,
      accepts: (error) => surroundings.acceptsCertificate(error),
      withHiddenPage: (use) => this.#withHiddenPage('about:blank', use),
      report: this.#report,
    });
  }

  /** The page of the open window. */
  openPage(): ChromiumPage {
    if (!this.#window || this.#window.isDestroyed()) throw new Error('No window is open');
    return this.#window.page;
  }

  /** Asks the window to close. True when none is open any more. */
  close(): boolean {
    this.#window?.close();
    return this.#window?.isDestroyed() ?? true;
  }

  openWindow(wanted: WindowOptions): ChromiumWindow {
    if (this.#process) throw new CapabilityError('severalWindows');
    const { surroundings } = this;
    const options = placeWindow(wanted, surroundings.windowServer()?.displays);
    const { canHide } = surroundings;
    const report = (error: unknown) => {
      if (!window.isDestroyed()) this.#report(error);
    };
    const { origin, folder } = surroundings.pages;
    const files = folder === undefined ? undefined : new PageFiles(folder);
    const session = new ChromiumSession({
      pages: { origin, files },
      isHeadless: surroundings.isHeadless,
      report,
      browser: () => this.#process?.pipe,
      clearHostCache: () => this.#clearHostCache(),
    });
    const page = new ChromiumPage(options.page, {
      title: options.title,
      session,
      messages: surroundings.messages,
      report,
      onWindowReport: (isFocused) => void window.refresh(isFocused),
      onPainted: () => window.onPainted(),
      onAsked: () => window.onPageAsked(),
      onCloseRequested: (wasMinimized) => void window.requestClose(wasMinimized),
      onLeft: (protocol) => {
        this.#stored = awaitStored(protocol).catch(this.#report);
        window.onPageLeft();
        surroundings.onWindowClosed();
      },
      openDevTools: async (targetId) => (await this.#pipe().send('Target.openDevTools', { targetId })).targetId,
      closeTarget: (targetId) => this.#pipe().send('Target.closeTarget', { targetId }),
    });
    const window = new ChromiumWindow(options, page, { report, canHide });
    this.#start(options, window, files);
    this.#window = window;
    return window;
  }

  /** Ends the browser, whatever its page does. */
  async end(): Promise<void> {
    const running = this.#process;
    if (!running) return;
    await endsWithin(Promise.race([this.#stored, running.ended]), STORE_PATIENCE);
    await endBrowser(running, () => running.pipe.send('Browser.close'));
  }

  /** An order that the end of the browser overtook is no fault. */
  #report = (error: unknown): void => {
    if (!(error instanceof BrowserEndedError)) this.surroundings.warn(String(error));
  };

  #pipe(): DevToolsPipe {
    if (!this.#process) throw new Error('The browser has not been started');
    return this.#process.pipe;
  }

  #start(options: WindowOptions, window: ChromiumWindow, files: PageFiles | undefined): void {
    const { surroundings } = this;
    const { isHeadless } = surroundings;
    const windowServer = surroundings.windowServer();
    const parameters = browserArguments(
      {
        origin: surroundings.pages.origin,
        profileFolder: surroundings.profileFolder,
        windowClass: surroundings.windowClass,
        languages: surroundings.languages,
        isHeadless,
        isRoot: process.getuid?.() === 0,
        hasXServer: windowServer !== undefined,
        webSecurity: options.page.webSecurity ?? true,
        size: options,
        position: hasPlace(options) ? options : undefined,
      },
      surroundings.switches,
    );
    prepareProfile(surroundings.profileFolder);
    restorePageStorage(surroundings.profileFolder);
    const environment = { BREAKPAD_DUMP_LOCATION: getCrashFolder(surroundings.profileFolder) };
    const running = startBrowser(surroundings.program, parameters, this.#report, environment);
    this.#process = running;
    const keep = () => keepPageStorage(surroundings.profileFolder);
    const keeping = setInterval(keep, KEEP_INTERVAL).unref();
    const { pipe } = running;
    pipe.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (this.#targetId !== undefined || targetInfo.type !== 'page') return;
      this.#targetId = targetInfo.targetId;
      this.#adopt(window, pipe.session(sessionId), targetInfo);
    });
    pipe.on('Target.detachedFromTarget', ({ targetId }) => {
      if (targetId === this.#targetId) this.#onClosed();
      else if (targetId) window.page.forgetTarget(targetId);
    });
    let refusal: string | undefined;
    const giveUp = (reason: string) => {
      if (this.#targetId !== undefined) return;
      refusal = reason;
      void this.end();
    };
    const patience = setTimeout(giveUp, WINDOW_PATIENCE, 'It took more than three minutes.').unref();
    void running.refusal.then(giveUp);
    this.#takeWindow(pipe).catch((error: unknown) => {
      // Otherwise the process ended at once, which is told below.
      if (/not allowed/i.test(String(error))) giveUp(String(error));
    });
    void running.ended.then(async (isInOrder) => {
      clearStaleLock(surroundings.profileFolder);
      removeCrashReports(surroundings.profileFolder);
      clearInterval(keeping);
      clearTimeout(patience);
      keep();
      files?.close();
      if (this.#targetId === undefined) surroundings.onStartFailed(refusal ?? (await running.readLastWords()));
      const isLost = !isInOrder && !window.isDestroyed();
      this.#onClosed();
      if (isLost) surroundings.onLost();
    });
    if (windowServer && running.pid !== undefined)
      void windowServer
        .awaitWindow(running.pid, { width: options.minWidth ?? 0, height: options.minHeight ?? 0 })
        .then((native) => window.attachNative(native));
    // The browser takes longer until it asks for the first of them.
    files?.open();
  }

  async #takeWindow(pipe: DevToolsPipe): Promise<void> {
    await pipe.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
      filter: PAGES,
    });
    if (this.#targetId !== undefined) return;
    // A browser that may not hand its window over only says so when it is asked for that very window.
    const { targetInfos } = await pipe.send('Target.getTargets', { filter: PAGES });
    for (const { targetId } of targetInfos) await pipe.send('Target.attachToTarget', { targetId, flatten: true });
  }

  #adopt(window: ChromiumWindow, protocol: ProtocolSession, { targetId }: Protocol.Target.TargetInfo): void {
    protocol.on('Security.certificateError', ({ eventId, errorType, requestURL }) => {
      void this.certificates
        .judge(requestURL, errorType)
        .then((isAccepted) =>
          protocol
            .send('Security.handleCertificateError', { eventId, action: isAccepted ? 'continue' : 'cancel' })
            .catch(this.#report),
        );
    });
    const takeOverErrors = () =>
      Promise.all([
        protocol.send('Security.enable'),
        protocol.send('Security.setOverrideCertificateErrors', { override: true }),
      ]);
    repeatUntilActive(takeOverErrors).catch(this.#report);
    window.page.attach(protocol, targetId);
    this.#pipe()
      .send('Browser.getWindowForTarget', { targetId })
      .then(({ windowId, bounds }) => window.attach(this.#pipe(), windowId, bounds))
      .catch(this.#report);
  }

  #onClosed(): void {
    if (!this.#window || this.#window.isDestroyed()) return;
    this.#window.end();
    this.surroundings.onWindowClosed();
  }

  /** There is no command for it, only a button on a page of the browser's own. It is pressed out of sight. */
  #clearHostCache(): Promise<void> {
    return this.#withHiddenPage(NET_INTERNALS, async (page) => {
      const { exceptionDetails } = await page.send('Runtime.evaluate', {
        expression: `new Promise((resolve) => {
          const press = () => resolve(chrome.send('clearHostResolverCache'));
          if (document.readyState === 'complete') press();
          else addEventListener('load', press);
        })`,
        awaitPromise: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    });
  }

  async #withHiddenPage(url: string, use: (page: ProtocolSession) => Promise<void>): Promise<void> {
    const pipe = this.#pipe();
    const { targetId } = await pipe.send('Target.createTarget', { url, hidden: true });
    try {
      const { sessionId } = await pipe.send('Target.attachToTarget', { targetId, flatten: true });
      await use(pipe.session(sessionId));
    } finally {
      await pipe.send('Target.closeTarget', { targetId });
    }
  }
}

/**
 * What a page has stored last is written down by a process of its own, once the page's process has ended. The browser waits
 * for neither when it ends itself.
 */
export async function awaitStored(emptyPage: ProtocolSession): Promise<void> {
  const ended = new Promise<void>((resolve) => void emptyPage.on('Inspector.targetCrashed', resolve));
  // A page that still loads doesn't heed it.
  emptyPage.on('Page.frameStoppedLoading', () => {
    repeatUntilActive(() => emptyPage.send('Page.navigate', { url: 'chrome://kill' }))
      // It still answers where a company's policy forbids that address. Some desktops tell the user of a crash, so it comes last.
      .then(() => emptyPage.send('Runtime.evaluate', { expression: '0' }))
      .then(() => emptyPage.send('Page.crash'))
      .catch(() => {});
  });
  await repeatUntilActive(() => emptyPage.send('Page.stopLoading'));
  await ended;
  // That process has written all that it had to once it has cleared the storage of an invented site. Where it was busy, it may
  // have heard of the page's end only while it did so. Then what it writes comes before the second time.
  for (let times = 0; times < 2; times += 1)
    await emptyPage.send('Storage.clearDataForOrigin', { origin: NOBODY, storageTypes: 'local_storage' });
}

const hasPlace = (options: WindowOptions): options is WindowOptions & { x: number; y: number } =>
  options.x !== undefined && options.y !== undefined;

/** A window appears where it was asked to, else in the middle of the display, and is no higher than that has room for. */
export function placeWindow(options: WindowOptions, displays: readonly Display[] = []): WindowOptions {
  const { x = 0, y = 0, width } = options;
  const isHere = ({ bounds }: Display) =>
    x >= bounds.x && x < bounds.x + bounds.width && y >= bounds.y && y < bounds.y + bounds.height;
  const workArea = (hasPlace(options) && displays.find(isHere)?.workArea) || displays[0]?.workArea;
  if (!workArea) return options;
  const height = Math.min(options.height, workArea.height);
  const fitting = { ...options, height };
  if (hasPlace(options)) return fitting;
  return {
    ...fitting,
    x: workArea.x + Math.max(0, Math.round((workArea.width - width) / 2)),
    y: workArea.y + Math.round((workArea.height - height) / 2),
  };
}
