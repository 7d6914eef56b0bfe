import type { EventSource } from './events';
import type { MenuItem } from './menu';
import type { Bounds, ShellWindow } from './window';

export interface TrayEvents {
  click: [];
  'double-click': [];
}

export interface Tray extends EventSource<TrayEvents> {
  /** Path of a PNG file. `isTemplate`: the system tints it (macOS). */
  setIcon(path: string, options?: { isTemplate?: boolean }): void;
  /** Shown at a right click. */
  setMenu(menu: MenuItem[]): void;
  destroy(): void;
}

export interface NotificationOptions {
  title: string;
  body: string;
  /** Path of a PNG file. */
  icon?: string;
  /** For the button that some desktops show, since a click elsewhere only closes the notification there. */
  buttonText: string;
}

export interface NotificationEvents {
  click: [];
  close: [];
  failed: [error: unknown];
}

export interface SystemNotification extends EventSource<NotificationEvents> {
  show(): void;
  /** Takes it off the screen, which the event "close" then tells. */
  close(): void;
}

export interface MessageBoxOptions {
  type: 'none' | 'question';
  title: string;
  message: string;
  buttons?: string[];
  /** Index that stands for closing the box. */
  cancelId?: number;
}

export interface PowerEvents {
  suspend: [];
  resume: [];
}

export interface Power extends EventSource<PowerEvents> {
  /** Keeps the display awake until it is stopped. Gives the blocker's id. */
  startDisplayBlocker(): number;
  isBlockerActive(id: number): boolean;
  stopBlocker(id: number): void;
}

export interface Display {
  bounds: Bounds;
  /** Where a window's page has room: without panels, docks and the window's title bar. */
  workArea: Bounds;
}

export interface Displays {
  getPrimary(): Display;
  getAll(): Display[];
}

/** Some desktops count a panel only once it stands, or not on the smaller one of two displays. */
const PANEL_HEIGHT = 60;

/** The most that a window may need: as much as is sure to fit on each display. */
export function getCommonRoom(displays: readonly Display[]): Pick<Bounds, 'width' | 'height'> {
  const areas = displays.map(({ workArea }) => workArea);
  return {
    width: Math.min(...areas.map(({ width }) => width)),
    height: Math.min(...areas.map(({ height }) => height)) - PANEL_HEIGHT,
  };
}

export interface CaptureOptions {
  types: ('screen' | 'window')[];
  thumbnailSize?: { width: number; height: number };
}

export interface CaptureSource {
  id: string;
  name: string;
  /** A PNG picture as a data URL, or "" when there is none. */
  thumbnailDataURL: string;
}

export type MediaAccessStatus = 'granted' | 'denied' | 'not-determined' | 'restricted' | 'unknown';

export interface MediaAccess {
  getStatus(type: 'camera' | 'microphone'): MediaAccessStatus;
  /** macOS: shows the system's prompt when it has not been answered yet. */
  ask(type: 'camera' | 'microphone'): Promise<boolean>;
}

export interface Clipboard {
  readText(): Promise<string>;
  writeText(text: string): Promise<void>;
}

export interface Shortcuts {
  /** `keys` like "CommandOrControl+Shift+.". */
  register(keys: string, run: () => void): void;
  unregisterAll(): void;
}

export interface MessageBoxes {
  /** Index of the button pressed. */
  show(options: MessageBoxOptions, window?: ShellWindow): Promise<number>;
}
