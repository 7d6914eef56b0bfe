import { deferred } from '@pelora/utils';

import { Emitter, isPrevented } from '../emitter';
import type { MenuItem, MenuRole } from '../platform/menu';
import { LoadError, type Page, type PageEvents, type PageOptions } from '../platform/page';
import { type ProtocolSession, repeatUntilActive } from './devToolsPipe';
import type { MessageRouter } from '../messageRouter';
import { drawPageMenu, toDrawnItems } from './pageMenu';
import { installPagePort, type HostMessage, type PageReport } from './pagePort';
import type { ChromiumSession } from './chromiumSession';
import { decodeValue, encodeValue } from './wire';

/** Takes the place of a page that closes: with the page's window, the browser would end before all is stored. */
const EMPTY_PAGE = 'about:blank';

const BINDING = 'peloraToShell';
const RECEIVER = 'peloraFromShell';

/** How often the page is asked whether it still runs, in ms, and how many questions it may leave open. */
const PULSE_INTERVAL = 10_000;
const MOST_OPEN_PULSES = 2;
/** A running script is broken off within milliseconds. */
const LONGEST_BREAK_OFF = 1000;

/** The most bytes in one message. A message of many megabytes stops browser and page for minutes. */
const PIECE_SIZE = 512 * 1024;

const ROLE_COMMANDS: Partial<Record<MenuRole, string>> = {
  cut: 'cut',
  copy: 'copy',
  paste: 'paste',
  selectAll: 'selectAll',
};

/** What a page needs of its window and of the browser. */
export interface PageSurroundings {
  title: string;
  session: ChromiumSession;
  messages: MessageRouter;
  report(error: unknown): void;
  /** Size, visibility or focus may have changed. */
  onWindowReport(isFocused: boolean): void;
  onPainted(): void;
  /** The browser asks whether the page may go. Gives whether the window was minimised until then. */
  onAsked(): boolean;
  /** The user or the page itself wants the window to close. */
  onCloseRequested(wasMinimized: boolean): void;
  /** The page has let itself be closed: an empty one is in its place. */
  onLeft(protocol: ProtocolSession): void;
  openDevTools(targetId: string): Promise<string>;
  closeTarget(targetId: string): Promise<unknown>;
}

/** The shell's order to leave the page. */
interface Departure {
  id: number;
  isReload: boolean;
}

/** A navigation of the main frame that has begun and has not arrived. */
interface Navigation {
  isReload: boolean;
  /** A reload that neither page nor shell asked for, but a key that went to the browser, pressed in its search bar say. */
  isStray?: boolean;
  url: string;
  /** The shell asked for it itself. */
  isOwn: boolean;
  /** "will-navigate" has been answered. */
  isAllowed: boolean;
}

export class ChromiumPage extends Emitter<PageEvents> implements Page {
  readonly session: ChromiumSession;
  #target: { protocol: ProtocolSession; id: string } | undefined;
  readonly #attached = deferred();
  #hasEnded = false;
  #url = '';
  #ownUrl: string | undefined;
  #navigation: Navigation | undefined;
  /** Settles with the page's word on its unload: the newest departure that the shell had agreed to, or 0. */
  #unload = deferred<number>();
  #lastAgreement = 0;
  /** The newest departure that the page has neither followed nor refused. */
  #departure: Departure | undefined;
  #mainContexts = new Set<number>();
  #installedScript: { text: string; isSet: Promise<{ identifier: string }> } | undefined;
  #consoleMessages = 0;
  #lastPiecesKey = 0;
  #devToolsId: string | undefined;
  #isFocusFeigned = false;
  #hasCrashed = false;
  /** The document of the newest `load` has not come yet: what is told of a load is that of an earlier one. */
  #isAwaited = false;
  /** Ends the wait of the newest `load`: with the name of its failure, or without. */
  #endLoad: (failure?: string) => void = () => {};
  #pulse: NodeJS.Timeout | undefined;
  #openPulses = 0;
  /** Pending while a running script is broken off. Fails once the page has ended for it. */
  #breakOff: Promise<void> | undefined;
  /** A dialog stops the page until its user answers. */
  #hasDialog = false;

