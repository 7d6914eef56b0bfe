/*
 * Turns the client's API and the store into the props of the interface settings screen. What can
 * change is handed over as functions, so it is read when the view asks and not when the props are
 * built. A group the client lacks comes out undefined.
 */
import { PropsViewBuilder } from '@pelora/framework';
import { ThemeMode } from '@pelora/sdk';
import { LOCALES } from '@pelora/translations';

import type { InterfaceSettingsCoreApi } from './contracts';
import type { InterfaceSettingsStore } from './createInterfaceSettingsStore';

export class InterfaceSettingsPresenter extends PropsViewBuilder<InterfaceSettingsStore> {
  private readonly coreApi: InterfaceSettingsCoreApi;

  constructor({ store, coreApi }: { store: InterfaceSettingsStore; coreApi: InterfaceSettingsCoreApi }) {
    super({ store });
    this.coreApi = coreApi;
  }

  createPropsView() {
    const { language, theme, presentation, onDone, onGoBack } = this.coreApi;
    const { state, executableActions } = this.store;
    return {
      onDone,
      onGoBack,
      language: language && {
        getLocale: () => language.getLocale(),
        setLocale(value: string) {
          // The value arrives as a plain string; one that is not among LOCALES is dropped without
          // a call.
          const locale = LOCALES.find((known) => known === value);
          if (locale) language.setLocale(locale);
        },
      },
      theme: {
        getMode: () => theme.getMode(),
        // The store's machine starts in IDLE, so a save begun by an earlier showing is seen
        // through the port alone.
        isSaving: () => state.hasThemeSaveInProgress() || theme.isSaving(),
        hasError: state.hasThemeSaveFailed,
        onChange(value: string) {
          const mode = Object.values(ThemeMode).find((known) => known === value);
          if (mode) executableActions.setThemeMode.execute(mode);
        },
      },
      presentation: presentation && {
        hasMirroredSecondCam: state.hasMirroredSecondCam,
        setIsSecondCamMirrored: state.setIsSecondCamMirrored,
      },
    };
  }
}

export type InterfaceSettingsView = ReturnType<InterfaceSettingsPresenter['createPropsView']>;
