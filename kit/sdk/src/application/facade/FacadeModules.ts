/*
 * Builds the state modules from the restored settings, connects them to the page's ports and binds
 * their snapshots to storage. A suspension goes through `pause`, `resume`, `commit` and
 * `finishResume` in this order; the end goes through `disconnect` and `cleanUp`. All of them share
 * one `FacadeLife`, which tells whether callbacks may still get through. Steps that don't need
 * each other all run, and their errors are thrown together.
 */
import { decodePin } from '@pelora/features';
import { createNotificationsStore, type NotificationsStore } from '@pelora/notifications';
import { catalogs, uiCatalogs } from '@pelora/translations';

import type { Preferences } from '../../preferences/catalogue';
import { toNumericText } from '../../preferences/urlParameters';
import { mergeDefinedEntries } from '../../preferences/validatePreferences';
import type { ApplicationSdk } from '../createApplicationSdk';
import { collectErrors, executeNow, throwAggregate } from './collectErrors';
import type { ApplicationConfig, ApplicationPlatformHooks } from './configuration';
import type { FacadeLife } from './FacadeLife';
import type {
  AppSettingsModule,
  AppStateModule,
  IntlModule,
  KernelFactories,
  RemoteMediaModule,
  VideoPositioningModule,
} from './kernelModules';
import { LocaleControl } from './LocaleControl';
import type { AppStateCoreApi } from './ports';
import { createLocaleContext, restoreSettings } from './restoreSettings';
import type {
  CallFloatActionsModule,
  NetInfoModule,
  PurgatoryAutoConnectionModule,
  PwaModule,
  PwaPauseHandle,
  SettingsStepsModule,
} from './variantModules';

/** Under this name the facade connects its own ports to the application settings. */
const APPLICATION_STATE_OWNER = 'sdk-application-state';

/** Makes the kernel's modules, takes them through the application's pauses, and ends them. */
export class FacadeModules {
  /**
   * A module is undefined until `start` reaches it, and stays so where the variant has none:
   * `screencast` gets no `appState`, and only `web` gets `netInfo`. Pausing and cleaning up must
   * therefore cope with gaps.
   */
  intl?: IntlModule;
  notifications?: NotificationsStore;
  appSettings?: AppSettingsModule;
  videoPositioning?: VideoPositioningModule;
  appState?: AppStateModule;
  remoteMedia?: RemoteMediaModule;
  pwa?: PwaModule;
  settingsSteps?: SettingsStepsModule;
  netInfo?: NetInfoModule;
  callFloatActions?: CallFloatActionsModule;
  purgatoryAutoConnection?: PurgatoryAutoConnectionModule;
  locale?: LocaleControl;

  readonly pictureInPicture;
  readonly appSettingsBindings;
  readonly appStateBinding;

  /** The ports of the start, which the application state has whenever no module connects its own. */
  private basePorts: AppStateCoreApi = {};
  private readonly snapshotBindings: (() => void)[] = [];
  /**
   * Kept from the first `pause` until `finishResume`, so that a repeated pause doesn't pause the
   * store again.
   */
  private notificationsPause?: ReturnType<NotificationsStore['pause']>;
  private pwaPause?: PwaPauseHandle;
  private cleaning?: Promise<void>;

  constructor(
    private readonly sdk: ApplicationSdk,
    private readonly life: FacadeLife,
    private readonly factories: KernelFactories,
    private readonly config: ApplicationConfig,
    private readonly platform: ApplicationPlatformHooks,
  ) {
    const { isRunning, canAttach } = life;
    const { watermark, onlineMode } = config.appSettingsConnections ?? {};
    this.pictureInPicture = factories.createPictureInPictureRequester(platform.requestPictureInPicture);
    this.appSettingsBindings = factories.createAppSettingsBindings({
      // A function, because the store is made only in `start`, after this constructor.
      getStore: () => this.appSettings,
      isRunning,
      canAttach,
      // A port conflicts only with the same port of the start: if the configuration has
      // `onlineMode` alone, new ports with `watermark` are fine and new ports with `onlineMode`
      // are not.
      hasConflict: (ports) => Boolean((watermark && ports.watermark) || (onlineMode && ports.onlineMode)),
    });
    this.appStateBinding = factories.createAppStateBinding({
      getStore: () => this.appState,
      getBase: () => this.basePorts,
      isRunning,
      canAttach,
    });
  }

