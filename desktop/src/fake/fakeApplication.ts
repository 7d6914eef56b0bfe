/*
 * Plays the application in memory: orders are noted in the recorder it is given, and the state
 * they change stays in public fields for a test to read. Quitting goes through steps: listeners of
 * before-quit may prevent it, then the injected callback closes the windows, and only if that
 * reports success do will-quit and quit go out. Exiting skips the first two steps. Both ways meet
 * in one private method that lets the end happen once.
 */
import { Emitter, isPrevented } from '../emitter';
import type { Application, ApplicationEvents, LoginItem } from '../platform/application';
import type { MenuItem } from '../platform/menu';
import type { Recorder } from './recorder';

export interface FakeApplicationOptions {
  name?: string;
  systemLocale?: string;
  /** What `requestSingleInstanceLock` answers; true when left out. */
  isFirstInstance?: boolean;
  userDataFolder?: string;
  logsFolder?: string;
  /** Leaves `whenReady` pending until `becomeReady()`. */
  startsUnready?: boolean;
  loginItem?: { openAtLogin: boolean; wasOpenedAtLogin: boolean };
}

export class FakeApplication extends Emitter<ApplicationEvents> implements Application {
  readonly name: string;
  readonly executable = '/opt/client/client';
  readonly systemLocale: string;
  readonly folders: { userData: string; logs: string };
  menu: MenuItem[] = [];
  dockMenu: MenuItem[] = [];
  hasEnded = false;
  becomeReady = (): void => {};
  readonly #ready: Promise<void>;

  constructor(
    private readonly recorder: Recorder,
    private readonly closeWindows: () => boolean,
    private readonly options: FakeApplicationOptions = {},
  ) {
    super();
    this.name = options.name ?? 'Client';
    this.systemLocale = options.systemLocale ?? 'en';
    this.folders = { userData: options.userDataFolder ?? '/home/user', logs: options.logsFolder ?? '/home/user/logs' };
    // The executor runs at once, so `becomeReady` already holds the resolver when the constructor
    // goes on. There is a single promise, so callers of `whenReady` before and after that moment
    // wait for the same one.
    this.#ready = new Promise((resolve) => {
      this.becomeReady = resolve;
    });
    if (!options.startsUnready) this.becomeReady();
  }

  requestSingleInstanceLock(): boolean {
    this.recorder.record('application.requestSingleInstanceLock');
    return this.options.isFirstInstance ?? true;
  }

  appendSwitch(name: string, value?: string): void {
    this.recorder.record('application.appendSwitch', name, value);
  }

  whenReady(): Promise<void> {
    return this.#ready;
  }

  quit(): void {
    this.recorder.record('application.quit');
    // The end is tested first, so listeners are not asked again once the application has ended;
    // the call is recorded all the same.
    if (this.hasEnded || isPrevented((request) => this.emit('before-quit', request))) return;
    // One window that stays open keeps the application running, while those that did close stay
    // closed. A later quit asks the listeners of before-quit again.
    if (this.closeWindows()) this.end();
  }

  /**
   * Neither before-quit nor the windows get a say here, and the windows are left as they are. The
   * code is only recorded.
   */
  exit(code: number): void {
    this.recorder.record('application.exit', code);
    this.end();
  }

  private end(): void {
    // A quit can come back to itself: closing the last window raises all-windows-closed, and a
    // listener may answer that with another quit. The inner call then ends the application, and
    // this line keeps the outer one from raising both events a second time.
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.emit('will-quit');
    this.emit('quit');
  }

  async registerScheme(scheme: string): Promise<void> {
    this.recorder.record('application.registerScheme', scheme);
  }

  setUserModelId(id: string): void {
    this.recorder.record('application.setUserModelId', id);
  }

  getLoginItem(): { openAtLogin: boolean; wasOpenedAtLogin: boolean } {
    return this.options.loginItem ?? { openAtLogin: false, wasOpenedAtLogin: false };
  }

  setLoginItem(item: LoginItem): void {
    this.recorder.record('application.setLoginItem', item);
  }

  setMenu(menu: MenuItem[]): void {
    this.recorder.record('application.setMenu', menu);
    this.menu = menu;
  }

  setDockMenu(menu: MenuItem[]): void {
    this.recorder.record('application.setDockMenu', menu);
    this.dockMenu = menu;
  }

  show(): void {
    this.recorder.record('application.show');
  }

  hide(): void {
    this.recorder.record('application.hide');
  }

  /** No page runs here that could meet such an error. */
  onCertificateError(): () => void {
    return () => {};
  }

  admitServer(host: string): Promise<void> {
    this.recorder.record('application.admitServer', host);
    return Promise.resolve();
  }
}
