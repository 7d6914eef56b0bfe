/*
 * Takes the kernel's facade apart into named parts, ties what is built to the page's lifetime and
 * mounts the React view. Each function takes the parts that it needs and mostly returns those that
 * it provides, so `takeApplication` has to come before the functions that need `application` or
 * `applicationPage`. Kernel state that may be absent is checked once, while it is being taken, and
 * later code uses it without a check. The ending goes through `unloadOrchestrator`: `holdUnload`
 * ties it to the page's shutdown, and `mountRootView` takes the same way out when the view is
 * lost.
 */
import { createCancelableDelay } from '@pelora/async';
import { dropStrayTyping, keepFocus, pressOnce, spareInputMethods, TranslationsContext } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import type { ApplicationFacade, ApplicationPage, DesktopPage, ShutdownReport } from '@pelora/sdk';
import type { ShellApi } from '@pelora/shell-bridge';
import { UnloadOrchestrator } from '@pelora/unload-orchestrator';
import type { IAnyStateTreeNode } from 'mobx-state-tree';
import type { ComponentType, PropsWithChildren, ReactNode } from 'react';
import { createRoot } from 'react-dom/client';

import { CompactFrame, MessagesProvider, wrapNotificationCommands } from '../../shared';
import { construct, constructOwned, constructOwnedModel } from '../ownership';
import type { Needs } from '../parts';
import { createShutdownHookRegistry, type ShutdownHookRegistry } from '../shutdownHooks';
import { StoresProvider } from '../stores/StoresProvider';

/**
 * The kernel's type lets a state be absent. A part is declared without that, because `required`
 * throws before a missing state can become a part.
 */
type KernelState<Name extends keyof ApplicationFacade['state']> = NonNullable<ApplicationFacade['state'][Name]>;
type KernelCommands = ApplicationFacade['commands'];

/**
 * Merges with the declarations of the same interface in other wiring modules, so a part's name
 * must be unique among them or have the same type everywhere.
 */
declare module '../parts' {
  interface Parts extends ShutdownHookRegistry {
    page: DesktopPage;
    shellApi: ShellApi;
    /** The element that the page is drawn into. */
    container: HTMLElement;
    hideInitialLoader: (immediately?: boolean) => void;
    /** Loads the page anew for this cause, which soon ends also an application that hasn't ended in order. */
    startAnew: (cause: unknown, hasEnded: boolean) => Promise<void>;

    unloadOrchestrator: UnloadOrchestrator;
    applicationPage: ApplicationPage;
    /** Taken once: the page refuses to give it from the first moment of a shutdown, while the view is still drawn. */
    application: ApplicationFacade;
    actionsOrchestrator: DesktopPage['actionsOrchestrator'];
    configuration: DesktopPage['configuration'];
    SERVER_ADDRESS: DesktopPage['SERVER_ADDRESS'];
    storage: NonNullable<ApplicationPage['storage']>;

    /** Runs `body` while the application runs, and what it returns at the end. */
    effect: ApplicationPage['bindings']['effect'];
    constructOwned: <Owned extends { destroy(): unknown }>(
      create: () => Owned,
      bind?: (owned: Owned) => () => unknown,
    ) => Owned;
    constructOwnedModel: <Model extends IAnyStateTreeNode>(create: () => Model) => Model;
    /** Neither paused nor ending: only then does the kernel take commands. */
    isRunning: () => boolean;

    appState: KernelState<'appState'>;
    appStateCommands: KernelCommands['appState'];
    closeWorkspaceShareIfRunning: () => void;
    appSettingsState: KernelState<'appSettings'>;
    appSettingsCommands: KernelCommands['appSettings'];
    hasCompletedInitialSetup: () => boolean;
    /** A command of it that fails is logged, so nobody has to await one. */
    notificator: KernelCommands['notifications']['notificator'];
    fireNotificationCommand: (result: unknown) => void;
    notificationsStore: KernelState<'notifications'>;
    intlStore: KernelState<'intl'>;
    getLocale: () => string;
    setLocale: KernelCommands['intl']['setLocale'];
    /**
     * State and commands in one object; `createRemoteMediaStore` tells how they are joined.
     */
    remoteMediaStore: KernelState<'remoteMedia'> & KernelCommands['remoteMedia'];
    requestPictureInPicture: KernelCommands['remoteMedia']['requestPictureInPicture'];

