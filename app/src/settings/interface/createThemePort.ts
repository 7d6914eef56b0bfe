import type { ThemeMode } from '@pelora/sdk';
import { observable, runInAction } from 'mobx';

import type { InterfaceSettingsCoreApi } from './contracts';

/** One for the page: it counts the saves that are under way, which outlive the screen. */
export function createThemePort(
  state: { readonly themeMode: ThemeMode },
  commands: { setThemeMode(mode: ThemeMode): Promise<unknown> },
): InterfaceSettingsCoreApi['theme'] {
  const saves = observable.box(0);
  const count = (change: number) => runInAction(() => saves.set(saves.get() + change));
  return {
    getMode: () => state.themeMode,
    isSaving: () => saves.get() > 0,
    async setMode(mode) {
      count(1);
      try {
        await commands.setThemeMode(mode);
      } finally {
        count(-1);
      }
    },
  };
}
