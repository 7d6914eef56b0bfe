/*
 * Starts the desktop client: stored settings are prepared synchronously, then the application is
 * built and started in the background. `startDesktopPage` returns the page at once, while `run`
 * carries it through the start, the document's language and the main module. A
 * `ConnectionStateBox` links the two halves: the facade's configuration takes its questions from
 * it, and the main module supplies the store that answers them later. `getApplication` gives the
 * facade out while the application is running and throws otherwise.
 */
import { disableDebugChannels, setConsoleLogging } from '@pelora/features';
import type { ShellApi } from '@pelora/shell-bridge';
import { LOCALES } from '@pelora/translations';
import { getParameter, hasSupportedFullScreen } from '@pelora/utils';

import type { ApplicationConfig } from '../application/facade/configuration';
import { createActionOrchestratorsFromDocumentEvents, type KeyboardActionsOrchestrator } from '../keyboard';
import { mendStoredSnapshots } from '../migration/mendStoredSnapshots';
import { migrateLegacyCacheVersion } from '../migration/migrateLegacyCacheVersion';
import { normalizeThemeMode } from '../preferences/appSettings';
import { HOTKEYS } from '../stores';
import { createBuildConfiguration, getServerAddress, type BuildConfiguration } from './buildConfiguration';
import { BUILD_VALUES } from './buildValues';
import { ConnectionStateBox } from './ConnectionStateBox';
import { createApplicationPage, type ApplicationFacade } from './createApplicationPage';
import { importProvidedSettings } from './importProvidedSettings';

export interface DesktopPageOptions {
  shellApi: ShellApi;
  /** Variables of the build's environment: those that begin with VITE_ replace the build's own values. */
  environment?: Readonly<Record<string, unknown>>;
  /** Called once the application runs. It gets all that the kernel has to offer. */
  loadMainModule(page: DesktopPage): unknown;
  /** Called when it never will. */
  onFailure?(error: unknown): void;
}

/**
 * Derived from the factory, so a member added to its returned object appears here by itself.
 */
export type DesktopPage = ReturnType<typeof createDesktopPage>;

/**
 * Brings the stored settings up to date and starts the application of the page. What is wrong with the settings is thrown
 * at once; what fails later ends the application and is told in the console.
 */
export function startDesktopPage({
  shellApi,
  environment,
  loadMainModule,
  onFailure,
}: DesktopPageOptions): DesktopPage {
  // Spread last, so a variable from `environment` wins over a build value of the same name.
  // Leaving `environment` out changes nothing.
  const configuration = createBuildConfiguration({ ...BUILD_VALUES, ...environment });
  setConsoleLogging(configuration.DEBUG);
  disableDebugChannels();

  // The page's first script has set the theme that is stored.
  const defaultSettings = { themeMode: normalizeThemeMode(document.documentElement.dataset.theme), hotkeys: HOTKEYS };
  // These steps come before `createDesktopPage` because the import reads and writes `localStorage`
  // directly, and an application already running could hold older values. An error here leaves the
  // function before anything has been started.
  migrateLegacyCacheVersion();
  mendStoredSnapshots();
  importProvidedSettings(shellApi, defaultSettings);

  const page = createDesktopPage(shellApi, configuration, defaultSettings);
  // Not awaited: the caller has the page before it runs. `run` has already logged the error when
  // it arrives here, and without `onFailure` it goes no further.
  run(page, loadMainModule).catch((error: unknown) => onFailure?.(error));
  return page;
}

async function run(page: DesktopPage, loadMainModule: DesktopPageOptions['loadMainModule']): Promise<void> {
  const { applicationPage } = page;
  try {
    const result = await applicationPage.start();
    // `start` reports a failure as a result. Throwing turns it into the same path as a failing
    // main module, so both end in the shutdown below.
    if (result.status !== 'started') throw new AggregateError(result.errors, 'Desktop SDK startup failed');
    // Has to follow a successful start, as `getApplication` throws in other phases. It precedes
    // the main module, which thus finds the document's language already set.
    followLanguage(page);
    // Awaited so that a rejected promise from the main module also reaches the `catch`, not just a
    // synchronous error.
    await loadMainModule(page);
  } catch (error) {
    // It may be ending already, and then has its own report.
    await applicationPage.shutdown().catch(() => {});
    // Logged after the shutdown has settled, so whoever reacts to the message finds the
    // application already ended.
    console.error('Desktop startup failed', error);
    throw error;
  }
}

/** Names the language of the whole document: dialogs, menus and messages stand outside the frame of the screens. */
export function followLanguage({
  applicationPage,
  getApplication,
}: Pick<DesktopPage, 'applicationPage' | 'getApplication'>): void {
  const { translations } = getApplication();
  // A facade without translations leaves the document's `lang` attribute as it is.
  if (!translations) return;
  const showLanguage = () => {
    document.documentElement.lang = translations.getLocale();
  };
  // Owned by the lifecycle, so the subscription ends with the application.
  applicationPage.lifecycle.own(translations.subscribe(showLanguage));
  // The subscription is there for later changes. This call shows the locale restored at the start,
  // for example "de" from a stored `lang`.
  showLanguage();
}

