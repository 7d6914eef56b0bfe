/**
 * What differs by platform. Ask before you call: an operation whose capability is false fails with
 * `CapabilityError`, it never does nothing.
 */
export interface Capabilities {
  /**
   * `hide()` takes the window off the screen and the taskbar. Where false it minimises, say because the desktop shows
   * no tray from which the window could come back. May change while the client runs.
   */
  readonly hiddenWindows: boolean;
  /** `createWindow` more than once in the life of the client. */
  readonly severalWindows: boolean;
  /** `createTray`. The icon appears once the desktop has a place for it. */
  readonly tray: boolean;
  readonly notifications: boolean;
  /** `power.startDisplayBlocker`. */
  readonly displayBlocker: boolean;
  /** `application.setMenu` and `window.setMenu`: a menu bar. */
  readonly menuBar: boolean;
  /** `page.showMenu`. Where false, the page keeps the menu that the platform gives it. */
  readonly contextMenu: boolean;
  readonly dockMenu: boolean;
  readonly messageBox: boolean;
  /** `window.setProgress`. */
  readonly taskbarProgress: boolean;
  readonly alwaysOnTop: boolean;
  /** `application.setLoginItem`: starting with the user's session. */
  readonly loginItem: boolean;
  /** `shortcuts.register`: keys that work while another application has the focus. */
  readonly systemShortcuts: boolean;
  /** `page.openDevTools`. */
  readonly devTools: boolean;
}

export class CapabilityError extends Error {
  override readonly name = 'CapabilityError';
  constructor(readonly capability: keyof Capabilities) {
    super(`This platform has no ${capability}`);
  }
}
