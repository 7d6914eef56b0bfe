/*
 * Builds the kernel for a browser tab and, on request, the page that lets the desktop's root work
 * on it. `createWebPage` comes first; `createRootPage` needs the kernel's storage, application and
 * texts, and throws while one of them is absent. Both share `connectionState`: the kernel gets its
 * questions from the beginning, while the store that answers them is set later, through the page.
 * Until `allowSuspension` is called, `canSuspend` refuses each pause.
 */
import { AppMode, type ApplicationFacade, type DesktopPage } from '@pelora/sdk';
import {
  BUILD_VALUES,
  ConnectionStateBox,
  createActionOrchestratorsFromDocumentEvents,
  createApplicationPage,
  createBuildConfiguration,
  createSystemNotifySender,
  createWebPieces,
  getServerAddress,
  HOTKEYS,
  readUrlConnectionParameters,
} from '@pelora/sdk/web';
import type { ShellApi } from '@pelora/shell-bridge';
import { LOCALES } from '@pelora/translations';
import { hasSupportedFullScreen } from '@pelora/utils';
import { reaction } from 'mobx';

import { createRootStorage } from './createRootStorage';
import { createTabShellApi } from './createTabShellApi';
import { deferEffects } from './deferEffects';
import { STORAGE_NAMESPACE } from './storageNamespace';
import type { AddressParameters } from './takeAddress';

/**
 * The kernel gets it twice, as the worker of the notifications and as a script that serves nothing
 * else, so both places must name the same one.
 */
const NOTIFICATION_WORKER = '/notification-worker.js';

const WEB_BUILD_VALUES = {
  ...BUILD_VALUES,
  // The page has come from its server.
  VITE_SERVER_HOST: undefined,
  VITE_LOCAL_PORT: undefined,
  VITE_ALLOW_AUTH_FORM: 'true',
  VITE_INTERVAL_CHECK_UPDATES_PWA: '60000',
};

/**
 * Empty when the page has no such tag.
 */
const readBuildId = () => document.querySelector<HTMLMetaElement>('meta[name="pelora-build"]')?.content ?? '';

