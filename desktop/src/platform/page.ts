import type { EventSource, Preventable, Unsubscribe } from './events';
import type { MenuItem } from './menu';
import type { PageSession } from './session';

/**
 * What the bridge script finds in scope as `bridgePort`: the page's end of the message channels. The script runs
 * before the page's own scripts, in the main frame only, and the page can't reach the port itself.
 */
export interface BridgePort {
  /** What `startData()` gave. */
  readonly startData: unknown;
  send(channel: string, ...values: unknown[]): void;
  /** Resolves with what the shell's handler returns; rejects with an `Error` that carries its message alone. */
  request(channel: string, ...values: unknown[]): Promise<unknown>;
  on(channel: string, listener: (...values: unknown[]) => void): Unsubscribe;
}

export interface BridgeScript {
  /** Names the script in error reports. */
  path: string;
  /** A plain script, no module. */
  source: string;
  /**
   * Asked at each load of the page. It must survive JSON.
   */
  startData?: () => unknown;
}

/**
 * A page is always kept apart from the shell: sandboxed, without Node.js, without embedded web views, without
 * insecure content in a secure page. It may play media without a click and runs on in the background.
 */
export interface PageOptions {
  bridge?: BridgeScript;
  /** On when left out. Off lets a page of the development server call any origin. */
  webSecurity?: boolean;
}

/** What lay under the pointer when the user asked for the page's menu. */
export interface ContextMenuRequest {
  x: number;
  y: number;
  isEditable: boolean;
  selectionText: string;
  canCut: boolean;
  canCopy: boolean;
  canPaste: boolean;
  canSelectAll: boolean;
}

export interface PageEvents {
  'start-loading': [];
  'finish-load': [];
  /** A navigation began. `isSameDocument`: only the part after "#" or the history changed. */
  'navigation-start': [navigation: { url: string; isMainFrame: boolean; isSameDocument: boolean }];
  /** The page itself, not `load`, wants its main frame to go to `url`. */
  'will-navigate': [request: Preventable, url: string];
  /** The page wanted a new window. None is ever opened; what to do with the address is the listener's choice. */
  'open-window': [url: string];
  'media-started-playing': [];
  /** Who listens shows the menu: the platform's own then stays away. Subscribe before the page loads. */
  'context-menu': [request: ContextMenuRequest];
  'bridge-failed': [failure: { path: string; message: string }];
  /** The page's process ended by itself. */
  'process-gone': [details: { reason: string }];
  /** A reload was asked by hand, from the developer tools say. The page may hold it like a close. */
  'reload-requested': [];
}

/** `code` is the network stack's name without its prefix: "ERR_ABORTED", "ERR_FAILED", … */
export class LoadError extends Error {
  override readonly name = 'LoadError';
  constructor(
    readonly code: string,
    readonly url: string,
  ) {
    super(`${code} loading ${url}`);
  }
}

export interface Page extends EventSource<PageEvents> {
  readonly session: PageSession;
  isDestroyed(): boolean;
  /** Resolves once the page has loaded, rejects with `LoadError`. */
  load(url: string, options?: { userAgent?: string }): Promise<void>;
  reload(): void;
  getUrl(): string;
  /** A message for the listeners of the bridge script. Before the script has run there are none, and it is lost. */
  send(channel: string, ...values: unknown[]): void;
  /**
   * Runs `fn` in the main frame and gives what it returns or resolves to. Its text alone travels: it sees no
   * variable of the shell, and arguments and result go as JSON. With `userGesture` it may do what a click may.
   */
  run<Arguments extends unknown[], Result>(
    fn: (...values: Arguments) => Result,
    values: Arguments,
    options?: { userGesture?: boolean },
  ): Promise<Awaited<Result>>;
  /** Pops the menu up over the page. */
  showMenu(menu: MenuItem[], at: { x: number; y: number }): void;
  openDevTools(): void;
  closeDevTools(): void;
  isDevToolsOpen(): boolean;
}