    Providers: ComponentType<PropsWithChildren>;
    Screens: ComponentType;
    /** Draws the whole page, or `content` alone in the page's contexts. */
    show: (content?: ReactNode) => void;
  }
}

/** As long as the shell gives a client that quits. */
const LONGEST_END_MS = 20_000;

const debug = createDebugLogger('application');
const unhandled = createDebugLogger('unhandled', { method: 'warn' });

/**
 * Makes a missing piece of the kernel fail during the wiring, with a message that names it, and
 * not at its first use. Only `undefined` counts as missing: `false`, `0` and an empty string pass.
 */
function required<Value>(value: Value | undefined, problem: string): Value {
  if (value === undefined) throw new Error(problem);
  return value;
}

/**
 * No report at all counts as a failure too, and then the error has an empty list. Otherwise the
 * errors of the report travel on inside the AggregateError.
 */
function assertCompleted(report: ShutdownReport | undefined): void {
  if (report?.status !== 'completed') throw new AggregateError(report?.errors ?? [], 'Application shutdown failed');
}

/** The window goes, or the page is loaded anew, only once the application has ended in order. */
export function holdUnload({ page, shellApi }: Needs<'page' | 'shellApi'>): Needs<'unloadOrchestrator'> {
  const { applicationPage } = page;
  const unloadOrchestrator = new UnloadOrchestrator({
    mode: shellApi.isMocked ? 'browser' : 'desktop',
    // The phase is asked first because `getApplication` is refused once a shutdown has begun. In
    // any phase but 'running' no notice is shown.
    showNotification: async () => {
      if (applicationPage.state.phase === 'running') await page.getApplication().commands.appState.setUnloadingPage();
    },
    // Looks at the report that the last shutdown left. If it isn't completed this throws, and the
    // shell is not told that the clean-up is done.
    closeApp: () => {
      assertCompleted(applicationPage.state.lastShutdown);
      shellApi.sendSessionCleanupComplete();
    },
  });
  // A shutdown gives its outcome as a value, so a report with any status but 'completed' has to be
  // turned into a rejection here for the orchestrator to notice it.
  unloadOrchestrator.on(async () => assertCompleted(await applicationPage.shutdown('user-close')));
  return { unloadOrchestrator };
}

/**
 * Asks the page for the application once and passes the result on as a part, so that later wiring
 * and clean-up don't need to ask again.
 */
export function takeApplication({ page }: Needs<'page'>) {
  const { applicationPage, actionsOrchestrator, configuration, SERVER_ADDRESS } = page;
  const application = page.getApplication();
  const appStateCommands = application.commands.appState;
  // Reads the page's state at each call, so it may be kept and asked at any later time. In phase
  // 'running' with `isSuspended` true the answer is false.
  const isRunning = () => applicationPage.state.phase === 'running' && !applicationPage.state.isSuspended;
  return {
    applicationPage,
    actionsOrchestrator,
    configuration,
    SERVER_ADDRESS,
    application,
    isRunning,
    appState: required(application.state.appState, 'SDK AppState is missing'),
    appStateCommands,
    // Does nothing while the kernel takes no commands. A rejection goes to the debug log, so the
    // caller has nothing to await or catch.
    closeWorkspaceShareIfRunning: () => {
      if (isRunning()) appStateCommands.closeWorkspaceShare().catch(debug.resolveDebugByMessage('closeWorkspaceShare'));
    },
  };
}

/**
 * Fixes the page's root as the owner, so that a part that builds a store only says how to create
 * it and what to bind to it.
 */