/** The kernel as a browser tab needs it. Nothing starts yet. */
export function createWebPage({ pin, ...url }: AddressParameters, environment: Readonly<Record<string, unknown>>) {
  // The environment is spread last and wins: a `VITE_ALLOW_AUTH_FORM` of 'false' there replaces
  // the 'true' above.
  const configuration = createBuildConfiguration({ ...WEB_BUILD_VALUES, ...environment });
  const SERVER_ADDRESS = getServerAddress(configuration);
  const actionsOrchestrator = createActionOrchestratorsFromDocumentEvents();
  const connectionState = new ConnectionStateBox();
  // There is no store yet. `ask` gives a function, which can be handed over now and called once
  // `setConnectionStateStore` has brought the store.
  const connectionStateStore = { state: { hasIncomingAvailable: connectionState.ask('hasIncomingAvailable') } };
  // `ask` is passed here without its object, as `set` is further down, so neither may rely on the
  // `this` of its call.
  const inUse = (['hasIncomingAvailable', 'hasCallInProgress', 'hasActiveCall', 'hasActiveStream'] as const).map(
    connectionState.ask,
  );
  // A root can't be put together during a pause.
  let isRootIdle = () => false;

  // `canSuspend` reads `kernel`, which has no value until this call returns. `isRootIdle` is asked
  // first and is false for so long, so an early question never gets as far as `kernel`.
  const kernel = createApplicationPage(
    {
      applicationId: 'pelora-web-client',
      variant: 'web',
      storage: { namespace: STORAGE_NAMESPACE },
      migrateLegacyPreferences: true,
      pwa: {
        worker: { scriptURL: '/application-worker.js' },
        buildId: readBuildId(),
        applicationBaseURL: '/',
        intervalCheckUpdates: configuration.INTERVAL_CHECK_UPDATES_PWA ?? Number.NaN,
        notificationOnlyScriptURLs: [NOTIFICATION_WORKER],
      },
      systemNotifications: { worker: { scriptURL: NOTIFICATION_WORKER } },
      // A page whose storage is blocked would never come back from a pause.
      canSuspend: (): boolean => isRootIdle() && !inUse.some((has) => has()) && kernel.storage?.state.phase === 'ready',
      application: {
        theme: {
          onModeChange: (mode) => {
            document.documentElement.dataset.theme = mode;
          },
        },
        appSettingsInitialState: { hotkeys: HOTKEYS, mode: AppMode.WORKSPACE },
        restore: { url, locale: { defaultLocale: configuration.LOCALE ?? '', supportedLocales: LOCALES } },
        purgatoryAutoConnectionUrl: { conference: url.conference, pin },
        appSettingsConnections: { userConnectionStateStore: connectionStateStore, actionsOrchestrator },
        appState: {
          initialState: {
            componentsManager: {
              isPreviewVersion: configuration.PREVIEW_VERSION,
              isAllowAuthForm: configuration.ALLOW_AUTH_FORM,
              isAvailableStats: true,
              isAvailableReplaceBackgroundVideoMode: true,
            },
          },
          environment: { hasSupportedFullScreen },
          coreApi: {
            connectionStateStore,
            actionsOrchestrator,
            syncPWA: true,
            fullscreen: { type: 'document' },
            fullscreenHotKeyConditions: [connectionState.ask('hasActiveStream'), connectionState.ask('hasActiveCall')],
          },
        },
      },
    },
    createWebPieces(),
  );
  // It was made outside the kernel, and ends with it only because it is handed over here.
  kernel.lifecycle.own(() => actionsOrchestrator.dispose());
  // While the page is paused, `inert` keeps clicks and focus from the whole body. The reaction
  // runs on a change only, not for the value at the start.
  kernel.lifecycle.own(
    reaction(
      () => kernel.state.isSuspended,
      (isSuspended) => (document.body.inert = isSuspended),
    ),
  );

  /** For the kernel that runs: the page as the root knows it from the desktop. */
  function createRootPage(): { page: DesktopPage; shellApi: ShellApi; conference: string | undefined } {
    const { storage, application: facade } = kernel;
    // This result is for the root's settings, where stored values count; `given` is for the
    // conference to offer, which only the address may name. With 100 stored and none in the
    // address, nothing is offered.
    const restored = readUrlConnectionParameters(url, { connectionSettings: storage?.read('connectionSettings') });
    // What is stored has the conference of an earlier visit too.
    const given = readUrlConnectionParameters(url);
    const intl = facade?.state.intl;
    // After this check both results are known to have a `value`, and the three others to exist.
    if (!storage || !facade || !intl || restored.status === 'invalid' || given.status === 'invalid')
      throw new Error('The web page has no settings to start with');
    const { connectionSettings } = restored.value;

    // Here the kernel refuses to move the pictures by itself.
    const application: ApplicationFacade = {
      ...facade,
      bindings: { ...facade.bindings, connectVideoPositioning: () => async () => {} },
    };
    // A login is kept only if its profile names exactly this address, so it must be the same one
    // that the root gets as `SERVER_ADDRESS`.
    const rootStorage = createRootStorage(storage, {
      connectionSettings,
      serverAddress: SERVER_ADDRESS,
      anonymousName: configuration.ANONYMOUS_DISPLAY_NAME,
      availableAuthForm: configuration.ALLOW_AUTH_FORM,
    });
    // The kernel keeps its own application, storage and bindings; only the root sees the replaced
    // ones. The spread takes the values of this moment, so a getter of the kernel would be read
    // once, here.
    const page = {
      applicationPage: {
        ...kernel,
        application,
        storage: rootStorage,
        bindings: { ...kernel.bindings, effect: deferEffects(kernel) },
      },
      actionsOrchestrator,
      configuration,
      SERVER_ADDRESS,
      setConnectionStateStore: connectionState.set,
      // Must give the same object as `applicationPage.application`: the kernel's own still has the
      // binding that is replaced above.
      getApplication: () => application,
    };
    const notifySender = createSystemNotifySender(kernel.browser, {
      intl,
      // A function, since a value taken here would be out of date after the first pause.
      isActive: () => kernel.state.phase === 'running' && !kernel.state.isSuspended,
      hasFocus: () => document.hasFocus(),
    });
    return {
      page,
      shellApi: createTabShellApi(notifySender, connectionState.ask('hasCallInProgress')),
      conference: given.value.connectionSettings.conference,
    };
  }

  return {
    kernel,
    configuration,
    createRootPage,
    /** From now on an update may pause the page, while no call or stream is on and `isIdle` holds. */
    allowSuspension: (isIdle: () => boolean) => void (isRootIdle = isIdle),
  };
}
