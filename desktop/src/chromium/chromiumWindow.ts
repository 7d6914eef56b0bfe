import { deferred } from '@pelora/utils';
import type { Protocol } from 'devtools-protocol';

import { Emitter, isPrevented } from '../emitter';
import { CapabilityError } from '../platform/capabilities';
import type { Bounds, ShellWindow, WindowEvents, WindowOptions } from '../platform/window';
import type { ChromiumPage } from './chromiumPage';
import type { ProtocolSession } from './devToolsPipe';
import type { NativeWindow } from './windowServer';

type BrowserBounds = Protocol.Browser.Bounds;

export interface WindowSurroundings {
  /** Whether a hidden window could be brought back: without a tray the user would never find it again. */
  canHide(): boolean;
  report(error: unknown): void;
}

/**
 * How long a window may be under way when it is minimised or comes back, in ms: some window managers begin a moment after
 * the order, and some let it fly across the screen.
 */
const FLIGHT_TIME = 500;

/**
 * A window of the browser. The browser tells of no change, so the page reports that something happened, and the window
 * then asks for its state.
 */
export class ChromiumWindow extends Emitter<WindowEvents> implements ShellWindow {
  #browser: { protocol: ProtocolSession; windowId: number } | undefined;
  #native: NativeWindow | undefined;
  /** Set while the window returns to the screen: it takes the focus only once it is there. */
  #mapped: Promise<void> | undefined;
  readonly #attached = deferred();
  #bounds: Bounds;
  /** What it has when it doesn't fill the screen. */
  #normalBounds: Bounds;
  #hasPainted = false;
  #isShown = false;
  #isHidden: boolean;
  #isMinimized = false;
  /** It was to be minimised, and hasn't been: some desktops never do it. */
  #isSentDown = false;
  #isMaximized = false;
  #isFullScreen = false;
  #isFocused = false;
  /** Set while the window may be under way. Where it is then is no place to remember. */
  #flight: NodeJS.Timeout | undefined;
  #hasNews = false;
  #reading: Promise<void> | undefined;

  constructor(
    private readonly options: WindowOptions,
    readonly page: ChromiumPage,
    private readonly surroundings: WindowSurroundings,
  ) {
    super();
    this.#bounds = { x: options.x ?? 0, y: options.y ?? 0, width: options.width, height: options.height };
    this.#normalBounds = this.#bounds;
    this.#isHidden = options.startsHidden ?? false;
  }

