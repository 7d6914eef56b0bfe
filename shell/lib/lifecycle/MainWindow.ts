import type { ShellWindow } from '@pelora/desktop';
import { type Deferred, deferred } from '@pelora/utils';

export interface WindowTools {
  window: ShellWindow;
  windowActionsManager: { showWindow(): Promise<void>; hideWindow(): Promise<void> };
}

/** Holds the main window while there is one, and lets others wait for it. */
export class MainWindow {
  #tools: Deferred<WindowTools> = deferred();
  #window: ShellWindow | undefined;

  get window(): ShellWindow | undefined {
    return this.#window;
  }

  getWindowTools(): Promise<WindowTools> {
    return this.#tools.promise;
  }

  hasResolved(): boolean {
    return this.#window !== undefined;
  }

  resolve(tools: WindowTools): void {
    this.#window = tools.window;
    this.#tools.resolve(tools);
  }

  /** The window is gone. Who waited for it goes on waiting. */
  clear(): void {
    this.#window = undefined;
    this.#tools = deferred();
  }
}
