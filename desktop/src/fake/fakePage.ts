/*
 * Plays a web page and its session without a browser. What the shell asks is recorded and answered
 * by replaceable functions: `onLoad` decides how a load turns out, `onRun` gives the result of
 * code meant for the page. In the other direction, a test raises page events with `emit` and
 * passes server answers to the session, which hands them to the listeners whose pattern fits.
 */
import { Emitter } from '../emitter';
import type { MenuItem } from '../platform/menu';
import type { Page, PageEvents, PageOptions } from '../platform/page';
import type { CookieDetails, PageSession, PermissionHandlers, ResponseSummary } from '../platform/session';
import type { Recorder } from './recorder';

export class FakeSession implements PageSession {
  permissionHandlers: PermissionHandlers | undefined;
  readonly #responseListeners = new Set<{ pattern: RegExp; listener: (response: ResponseSummary) => void }>();

  constructor(private readonly recorder: Recorder) {}

  onResponse(pattern: string, listener: (response: ResponseSummary) => void): () => void {
    const parts = pattern.split('*').map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
    const entry = { pattern: new RegExp(`^${parts.join('.*')}$`), listener };
    // Each call adds an object of its own, so a listener registered twice is called twice, and
    // each returned function removes just its own entry.
    this.#responseListeners.add(entry);
    return () => this.#responseListeners.delete(entry);
  }

  async setCookie(cookie: CookieDetails): Promise<void> {
    this.recorder.record('session.setCookie', cookie);
  }

  async clearHostCache(): Promise<void> {
    this.recorder.record('session.clearHostCache');
  }

  setPermissionHandlers(handlers: PermissionHandlers | undefined): void {
    this.permissionHandlers = handlers;
  }

  /** The server answered the page. */
  receiveResponse(response: ResponseSummary): void {
    // This walks the live set, unlike `emit` of the emitter: a listener removed by an earlier one
    // is skipped, and an error thrown by a listener reaches the caller and ends the round.
    for (const { pattern, listener } of this.#responseListeners) if (pattern.test(response.url)) listener(response);
  }
}

export class FakePage extends Emitter<PageEvents> implements Page {
  readonly session: FakeSession;
  /** What the shell sent to the page, in order. */
  readonly sent: { channel: string; values: unknown[] }[] = [];
  /** Settles the next loads. Throw a `LoadError` to fail them. */
  onLoad: (url: string) => unknown = () => undefined;
  /** Stands for the functions that run in the page. */
  onRun: (fn: (...values: never[]) => unknown, values: unknown[], options?: { userGesture?: boolean }) => unknown =
    () => undefined;
  /**
   * Set by the window when it closes; the window reads its own destruction from here too, so both
   * end at the same moment.
   */
  hasEnded = false;
  menu: MenuItem[] = [];
  #url = '';
  #hasDevTools = false;

  constructor(
    private readonly recorder: Recorder,
    readonly options: PageOptions,
  ) {
    super();
    this.session = new FakeSession(recorder);
  }

  isDestroyed(): boolean {
    return this.hasEnded;
  }

  async load(url: string, options?: { userAgent?: string }): Promise<void> {
    this.recorder.record('page.load', url, options);
    // The address changes before the outcome is known, so `getUrl` names the new one even during a
    // load that then fails.
    this.#url = url;
    this.emit('start-loading');
    // When `onLoad` throws or rejects, the promise of this call rejects with that error and
    // finish-load is not raised.
    await this.onLoad(url);
    this.emit('finish-load');
  }

  /**
   * Does not ask `onLoad`, so a reload cannot fail, and both events have been raised when it
   * returns.
   */
  reload(): void {
    this.recorder.record('page.reload');
    this.emit('start-loading');
    this.emit('finish-load');
  }

  getUrl(): string {
    return this.#url;
  }

  send(channel: string, ...values: unknown[]): void {
    this.recorder.record('page.send', channel, ...values);
    this.sent.push({ channel, values });
  }

  async run<Arguments extends unknown[], Result>(
    fn: (...values: Arguments) => Result,
    values: Arguments,
    options?: { userGesture?: boolean },
  ): Promise<Awaited<Result>> {
    this.recorder.record('page.run', values, options);
    // The function is handed over, not executed. The cast checks nothing: unless a test replaces
    // `onRun`, the caller gets undefined whatever type it expects.
    return (await this.onRun(fn, values, options)) as Awaited<Result>;
  }

  showMenu(menu: MenuItem[], at: { x: number; y: number }): void {
    this.recorder.record('page.showMenu', menu, at);
    this.menu = menu;
  }

  openDevTools(): void {
    this.recorder.record('page.openDevTools');
    this.#hasDevTools = true;
  }

  closeDevTools(): void {
    this.recorder.record('page.closeDevTools');
    this.#hasDevTools = false;
  }

  isDevToolsOpen(): boolean {
    return this.#hasDevTools;
  }
}
