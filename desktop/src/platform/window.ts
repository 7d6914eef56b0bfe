import type { EventSource, Preventable } from './events';
import type { MenuItem } from './menu';
import type { Page, PageOptions } from './page';

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  /** Without both, the window is centred. */
  x?: number;
  y?: number;
  minWidth?: number;
  minHeight?: number;
  /** Width and height are those of the page, without the frame. */
  useContentSize?: boolean;
  /** Colour of the window before its page paints, "#202020" say. */
  backgroundColor?: string;
  /** Path of a PNG file. */
  icon?: string;
  /**
   * The window must not appear before `show()`, not even for a moment. Without it a platform that can't help it may
   * put the empty window on the screen a little earlier; `isVisible()` is false until `show()` either way.
   */
  startsHidden?: boolean;
  page: PageOptions;
}

export interface WindowEvents {
  /** The page has painted for the first time. */
  'ready-to-show': [];
  show: [];
  hide: [];
  minimize: [];
  restore: [];
  maximize: [];
  unmaximize: [];
  'enter-full-screen': [];
  'leave-full-screen': [];
  focus: [];
  blur: [];
  move: [];
  resize: [];
  /** The user, `close()` or the system asks the window to close. If nobody prevents it, the page may still hold it. */
  close: [request: Preventable];
  /** It is gone, and its page with it. */
  closed: [];
}

/** Orders return at once; what came of them is told by the events. On a closed window they do nothing. */
export interface ShellWindow extends EventSource<WindowEvents> {
  readonly page: Page;
  isDestroyed(): boolean;
  isVisible(): boolean;
  isMinimized(): boolean;
  isMaximized(): boolean;
  isFullScreen(): boolean;
  isFocused(): boolean;
  getTitle(): string;
  /** Outer bounds in screen coordinates. */
  getBounds(): Bounds;
  setBounds(bounds: Partial<Bounds>): void;
  show(): void;
  hide(): void;
  /** Brings the window to the front with the keyboard. The desktop may refuse, though hardly its user's own wish. */
  focus(options?: { isByUser?: boolean }): void;
  /** Shows the window above all others and leaves the keyboard where it is. False where the desktop can't do that. */
  raise(): boolean;
  minimize(): void;
  restore(): void;
  setFullScreen(isFullScreen: boolean): void;
  /** macOS: whether the window's own button may enter full screen. */
  setFullScreenable(isFullScreenable: boolean): void;
  setAlwaysOnTop(isAlwaysOnTop: boolean): void;
  /** From 0 to 1; 0 takes the bar away. */
  setProgress(fraction: number): void;
  setMenu(menu: MenuItem[]): void;
  /** Asks: raises "close", then the page's own unload handling may hold it. */
  close(): void;
}
