import { repeatCalls } from '@pelora/async';
import type { Application, ShellWindow } from '@pelora/desktop';

import type { OsInfo } from '../../utils/osInfo';
import { sendToPage } from '../sendToPage';

const SHOW_AND_FOCUS_WINDOW_CALL_LIMIT = 5;
const SHOW_AND_FOCUS_WINDOW_DELAY = 300;

interface Parameters {
  window: ShellWindow;
  application: Pick<Application, 'show' | 'hide'>;
  /** Told before the window's own events, which may come late. */
  onWindowVisibilityChange?: (isVisible: boolean) => void;
  isShowForbidden: () => boolean;
  /** Somebody wants to see the window, which may be in front already. */
  onShowWanted?: () => void;
}

/** Shows and hides the main window. */
export abstract class WindowActionsManagerBase {
  /** Counts the orders to hide: each ends the tries to show that are under way. */
  #hidings = 0;

  constructor(protected readonly parameters: Parameters) {}

  /**
   * Desktops don't always obey at once. Rejects when the window is still not in front after the last try. One that comes by
   * itself, for a call say, isn't `isByUser`: that would take the user to its virtual desktop. Where it can, it also leaves the
   * keyboard to the program in which they are busy.
   */
  async showWindow({ isByUser = true } = {}): Promise<void> {
    const { window, isShowForbidden, onShowWanted } = this.parameters;
    onShowWanted?.();
    const hidings = this.#hidings;
    const isInFront = () => window.isFocused() && window.isVisible() && !window.isMinimized();
    await repeatCalls(() => this.showAndFocusWindow(isByUser), {
      callLimit: SHOW_AND_FOCUS_WINDOW_CALL_LIMIT,
      delay: SHOW_AND_FOCUS_WINDOW_DELAY,
      isFinalResult: (isRaised) => isRaised,
      isComplete: () => isShowForbidden() || hidings !== this.#hidings || isInFront(),
    });
  }

  hideWindow(): Promise<void> {
    this.#hidings += 1;
    return this.hide();
  }

  protected abstract hide(): Promise<void>;

  /** Gives whether there is nothing more to do. */
  protected showAndFocusWindow(isByUser: boolean): boolean {
    const { window } = this.parameters;
    if (!isByUser && window.raise()) {
      this.notifyVisibility(true);
      return true;
    }
    // The page ignores the keys of another program only for a while after it has asked for its window.
    if (!isByUser) sendToPage(window.page, 'comes-by-itself');
    if (window.isMinimized()) window.restore();
    window.show();
    this.notifyVisibility(true);
    this.focusWindow(isByUser);
    return false;
  }

  protected focusWindow(isByUser: boolean): void {
    this.parameters.window.focus({ isByUser });
  }

  protected notifyVisibility(isVisible: boolean): void {
    this.parameters.onWindowVisibilityChange?.(isVisible);
  }
}

class WindowActionsManager extends WindowActionsManagerBase {
  protected async hide(): Promise<void> {
    this.parameters.window.hide();
    this.notifyVisibility(false);
  }
}

/** On macOS an application is shown and hidden as a whole, and a window in full screen can't be hidden. */
class WindowActionsManagerMac extends WindowActionsManagerBase {
  protected async hide(): Promise<void> {
    const { window, application } = this.parameters;
    if (window.isFullScreen())
      await new Promise<void>((resolve) => {
        window.once('leave-full-screen', resolve);
        window.setFullScreen(false);
      });
    window.hide();
    this.notifyVisibility(false);
    application.hide();
  }

  protected override focusWindow(isByUser: boolean): void {
    this.parameters.application.show();
    super.focusWindow(isByUser);
  }
}

export function createWindowActionsManager(
  { isMac }: Pick<OsInfo, 'isMac'>,
  parameters: Parameters,
): WindowActionsManagerBase {
  return isMac ? new WindowActionsManagerMac(parameters) : new WindowActionsManager(parameters);
}
