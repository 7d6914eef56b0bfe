/*
 * Wires an SDK instance, optional variant pieces and an optional facade into one frozen page
 * object. The SDK gets callbacks that close over `refusal` and `attached`, so what `begin` finds
 * out later reaches the SDK's own initialization. `begin` first reserves a place at the window's
 * host, then starts the SDK and settles `ready` with the outcome. Cleanup is handed to the SDK's
 * lifecycle, which also gives up the place at the host.
 */
import { createDeferred } from '@pelora/framework';

import type { ApplicationSdkConfig } from '../application/configuration';
import { createApplicationSdk } from '../application/createApplicationSdk';
import type { ApplicationConfig } from '../application/facade/configuration';
import { createApplicationFacade } from '../application/facade/createApplicationFacade';

import { getApplicationHost } from '../host/ApplicationHost';
import { LegacyCompatibleStorageOwner } from '../storage/LegacyCompatibleStorageOwner';
import { kernelFactories } from '../stores';
import { createBrowserServices, createVisibilitySubscription } from './browserServices';
import { loadWebRtcAdapter } from './loadWebRtcAdapter';
import type { NotificationWorkerConfiguration, PagePieces, PwaConfiguration, SystemNotifier } from './pagePieces';

export interface ApplicationPageConfig extends ApplicationSdkConfig {
  /** "external" where nothing installs the page as an application of its own. */
  pwa: 'external' | PwaConfiguration;
  /** Keeps the preferences where earlier versions of the client kept them. */
  legacyPersistence?: boolean;
  migrateLegacyPreferences?: boolean;
  systemNotifications?: { worker: NotificationWorkerConfiguration } | SystemNotifier;
  /** Whether the application may be suspended now. Without it, always. */
  canSuspend?(): boolean;
  /** Without it the page has no facade. */
  application?: ApplicationConfig;
}

/** Puts the application into a browser page. Nothing starts before `start` is called. */
export function createApplicationPage(config: ApplicationPageConfig, pieces?: PagePieces) {
  assertValidPage(config);
  const { applicationId, variant, storage, legacyPersistence } = config;
  // Set by `begin` and thrown by `initialize`, so that a refused start comes out of `sdk.start()`
  // like other startup failures instead of escaping on its own.
  let refusal: Error | undefined;
  const sdk = createApplicationSdk(
    {
      applicationId,
      variant,
      storage: legacyPersistence ? { namespace: `legacy-compatible:${variant}` } : storage,
    },
    {
      createStorageOwner: (options) =>
        legacyPersistence
          ? new LegacyCompatibleStorageOwner(variant, options.canWrite)
          : pieces?.createStorageOwner(options),
      canSuspend: () => config.canSuspend?.() ?? true,
      initialize: async (): Promise<void> => {
        if (refusal) throw refusal;
        await attached?.initialize();
        await loadWebRtcAdapter();
      },
      subscribeShutdown: (shutdown) => {
        const handlePageHide = ({ persisted }: PageTransitionEvent) => {
          // A persisted page goes into the browser's back/forward cache and may return, so it has
          // to keep running. A shutdown already under way needs no second one.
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
  const attached = pieces?.attach(sdk, config);
  // `leaveHost` is read when the cleanup runs, so it is the function from `host.reserve` if there
  // was a reservation, and otherwise the one that does nothing. Attached pieces decide themselves
  // when to call it.
  sdk.lifecycle.own(() => (attached ? attached.cleanUp(leaveHost) : leaveHost()));

  const begin = async () => {
    try {
      const host = getApplicationHost(window);
      // Reserved before the PWA check below: if that check throws, `leaveHost` is already set and
      // the cleanup still frees the place.
      leaveHost = host.reserve({
        ready: ready.promise,
        isReady: () => sdk.state.phase === 'running',
        suspend: sdk.lifecycle.suspend,
        flush: async () => sdk.storage?.flush(),
      });
      const canBeInstalled = attached && variant === 'web' && storage && config.application;
      if (config.pwa !== 'external' && !canBeInstalled)
        throw new Error('PWA requires a web application with SDK storage');
      attached?.reserve(host);
    } catch (cause) {
      refusal = new Error('Application page startup refused', { cause });
    }
    const result = await sdk.start();
    // Settles the promise given to the host. Any status other than "started" rejects it with the
    // collected errors.
    if (result.status === 'started') ready.resolve();
    else ready.reject(new AggregateError(result.errors, 'Application page startup failed'));
    return result;
  };
  let starting: ReturnType<typeof sdk.start> | undefined;

  // Fills in the browser's visibility subscription where the configuration brings none. A given
  // `onChangeVisibility`, such as the desktop shell's, stays, and a screencast is left without the
  // default. The configuration passed in is copied, not changed.
  const withVisibility = ({ appState, ...rest }: ApplicationConfig): ApplicationConfig => {
    if (variant === 'screencast') return { appState, ...rest };
    const { onChangeVisibility = createVisibilitySubscription(sdk), ...coreApi } = appState?.coreApi ?? {};
    return { ...rest, appState: { ...appState, coreApi: { ...coreApi, onChangeVisibility } } };
  };
  // The hooks of the attached pieces are spread last, so they replace the two browser defaults of
  // the same name.
  const application =
    config.application &&
    createApplicationFacade(sdk, withVisibility(config.application), kernelFactories, {
      requestPictureInPicture: kernelFactories.requestPictureInPictureNative,
      // The list may be empty, and then the single `navigator.language` stands in for it.
      getBrowserLocales: () => (navigator.languages.length > 0 ? navigator.languages : [navigator.language]),
      ...attached?.hooks,
    });

  return Object.freeze({
    ...sdk,
    application,
    browser: createBrowserServices(sdk, attached?.notifier),
    // Replaces the `start` that came with the spread. Up to and including "running", repeated
    // calls share one promise, so the host is reserved once. In any later phase the SDK answers
    // itself, since the remembered result would still say "started".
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
}: ApplicationPageConfig): void {
  const isSwitch = (value: unknown) => value === undefined || typeof value === 'boolean';
  const isExternal = pwa === 'external';
  if (!isSwitch(legacyPersistence)) throw new TypeError('Legacy persistence must be boolean');
  // The desktop passes: it has a facade, `pwa: 'external'`, no `storage` and no migration.
  // Changing one of these four makes the page throw before an SDK exists.
  if (legacyPersistence && (!application || storage || !isExternal || migrateLegacyPreferences)) {
    throw new TypeError(
      'Legacy persistence requires an external PWA application without namespaced storage or migration',
    );
  }
  if (!isSwitch(migrateLegacyPreferences)) throw new TypeError('Legacy preferences migration must be boolean');
  // Migration needs a PWA and `storage`, which legacy persistence forbids, so the two switches
  // cannot both be on.
  if (migrateLegacyPreferences && (variant !== 'web' || isExternal || !storage || !application)) {
    throw new TypeError('Legacy preferences migration requires a web application with PWA and storage');
  }
}
