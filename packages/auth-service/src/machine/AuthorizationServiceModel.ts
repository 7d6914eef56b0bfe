/*
 * Wraps one actor of the authorization machine in a model that MobX can observe. Events go in
 * through `send`, which copies the actor's new snapshot into the volatile `state`, and all views
 * are computed from that snapshot. The views come in three blocks because each block builds on
 * those before it through `self`. The actor lives as long as the model: it starts after creation
 * and stops before destruction.
 */
import { createDebugLogger } from '@pelora/features';
import { types, type Instance } from 'mobx-state-tree';
import { createActor } from 'xstate';

import { isRegularTokenForOrigin, isReserveTokenForOrigin } from '../tokens/origins';
import { isAvailableRegularToken } from '../tokens/regularToken';
import { authorizationMachine, type AuthorizationServiceEvent } from './authorizationMachine';

const log = createDebugLogger('AuthorizationService: Model');

/** The machine's position as observable views. */
export const AuthorizationServiceModel = types
  .model('AuthorizationService')
  .volatile(() => {
    const actor = createActor(authorizationMachine);
    // Before the actor is started its snapshot already shows the initial state `idle`, so the
    // views have something to read from the beginning.
    return { actor, state: actor.getSnapshot() };
  })
  .views((self) => ({
    get isInitializing() {
      return self.state.matches('initializing');
    },
    get isInitFailed() {
      return self.state.matches('initFailed');
    },
    get isReady() {
      return self.state.matches('ready');
    },
    get isCheckingServer() {
      return self.state.matches('checkingServerAvailability');
    },
    get isWaitingServer() {
      return self.state.matches('waitingServerAvailability');
    },
    get isAuthorizing() {
      return self.state.matches('authorizing');
    },
    get isRefreshing() {
      return self.state.matches('refreshingActiveToken');
    },
    get isAuthorized() {
      return self.state.matches('authorized');
    },
    get isBackgroundRefreshIdle() {
      // `backgroundRefresh` is a region inside `authorized`, so `isAuthorized` stays true whatever
      // this region does.
      return self.state.matches({ authorized: { backgroundRefresh: 'idle' } });
    },
    get isUnauthorized() {
      return self.state.matches('unauthorized');
    },
    get isFailed() {
      return self.state.matches('failed');
    },
    get activeAuthorizationKey() {
      return self.state.context.activeAuthorizationKey;
    },
    get authorizationError() {
      return self.state.context.authorizationError;
    },
    get regularAuth() {
      return self.state.context.regular;
    },
    get reserveAuth() {
      return self.state.context.reserve;
    },
  }))
  .views((self) => ({
    get hasIdleOrInitializing() {
      return self.state.matches('idle') || self.isInitializing;
    },
    get hasInFlight() {
      return self.isCheckingServer || self.isWaitingServer || self.isAuthorizing || self.isRefreshing;
    },
    get hasSteadyOrTerminal() {
      return self.isReady || self.isAuthorized || self.isUnauthorized || self.isFailed;
    },
    get isBackgroundRefreshing() {
      return self.isAuthorized && !self.isBackgroundRefreshIdle;
    },
    get canStartNewAuthFlow() {
      return self.isFailed || self.isUnauthorized;
    },
    // Tells whether the same strategy may be tried again. With a password, `INVALID_CREDENTIALS`
    // qualifies and `UNKNOWN` does not. With `oauth` a refresh token must still be there, because
    // the retry has nothing else to work with. Without a strategy the answer is false.
    get isRetryableFailure() {
      const { authorizationStrategy, authorizationError: error, regular } = self.state.context;
      if (authorizationStrategy === 'oauth')
        return error === 'CERTIFICATE_CHECK_FAILED' && regular.exist === 'refreshOnly';
      return (
        authorizationStrategy === 'loginPassword' &&
        (error === 'TOKEN_REFRESH_FAILED' || error === 'INVALID_CREDENTIALS')
      );
    },
    getAvailableRegularAuth: () => (isAvailableRegularToken(self.regularAuth) ? self.regularAuth : undefined),
    hasAvailableRegularAuthByOrigin: (server: string | undefined) => isRegularTokenForOrigin(self.regularAuth, server),
    hasAvailableReserveAuthByOrigin: (server: string | undefined) => isReserveTokenForOrigin(self.reserveAuth, server),
  }))
  .views((self) => ({
    // False in exactly three states: `idle`, `initializing` and `initFailed`.
    get isInitialized() {
      return self.hasInFlight || self.hasSteadyOrTerminal;
    },
    get canRetryAuthorization() {
      // A refused password gives true: the state is `failed`, the key is still known and the error
      // is retryable. `ACTIVE_AUTH_MISSING` gives false although the state is `unauthorized`,
      // because that error is not retryable.
      return self.canStartNewAuthFlow && self.activeAuthorizationKey !== undefined && self.isRetryableFailure;
    },
  }))
  .actions((self) => ({
    /** Observers hear of the step once the actor is done with it, so what they send in turn takes effect at once. */
    send(event: AuthorizationServiceEvent) {
      self.actor.send(event);
      const state = self.actor.getSnapshot();
      // An event that the current state has no transition for leaves the snapshot the same object,
      // so observers aren't woken and nothing is logged.
      if (state === self.state) return;
      self.state = state;
      const { regular, authorizationError: error } = state.context;
      // Only the kind of token is logged, neither the token nor the key, since the key is a hash
      // over the password.
      log('actorStateChanged', { state: state.value, exist: regular.exist, error });
    },
    afterCreate() {
      self.actor.start();
    },
    beforeDestroy() {
      self.actor.stop();
    },
  }));

export type AuthorizationModel = Instance<typeof AuthorizationServiceModel>;
