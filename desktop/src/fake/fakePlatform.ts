/*
 * Joins the fakes into one platform that the shell can be started with. A single recorder is
 * shared by the application, windows, pages, trays and the rest, so their calls land in one common
 * order. Objects the shell creates are also kept in lists, where a test finds them to raise events
 * on them. Answers that a user or the system would give come from plain fields and replaceable
 * functions. Application and windows meet here: quitting closes the windows, and the last window
 * to close is reported to the application.
 */
import { MessageRouter } from '../messageRouter';
import type { Capabilities } from '../platform/capabilities';
import type { ShellPlatform } from '../platform/platform';
import type {
  CaptureOptions,
  CaptureSource,
  Clipboard,
  Display,
  Displays,
  MediaAccess,
  MediaAccessStatus,
  MessageBoxes,
  MessageBoxOptions,
  NotificationOptions,
  Shortcuts,
} from '../platform/services';
import type { WindowOptions } from '../platform/window';
import { FakeApplication, type FakeApplicationOptions } from './fakeApplication';
import { FakeNotification, FakePower, FakeProbeSession, FakeTray } from './fakeServices';
import { FakeWindow } from './fakeWindow';
import { Recorder } from './recorder';

export interface FakePlatformOptions extends FakeApplicationOptions {
  capabilities?: Partial<Capabilities>;
  /** The first one is the primary display. */
  displays?: Display[];
}

/**
 * Serves as both the bounds and the work area of the default display, so no room is taken by a
 * panel.
 */
const area = { x: 0, y: 0, width: 1920, height: 1080 };

/** A desktop in memory. It records each order of the shell; what the user and the system do is raised with `emit`. */
export class FakePlatform implements ShellPlatform {
  readonly recorder = new Recorder();
  readonly capabilities: Capabilities;
  readonly application: FakeApplication;
  /** `receive` and `request` play the page. */
  readonly messages = new MessageRouter();
  /**
   * Field initializers run from top to bottom, so the recorder has to be declared above this one.
   */
  readonly power = new FakePower(this.recorder);
  readonly windows: FakeWindow[] = [];
  readonly trays: FakeTray[] = [];
  readonly notifications: FakeNotification[] = [];
  readonly probeSessions: FakeProbeSession[] = [];
  readonly shortcutKeys = new Map<string, () => void>();
  displayList: Display[];
  clipboardText = '';
  captureSources: CaptureSource[] = [];
  mediaStatus: { camera: MediaAccessStatus; microphone: MediaAccessStatus } = {
    camera: 'granted',
    microphone: 'granted',
  };
  isConnected = true;
  /** Stands for the user: presses a button of a message box, lets the camera be used, opens an address. */
  onMessageBox: (options: MessageBoxOptions) => number | Promise<number> = (options) => options.cancelId ?? 0;
  onMediaPrompt: (type: 'camera' | 'microphone') => boolean | Promise<boolean> = () => true;
  onOpenExternal: (url: string) => unknown = () => undefined;

  constructor(options: FakePlatformOptions = {}) {
    // Everything is available unless the options say otherwise: { tray: false } takes away the
    // tray alone. The options are spread last because later keys win.
    this.capabilities = {
      hiddenWindows: true,
      severalWindows: true,
      tray: true,
      notifications: true,
      displayBlocker: true,
      menuBar: true,
      contextMenu: true,
      dockMenu: true,
      messageBox: true,
      taskbarProgress: true,
      alwaysOnTop: true,
      loginItem: true,
      systemShortcuts: true,
      devTools: true,
      ...options.capabilities,
    };
    // An empty list is kept as it is: `getAll` then gives no display, while `getPrimary` still
    // falls back to the default area.
    this.displayList = options.displays ?? [{ bounds: area, workArea: area }];
    // The list of windows is read when the callback runs, so windows made after this point are
    // closed as well.
    this.application = new FakeApplication(this.recorder, () => this.#closeWindows(), options);
  }

  readonly displays: Displays = {
    getPrimary: () => this.displayList[0] ?? { bounds: area, workArea: area },
    getAll: () => this.displayList,
  };

  readonly clipboard: Clipboard = {
    readText: async () => {
      this.recorder.record('clipboard.readText');
      return this.clipboardText;
    },
    // Writing is not recorded; a test looks at `clipboardText` instead.
    writeText: async (text) => {
      this.clipboardText = text;
    },
  };

  readonly shortcuts: Shortcuts = {
    register: (keys, run) => {
      this.recorder.record('shortcuts.register', keys);
      // A test presses the keys by calling the function stored here. Registering the same keys
      // again replaces the earlier function.
      this.shortcutKeys.set(keys, run);
    },
    unregisterAll: () => {
      this.recorder.record('shortcuts.unregisterAll');
      this.shortcutKeys.clear();
    },
  };

  readonly messageBoxes: MessageBoxes = {
    // By default the box answers with its cancel button, or with button 0 if it names none. As the
    // function is async, an error thrown by `onMessageBox` becomes a rejection.
    show: async (options) => {
      this.recorder.record('messageBoxes.show', options);
      return this.onMessageBox(options);
    },
  };

  readonly mediaAccess: MediaAccess = {
    getStatus: (type) => this.mediaStatus[type],
    // The answer does not change `mediaStatus`; a test in which the status follows the answer sets
    // both.
    ask: async (type) => {
      this.recorder.record('mediaAccess.ask', type);
      return this.onMediaPrompt(type);
    },
  };

  /** The one window of most tests. */
  get window(): FakeWindow {
    // Takes the window made last, even if it has been closed since, because closed windows stay in
    // the list.
    const window = this.windows.at(-1);
    if (!window) throw new Error('The shell has made no window');
    return window;
  }

  get calls() {
    return this.recorder.calls;
  }

  callsOf(name: string): unknown[][] {
    return this.recorder.callsOf(name);
  }

  createWindow(options: WindowOptions): FakeWindow {
    this.recorder.record('createWindow', options);
    const window = new FakeWindow(this.recorder, options, () => {
      // The window that calls this already counts as destroyed. With two windows, closing the
      // first raises nothing and closing the second raises the event.
      if (this.windows.every((other) => other.isDestroyed())) this.application.emit('all-windows-closed');
    });
    this.windows.push(window);
    return window;
  }

  createTray({ icon, tooltip }: { icon: string; tooltip: string }): FakeTray {
    this.recorder.record('createTray', icon, tooltip);
    const tray = new FakeTray(this.recorder, icon, tooltip);
    this.trays.push(tray);
    return tray;
  }

  /**
   * Making a notification leaves no record; showing it does.
   */
  createNotification(options: NotificationOptions): FakeNotification {
    const notification = new FakeNotification(this.recorder, options);
    this.notifications.push(notification);
    return notification;
  }

  createProbeSession(): FakeProbeSession {
    const session = new FakeProbeSession(this.recorder);
    this.probeSessions.push(session);
    return session;
  }

  async getCaptureSources(options: CaptureOptions): Promise<CaptureSource[]> {
    this.recorder.record('getCaptureSources', options);
    return this.captureSources;
  }

  async openExternal(url: string): Promise<void> {
    this.recorder.record('openExternal', url);
    await this.onOpenExternal(url);
  }

  isOnline(): boolean {
    return this.isConnected;
  }

  /** True once none is left. */
  #closeWindows(): boolean {
    // A window that refuses does not stop the round, so the others are still asked. Windows closed
    // earlier are asked too, which only adds a record.
    for (const window of this.windows) window.close();
    // For an empty list this is true, so an application without windows can quit.
    return this.windows.every((window) => window.isDestroyed());
  }
}
