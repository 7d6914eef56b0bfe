import type { createNotificationsStore } from '@pelora/notifications';

import type { LocaleContext } from '../../preferences/locale';
import type { RestoreInputs } from '../../preferences/restorePreferences';
import type { IntlModule, PictureInPictureNative } from './kernelModules';
import type {
  AppSettingsStartPorts,
  AppStateCoreApi,
  AppStateEnvironment,
  AppStateInitialState,
  Subscribe,
} from './ports';
import type { NetworkSource, VariantFactories } from './variantModules';

export type SendSystemNotify = NonNullable<
  NonNullable<NonNullable<Parameters<typeof createNotificationsStore>[0]>['coreApi']>['sendSystemNotify']
>;

/** What one page tells the kernel about itself and the shell around it. */
export interface ApplicationConfig {
  /** Shows a theme on the page. */
  theme: { onModeChange(mode: string): void };
  /** Settings of a first run. */
  appSettingsInitialState?: Record<string, unknown>;
  restore?: Omit<RestoreInputs, 'variant' | 'persisted' | 'locale'> & { locale?: Partial<LocaleContext> };
  /** The language of the shell: told to the page, and taken over from it. */
  intl?: { onChangeLocale?: Subscribe<string>; initLocale?(locale: string): void };
  notifications?: { sendSystemNotify?: SendSystemNotify };
  appSettingsConnections?: AppSettingsStartPorts;
  appState?: { initialState?: AppStateInitialState; environment?: AppStateEnvironment; coreApi?: AppStateCoreApi };
  /** From the address of the web page: the waiting room of this conference is passed with this PIN. */
  purgatoryAutoConnectionUrl?: { conference?: string; pin?: string };
}

/** What any browser page gives the kernel. */
export interface ApplicationPlatformHooks {
  requestPictureInPicture?: PictureInPictureNative;
  /** The language that the user asked for, where one can tell before the settings are read. */
  getInitialLocale?(): string | undefined;
  /** In the user's own order. */
  getBrowserLocales?(): readonly string[];
  getNetworkSource?(): NetworkSource;
  /** For a page without a shell that could show them. */
  createSendSystemNotify?(intl: IntlModule['state']): SendSystemNotify;
  variantFactories?: VariantFactories;
}
