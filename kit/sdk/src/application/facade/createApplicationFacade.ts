/*
 * Builds the frozen object through which the page reads and drives the kernel. The call itself
 * only registers handlers with the SDK lifecycle; the modules are made when the SDK starts, so
 * what is handed out here looks its module up at the moment of use instead of capturing it. State
 * getters give undefined while a module is absent, commands throw or reject, and connections pass
 * a guard that admits one source at a time or go to the bindings of the two big stores. All of
 * them work on the same FacadeModules and FacadeLife.
 */
import type { NotificationsStore } from '@pelora/notifications';
import { reaction } from 'mobx';

import type { ApplicationSdk } from '../createApplicationSdk';
import { APP_SETTINGS_COMMAND_NAMES, APP_STATE_COMMAND_NAMES } from './commandNames';
import { bindCommands, createNotificationsCommands } from './commands';
import type { ApplicationConfig, ApplicationPlatformHooks } from './configuration';
import { FacadeLife } from './FacadeLife';
import { FacadeModules } from './FacadeModules';
import type { KernelFactories, PictureInPictureRequest, RemoteMediaModule } from './kernelModules';
import type { AppSettingsModulePorts, AppStateModulePorts } from './ports';
import { createSingleConnection } from './singleConnection';
import type { EffectiveConnectionType, SettingsStepsSources } from './variantModules';

/** What the modules have to show, with all that the ones in use offer beyond the facade's own needs. */
interface FacadeState<Factories extends KernelFactories> {
  readonly intl?: ReturnType<Factories['createIntlStore']>['state'];
  readonly notifications?: NotificationsStore['state'];
  readonly appSettings?: ReturnType<Factories['createAppSettingsStore']>['state'];
  readonly appState?: ReturnType<Factories['createAppStateStore']>['state'];
  readonly remoteMedia?: ReturnType<Factories['createRemoteMedia']>['state'];
  readonly videoPositioning?: ReturnType<Factories['createVideoPositioning']>['view'];
  /**
   * The modules from here on have no factory in KernelFactories, so their types come from
   * FacadeModules. NonNullable removes the undefined of a module that is not there, and the
   * optional mark puts it back on the field.
   */
  readonly pwa?: NonNullable<FacadeModules['pwa']>['store']['state'];
  readonly settingsSteps?: NonNullable<FacadeModules['settingsSteps']>['state'];
  readonly netInfo?: NonNullable<FacadeModules['netInfo']>['state'];
  readonly callFloatActions?: NonNullable<FacadeModules['callFloatActions']>['state'];
  readonly purgatoryAutoConnection?: NonNullable<FacadeModules['purgatoryAutoConnection']>['state'];
}
/**
 * Parameters of type never[] let a factory match whatever it takes, since function parameters are
 * checked the other way round.
 */
type ActionsOf<Factory extends (...parameters: never[]) => { executableActions: object }> =
  ReturnType<Factory>['executableActions'];

/**
 * The kernel as the rest of the page knows it: the state of its modules to read, commands to change it, and bindings through
 * which the page's own stores take part. It has to exist before the application starts.
 */
