import { createDeferred } from '@pelora/framework';

import type { ApplicationSdkConfig } from '../application/configuration';
import { createApplicationSdk } from '../application/createApplicationSdk';
import type { ApplicationConfig } from '../application/facade/configuration';
import { createApplicationFacade } from '../application/facade/createApplicationFacade';
import { createMissingPieceError } from '../application/missingPiece';
import { getApplicationHost } from '../host/ApplicationHost';
import { LegacyCompatibleStorageOwner } from '../storage/LegacyCompatibleStorageOwner';
import { kernelFactories } from '../stores';
import { createBrowserServices, createVisibilitySubscription } from './browserServices';
import { loadWebRtcAdapter } from './loadWebRtcAdapter';

export interface ApplicationPageConfig extends ApplicationSdkConfig {
  /** "external" where nothing installs the page as an application of its own. */
  pwa: 'external' | object;
  /** Keeps the preferences where earlier versions of the client kept them. */
  legacyPersistence?: boolean;
  migrateLegacyPreferences?: boolean;
  systemNotifications?: object;
  /** Whether the application may be suspended now. Without it, always. */
  canSuspend?(): boolean;
  /** Without it the page has no facade. */
  application?: ApplicationConfig;
}

/** Puts the application into a browser page. Nothing starts before `start` is called. */
export function createApplicationPage(config: ApplicationPageConfig) {
  assertValidPage(config);
  const { applicationId, variant, storage, legacyPersistence } = config;
  let refusal: Error | undefined;
  const sdk = createApplicationSdk(
    {
      applicationId,
      variant,
      storage: legacyPersistence ? { namespace: `legacy-compatible:${variant}` } : storage,
    },
    {
      createStorageOwner: ({ canWrite }) =>
        legacyPersistence ? new LegacyCompatibleStorageOwner(variant, canWrite) : undefined,
      canSuspend: () => config.canSuspend?.() ?? true,
      initialize: () => {
        if (refusal) throw refusal;
        return loadWebRtcAdapter();
      },
      subscribeShutdown: (shutdown) => {
        const handlePageHide = ({ persisted }: PageTransitionEvent) => {
          if (persisted || sdk.state.phase === 'shutting-down') return;
          // Whoever waits for the page's end is gone with the page.
          shutdown('page-unload').catch(() => {});
        };
        window.addEventListener('pagehide', handlePageHide);
        return () => window.removeEventListener('pagehide', handlePageHide);
      },
    },
  );

  const ready = createDeferred();
  let leaveHost = () => {};
  sdk.lifecycle.own(() => leaveHost());

  const begin = async () => {
    try {
      leaveHost = getApplicationHost(window).reserve({ ready: ready.promise });
      if (config.pwa !== 'external') throw new Error('PWA requires a web application with SDK storage');
    } catch (cause) {
      refusal = new Error('Application page startup refused', { cause });
    }
    const result = await sdk.start();
    if (result.status === 'started') ready.resolve();
    else ready.reject(new AggregateError(result.errors, 'Application page startup failed'));
    return result;
  };
  let starting: ReturnType<typeof sdk.start> | undefined;

  const withVisibility = ({ appState, ...rest }: ApplicationConfig): ApplicationConfig => {
    const { onChangeVisibility = createVisibilitySubscription(sdk), ...coreApi } = appState?.coreApi ?? {};
    return { ...rest, appState: { ...appState, coreApi: { ...coreApi, onChangeVisibility } } };
  };
  const application =
    config.application &&
    createApplicationFacade(sdk, withVisibility(config.application), kernelFactories, {
      requestPictureInPicture: kernelFactories.requestPictureInPictureNative,
      getBrowserLocales: () => (navigator.languages.length > 0 ? navigator.languages : [navigator.language]),
    });

  return Object.freeze({
    ...sdk,
    application,
    browser: createBrowserServices(sdk),
    start: () => {
      const isOver = sdk.state.phase !== 'created' && sdk.state.phase !== 'starting' && sdk.state.phase !== 'running';
      if (isOver) return sdk.start();
      starting ??= begin();
      return starting;
    },
  });
}

export type ApplicationPage = ReturnType<typeof createApplicationPage>;
export type ApplicationFacade = NonNullable<ApplicationPage['application']>;

function assertValidPage({
  variant,
  pwa,
  storage,
  application,
  legacyPersistence,
  migrateLegacyPreferences,
  systemNotifications,
}: ApplicationPageConfig): void {
  const isSwitch = (value: unknown) => value === undefined || typeof value === 'boolean';
  const isExternal = pwa === 'external';
  if (!isSwitch(legacyPersistence)) throw new TypeError('Legacy persistence must be boolean');
  if (legacyPersistence && (!application || storage || !isExternal || migrateLegacyPreferences)) {
    throw new TypeError(
      'Legacy persistence requires an external PWA application without namespaced storage or migration',
    );
  }
  if (!isSwitch(migrateLegacyPreferences)) throw new TypeError('Legacy preferences migration must be boolean');
  if (migrateLegacyPreferences && (variant !== 'web' || isExternal || !storage || !application)) {
    throw new TypeError('Legacy preferences migration requires a web application with PWA and storage');
  }
  if (migrateLegacyPreferences) throw createMissingPieceError('the import of earlier preferences into the web page');
  if (systemNotifications) throw createMissingPieceError("the web page's notification worker");
}