  /** The browser has opened the window. */
  attach(protocol: ProtocolSession, windowId: number, bounds: BrowserBounds): void {
    this.#browser = { protocol, windowId };
    this.#apply(bounds);
    this.#attached.resolve();
    if (!this.#isHidden || this.surroundings.canHide()) return;
    this.#isShown = true;
    this.#isHidden = false;
    this.#comeBack();
    // It stays transparent on its way down.
    void this.#order({ windowState: 'minimized' }).then(() => this.#native?.setTransparent(false));
  }

  attachNative(native: NativeWindow): void {
    this.#native = native;
    native.onChange(() => void this.refresh(this.#isFocused));
    native.onStateChange(() => {
      this.#awaitLanding();
      void this.refresh(this.#isFocused);
    });
    // The browser is about to show the window, and white until the page has painted.
    if (!this.#isShown) native.setTransparent(true);
    if (this.#isHidden) native.hide();
  }

  /** The page has left. Nobody needs to see the empty window that the browser keeps until all is stored. */
  onPageLeft(): void {
    this.#native?.hide();
    this.end();
  }

  /** The browser has closed the window. */
  end(): void {
    if (this.isDestroyed()) return;
    this.page.end();
    this.#attached.resolve();
    this.emit('closed');
  }

  isDestroyed = (): boolean => this.page.isDestroyed();
  isVisible = (): boolean => this.#isShown && !this.#isHidden && !this.isDestroyed();
  isMinimized = (): boolean => this.#isMinimized;
  isMaximized = (): boolean => this.#isMaximized;
  isFullScreen = (): boolean => this.#isFullScreen;
  isFocused = (): boolean => this.#isFocused;
  getTitle = (): string => this.options.title;
  getBounds = (): Bounds => ({ ...this.#bounds });

  setBounds(bounds: Partial<Bounds>): void {
    this.#bounds = { ...this.#bounds, ...bounds };
    const { x: left, y: top, ...size } = bounds;
    // Nothing but a normal window has bounds of its own.
    if (this.#isMaximized || this.#isMinimized || this.#isFullScreen) void this.#order({ windowState: 'normal' });
    void this.#order({ ...size, ...(left !== undefined && { left }), ...(top !== undefined && { top }) });
  }

  show(): void {
    if (this.isDestroyed() || this.isVisible()) return;
    const wasHidden = this.#isHidden;
    if (!this.#isShown) this.#native?.setTransparent(false);
    this.#isShown = true;
    this.#isHidden = false;
    if (wasHidden) this.#comeBack();
    this.emit('show');
  }

  hide(): void {
    if (this.isDestroyed() || !this.isVisible()) return;
    if (!this.surroundings.canHide()) {
      this.minimize();
      return;
    }
    this.#isHidden = true;
    this.#native?.hide();
    this.#setFocused(false);
    this.emit('hide');
  }

  focus({ isByUser = false } = {}): void {
    if (isByUser) this.#isSentDown = false;
    void Promise.all([this.#attached.promise, this.#mapped]).then(async () => {
      if (this.#isHidden) return;
      if (isByUser) this.#native?.activate();
      // The page may have had the focus all along, and then reports nothing.
      const isFocused = await this.page.bringToFront();
      await this.refresh(isFocused);
    });
  }

  raise(): boolean {
    const native = this.#native;
    if (!native?.canRaise()) return false;
    if (native.isMinimized() && !this.#isHidden) {
      // The browser would restore it with the focus, and some window managers too. One that appears anew leaves that alone.
      native.hide();
      this.#isHidden = true;
    }
    this.show();
    void Promise.resolve(this.#mapped).then(() => native.raise());
    return true;
  }

  minimize(): void {
    void this.#order({ windowState: 'minimized' });
  }

  restore(): void {
    // A hidden one comes back by `show`.
    if (!this.#isHidden) void this.#order({ windowState: this.#getSizeState() });
  }

  setFullScreen(isFullScreen: boolean): void {
    if (isFullScreen === this.#isFullScreen) return;
    if (!isFullScreen) this.#native?.leaveFullScreen();
    void this.#order({ windowState: isFullScreen ? 'fullscreen' : 'normal' });
  }

  setFullScreenable(): void {
    // Only macOS has such a button; there is nothing to forbid here.
  }

  setAlwaysOnTop(isAlwaysOnTop: boolean): void {
    if (!this.#native) throw new CapabilityError('alwaysOnTop');
    this.#native.setAlwaysOnTop(isAlwaysOnTop);
  }

  setProgress(): void {
    throw new CapabilityError('taskbarProgress');
  }

  setMenu(): void {
    throw new CapabilityError('menuBar');
  }

  /** The browser asks the page whether it may go, and brings back a minimised window to do so. Gives whether it was one. */
  onPageAsked(): boolean {
    if (this.#isMinimized || this.#flight) this.#awaitLanding();
    return this.#isMinimized;
  }

  /** The user wants it to close. Unless it `wasMinimized`, the window manager may have done that without a word. */
  async requestClose(wasMinimized: boolean): Promise<void> {
    if (!wasMinimized) await this.refresh(this.#isFocused);
    const countsAsMinimized = wasMinimized || this.#isSentDown;
    if (countsAsMinimized) this.#isMinimized = true;
    this.close();
    if (countsAsMinimized) void this.refresh(this.#isFocused);
  }

  close(): void {
    if (this.isDestroyed() || isPrevented((request) => this.emit('close', request))) return;
    void this.#attached.promise.then(() => this.page.close());
  }

  /** Said at each load of the page; only the first is news. */
  onPainted(): void {
    if (!this.#hasPainted) this.emit('ready-to-show');
    this.#hasPainted = true;
  }

  /** Something about the window changed. Resolves once it is known here. */
  refresh(isFocused: boolean): Promise<void> {
    this.#setFocused(isFocused);
    this.#hasNews = true;
    return (this.#reading ??= this.#read());
  }

  async #read(): Promise<void> {
    // Without its frame a hidden window lies a little aside, and fills no screen. It must not come back like that.
    const isHere = () => !this.isDestroyed() && !this.#isHidden && !this.#mapped;
    while (this.#hasNews) {
      this.#hasNews = false;
      await this.#attached.promise;
      if (!this.#browser || !isHere()) continue;
      const { protocol, windowId } = this.#browser;
      const answer = await protocol.send('Browser.getWindowBounds', { windowId }).catch(() => undefined);
      // Asked only now, or the screen's size may pass for the window's own.
      const fillsScreen = isHere() && (await this.#native?.fillsScreen());
      if (answer && isHere()) this.#apply(answer.bounds, fillsScreen);
    }
    this.#reading = undefined;
  }

  /** "normal" alone would take from a minimised window that it filled the screen. */
  #getSizeState(): 'fullscreen' | 'maximized' | 'normal' {
    if (this.#isFullScreen) return 'fullscreen';
    return this.#isMaximized ? 'maximized' : 'normal';
  }

  #setFocused(hasFocus: boolean): void {
    // The page notices neither that it is hidden nor that the desktop has refused it the focus.
    const isFocused = (this.#native?.isActive() ?? hasFocus) && !this.#isHidden;
    if (isFocused === this.#isFocused) return;
    this.#isFocused = isFocused;
    this.emit(isFocused ? 'focus' : 'blur');
  }

  #comeBack(): void {
    this.#mapped = this.#native?.show(this.#normalBounds).then(() => {
      this.#mapped = undefined;
      void this.refresh(this.#isFocused);
    });
  }

  async #order(bounds: BrowserBounds): Promise<void> {
    await this.#attached.promise;
    // A window manager minimises no window that it doesn't have yet.
    if (this.#mapped) await this.#mapped;
    if (!this.#browser || this.isDestroyed()) return;
    const { protocol, windowId } = this.#browser;
    if (bounds.windowState) this.#isSentDown = bounds.windowState === 'minimized';
    if (bounds.windowState === 'minimized') this.#awaitLanding();
    try {
      await protocol.send('Browser.setWindowBounds', { windowId, bounds });
      await this.refresh(this.#isFocused);
    } catch (error) {
      this.surroundings.report(error);
    }
  }

  /** Nobody tells when the window has arrived. */
  #awaitLanding(): void {
    clearTimeout(this.#flight);
    this.#flight = setTimeout(() => {
      this.#flight = undefined;
      void this.refresh(this.#isFocused);
    }, FLIGHT_TIME).unref();
  }

  #apply({ left, top, width, height, windowState }: BrowserBounds, fillsScreen = false): void {
    const before = this.#bounds;
    const isMinimized = windowState === 'minimized';
    if (isMinimized) this.#isSentDown = false;
    if (this.#isMinimized && !isMinimized) this.#awaitLanding();
    // A minimised window keeps the bounds and the size state that it will come back with.
    if (!isMinimized && !this.#flight) {
      this.#bounds = {
        x: left ?? before.x,
        y: top ?? before.y,
        width: width ?? before.width,
        height: height ?? before.height,
      };
      if (windowState === 'normal' && !fillsScreen) this.#normalBounds = this.#bounds;
    }
    const was = { minimized: this.#isMinimized, maximized: this.#isMaximized, fullScreen: this.#isFullScreen };
    this.#isMinimized = isMinimized;
    if (!isMinimized) {
      this.#isMaximized = windowState === 'maximized';
      this.#isFullScreen = windowState === 'fullscreen';
    }
    if (before.x !== this.#bounds.x || before.y !== this.#bounds.y) this.emit('move');
    if (before.width !== this.#bounds.width || before.height !== this.#bounds.height) this.emit('resize');
    if (was.minimized !== this.#isMinimized) this.emit(isMinimized ? 'minimize' : 'restore');
    if (was.maximized !== this.#isMaximized) this.emit(was.maximized ? 'unmaximize' : 'maximize');
    if (was.fullScreen !== this.#isFullScreen) this.emit(was.fullScreen ? 'leave-full-screen' : 'enter-full-screen');
  }
}