export function createApplicationFacade<Factories extends KernelFactories>(
  sdk: ApplicationSdk,
  config: ApplicationConfig,
  factories: Factories,
  platform: ApplicationPlatformHooks = {},
) {
  // The start handler registered below makes the modules, so it has to be in place before the SDK
  // leaves this phase. An SDK that has already been shut down is refused here as well.
  if (sdk.state.phase !== 'created') throw new Error('Application state must be configured before SDK start');
  const life = new FacadeLife(sdk.state);
  const modules = new FacadeModules(sdk, life, factories, config, platform);

  const { lifecycle } = sdk;
  // commit, like cleanUp and disconnect below, is passed as a bare reference and must work without
  // being called on modules; pause and resume keep their receiver through the arrows.
  lifecycle.onSuspend({ suspend: () => modules.pause(), resume: () => modules.resume(), commit: modules.commit });
  lifecycle.own(
    reaction(
      () => sdk.state.isSuspended,
      () => {
        // The reaction runs on both edges of isSuspended, though not when it is set up, so this
        // check picks the changes after which a resume may be finished.
        if (life.isActive()) modules.finishResume();
      },
    ),
  );
  // cleanUp is registered here and again as the last shutdown step, so it has to bear a second
  // call.
  lifecycle.own(modules.cleanUp);
  // Runs in the synchronous part of the shutdown, before the caller can await anything. The
  // modules themselves live on until the step ordered last, so the other steps can still read
  // them.
  lifecycle.onShutdownSync(modules.disconnect);
  lifecycle.onShutdown(modules.cleanUp, { order: 'last' });
  lifecycle.onStart(() => modules.start());

  // The life check comes first, so a stopped SDK is reported as not running and not as lacking a
  // module. The given problem is left for a running SDK that has no such module, for instance
  // because of its variant.
  const requireModule = <Module>(module: Module | undefined, problem: string): Module => {
    life.assertRunning();
    if (!module) throw new Error(problem);
    return module;
  };
  const requireIntl = () => requireModule(modules.intl, 'Application locale is unavailable');
  const requireNetInfo = () => requireModule(modules.netInfo, 'Application network information is unavailable');
  // Made once, outside the returned object: the guard against a second connection lives in this
  // function, and making it anew for each call would let every call through.
  const connectSteps = createSingleConnection(sdk, life, 'settings steps', () =>
    modules.settingsSteps?.createObserver(),
  );
  // The outer call happens while the facade is being built, when there is no remote media yet, so
  // the module is looked up only in the inner function. Failures are thrown synchronously here,
  // unlike those of the async commands.
  const runOnMedia =
    <Name extends keyof RemoteMediaModule['commands']>(name: Name) =>
    (...parameters: Parameters<RemoteMediaModule['commands'][Name]>): void => {
      const { commands } = requireModule(modules.remoteMedia, 'Remote media is unavailable');
      // TypeScript can't tie the parameters to the command of the same name, hence the wider
      // signature. The call still goes through commands, so the method keeps its receiver.
      (commands[name] as (...parameters: unknown[]) => void)(...parameters);
    };

  return Object.freeze({
    bindings: Object.freeze({
      // The two stores take ports from several modules, so their own bindings decide what may be
      // connected together, not the single connection guard.
      connectAppSettings: (ports: AppSettingsModulePorts) => modules.appSettingsBindings.connect(ports),
      connectAppState: (ports: AppStateModulePorts) => modules.appStateBinding.connect(ports),
      connectRemoteMedia: createSingleConnection(sdk, life, 'remote media', () =>
        modules.remoteMedia?.createObserver(),
      ),
      connectVideoPositioning: createSingleConnection(sdk, life, 'video positioning', () =>
        sdk.state.variant === 'desktop' ? modules.videoPositioning?.createObserver() : undefined,
      ),
      // An observer takes one sources value, so both arguments are folded into one object.
      connectSettingsSteps: (sources: SettingsStepsSources, checkpoint?: () => void) =>
        connectSteps({ sources, checkpoint }),
      /** Its argument is called once, when the network is first known. */
      connectNetInfo: createSingleConnection<(() => void) | void>(sdk, life, 'network information', () => {
        const { netInfo } = modules;
        const source = platform.getNetworkSource?.();
        // There is nothing to follow unless both the module and a network source of the platform
        // exist.
        if (!netInfo || !source) return undefined;
        // Kept outside the returned function: running the same observer again after a pause finds
        // the flag still set, while a new connection begins with a fresh one.
        let isKnown = false;
        return (onConnected, onError) =>
          netInfo.observe(source, onError, () => {
            if (isKnown) return;
            // Set before the callback runs, so that a callback that throws or leads back here is
            // not called again.
            isKnown = true;
            if (onConnected) onConnected();
          });
      }),
      connectCallFloatActions: createSingleConnection(
        sdk,
        life,
        'call float actions',
        () => modules.callFloatActions?.observeAvailability,
      ),
      connectPurgatoryAutoConnection: createSingleConnection(
        sdk,
        life,
        'purgatory auto connection',
        () => modules.purgatoryAutoConnection?.observe,
      ),
    }),

    /** The texts of the interface. Absent before the start, like everything below. */
    get translations() {
      // This is the interface channel of the locale module; state.intl carries the application
      // channel.
      return modules.intl?.translations;
    },

    state: Object.freeze({
      // Freezing fixes the set of getters, not what they return, so each read sees the present
      // module. Spreading this object would keep the values of one moment.
      get intl() {
        return modules.intl?.state;
      },
      get notifications() {
        return modules.notifications?.state;
      },
      get appSettings() {
        return modules.appSettings?.state;
      },
      get appState() {
        return modules.appState?.state;
      },
      get remoteMedia() {
        return modules.remoteMedia?.state;
      },
      get videoPositioning() {
        return modules.videoPositioning?.view;
      },
      get pwa() {
        return modules.pwa?.store.state;
      },
      get settingsSteps() {
        return modules.settingsSteps?.state;
      },
      get netInfo() {
        return modules.netInfo?.state;
      },
      get callFloatActions() {
        return modules.callFloatActions?.state;
      },
      get purgatoryAutoConnection() {
        return modules.purgatoryAutoConnection?.state;
      },
    }) as FacadeState<Factories>,

    commands: Object.freeze({
      appSettings: bindCommands(
        APP_SETTINGS_COMMAND_NAMES,
        sdk,
        () =>
          requireModule(modules.appSettings, 'Application settings are unavailable').executableActions as ActionsOf<
            Factories['createAppSettingsStore']
          >,
      ),
      appState: bindCommands(
        APP_STATE_COMMAND_NAMES,
        sdk,
        () =>
          requireModule(modules.appState, 'Application state is unavailable for this variant')
            .executableActions as ActionsOf<Factories['createAppStateStore']>,
      ),
      notifications: createNotificationsCommands(
        sdk,
        () => requireModule(modules.notifications, 'Application notifications are unavailable'),
        () => requireIntl().state,
      ),
      intl: Object.freeze({
        /** Takes the supported locale that serves the wanted one. */
        setLocale: async (wanted: string): Promise<void> => {
          // Looked up inside the async function, so a missing module or a stopped SDK rejects the
          // promise instead of throwing.
          const { setLocale } = requireIntl().executableActions;
          // The resolved locale may differ from the wanted one: 'vi' becomes 'vi-VN'. Without a
          // locale module the wanted text is used as it is.
          const locale = modules.locale?.resolve(wanted, 'Invalid application locale') ?? wanted;
          await sdk.commands.run(setLocale, locale);
          // The SDK may have been paused or shut down during the await, so the shell is told only
          // if the facade is still active.
          if (life.isActive()) modules.locale?.tellShell();
        },
      }),
      pwa: bindCommands(
        ['skipUpdate'],
        sdk,
        () => requireModule(modules.pwa, 'Application PWA is unavailable').store.executableActions,
      ),
      callFloatActions: bindCommands(
        ['setActive'],
        sdk,
        () =>
          requireModule(modules.callFloatActions, 'Application call float actions are unavailable for this variant')
            .executableActions,
      ),
      netInfo: Object.freeze({
        // These commands are async so that the error of requireNetInfo arrives as a rejection.
        setType: async (type: EffectiveConnectionType) => requireNetInfo().setType(type),
        setOffline: async () => requireNetInfo().setOffline(),
        setConnecting: async () => requireNetInfo().setConnecting(),
        setOnline: async () => requireNetInfo().setOnline(),
        pingServer: async (ping: () => unknown) => requireNetInfo().pingServer(ping),
      }),
      remoteMedia: Object.freeze({
        requestPictureInPicture: async (request: PictureInPictureRequest) => {
          // The requester is not optional like the other modules, so only the life has to be
          // checked.
          life.assertRunning();
          return modules.pictureInPicture.request(request);
        },
        setMediaStreams: runOnMedia('setMediaStreams'),
        toggleMainStream: runOnMedia('toggleMainStream'),
        toggleContentedStream: runOnMedia('toggleContentedStream'),
        restoreState: runOnMedia('restoreState'),
        setAvailableContentedStream: runOnMedia('setAvailableContentedStream'),
        setNotAvailableContentedStream: runOnMedia('setNotAvailableContentedStream'),
      }),
    }),
  });
}
