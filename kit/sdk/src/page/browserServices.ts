/*
 * Ties browser features to the life of the application: page visibility, notifications, the
 * service channel and keyboard actions. Sources are made on first use, shared afterwards and given
 * up through the lifecycle. The visibility subscription already works while the application
 * starts, whereas the services refuse every call unless it is running and not suspended.
 */
import { createSdkServiceChannel, type SdkServiceChannel } from '@pelora/service-channel';

import type { ApplicationSdk } from '../application/createApplicationSdk';
import type { Subscribe } from '../application/facade/ports';
import { createVisibilitySource, type VisibilitySource } from '../host/createVisibilitySource';
import { createManagedActionOrchestratorsFromDocumentEvents, type KeyboardActionsOrchestrator } from '../keyboard';
import type { SystemNotificationService, SystemNotifier } from './pagePieces';

/** Tells at once whether the page is seen, and then each change. */
export function createVisibilitySubscription({ state, lifecycle }: ApplicationSdk): Subscribe<boolean> {
  let source: VisibilitySource | undefined;
  const getSource = () => {
    if (!source) {
      // Counts as active during the start too, since listeners may subscribe before the
      // application runs.
      const created = createVisibilitySource(document, () => state.phase === 'starting' || state.phase === 'running');
      lifecycle.own(() => created.dispose());
      source = created;
    }
    return source;
  };
  return (listener) => {
    const { subscribe, getState } = getSource();
    const unsubscribe = subscribe(({ isVisible }) => listener(isVisible));
    try {
      listener(getState().isVisible);
    } catch (error) {
      // The caller never receives the unsubscribe function when its listener throws on this first
      // call, so the subscription has to be undone here.
      unsubscribe();
      throw error;
    }
    return unsubscribe;
  };
}

/** What the page has to offer beside the kernel, while the application runs. */
export function createBrowserServices({ state, lifecycle }: ApplicationSdk, notifier?: SystemNotifier) {
  // Evaluated anew on each call, so services handed out earlier also notice a suspension or
  // shutdown.
  const isRunning = () => state.phase === 'running' && !state.isSuspended;
  const assertRunning = () => {
    if (!isRunning()) throw new Error('Application SDK is not running');
  };
  let visibility: VisibilitySource | undefined;
  // Registered before any source exists. It reads the variable only when it runs, so it reaches
  // the current source, even one made after an earlier was disposed, and does nothing when there
  // is none.
  lifecycle.own(() => visibility?.dispose());
  let keyboard: KeyboardActionsOrchestrator | undefined;
  lifecycle.own(() => keyboard?.dispose());
  let serviceChannel: SdkServiceChannel | undefined;

  return Object.freeze({
    initNotify: async (): Promise<SystemNotificationService> => {
      assertRunning();
      if (!notifier) throw new Error('Managed notification worker is not configured');
      const service = await notifier.initNotify();
      // The application may have stopped or been suspended while the notifier was working, and the
      // service must not be handed out then.
      assertRunning();
      return service;
    },
    getServiceChannel: (): SdkServiceChannel => {
      assertRunning();
      // The channel gets the means to register its own cleanup, so none is registered for it here,
      // unlike for the keyboard and visibility.
      const sdk = { isActive: isRunning, addDisposer: lifecycle.own, onStart: lifecycle.onStart };
      serviceChannel ??= createSdkServiceChannel(sdk, ['msg_in']);
      return serviceChannel;
    },
    getKeyboardService: (): KeyboardActionsOrchestrator => {
      assertRunning();
      keyboard ??= createManagedActionOrchestratorsFromDocumentEvents({ document, isActive: isRunning });
      return keyboard;
    },
    /** One source for all, until somebody disposes it. */
    getVisibilitySource: (): VisibilitySource => {
      assertRunning();
      if (visibility) return visibility;
      const source = createVisibilitySource(document, isRunning);
      visibility = {
        ...source,
        dispose: () => {
          // Forgotten before it is disposed, so the next request makes a fresh source instead of
          // returning a dead one.
          visibility = undefined;
          source.dispose();
        },
      };
      return visibility;
    },
  });
}