  start(): void {
    const { config, factories, life, platform } = this;
    const { storage } = this.sdk;
    const { variant } = this.sdk.state;
    const isDesktop = variant === 'desktop';
    /** Making a module runs foreign code, which may have ended the application. */
    const check = () => {
      // A pause stops the start too, since `isActive` is false then as well.
      if (!life.isActive()) throw new Error('Application state start was canceled');
    };
    check();
    const localeContext = createLocaleContext(config, platform);
    const { preferences, runtime } = restoreSettings(variant, config, storage, localeContext);
    check();

    const intl = factories.createIntlStore({
      catalogs,
      uiCatalogs,
      defaultLocale: localeContext.defaultLocale,
      initialLocale: preferences.locale,
    });
    // Stored before the next check, as each module is: if that check throws, `finishCleanUp` still
    // finds the module and destroys it.
    this.intl = intl;
    this.locale = new LocaleControl(life, intl, localeContext, storage, {
      onChangeLocale: variant === 'web' ? undefined : config.intl?.onChangeLocale,
      initLocale: isDesktop ? config.intl?.initLocale : undefined,
    });
    check();
    this.bindSnapshot('locale', () => intl.state.getLocale());
    check();

    const notifications = createNotificationsStore({
      initialState: isDesktop ? preferences.notifications : undefined,
      coreApi: {
        sendSystemNotify: config.notifications?.sendSystemNotify ?? platform.createSendSystemNotify?.(intl.state),
      },
    });
    this.notifications = notifications;
    check();
    this.pwa = platform.variantFactories?.createPwaModule?.(notifications);
    check();
    if (isDesktop) this.bindSnapshot('notifications', () => notifications.state.getSnapshot());
    check();
    // Listening begins before the shell is told the locale, so a change that it sends in answer
    // finds a listener.
    this.locale.followShell();
    check();
    this.locale.tellShell();
    check();

    // `runtime` is spread last and so wins over both the configured and the stored settings.
    const appSettings = factories.createAppSettingsStore({
      initialState: { ...mergeDefinedEntries(config.appSettingsInitialState, preferences.appSettings), ...runtime },
      coreApi: {
        owner: APPLICATION_STATE_OWNER,
        theme: {
          onModeChange: (mode) => {
            if (life.isActive()) config.theme.onModeChange(mode);
          },
        },
      },
    });
    this.appSettings = appSettings;
    check();
    if (variant !== 'screencast') {
      // Needs `appSettings`, whose state is one of the ports, and has to be there before
      // `appState`, which is made with these ports.
      this.basePorts = this.createBasePorts(appSettings);
      this.videoPositioning = factories.createVideoPositioning();
      this.appState = factories.createAppStateStore({ ...config.appState, coreApi: this.basePorts });
    }
    check();
    this.remoteMedia = factories.createRemoteMedia();
    check();
    this.createVariantModules(preferences);
    check();
    this.connectStartPorts();
    check();
    const readSettings = () =>
      isDesktop ? projectAppSettings(appSettings.state.getSnapshot()) : appSettings.state.getSnapshot();
    try {
      // The next start asks which version ran before, however short this run is.
      if (isDesktop) storage?.write('appSettings', readSettings());
    } catch {
      // A full storage is no reason not to start. What else may be wrong comes up when the settings are bound.
    }
    check();
    this.bindSnapshot('appSettings', readSettings);
  }

  /** Runs as soon as the application ends: from here on nothing reaches the modules. */
  disconnect = (): void => {
    // Closed before the steps, so guarded callbacks that they set off are already silent.
    // `finishCleanUp` runs this method again, so each step has to bear a second call.
    this.life.close();
    const errors = collectErrors([
      () => executeNow((callbacks) => this.pwa?.store.executableActions.stop.execute(undefined, callbacks)),
      () => this.notifications?.suspend(),
      () => this.appSettingsBindings.stop(),
      () => this.locale?.stopFollowing(),
      () => this.appStateBinding.stop(),
      () => this.disconnectStartPorts(),
    ]);
    throwAggregate(errors, 'Application state disconnect failed');
  };

