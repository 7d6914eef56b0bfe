/*
 * Connects an application's sdk to the browser: storage, the PWA, system notifications and the
 * variant's modules. `attach` builds the hooks first, and the page then calls `reserve`,
 * `initialize` and `cleanUp` on the result. `attachPwa` depends on that order, because its runtime
 * exists before there is a page to run it for. One credential store is shared by the storage
 * platform and the import of earlier preferences.
 */
import { getCookie } from '@pelora/utils';

import type { ApplicationSdk } from '../application/createApplicationSdk';
import { throwAggregate } from '../application/facade/collectErrors';
import type { ApplicationPlatformHooks } from '../application/facade/configuration';
import type { CredentialStore } from '../contracts/storage';
import { createCredentialStore } from '../credentials/createCredentialStore';
import type { ApplicationHost } from '../host/ApplicationHost';
import type { ApplicationPageConfig } from '../page/createApplicationPage';
import type { AttachedPieces, NotificationWorkerConfiguration, PagePieces, PwaConfiguration } from '../page/pagePieces';
import { collectErrors } from '../storage/PendingWork';
import { assertLegacyPageAdmissible } from './activation/assertLegacyPageAdmissible';
import { coldImportLegacyPreferences } from './import/coldImportLegacyPreferences';
import { createCallFloatActions } from './modules/CallFloatActions';
import { createPurgatoryAutoConnection } from './modules/createPurgatoryAutoConnection';
import { createSettingsSteps } from './modules/createSettingsSteps';
import { createNetworkSource, NetInfo } from './modules/NetInfo';
import { createSystemNotificationClient } from './notifications/createSystemNotificationClient';
import { createSystemNotifySender } from './notifications/createSystemNotifySender';
import { assertWorkerEnvironment, createPwaBackend } from './pwa/createPwaBackend';
import type { PwaOwner } from './pwa/createPwaCoordinator';
import { createPwaModule } from './pwa/createPwaModule';
import { createPwaRuntime } from './pwa/createPwaRuntime';
import {
  acquirePwaPage,
  findPwaPage,
  releasePwaPage,
  type InitializationReservation,
  type PwaPageRecord,
} from './pwa/pageRecord';
import { PreferencesStorageOwner } from './storage/PreferencesStorageOwner';
import { createStoragePlatform } from './storage/storagePlatform';

const isLive = ({ state }: ApplicationSdk) => state.phase === 'starting' || state.phase === 'running';
/**
 * A suspended application is live but not awake: its PWA stays active, while its notifications
 * don't.
 */
const isAwake = (sdk: ApplicationSdk) => isLive(sdk) && !sdk.state.isSuspended;

/** For `createApplicationPage`, in every variant but the desktop. Passwords live as long as the page. */
export function createWebPieces(): PagePieces {
  const credentials = createCredentialStore({ space: 'connectionSettings', key: undefined });
  return {
    createStorageOwner: ({ variant, ...configuration }) =>
      new PreferencesStorageOwner(variant, configuration, ({ namespace }) =>
        createStoragePlatform(namespace, credentials),
      ),
    attach: (sdk, config) => attach(sdk, config, credentials),
  };
}

