/*
 * Builds the PWA store of a web application from its stored value, and binds that value to the SDK
 * storage. The questions for installation and update go through one gate, whose promise chain lets
 * each start only when the one before has settled. A store that isn't active right after its
 * creation is disposed of, and the failure is thrown.
 */
import type { NotificationsStore } from '@pelora/notifications';
import { when } from 'mobx';

import type { ApplicationSdk } from '../../application/createApplicationSdk';
import type { PwaModule } from '../../application/facade/variantModules';
import type { PwaBackend, PwaConfirmation } from './contracts';
import { createPwaManager } from './createPwaManager';

type Question = { show(): Promise<void>; hide(): void };

/**
 * Makes questions that are asked only while the application is awake, and one after another: they share their place on the
 * screen, and one that is pushed out of it counts as declined.
 */
function createGatedConfirmations(
  { state }: Pick<ApplicationSdk, 'state'>,
  notifications: Pick<NotificationsStore, 'state'>,
) {
  const isLive = () => state.phase === 'starting' || state.phase === 'running';
  const isAwake = () => !state.isSuspended && notifications.state.phase === 'running';
  let turn: Promise<unknown> = Promise.resolve();

  return (question: Question): PwaConfirmation => {
    let generation = new AbortController();
    let isShown = false;

    const assertWanted = (signal: AbortSignal) => {
      if (signal.aborted || !isLive() || !isAwake()) throw new Error('Application PWA confirmation canceled');
    };
    const waitUntilReady = async (signal: AbortSignal) => {
      // The wait also ends when the application does, so it can't hang. An abort is swallowed here
      // because the next line turns each of these cases into the same error.
      if (!signal.aborted) await when(() => isAwake() || !isLive(), { signal }).catch(() => {});
      assertWanted(signal);
    };
    const ask = async (signal: AbortSignal) => {
      await waitUntilReady(signal);
      // Checked again because a hide or a suspension may slip in before this await continues.
      assertWanted(signal);
      isShown = true;
      await question.show().finally(() => (isShown = false));
      // A question that went away through hide or suspension also ends its show. Throwing here
      // keeps that apart from an answer.
      assertWanted(signal);
    };

    return {
      waitUntilReady: () => waitUntilReady(generation.signal),
      show() {
        // The signal is taken at the call and not when the turn comes, so hide also cancels a
        // question that still waits in the chain.
        const { signal } = generation;
        const answer = turn.then(() => ask(signal));
        // The chain goes on with a copy that can't reject, so a canceled question doesn't take
        // down those behind it. The caller still gets the failure.
        turn = answer.catch(() => {});
        return answer;
      },
      hide() {
        generation.abort();
        // An aborted controller stays aborted, so a later show needs a new one.
        generation = new AbortController();
        if (isShown && notifications.state.phase === 'running') question.hide();
      },
    };
  };
}

export function createPwaModule(
  sdk: ApplicationSdk,
  notifications: NotificationsStore,
  { backend, intervalCheckUpdates }: { backend: PwaBackend; intervalCheckUpdates: number },
): PwaModule {
  const { storage } = sdk;
  if (sdk.state.variant !== 'web' || !storage) throw new Error('PWA requires a web application with SDK storage');
  const gate = createGatedConfirmations(sdk, notifications);
  const { confirmInstallApp, confirmUpdate } = notifications.notificator.uncontrolled.pwa;
  const store = createPwaManager({
    initialState: storage.read('pwaState'),
    intervalCheckUpdates,
    onStateChange: () => storage.flush(),
    coreApi: { backend, confirmInstall: gate(confirmInstallApp), confirmUpdate: gate(confirmUpdate) },
  });

  let unbind: (() => void) | undefined;
  const dispose = () => {
    // The binding reads the state of the store, so it ends first. It is undefined when the startup
    // failed before binding.
    unbind?.();
    store.destroy();
  };
  try {
    if (store.state.phase !== 'active') throw new Error('Application PWA startup failed', { cause: store.state.error });
    unbind = storage.bindSnapshot('pwaState', () => store.state.value);
    storage.write('pwaState', store.state.value);
  } catch (error) {
    dispose();
    throw error;
  }
  return { store, dispose };
}