  /** Ends the modules, newest first as far as they stand on each other. Every caller gets the same promise. */
  cleanUp = (): Promise<void> => {
    // Not left to `finishCleanUp`, which first waits a turn in which callbacks could still reach
    // the modules.
    this.life.close();
    this.cleaning ??= this.finishCleanUp();
    return this.cleaning;
  };

  async pause(): Promise<void> {
    this.netInfo?.cancelPings();
    this.life.pause();
    const closingWindows = this.pictureInPicture.stop();
    let pausingPwa: Promise<void> | undefined;
    const errors = collectErrors([
      () => {
        // The first pause stores the handle and waits for its `prepared`; a further one finds the
        // handle and retries the preparation. Without a PWA module there is nothing to wait for.
        pausingPwa = this.pwaPause?.retryPreparation() ?? (this.pwaPause = this.pwa?.store.pause())?.prepared;
      },
      () => {
        this.notificationsPause ??= this.notifications?.pause();
      },
      () => this.appSettingsBindings.pause(),
      () => this.locale?.stopFollowing(),
      () => this.appStateBinding.pause(),
      () => this.disconnectStartPorts(),
    ]);
    // The store lists its failures in the handle, where `collectErrors` can't see them.
    errors.push(...(this.notificationsPause?.errors ?? []));
    const keep = (error: unknown) => errors.push(error);
    // Each failure is caught on its own, so one doesn't end the wait for the other.
    await Promise.all([closingWindows.catch(keep), pausingPwa?.catch(keep)]);
    throwAggregate(errors, 'Application state pause failed');
  }

  async resume(): Promise<void> {
    const { pwaPause } = this;
    await pwaPause?.resume();
    // A pause that began during the `await` may have stored a handle of its own, which must stay.
    // If `resume` fails, the old handle stays too.
    if (this.pwaPause === pwaPause) this.pwaPause = undefined;
  }

  /** Runs when every part of the application has resumed. */
  commit = (): void => {
    if (!this.life.isAlive()) return;
    this.life.commit(() => {
      const steps = [
        () => this.appStateBinding.resume(),
        () => this.connectStartPorts(),
        () => this.appSettingsBindings.resume(),
        () => {
          // A commit that failed may have left a subscription, and `followShell` would overwrite
          // its disposer.
          this.locale?.stopFollowing();
          this.locale?.followShell();
        },
      ];
      const errors = collectErrors(
        steps.map((step) => () => {
          if (this.life.isAlive()) step();
        }),
      );
      // Thrown inside `life.commit`, so `isPaused` stays true and the commit can be tried again.
      throwAggregate(errors, 'Application state resume failed');
    });
  };

  /** Makes up for what had to wait until the pause was over. */
  finishResume(): void {
    // Has to follow a successful `commit`, because deferred calls are dropped while the life is
    // inactive. If the shell sent `de` and then `fr` during the commit, only `fr` is left to run
    // here.
    const errors = collectErrors([
      ...this.life.takeDeferredCalls(),
      () => this.appStateBinding.flush(),
      () => {
        // One of the calls above may have paused or ended the application. Then the handle is kept
        // and the notifications stay paused.
        if (!this.life.isActive()) return;
        this.notificationsPause?.resume();
        this.notificationsPause = undefined;
      },
    ]);
    throwAggregate(errors, 'Application state resume effects failed');
  }

  private async finishCleanUp(): Promise<void> {
    // A module may end the application while it is being made: what comes after it has to be there first.
    await Promise.resolve();
    const errors: unknown[] = [];
    await this.pictureInPicture.stop().catch((error: unknown) => errors.push(error));
    // Read after the wait, so it includes modules made meanwhile. `appState` goes before
    // `appSettings`, whose state it uses, and the PWA module before `notifications`, with which it
    // was made.
    const modules = [
      this.remoteMedia,
      this.settingsSteps,
      this.videoPositioning,
      this.netInfo,
      this.callFloatActions,
      this.purgatoryAutoConnection,
      { destroy: () => this.pwa?.dispose() },
      this.appState,
      this.appSettings,
      this.notifications,
      this.intl,
    ];
    const destroyModules = modules.map((module) => () => module?.destroy());
    // Bindings go first, while the stores they read still exist. `disconnect` comes next, because
    // it runs actions of modules that are destroyed after it.
    errors.push(...collectErrors([...this.snapshotBindings.splice(0), this.disconnect, ...destroyModules]));
    throwAggregate(errors, 'Application state cleanup failed');
  }

