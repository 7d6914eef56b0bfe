/*
 * Plays a window whose state changes within the call that orders it. Nearly all changes go through
 * one private method, which raises an event only if the value really changes, so listeners hear no
 * repeats. Closing takes its own path: listeners may prevent it, the page may hold it, and
 * afterwards the window counts as destroyed and its state stands still. The desktop's habits, such
 * as refusing the focus, are switches that a test sets beforehand.
 */
import { Emitter, isPrevented } from '../emitter';
import type { MenuItem } from '../platform/menu';
import type { Bounds, ShellWindow, WindowEvents, WindowOptions } from '../platform/window';
import { FakePage } from './fakePage';
import type { Recorder } from './recorder';

/** A window that obeys at once. Raise what the user does with `emit`, or by the same methods that the shell calls. */
export class FakeWindow extends Emitter<WindowEvents> implements ShellWindow {
  readonly page: FakePage;
  /** The desktop gives this window the focus when it is asked to. */
  acceptsFocus = true;
  /** The desktop can put it above the others without giving it the focus. */
  canRaise = false;
  /** The page holds its close until this is false. */
  isHeldByPage = false;
  menu: MenuItem[] = [];
  #bounds: Bounds;
  readonly #state = { visible: false, minimized: false, maximized: false, fullScreen: false, focused: false };

  constructor(
    private readonly recorder: Recorder,
    readonly options: WindowOptions,
    private readonly onClosed: () => void,
  ) {
    super();
    this.page = new FakePage(recorder, options.page);
    this.#bounds = { x: options.x ?? 0, y: options.y ?? 0, width: options.width, height: options.height };
  }

  /**
   * There is no flag of its own: the window is destroyed exactly when its page has ended.
   */
  isDestroyed = (): boolean => this.page.hasEnded;
  isVisible = (): boolean => this.#state.visible;
  isMinimized = (): boolean => this.#state.minimized;
  isMaximized = (): boolean => this.#state.maximized;
  isFullScreen = (): boolean => this.#state.fullScreen;
  isFocused = (): boolean => this.#state.focused;
  getTitle = (): string => this.options.title;
  /**
   * Hands out a copy, so a caller who changes it does not move the window.
   */
  getBounds = (): Bounds => ({ ...this.#bounds });

  setBounds(bounds: Partial<Bounds>): void {
    this.recorder.record('window.setBounds', bounds);
    const before = this.#bounds;
    // Sides left out keep their value. From 0, 0, 1000, 600, the order { width: 800 } raises
    // resize alone, and repeating it raises nothing. Listeners already see the new bounds.
    this.#bounds = { ...before, ...bounds };
    if (before.x !== this.#bounds.x || before.y !== this.#bounds.y) this.emit('move');
    if (before.width !== this.#bounds.width || before.height !== this.#bounds.height) this.emit('resize');
  }

  show(): void {
    this.recorder.record('window.show');
    this.#change('visible', true, 'show');
  }

  hide(): void {
    this.recorder.record('window.hide');
    // The focus goes first, so listeners hear blur before hide; a window without the focus raises
    // hide only.
    this.#change('focused', false, 'blur');
    this.#change('visible', false, 'hide');
  }

  focus(options?: { isByUser?: boolean }): void {
    // Without options the call is recorded with no arguments at all, not with an undefined one.
    this.recorder.record('window.focus', ...(options ? [options] : []));
    // A hidden window cannot take the focus. The order is recorded before this test, so a refused
    // one is seen as well.
    if (this.acceptsFocus && this.#state.visible) this.#change('focused', true, 'focus');
  }

  raise(): boolean {
    this.recorder.record('window.raise');
    // False tells the caller that nothing was changed. When raising works, the focus stays where
    // it was.
    if (!this.canRaise) return false;
    this.#change('visible', true, 'show');
    this.#change('minimized', false, 'restore');
    return true;
  }

  /** The user turned to another window. */
  blur(): void {
    this.#change('focused', false, 'blur');
  }

  minimize(): void {
    this.recorder.record('window.minimize');
    this.#change('focused', false, 'blur');
    this.#change('minimized', true, 'minimize');
  }

  restore(): void {
    this.recorder.record('window.restore');
    // Undoes one step at a time: a window both maximized and minimized comes back maximized, and a
    // second call makes it normal.
    if (this.#state.minimized) this.#change('minimized', false, 'restore');
    else this.#change('maximized', false, 'unmaximize');
  }

  /** The user made it as large as the screen. */
  maximize(): void {
    this.#change('maximized', true, 'maximize');
  }

  setFullScreen(isFullScreen: boolean): void {
    this.recorder.record('window.setFullScreen', isFullScreen);
    this.#change('fullScreen', isFullScreen, isFullScreen ? 'enter-full-screen' : 'leave-full-screen');
  }

  setFullScreenable(isFullScreenable: boolean): void {
    this.recorder.record('window.setFullScreenable', isFullScreenable);
  }

  setAlwaysOnTop(isAlwaysOnTop: boolean): void {
    this.recorder.record('window.setAlwaysOnTop', isAlwaysOnTop);
  }

  setProgress(fraction: number): void {
    this.recorder.record('window.setProgress', fraction);
  }

  setMenu(menu: MenuItem[]): void {
    this.recorder.record('window.setMenu', menu);
    this.menu = menu;
  }

  close(): void {
    this.recorder.record('window.close');
    // The order matters: a destroyed window asks nobody, and the page's hold counts only after no
    // listener has objected.
    if (this.isDestroyed() || isPrevented((request) => this.emit('close', request)) || this.isHeldByPage) return;
    // Set before the events, so listeners of closed find the window destroyed. From here on
    // `#change` does nothing, which is why the next two values are written directly and neither
    // blur nor hide is raised.
    this.page.hasEnded = true;
    this.#state.visible = false;
    this.#state.focused = false;
    this.emit('closed');
    // Comes after the closed listeners, so the platform reports that all windows are closed only
    // once this window's own listeners have run.
    this.onClosed();
  }

  #change(
    key: 'visible' | 'minimized' | 'maximized' | 'fullScreen' | 'focused',
    value: boolean,
    event: Exclude<keyof WindowEvents, 'close'>,
  ): void {
    // Keeps a destroyed window silent and drops repeats. The value is stored before the event, so
    // a listener that asks the window gets the new state.
    if (this.isDestroyed() || this.#state[key] === value) return;
    this.#state[key] = value;
    this.emit(event);
  }
}