function attach(sdk: ApplicationSdk, config: ApplicationPageConfig, credentials: CredentialStore): AttachedPieces {
  const { variant, pwa, storage, systemNotifications } = config;
  // With an external PWA there is no installation, so the PWA module, the reservation and the
  // PWA's cleanups all fall away.
  const installation = pwa === 'external' ? undefined : attachPwa(sdk, pwa);
  const worker = systemNotifications && 'worker' in systemNotifications ? systemNotifications.worker : undefined;
  const client = worker && attachNotificationClient(sdk, worker, storage?.namespace);
  // The configuration brings either a notifier of its own or a worker, for which a client was made
  // above. With neither, this is undefined and no notifications are sent.
  const notifier = systemNotifications && 'initNotify' in systemNotifications ? systemNotifications : client;
  let reservedHost: ApplicationHost | undefined;

  const hooks: ApplicationPlatformHooks = {
    getNetworkSource: createNetworkSource,
    variantFactories: {
      createSettingsSteps,
      createCallFloatActions,
      createPurgatoryAutoConnection,
      createNetInfo: () => new NetInfo(),
      createPwaModule: installation && ((notifications) => createPwaModule(sdk, notifications, installation)),
    },
  };
  // The locale from the cookie and the system notifications are for this variant only.
  if (variant === 'web') {
    hooks.getInitialLocale = () => getCookie('lang');
    hooks.createSendSystemNotify =
      notifier &&
      ((intl) =>
        createSystemNotifySender(notifier, {
          intl,
          isActive: () => isAwake(sdk),
          hasFocus: () => document.hasFocus(),
        }).sendSystemNotify);
  }

  return {
    hooks,
    notifier: client,
    reserve(host) {
      // Noted before the installation reserves, so that `cleanUp` still releases the page for this
      // host if that step throws.
      reservedHost = host;
      installation?.reserve(host);
    },
    async initialize() {
      // An installation takes care of admission when it starts. Without one, a web page has to be
      // checked here, unless a PWA page is already recorded on the window.
      if (installation) await installation.start();
      else if (variant === 'web' && !findPwaPage(window)) {
        const hasStorage = sdk.storage !== undefined;
        await assertLegacyPageAdmissible({
          hasStorage,
          external: pwa === 'external',
          notificationScriptURL: worker?.scriptURL,
        });
      }
      // The import below touches stored preferences, so it has to wait until the page is admitted.
      // Without a page record there is nothing to wait for.
      await findPwaPage(window)?.admitted;
      if (config.migrateLegacyPreferences && pwa !== 'external' && storage)
        await coldImportLegacyPreferences(sdk, pwa, storage.namespace, credentials);
    },
    async cleanUp(leaveHost) {
      // The page is released as the last entry, after the PWA's own cleanups and the host.
      // `reservedHost` is read only when that step runs, so a page that was never reserved skips
      // it.
      const steps = [
        ...(installation?.cleanups ?? []),
        leaveHost,
        () => reservedHost && releasePwaPage(window, reservedHost),
      ];
      throwAggregate(await collectErrors(steps), 'Application page cleanup failed');
    },
  };
}

function attachPwa(sdk: ApplicationSdk, configuration: PwaConfiguration) {
  const isActive = () => isLive(sdk);
  // Filled by `reserve`. The functions below read it when they are called, not when they are made,
  // since the runtime is created earlier.
  let reserved: { page: PwaPageRecord; initialization: InitializationReservation; owner: PwaOwner } | undefined;
  const runtime = createPwaRuntime(sdk, {
    createResource() {
      // Reached if the runtime is started before `reserve`.
      if (!reserved) throw new Error('Application PWA page was not reserved');
      const { page, owner, initialization } = reserved;
      return {
        backend: createPwaBackend({ worker: page.worker, authorization: owner.authorization, isActive }),
        admit: () => initialization.admit(),
      };
    },
    recover: async () => reserved?.owner.recover(),
  });
  // Does nothing before a reservation. Shutdown, a failed start and cleanup all call it, so one
  // reservation may be released more than once.
  const release = (reason: unknown) => reserved?.initialization.release(reason);
  // A shutdown may come while the start is still under way, and the reservation must not be held
  // until the cleanup.
  sdk.lifecycle.onShutdownSync(() => release(new Error('Application PWA startup canceled')));

  return {
    backend: runtime.backend,
    intervalCheckUpdates: configuration.intervalCheckUpdates,
    reserve(host: ApplicationHost) {
      // Comes first, so that an unsuitable environment throws before a page is acquired.
      assertWorkerEnvironment(`${location.origin}/`);
      const page = acquirePwaPage(window, host, configuration);
      reserved = {
        page,
        initialization: page.reserveInitialization(),
        owner: page.coordinator.createOwner({ isActive }),
      };
    },
    start: () =>
      runtime.start().catch((error: unknown) => {
        // Gives the reservation back with the cause of the failure, and then passes the same error
        // on to `initialize`.
        release(error);
        throw error;
      }),
    cleanups: [
      () => release(new Error('Application PWA startup disposed')),
      runtime.dispose,
      () => reserved?.owner.dispose(),
    ],
  };
}

function attachNotificationClient(
  sdk: ApplicationSdk,
  worker: NotificationWorkerConfiguration,
  namespace: string | undefined,
) {
  const {
    lifecycle,
    state: { applicationId, variant },
  } = sdk;
  const client = createSystemNotificationClient({
    worker,
    applicationId,
    variant,
    namespace,
    // Asked anew at each use, so the client follows suspension and shutdown without being told.
    isActive: () => isAwake(sdk),
  });
  // The client's end is tied to the sdk's lifecycle here, which is why `cleanUp` in `attach` has
  // no step for it.
  lifecycle.onShutdownSync(client.stop);
  lifecycle.onSuspend(client);
  lifecycle.onShutdown(client.dispose);
  lifecycle.own(client.dispose);
  return client;
}