export function createOwnership({
  applicationPage: { root, bindings },
}: Needs<'applicationPage'>): Needs<'effect' | 'constructOwned' | 'constructOwnedModel'> {
  return {
    effect: bindings.effect,
    constructOwned: (create, bind) => constructOwned(root, create, bind),
    constructOwnedModel: (create) => constructOwnedModel(root, create),
  };
}

export function createShutdownHooks({ applicationPage }: Needs<'applicationPage'>): ShutdownHookRegistry {
  return createShutdownHookRegistry(applicationPage.lifecycle);
}

export function takeStorage({ applicationPage }: Needs<'applicationPage'>): Needs<'storage'> {
  return { storage: required(applicationPage.storage, 'Desktop dialer requires application storage') };
}

/**
 * Both parts go through one wrapper with the same `hasEnded`. `fireNotificationCommand` wraps a
 * function that returns its argument, so the promise of a command begun elsewhere is treated like
 * one of the notificator's own.
 */
export function takeNotificator({
  application,
  applicationPage,
}: Needs<'application' | 'applicationPage'>): Needs<'notificator' | 'fireNotificationCommand'> {
  // 'starting' is not an end, since the page has yet to run. Every phase other than 'starting' and
  // 'running' counts as ended.
  const hasEnded = () => applicationPage.state.phase !== 'starting' && applicationPage.state.phase !== 'running';
  return {
    notificator: wrapNotificationCommands(application.commands.notifications.notificator, hasEnded),
    fireNotificationCommand: wrapNotificationCommands((result: unknown) => result, hasEnded),
  };
}

/**
 * `getLocale` reads the store at each call, so its holders see a language that is chosen later. A
 * string taken here would stay at the first one.
 */
export function takeLocale({ application }: Needs<'application'>): Needs<'intlStore' | 'getLocale' | 'setLocale'> {
  const intlStore = required(application.state.intl, 'SDK Intl is missing');
  return { intlStore, getLocale: () => intlStore.locale, setLocale: application.commands.intl.setLocale };
}

/**
 * The state becomes the prototype and the commands become own properties, so a read such as
 * `contentedStream` falls through to the live state. A command named like a property of the state
 * would hide that property.
 */
export function createRemoteMediaStore({
  application,
}: Needs<'application'>): Needs<'remoteMediaStore' | 'requestPictureInPicture'> {
  const state = required(application.state.remoteMedia, 'SDK remote media is unavailable');
  const commands = application.commands.remoteMedia;
  // A copy of the state would stand still.
  const remoteMediaStore = Object.create(state, Object.getOwnPropertyDescriptors(commands)) as typeof state &
    typeof commands;
  return { remoteMediaStore, requestPictureInPicture: commands.requestPictureInPicture };
}

export function takeAppSettings({
  application,
}: Needs<'application'>): Needs<'appSettingsState' | 'appSettingsCommands' | 'hasCompletedInitialSetup'> {
  const appSettingsState = required(application.state.appSettings, 'SDK AppSettings is missing');
  return {
    appSettingsState,
    appSettingsCommands: application.commands.appSettings,
    // A function, because the setup mode can end long after the wiring.
    hasCompletedInitialSetup: () => !appSettingsState.isInitialSetupMode,
  };
}

export function takeNotifications({ application }: Needs<'application'>): Needs<'notificationsStore'> {
  return { notificationsStore: required(application.state.notifications, 'SDK Notifications is missing') };
}

export function createRootProviders({
  application,
  storeMap,
  appSettingsState,
}: Needs<'application' | 'storeMap' | 'appSettingsState'>): ComponentType<PropsWithChildren> {
  // Checked outside the component, so missing translations stop the wiring and not a render.
  const translations = required(application.translations, 'SDK translations are missing');
  // The nesting matters: what stands further in can use the contexts around it. The frame is
  // innermost, so both it and the content have the translations, the stores and the messages.
  return ({ children }) => (
    <TranslationsContext value={translations}>
      <StoresProvider stores={storeMap}>
        <MessagesProvider intlStore={storeMap.intlStore}>
          <CompactFrame appSettingsState={appSettingsState}>{children}</CompactFrame>
        </MessagesProvider>
      </StoresProvider>
    </TranslationsContext>
  );
}