  private createVariantModules({ purgatoryAutoConnectionSettings: stored }: Partial<Preferences>): void {
    const { variant } = this.sdk.state;
    const factories = this.platform.variantFactories;
    if (variant === 'desktop' || !factories) return;
    this.settingsSteps = factories.createSettingsSteps(variant);
    if (variant !== 'web') return;
    this.netInfo = factories.createNetInfo();
    this.callFloatActions = factories.createCallFloatActions();
    const { pin, ...url } = this.config.purgatoryAutoConnectionUrl ?? {};
    // With conference `12` stored and `56` in the address, `56` is used and the stored PIN is left
    // out. With no usable number in the address, `12` is used, and its PIN too unless the address
    // brings one.
    const conference = toNumericText(url.conference) ?? stored?.conference;
    this.purgatoryAutoConnection = factories.createPurgatoryAutoConnection({
      conference,
      // The stored PIN belongs to the stored conference, and no other is to get it.
      pin: decodePin(pin) ?? (conference === stored?.conference ? stored?.pin : undefined),
    });
  }

  private bindSnapshot(id: 'appSettings' | 'locale' | 'notifications', read: () => unknown): void {
    const unbind = this.sdk.storage?.bindSnapshot(id, read);
    if (unbind) this.snapshotBindings.push(unbind);
  }

  private createBasePorts(appSettings: AppSettingsModule): AppStateCoreApi {
    const { coreApi = {} } = this.config.appState ?? {};
    const { onChangeVisibility, onSuspendedToSleepMode, onResumedFromSleepMode, actionsOrchestrator } = coreApi;
    const { life } = this;
    // The guarded ports follow the spread and so replace the raw ones; a port that isn't
    // configured stays undefined. Only a visibility change is made up for after a pause: a sleep
    // event that comes during `commit` is dropped.
    return {
      ...coreApi,
      appSettingsStore: appSettings.state,
      onChangeVisibility: onChangeVisibility && life.guardSubscription(onChangeVisibility, { isDeferring: true }),
      onSuspendedToSleepMode: onSuspendedToSleepMode && life.guardSubscription(onSuspendedToSleepMode),
      onResumedFromSleepMode: onResumedFromSleepMode && life.guardSubscription(onResumedFromSleepMode),
      actionsOrchestrator: actionsOrchestrator && life.guardKeyboard(actionsOrchestrator),
    };
  }

  private connectStartPorts(): void {
    const ports = this.config.appSettingsConnections ?? {};
    executeNow((callbacks) =>
      this.appSettings?.executableActions.connect.execute(
        {
          ...ports,
          owner: APPLICATION_STATE_OWNER,
          appStateStore: this.appState?.state,
          actionsOrchestrator: ports.actionsOrchestrator && this.life.guardKeyboard(ports.actionsOrchestrator),
        },
        callbacks,
      ),
    );
  }

  private disconnectStartPorts(): void {
    // Does nothing before `appSettings` exists, so a start that broke off early can still be
    // disconnected.
    executeNow((callbacks) =>
      this.appSettings?.executableActions.disconnect.execute(APPLICATION_STATE_OWNER, callbacks),
    );
  }
}

/** A set-up that is given up halfway begins again at the next start, which still tells from which version it came. */
function projectAppSettings(snapshot: ReturnType<AppSettingsModule['state']['getSnapshot']>): object {
  // With `appVersion` 5 and `appVersionPrev` 4, a setup in progress is saved as version 4 without
  // its mode; any other mode is saved unchanged.
  if (snapshot.mode !== 'INITIAL_SETUP') return snapshot;
  const { mode: _mode, ...rest } = snapshot;
  return { ...rest, appVersion: snapshot.appVersionPrev };
}
