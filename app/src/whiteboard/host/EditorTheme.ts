/*
 * Keeps the board's theme setting and derives the theme shown from it and the system's preference.
 * Both inputs sit in one MobX observable, so observers follow a choice, the shortcut and the
 * system alike. Later system changes and the shortcut are noticed only from `listen` until its
 * signal aborts.
 */
import type { Theme } from '@pelora/whiteboard-editor/scene';
import { observable, runInAction } from 'mobx';

import { readText, WhiteboardStorageKeys, writeText } from '../local/localEntries';

type ThemeSetting = Theme | 'system';

const { LOCAL_STORAGE_THEME } = WhiteboardStorageKeys;

function readSetting(): ThemeSetting {
  const stored = readText(LOCAL_STORAGE_THEME);
  // Any other stored value, or none, counts as light.
  return stored === 'dark' || stored === 'system' ? stored : 'light';
}

const resolveEditorTheme = (setting: ThemeSetting, isSystemDark: boolean): Theme =>
  setting === 'system' ? (isSystemDark ? 'dark' : 'light') : setting;

/** The board has a theme of its own, whatever the client's is. */
export class EditorTheme {
  readonly #system = matchMedia('(prefers-color-scheme: dark)');
  /**
   * Has to come after `#system`, which its initial value reads.
   */
  readonly #state = observable({ setting: readSetting(), isSystemDark: this.#system.matches });

  get setting(): ThemeSetting {
    return this.#state.setting;
  }

  get shown(): Theme {
    return resolveEditorTheme(this.setting, this.#state.isSystemDark);
  }

  readonly choose = (setting: ThemeSetting): void => {
    runInAction(() => (this.#state.setting = setting));
    writeText(LOCAL_STORAGE_THEME, setting);
  };

  listen(signal: AbortSignal): void {
    const followSystem = () => runInAction(() => (this.#state.isSystemDark = this.#system.matches));
    const toggle = (event: KeyboardEvent) => {
      if (event.code !== 'KeyD' || !event.altKey || !event.shiftKey || event.ctrlKey || event.metaKey) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // Starts from what is seen: 'system' shown as dark becomes a fixed 'light', which no longer
      // follows the system.
      this.choose(this.shown === 'dark' ? 'light' : 'dark');
    };
    this.#system.addEventListener('change', followSystem, { signal });
    // Capturing at the window gets the keys before the elements inside it do.
    window.addEventListener('keydown', toggle, { capture: true, signal });
  }
}
