/*
 * Ties the Quillo store to the rest of the app through two bindings that can be started, stopped
 * and restarted. One signs the store in and out as the user's authorization changes; the other
 * passes the store's availability on to the navigation route.
 */
import { createDebugLogger } from '@pelora/features';
import { reaction } from 'mobx';

import { type NavigationStore, QUILLO_ROUTE } from '../../navigation';
import type { QuilloStore } from './QuilloStore';

type Binding = Record<'start' | 'stop' | 'restart', () => void>;

const logFailure = createDebugLogger('Quillo').resolveDebugByMessage('failed to log in');

/** While it is started, the store is signed in with the user's access token. */
export function bindQuilloLogin({
  quilloStore,
  getAvailableRegularAuth,
}: {
  quilloStore: QuilloStore;
  getAvailableRegularAuth: () => { origin: string; accessToken: { token: string } } | undefined;
}): Binding {
  let unwatch: (() => void) | undefined;
  const start = () => {
    unwatch?.();
    // Fires at once for an authorization that is there already, then whenever a different value is
    // returned. The earlier reaction is disposed of first, so a second `start` doesn't leave two
    // of them logging in.
    unwatch = reaction(
      getAvailableRegularAuth,
      (auth) => {
        if (auth) quilloStore.login({ accessToken: auth.accessToken.token, serverUrl: auth.origin }).catch(logFailure);
        else quilloStore.logout();
      },
      { fireImmediately: true },
    );
  };
  const stop = () => {
    unwatch?.();
    // The logout also voids a login still under way.
    quilloStore.logout();
  };
  const restart = () => {
    stop();
    start();
  };
  return { start, stop, restart };
}

/** While it is started, the bar offers Quillo whenever the build has it and the store is signed in. */
export function bindQuilloRoute({
  quilloStore,
  appState,
  navigationStore,
}: {
  quilloStore: QuilloStore;
  appState: { componentsManager: { hasAvailableQuillo(): boolean } };
  navigationStore: NavigationStore;
}): Binding {
  let unsubscribe: (() => void) | undefined;
  const offer = (isAvailable: boolean) => {
    const route = navigationStore.getRouteById(QUILLO_ROUTE.id);
    if (isAvailable && appState.componentsManager.hasAvailableQuillo()) route?.makeAvailable();
    else route?.makeNotAvailable();
  };
  const start = () => {
    unsubscribe?.();
    // The event reports changes and not the present state, so that is applied by hand first.
    offer(quilloStore.hasAvailable());
    unsubscribe = quilloStore.on('availableChange', offer);
  };
  const stop = () => {
    unsubscribe?.();
    offer(false);
  };
  // `start` drops the old subscription and applies the current state itself, so no `stop` is
  // needed in between.
  return { start, stop, restart: start };
}
