import type { Application } from './application';
import type { Capabilities } from './capabilities';
import type { PageMessages } from './messages';
import type {
  CaptureOptions,
  CaptureSource,
  Clipboard,
  Displays,
  MediaAccess,
  MessageBoxes,
  NotificationOptions,
  Power,
  Shortcuts,
  SystemNotification,
  Tray,
} from './services';
import type { ProbeSession } from './session';
import type { ShellWindow, WindowOptions } from './window';

/** Everything native that the shell asks for. The shell knows no other way to the desktop. */
export interface ShellPlatform {
  readonly capabilities: Capabilities;
  readonly application: Application;
  readonly messages: PageMessages;
  readonly power: Power;
  readonly displays: Displays;
  readonly clipboard: Clipboard;
  readonly shortcuts: Shortcuts;
  readonly messageBoxes: MessageBoxes;
  readonly mediaAccess: MediaAccess;
  /** After `application.whenReady()`. */
  createWindow(options: WindowOptions): ShellWindow;
  createTray(options: { icon: string; tooltip: string }): Tray;
  createNotification(options: NotificationOptions): SystemNotification;
  createProbeSession(): ProbeSession;
  getCaptureSources(options: CaptureOptions): Promise<CaptureSource[]>;
  /** Opens the address in the user's own program for it; resolves once the system has taken it. */
  openExternal(url: string): Promise<void>;
  isOnline(): boolean;
}
