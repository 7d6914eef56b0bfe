/*
 * Restores a window's bounds and maximised flag from the settings, then writes them back as the
 * window changes. The constructor settles the state at once, so a caller can create the window
 * from `windowState` and hand it to `track` afterwards. From there each system's `follow` decides
 * which events count and how much of the window's report replaces the stored state.
 */
import type { Display, ShellWindow } from '@pelora/desktop';

import type { OsInfo } from '../../utils/osInfo';
import type { SettingsStore } from '../settings';
import { type InitialSizes, restoreWindowState, type WindowState } from './restoreWindowState';

interface Parameters {
  windowName: string;
  settings: SettingsStore;
  sizes: InitialSizes;
  displays: readonly Display[];
}

/** Remembers where a window is, and puts it there again at the next start. */
export abstract class WindowStateKeeperAbstract {
  #windowState: WindowState;
  #trackedWindow: ShellWindow | undefined;

  constructor(private readonly parameters: Parameters) {
    const { settings, sizes, displays } = parameters;
    // Parameter properties are assigned before the constructor's body runs, so `#key` can already
    // read the window's name here.
    this.#windowState = restoreWindowState(settings.get(this.#key), sizes, displays);
    // Written back at once, so that the settings agree with the keeper even if the stored
    // placement was refused and the window never moves.
    settings.set(this.#key, this.#windowState);
  }

  get windowState(): WindowState {
    return this.#windowState;
  }

  setState(state: WindowState): void {
    this.#windowState = state;
    this.parameters.settings.set(this.#key, state);
  }

  /** Follows the window from here on. */
  track(window: ShellWindow): void {
    // Set before `follow` runs, since `subscribe` and `readWindow` reach the window through
    // `trackedWindow`, which throws until then.
    this.#trackedWindow = window;
    this.follow(window);
  }

  protected get trackedWindow(): ShellWindow {
    if (!this.#trackedWindow) throw new Error('No window is tracked yet');
    return this.#trackedWindow;
  }

  protected abstract follow(window: ShellWindow): void;

  protected readWindow(): WindowState {
    return { ...this.trackedWindow.getBounds(), isMaximized: this.trackedWindow.isMaximized() };
  }

  protected subscribe(listener: () => void): (() => void)[] {
    // Gives one remover for each of the three events. A subclass that never stops following can
    // drop them.
    return (['resize', 'move', 'close'] as const).map((name) => this.trackedWindow.on(name, listener));
  }

  get #key(): string {
    return `windowState.${this.parameters.windowName}`;
  }
}

/** Windows moves a window that is not in use by itself, so only the one in use is followed. */
class WindowStateKeeperForWindows extends WindowStateKeeperAbstract {
  #removals: (() => void)[] = [];

  protected follow(window: ShellWindow): void {
    // Without a stored position the window's actual one is taken now, so that `comeBack` has a
    // place to return to.
    if (this.windowState.x === undefined || this.windowState.y === undefined) this.#takeState();
    const unsubscribe = () => {
      // `splice(0)` empties the list as it hands over the removers, so a hide that follows a blur
      // finds nothing left to remove.
      for (const remove of this.#removals.splice(0)) remove();
    };
    const subscribe = () => {
      // Show and focus can both arrive for the same window. Removing the old listeners first keeps
      // them from piling up.
      unsubscribe();
      this.#removals = this.subscribe(() => this.#takeState());
    };
    const comeBack = () => {
      const { x, y, width, height } = this.windowState;
      window.setBounds({ ...(x !== undefined && { x }), ...(y !== undefined && { y }), width, height });
      subscribe();
    };
    window.on('focus', subscribe);
    window.on('blur', unsubscribe);
    window.on('hide', unsubscribe);
    window.on('show', comeBack);
    window.on('restore', comeBack);
  }

  #takeState(): void {
    const state = this.readWindow();
    const { isMaximized } = state;
    // While minimised, the window keeps its stored bounds and only the flag is renewed, so
    // `comeBack` still has the former place.
    this.setState(this.trackedWindow.isMinimized() ? { ...this.windowState, isMaximized } : state);
  }
}

/** A maximised window on macOS keeps the bounds that it will come back with. */
class WindowStateKeeperForMac extends WindowStateKeeperAbstract {
  protected follow(): void {
    this.subscribe(() => {
      const state = this.readWindow();
      const { isMaximized } = state;
      // The flag asked here is the one stored by the previous event, not the one just read. Once
      // it is true, later events change nothing but the flag.
      this.setState(this.windowState.isMaximized ? { ...this.windowState, isMaximized } : state);
    });
  }
}

class WindowStateKeeperLinux extends WindowStateKeeperAbstract {
  protected follow(): void {
    // Every event stores what the window reports, with no exception for a maximised or minimised
    // one.
    this.subscribe(() => this.setState(this.readWindow()));
  }
}

export function createWindowStateKeeper(
  { isWin, isMac }: Pick<OsInfo, 'isWin' | 'isMac'>,
  parameters: Parameters,
): WindowStateKeeperAbstract {
  if (isWin) return new WindowStateKeeperForWindows(parameters);
  // `isLinux` isn't asked: whatever is neither Windows nor macOS gets the Linux keeper.
  return isMac ? new WindowStateKeeperForMac(parameters) : new WindowStateKeeperLinux(parameters);
}