  constructor(
    private readonly options: PageOptions,
    private readonly surroundings: PageSurroundings,
  ) {
    super();
    this.session = surroundings.session;
  }

  /** The browser has opened the page's target. Everything sent from here on is carried out in order. */
  attach(protocol: ProtocolSession, targetId: string): void {
    this.#target = { protocol, id: targetId };
    const isMain = (frameId: string | undefined) => frameId === targetId;

    const on: ProtocolSession['on'] = (name, listener) =>
      protocol.on(name, (...values) => {
        if (!this.#hasEnded) listener(...values);
      });

    on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = (context.auxData ?? {}) as { frameId?: string; isDefault?: boolean };
      if (isMain(frameId) && isDefault) this.#mainContexts.add(context.id);
    });
    on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#mainContexts.delete(executionContextId);
    });
    on('Runtime.executionContextsCleared', () => this.#mainContexts.clear());
    on('Runtime.bindingCalled', (call) => {
      if (call.name === BINDING) this.#receive(call.payload, this.#mainContexts.has(call.executionContextId));
    });
    on('Runtime.consoleAPICalled', () => {
      // The browser keeps every logged object alive for its debugger, that is for us.
      this.#consoleMessages += 1;
      if (this.#consoleMessages % 100 === 0) this.#order('Runtime.releaseObjectGroup', { objectGroup: 'console' });
    });

    on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      if (!isMain(frameId) || /sameDocument/i.test(navigationType)) return;
      const isReload = navigationType.startsWith('reload');
      this.#begin(url, isReload, isReload && !this.#departure?.isReload && !this.isDevToolsOpen());
    });
    on('Page.frameRequestedNavigation', ({ frameId, url, reason, disposition }) => {
      if (isMain(frameId) && disposition === 'currentTab') this.#begin(url, reason === 'reload');
    });
    on('Page.frameClearedScheduledNavigation', ({ frameId }) => {
      if (isMain(frameId)) this.#navigation = undefined;
    });
    on('Page.frameNavigated', ({ frame }) => {
      if (!isMain(frame.id)) return;
      if (this.#departure?.isReload === false && frame.url === EMPTY_PAGE) {
        this.surroundings.onLeft(protocol);
        return;
      }
      this.#navigation = undefined;
      // An order to reload has been followed with that; one to close holds for the new page too.
      if (this.#departure?.isReload) this.#departure = undefined;
      this.#orderDeparture();
      this.#hasCrashed = false;
      this.#url = frame.url;
      if (frame.unreachableUrl === undefined) this.#isAwaited = false;
      // A page may hold its close only after a gesture of the user.
      this.#order('Runtime.evaluate', { expression: '0', userGesture: true });
    });
    on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (isMain(frameId)) this.#url = url;
      this.emit('navigation-start', { url, isMainFrame: isMain(frameId), isSameDocument: true });
    });
    on('Page.loadEventFired', () => {
      if (this.#isAwaited) return;
      this.#endLoad();
      this.emit('finish-load');
    });
    on('Page.windowOpen', ({ url }) => this.emit('open-window', url));
    on('Page.javascriptDialogOpening', ({ type }) => {
      this.#hasDialog = true;
      if (type === 'beforeunload') this.#keepPage().catch(this.#report);
      else if (this.surroundings.session.isHeadless) this.#order('Page.handleJavaScriptDialog', { accept: false });
    });
    on('Page.javascriptDialogClosed', () => {
      this.#hasDialog = false;
    });
    on('Inspector.targetCrashed', () => {
      this.#hasCrashed = true;
      this.#hasDialog = false;
      this.#openPulses = 0;
      this.#endLoad('ERR_FAILED');
      this.emit('process-gone', { reason: 'crashed' });
    });

    this.#order('Runtime.enable');
    this.#order('Runtime.addBinding', { name: BINDING });
    this.#order('Inspector.enable');
    this.#order('Page.enable');
    this.session.attach(protocol, {
      page: this,
      onDocument: (request) => this.#onDocument(request.request.url, isMain(request.frameId)),
    });
    this.#pulse = setInterval(() => this.#takePulse(), PULSE_INTERVAL).unref();
    this.#attached.resolve();
  }

  /** The target is gone. */
  end(): void {
    this.#hasEnded = true;
    clearInterval(this.#pulse);
    this.#endLoad('ERR_ABORTED');
    this.#attached.resolve();
  }

  isDestroyed(): boolean {
    return this.#hasEnded;
  }

  async load(url: string, { userAgent }: { userAgent?: string } = {}): Promise<void> {
    await this.#attached.promise;
    if (!this.#target || this.#hasEnded) throw new LoadError('ERR_ABORTED', url);
    const { protocol } = this.#target;
    if (userAgent !== undefined) this.#order('Emulation.setUserAgentOverride', { userAgent });
    this.#ownUrl = url;
    this.#installScript();
    this.#endLoad('ERR_ABORTED');
    const loaded = deferred<string | undefined>();
    this.#endLoad = loaded.resolve;
    this.#isAwaited = true;
    // Before the first load there is no page that could hold it.
    if (this.#url) this.#tell({ kind: 'leave', agreement: (this.#lastAgreement += 1) });
    const navigate = () => protocol.send('Page.navigate', { url });
    const { errorText } = await repeatUntilActive(navigate).catch((error: unknown) => {
      this.surroundings.report(error);
      return { errorText: 'net::ERR_ABORTED' };
    });
    const failure = errorText?.replace('net::', '') || (await loaded.promise);
    if (failure) throw new LoadError(failure, url);
  }

  reload(): void {
    this.#ownUrl = this.#url;
    this.#installScript();
    this.#leave(true);
  }

  getUrl(): string {
    return this.#url;
  }

  send(channel: string, ...values: unknown[]): void {
    this.#tell({ kind: 'message', channel, values });
  }

  async run<Arguments extends unknown[], Result>(
    fn: (...values: Arguments) => Result,
    values: Arguments,
    options?: { userGesture?: boolean },
  ): Promise<Awaited<Result>> {
    const result = await this.#evaluate(fn, values, options);
    // A page that is given up still answers for a moment, and nobody can build on that.
    await this.#breakOff;
    return result;
  }

  async #evaluate<Arguments extends unknown[], Result>(
    fn: (...values: Arguments) => Result,
    values: Arguments,
    { userGesture = false }: { userGesture?: boolean } = {},
  ): Promise<Awaited<Result>> {
    if (!this.#target) await this.#attached.promise; // no needless wait: orders keep their order
    if (!this.#target || this.#hasEnded) throw new Error('The page is closed');
    const { result, exceptionDetails } = await this.#target.protocol.send('Runtime.evaluate', {
      expression: `(${fn.toString()})(...${JSON.stringify(values)})`,
      awaitPromise: true,
      returnByValue: true,
      userGesture,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value as Awaited<Result>;
  }

  showMenu(menu: MenuItem[], at: { x: number; y: number }): void {
    this.run(drawPageMenu, [toDrawnItems(menu), at.x, at.y]).then((index) => {
      const item = menu[index];
      const command = item?.role && ROLE_COMMANDS[item.role];
      if (command) this.#order('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
      else item?.click?.({ checked: Boolean(item.checked) });
    }, this.surroundings.report);
  }

  readClipboard(): Promise<string> {
    return this.#runFocused(() => navigator.clipboard.readText(), []);
  }

  writeClipboard(text: string): Promise<void> {
    return this.#runFocused((value: string) => navigator.clipboard.writeText(value), [text]);
  }

  openDevTools(): void {
    if (!this.#target || this.#devToolsId) return;
    this.surroundings.openDevTools(this.#target.id).then((id) => {
      this.#devToolsId = id;
    }, this.surroundings.report);
  }

  closeDevTools(): void {
    if (this.#devToolsId) void this.surroundings.closeTarget(this.#devToolsId).catch(() => {});
    this.#devToolsId = undefined;
  }

  isDevToolsOpen(): boolean {
    return this.#devToolsId !== undefined;
  }

  /** A target that isn't this page has ended: the developer tools, perhaps. */
  forgetTarget(targetId: string): void {
    if (this.#devToolsId === targetId) this.#devToolsId = undefined;
  }

  /** Resolves with whether the page has the focus now. The desktop may refuse it, or give it later. */
  bringToFront(): Promise<boolean> {
    this.#order('Page.bringToFront');
    return this.run(() => document.hasFocus(), []).catch(() => false);
  }

  /** The page's unload handling runs first and may hold it. */
  close(): void {
    this.#leave(false);
  }

  /** The browser serves its clipboard only to a page that has the focus, or believes so. */
  async #runFocused<Arguments extends unknown[], Result>(
    fn: (...values: Arguments) => Result,
    values: Arguments,
  ): Promise<Awaited<Result>> {
    this.#isFocusFeigned = true;
    this.#order('Emulation.setFocusEmulationEnabled', { enabled: true });
    try {
      return await this.run(fn, values, { userGesture: true });
    } finally {
      this.#order('Emulation.setFocusEmulationEnabled', { enabled: false });
      this.#isFocusFeigned = false;
    }
  }

  /**
   * A script that never ends would keep the window from closing and the page from reloading, and the browser leaves a page
   * alone that is driven by somebody.
   */
  #takePulse(): void {
    if (this.#hasDialog || this.#hasCrashed || this.isDevToolsOpen()) return;
    if (this.#openPulses === MOST_OPEN_PULSES) {
      this.#breakOff = this.#breakOffScript().finally(() => {
        this.#breakOff = undefined;
      });
      this.#breakOff.catch(() => {});
    }
    this.#openPulses += 1;
    const settle = () => {
      this.#openPulses = 0;
    };
    this.#target?.protocol.send('Runtime.evaluate', { expression: '0' }).then(settle, settle);
  }

  /**
   * What the script leaves half done may keep the page from ever drawing again, perhaps with an open microphone: it ends as
   * one that has crashed, and is brought back. If the answer is late, no script has held the page up, but a paused process,
   * say. Then it goes on unharmed.
   */
  async #breakOffScript(): Promise<void> {
    const orderedAt = Date.now();
    await this.#target?.protocol.send('Runtime.terminateExecution');
    if (Date.now() - orderedAt > LONGEST_BREAK_OFF) return;
    const reason = new Error('The page stood still: its running script has been broken off');
    this.surroundings.report(reason);
    const gone = new Promise((resolve) => void this.once('process-gone', resolve));
    // The browser refuses while another document is on its way, which takes the page's place as well. A stray reload never
    // would.
    if (this.#navigation?.isStray) this.#order('Page.stopLoading');
    const refused = this.#target?.protocol.send('Page.crash').then(() => gone, this.#report);
    await Promise.race([gone, refused]);
    throw reason;
  }

  #begin(url: string, isReload: boolean, isStray = false): void {
    const isOwn = this.#ownUrl === url;
    this.#navigation = { url, isReload, isStray, isOwn, isAllowed: isOwn };
  }

  /** The page's own unload handling decides, for the shell has agreed. */
  #leave(isReload: boolean): void {
    this.#lastAgreement += 1;
    this.#departure = { id: this.#lastAgreement, isReload };
    this.#orderDeparture();
  }

  #orderDeparture(): void {
    if (!this.#departure || !this.#target) return;
    const { protocol } = this.#target;
    this.#tell({ kind: 'leave', agreement: this.#departure.id });
    if (this.#departure.isReload) this.#order('Page.reload');
    // Nothing has been loaded that could have stored something.
    else if (!this.#url) this.#order('Page.close');
    else repeatUntilActive(() => protocol.send('Page.navigate', { url: EMPTY_PAGE })).catch(this.surroundings.report);
  }

  /**
   * The browser asks whether the page may go: for a close, a reload or another document. It does so only when the page
   * stays for now, to clean up or because the shell has not been asked yet.
   */
  async #keepPage(): Promise<void> {
    const wasMinimized = this.surroundings.onAsked();
    // The page's report and the browser's question take two ways, and either may come first.
    const agreement = await this.#unload.promise;
    this.#unload = deferred();
    const navigation = this.#navigation;
    this.#navigation = undefined;
    this.#ownUrl = undefined;
    this.#order('Page.handleJavaScriptDialog', { accept: false });
    // The browser takes no further order to go before the page has run on.
    await this.#evaluate(() => undefined, []);
    // One that came meanwhile may be lost. Given twice, it does no harm.
    if (this.#departure && this.#departure.id > agreement) {
      this.#orderDeparture();
      return;
    }
    this.#departure = undefined;
    if (agreement > 0) this.#tell({ kind: 'leave', agreement: 0 });
    else if (!navigation) this.surroundings.onCloseRequested(wasMinimized);
    else if (navigation.isStray) {
      // While a key is held, the next one may have begun before the page had run on. It was refused then, too, unasked.
      const next = this.#navigation;
      await this.#evaluate(() => undefined, []);
      if (this.#navigation === next) this.#navigation = undefined;
    }
    // Going to where it is ends the page as a reload does, and the shell has to bring it back in the same way.
    else if (navigation.isReload || withoutFragment(navigation.url) === withoutFragment(this.#url)) {
      this.emit('reload-requested');
      this.reload();
    } else if (this.#isNavigationAllowed(navigation)) await this.load(navigation.url);
  }

  #isNavigationAllowed(navigation: Navigation): boolean {
    navigation.isAllowed ||= !isPrevented((request) => this.emit('will-navigate', request, navigation.url));
    return navigation.isAllowed;
  }

  /** A document is asked for; nothing holds the navigation any more. False stops it. */
  async #onDocument(url: string, isMainFrame: boolean): Promise<boolean> {
    if (isMainFrame) {
      const navigation = this.#navigation ?? { url, isReload: false, isOwn: this.#ownUrl === url, isAllowed: false };
      if (!navigation.isReload && !navigation.isOwn && !this.#isNavigationAllowed(navigation)) {
        // A link on the browser's notice of a crash: once it is refused, the notice is gone and nothing has taken its place.
        if (this.#hasCrashed) setImmediate(() => void this.load(this.#url).catch(this.surroundings.report));
        return false;
      }
      this.#ownUrl = undefined;
      this.#unload = deferred();
      // After a crash it is the new page's process that answers, and that waits for the document.
      if (!this.#hasCrashed) await this.#installedScript?.isSet;
      this.emit('start-loading');
    }
    this.emit('navigation-start', { url, isMainFrame, isSameDocument: false });
    return true;
  }

  /** Sets the script of the next document. To be called before its navigation starts: from then on nobody listens. */
  #installScript(): void {
    if (!this.#target) return;
    const { protocol } = this.#target;
    const { bridge } = this.options;
    const settings = {
      binding: BINDING,
      receiver: RECEIVER,
      title: this.surroundings.title,
      hasOwnMenu: this.hasListeners('context-menu'),
    };
    const startData = JSON.stringify(bridge?.startData?.() ?? null);
    const text = `(${installPagePort.toString()})(${JSON.stringify(settings)}, {
      encode: ${encodeValue.toString()},
      decode: ${decodeValue.toString()},
    }, ${startData} ?? undefined, (bridgePort) => {
${bridge?.source ?? ''}
});`;
    const before = this.#installedScript;
    if (before?.text === text) return;
    const isSet = protocol.send('Page.addScriptToEvaluateOnNewDocument', { source: text });
    isSet.catch((error: unknown) => {
      if (this.#installedScript?.isSet === isSet) this.#installedScript = undefined;
      this.#report(error);
    });
    this.#installedScript = { text, isSet };
    // It may be gone already, with a page that crashed.
    before?.isSet.then((script) => protocol.send('Page.removeScriptToEvaluateOnNewDocument', script)).catch(() => {});
  }

  #receive(payload: string, isMainFrame: boolean): void {
    const report = readReport(payload);
    if (!report) return;
    const sender = { page: this, isMainFrame };
    if (report.kind === 'message') this.surroundings.messages.receive(sender, report.channel, ...report.values);
    else if (report.kind === 'request')
      this.surroundings.messages
        .request(sender, report.channel, ...report.values)
        .then((value) => this.#answer(report.id, value))
        .catch((error: unknown) =>
          this.#tell({
            kind: 'failure',
            id: report.id,
            message: error instanceof Error ? error.message : String(error),
          }),
        );
    else if (isMainFrame) this.#receiveOwn(report);
  }

  #receiveOwn(report: Exclude<PageReport, { kind: 'message' | 'request' }>): void {
    switch (report.kind) {
      case 'window':
        if (!this.#isFocusFeigned) this.surroundings.onWindowReport(report.isFocused);
        break;
      case 'painted':
        this.surroundings.onPainted();
        break;
      case 'playing':
        this.emit('media-started-playing');
        break;
      case 'unload':
        this.#unload.resolve(report.agreement);
        break;
      case 'navigate':
        if (!isPrevented((request) => this.emit('will-navigate', request, report.url)))
          this.load(report.url).catch(this.surroundings.report);
        break;
      case 'close':
        this.surroundings.onCloseRequested(false);
        break;
      case 'bridge-failed':
        this.emit('bridge-failed', { path: this.options.bridge?.path ?? '', message: report.message });
        break;
      case 'menu': {
        const { facts } = report;
        const hasSelection = facts.selectionText !== '';
        this.emit('context-menu', {
          ...facts,
          canCut: facts.isEditable && hasSelection,
          canCopy: hasSelection,
          canPaste: facts.isEditable,
          canSelectAll: true,
        });
      }
    }
  }

  /** Many bytes go ahead in pieces, each once the page has taken the one before, so that it runs on in between. */
  async #answer(id: number, value: unknown): Promise<void> {
    const apart = new Map<number, Uint8Array>();
    const text = encodeValue({ kind: 'answer', id, value } satisfies HostMessage, (bytes) => {
      if (bytes.length <= PIECE_SIZE) return undefined;
      apart.set((this.#lastPiecesKey += 1), bytes);
      return this.#lastPiecesKey;
    });
    const [context = -1] = this.#mainContexts;
    for (const [key, whole] of apart) {
      for (let offset = 0; offset < whole.length; offset += PIECE_SIZE) {
        const bytes = whole.subarray(offset, offset + PIECE_SIZE);
        const piece: HostMessage = { kind: 'piece', key, size: whole.length, offset, bytes };
        await this.#target?.protocol
          .send('Runtime.evaluate', toDelivery(encodeValue(piece)))
          .catch((error: unknown) => {
            if (this.#mainContexts.has(context)) throw error;
          });
        // The next document numbers its requests anew.
        if (!this.#mainContexts.has(context)) return;
      }
    }
    this.#order('Runtime.evaluate', toDelivery(text));
  }

  #tell(message: HostMessage): void {
    this.#order('Runtime.evaluate', toDelivery(encodeValue(message)));
  }

  /** A command whose answer nobody needs. */
  #order = (...[method, parameters]: Parameters<ProtocolSession['send']>): void => {
    if (!this.#target || this.#hasEnded) return;
    this.#target.protocol.send(method, parameters).catch(this.#report);
  };

  /** What a crash cut short, or the page's end, is no fault of its own. */
  #report = (error: unknown): void => {
    if (!this.#hasCrashed && !this.#departure) this.surroundings.report(error);
  };
}

const withoutFragment = (url: string) => url.replace(/#.*/s, '');

const toDelivery = (text: string) => ({ expression: `globalThis.${RECEIVER}?.(${JSON.stringify(text)})` });

/** The page is a stranger: what doesn't look like a report is dropped. */
function readReport(payload: string): PageReport | undefined {
  try {
    const report = decodeValue(payload) as Partial<Extract<PageReport, { kind: 'request' }>> | null;
    if (typeof report !== 'object' || typeof report?.kind !== 'string') return undefined;
    const isMessage = ['message', 'request'].includes(report.kind);
    if (isMessage && (typeof report.channel !== 'string' || !Array.isArray(report.values))) return undefined;
    return report as PageReport;
  } catch {
    return undefined;
  }
}