/**
 * An error event can come without its `error` object, as with a script of another origin; the
 * message is logged then.
 */
export function logUncaughtErrors({ applicationPage }: Needs<'applicationPage'>): void {
  // The controller itself is handed over as the options of both listeners: `addEventListener`
  // takes its `signal` property from it.
  const listening = new AbortController();
  // One abort takes both listeners off when the page's lifecycle ends.
  applicationPage.lifecycle.own(() => listening.abort());
  // The events themselves have nothing that a log line would show.
  window.addEventListener('error', ({ error, message }) => unhandled('error: event', error ?? message), listening);
  window.addEventListener(
    'unhandledrejection',
    ({ reason }) => unhandled('unhandledrejection: event', reason),
    listening,
  );
}

/** The loader stays until the devices are known and the stored sign-in has been read, or could not be. */
export function connectAppState({
  application,
  mediaDevicesStore,
  hasStartedAuthorizationService,
  hideInitialLoader,
}: Needs<'application' | 'mediaDevicesStore' | 'hasStartedAuthorizationService' | 'hideInitialLoader'>): void {
  application.bindings.connectAppState({ mediaDevicesStore, hasStartedAuthorizationService, hideInitialLoader });
}

/**
 * The view is made last, so that it goes before any store that it shows. A screen that fails takes the whole view with it,
 * and leaves nothing to hang up with.
 */
export function mountRootView({
  applicationPage,
  unloadOrchestrator,
  container,
  startAnew,
  Providers,
  Screens,
}: Needs<
  'applicationPage' | 'unloadOrchestrator' | 'container' | 'startAnew' | 'Providers' | 'Screens'
>): Needs<'show'> {
  // Set by the first loss that is acted on, so that further errors during the ending are reported
  // but don't begin a second one.
  let isLost = false;
  // Reports the cause first, even when nothing else follows. Outside the phase 'running' it stops
  // there, since an ending that is already under way needs no other.
  const handleLoss = (cause: unknown) => {
    reportError(cause);
    if (isLost || applicationPage.state.phase !== 'running') return;
    isLost = true;
    // Both outcomes become a boolean, so a failed ending leads to the new load as well, with
    // `hasEnded` false.
    const ended = unloadOrchestrator.close().then(
      () => true,
      () => false,
    );
    // Bounds the wait for an ending that hangs. If it takes 3 seconds, the race gives its own
    // result and the delay no longer counts; if it would take 25, the race gives false after 20.
    const givenUp = createCancelableDelay(LONGEST_END_MS).then(() => false);
    void Promise.race([ended, givenUp]).then((hasEnded) => {
      // The handlers go first, so that the one from `holdUnload` doesn't hold up the new load.
      unloadOrchestrator.offAll();
      return startAnew(cause, hasEnded);
    });
  };
  // From here on the page is still drawn but takes neither clicks nor focus, so the user can't
  // start anything in an application that is ending.
  applicationPage.lifecycle.onShutdownSync(() => {
    container.inert = true;
  });
  // What each of these four calls returns is handed to the lifecycle, so their effect on the page
  // lasts no longer than the page's application.
  applicationPage.lifecycle.own(keepFocus());
  applicationPage.lifecycle.own(pressOnce());
  applicationPage.lifecycle.own(dropStrayTyping());
  applicationPage.lifecycle.own(spareInputMethods());
  const view = construct(applicationPage.root, (reservation) => {
    // React calls this for an error that no error boundary has caught, and removes the whole tree
    // then.
    const view = createRoot(container, { onUncaughtError: handleLoss });
    return reservation.own(view, () => view.unmount());
  });
  // May be called again: the same root draws the new content in place of the old. The default
  // applies to `undefined` only, so `show()` draws the screens while `show(null)` draws the
  // providers with nothing in them.
  return { show: (content = <Screens />) => view.render(<Providers>{content}</Providers>) };
}