/**
 * Creates the connection box and the keyboard orchestrator first, since the facade's configuration
 * refers to both. The orchestrator is made outside the SDK and is therefore handed to the
 * lifecycle for disposal.
 */
function createDesktopPage(shellApi: ShellApi, configuration: BuildConfiguration, defaultSettings: object) {
  const connectionState = new ConnectionStateBox();
  const actionsOrchestrator = createActionOrchestratorsFromDocumentEvents();
  const applicationPage = createApplicationPage({
    applicationId: 'pelora-desktop-client',
    variant: 'desktop',
    pwa: 'external',
    legacyPersistence: true,
    // Overrides the default of a page, which may be suspended at any time.
    canSuspend: () => false,
    application: createFacadeConfig({
      shellApi,
      configuration,
      defaultSettings,
      connectionState,
      actionsOrchestrator,
    }),
  });
  applicationPage.lifecycle.own(() => actionsOrchestrator.dispose());
  return Object.freeze({
    applicationPage,
    actionsOrchestrator,
    configuration,
    SERVER_ADDRESS: getServerAddress(configuration),
    setConnectionStateStore: connectionState.set,
    getApplication: (): ApplicationFacade => {
      const { application, state } = applicationPage;
      // Checked at each call, so a page kept beyond the shutdown stops giving out the facade even
      // though the object still exists.
      if (state.phase === 'running' && application) return application;
      throw new Error('Application SDK must start before application modules');
    },
  });
}

function createFacadeConfig({
  shellApi,
  configuration: { LOCALE = '', PREVIEW_VERSION },
  defaultSettings,
  connectionState,
  actionsOrchestrator,
}: {
  shellApi: ShellApi;
  configuration: BuildConfiguration;
  defaultSettings: object;
  connectionState: ConnectionStateBox;
  actionsOrchestrator: KeyboardActionsOrchestrator;
}): ApplicationConfig {
  const appVersion = shellApi.getAppVersion();
  // The connection store does not exist yet when this is built. `ask` gives a stand-by question
  // that is answered from whatever `setConnectionStateStore` supplies later.
  const connectionStateStore = { state: { hasIncomingAvailable: connectionState.ask('hasIncomingAvailable') } };
  // The two conditional spreads leave their keys out entirely when the shell lacks the ability:
  // `...(false && {…})` adds nothing. Without `isAvailableAlwaysOnTopInCall`, for example, neither
  // the question about a call nor the sender is passed on.
  return {
    theme: {
      onModeChange: (mode) => {
        // The same attribute from which `startDesktopPage` takes its default theme.
        document.documentElement.dataset.theme = mode;
      },
    },
    appSettingsInitialState: { ...defaultSettings, appVersion },
    restore: { appVersion, locale: { defaultLocale: LOCALE, supportedLocales: LOCALES } },
    intl: { onChangeLocale: shellApi.onChangeLocale, initLocale: shellApi.initLocale },
    notifications: { sendSystemNotify: shellApi.sendSystemNotify },
    appSettingsConnections: {
      userConnectionStateStore: connectionStateStore,
      actionsOrchestrator,
      ...(shellApi.isAvailableAutoRun && { sendIsAutorunToShell: shellApi.sendAutorunChanged }),
      ...(shellApi.isAvailableAlwaysOnTopInCall && {
        hasCallInProgress: connectionState.ask('hasCallInProgress'),
        sendIsAlwaysOnTopInCallToShell: shellApi.sendSetAlwaysOnTop,
      }),
    },
    appState: {
      initialState: {
        // Started with the computer, the client stays in the background.
        isVisible: !getParameter('isRunnedAuto'),
        componentsManager: {
          isPreviewVersion: PREVIEW_VERSION,
          isAvailableStats: true,
          isAvailableReplaceBackgroundVideoMode: !shellApi.isWindows7,
        },
      },
      environment: { hasSupportedFullScreen },
      coreApi: {
        onChangeVisibility: shellApi.onChangeVisibility,
        onSuspendedToSleepMode: shellApi.onSuspendedToSleepMode,
        onResumedFromSleepMode: shellApi.onResumedFromSleepMode,
        connectionStateStore,
        actionsOrchestrator,
        fullscreen: {
          type: 'shell',
          activateFullscreenMode: shellApi.activateFullscreenMode,
          deactivateFullscreenMode: shellApi.deactivateFullscreenMode,
        },
        fullscreenHotKeyConditions: [connectionState.ask('hasActiveStream'), connectionState.ask('hasActiveCall')],
      },
    },
  };
}
