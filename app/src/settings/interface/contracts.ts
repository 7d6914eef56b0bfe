import type { ThemeMode } from '@pelora/sdk';
import type { Locale } from '@pelora/translations';

/** All that the screen knows of the client. A group whose member is absent isn't drawn. */
export type InterfaceSettingsCoreApi = {
  language?: { getLocale(): string; setLocale(locale: Locale): void };
  theme: {
    getMode(): ThemeMode;
    /** Also for a save that an earlier showing of the screen began. */
    isSaving(): boolean;
    setMode(mode: ThemeMode): Promise<void>;
  };
  presentation?: { hasSecondCamMirrored(): boolean; setIsSecondCamMirrored(value: boolean): void };
  onDone(): void;
  onGoBack(): void;
};
