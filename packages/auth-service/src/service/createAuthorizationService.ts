import { Store } from '@pelora/framework';

import type { AuthorizationService, AuthorizationState } from '../contracts';
import { AuthorizationOperationService } from '../flows/AuthorizationOperationService';
import { AuthorizationServerApi, type AuthorizationServerOptions } from '../flows/AuthorizationServerApi';
import { AuthorizationServiceModel, type AuthorizationModel } from '../machine/AuthorizationServiceModel';
import { AuthorizationAction, RequestProfileAccessToken } from './actions';
import type { AuthorizationCoreApi, AuthorizationDependencies } from './dependencies';
import {
  CanActivateProfileWithoutAuthorizationGuard,
  CanLogoutProfileGuard,
  CanStartAuthorizationGuard,
  CanStopAuthorizationGuard,
  ExternalOAuthTokensGuard,
  ProcessStateGuard,
  type ExternalTokensWish,
  type ProfileWish,
  type StartWish,
} from './guards';
import {
  ActiveTokenRefreshScheduler,
  InitializeTokenCollection,
  ReplaceRefusedToken,
  SyncActiveTokens,
  SyncAuthorizationProfiles,
  SyncReserveToken,
} from './reactions';

type Timing = 'refreshIntervalMs' | 'timeBeforeTokenExpired';

export type AuthorizationServiceOptions = AuthorizationServerOptions &
  Omit<AuthorizationCoreApi, Timing> &
  Partial<Pick<AuthorizationCoreApi, Timing>>;

/** The service opens the token collection, and closes it at its end. The profiles registry stays the caller's. */
export function createAuthorizationService({
  tokenCollection,
  connectionStateStores,
  refreshIntervalMs = 30_000,
  timeBeforeTokenExpired = 300,
  ...server
}: AuthorizationServiceOptions): AuthorizationService {
  const { profilesRegistry } = server;
  const dependencies: AuthorizationDependencies = {
    serverApi: new AuthorizationServerApi(server),
    coreApi: { profilesRegistry, tokenCollection, connectionStateStores, refreshIntervalMs, timeBeforeTokenExpired },
  };
  return new Store((): AuthorizationModel => AuthorizationServiceModel.create(), {
    dependencies,
    guards: {
      processStateGuard: (context) => new ProcessStateGuard(context),
      canStartAuthorizationGuard: (context) => new CanStartAuthorizationGuard(context),
      canActivateProfileWithoutAuthorizationGuard: (context) =>
        new CanActivateProfileWithoutAuthorizationGuard(context),
      canLogoutProfileGuard: (context) => new CanLogoutProfileGuard(context),
      canStopAuthorizationGuard: (context) => new CanStopAuthorizationGuard(context),
      externalOAuthTokensGuard: (context) => new ExternalOAuthTokensGuard(context),
    },
    services: { authorizationOperationService: (context) => new AuthorizationOperationService(context) },
    executableActionFactories: {
      startAuthorizationForProfile: (context) =>
        new AuthorizationAction<StartWish>(context, {
          name: 'StartAuthorizationForProfile',
          guard: context.guards.canStartAuthorizationGuard,
          perform: (service, wish) => service.startAuthorizationForProfile(wish.authorizationKey, wish.options),
        }),
      activateProfileWithoutAuthorization: (context) =>
        new AuthorizationAction<ProfileWish>(context, {
          name: 'ActivateProfileWithoutAuthorization',
          guard: context.guards.canActivateProfileWithoutAuthorizationGuard,
          perform: (service, wish) => service.activateProfileWithoutAuthorization(wish.authorizationKey),
        }),
      logoutProfile: (context) =>
        new AuthorizationAction<ProfileWish>(context, {
          name: 'LogoutProfile',
          guard: context.guards.canLogoutProfileGuard,
          perform: (service, wish) => service.logoutProfile(wish.authorizationKey),
        }),
      stopAuthorization: (context) =>
        new AuthorizationAction<void>(context, {
          name: 'StopAuthorization',
          guard: context.guards.canStopAuthorizationGuard,
          perform: (service) => service.stopAuthorization(),
        }),
      completeExternalOAuthAuthorization: (context) =>
        new AuthorizationAction<ExternalTokensWish>(context, {
          name: 'CompleteExternalOAuthAuthorization',
          guard: context.guards.externalOAuthTokensGuard,
          perform: (service, wish) => service.completeExternalOAuthAuthorization(wish.authorizationKey, wish.tokens),
        }),
      saveExternalOAuthTokens: (context) =>
        new AuthorizationAction<ExternalTokensWish>(context, {
          name: 'SaveExternalOAuthTokens',
          guard: context.guards.externalOAuthTokensGuard,
          perform: (service, wish) => service.saveExternalOAuthTokens(wish.authorizationKey, wish.tokens),
        }),
      requestProfileAccessToken: (context) => new RequestProfileAccessToken(context),
    },
    reactions: [
      (context) => new InitializeTokenCollection(context),
      (context) => new SyncAuthorizationProfiles(context),
      (context) => new SyncActiveTokens(context),
      (context) => new SyncReserveToken(context),
      (context) => new ActiveTokenRefreshScheduler(context),
      (context) => new ReplaceRefusedToken(context),
    ],
    instanceToPublicAPI: toAuthorizationState,
  }).getPublicAPI();
}

function toAuthorizationState(model: AuthorizationModel): AuthorizationState {
  return {
    getActiveAuthorizationKey: () => model.activeAuthorizationKey,
    getAuthorizationError: () => model.authorizationError,
    getAvailableRegularAuth: () => model.getAvailableRegularAuth(),
    getAvailableRegularTokenId: () => model.getAvailableRegularAuth()?.tokenId,
    hasInitializing: () => model.isInitializing,
    hasInitFailed: () => model.isInitFailed,
    hasInitialized: () => model.isInitialized,
    hasReady: () => model.isReady,
    hasCheckingServer: () => model.isCheckingServer,
    hasWaitingServer: () => model.isWaitingServer,
    hasAuthorizing: () => model.isAuthorizing,
    hasRefreshing: () => model.isRefreshing,
    hasInFlight: () => model.hasInFlight,
    hasAuthorized: () => model.isAuthorized,
    hasUnauthorized: () => model.isUnauthorized,
    hasFailed: () => model.isFailed,
    hasTokenRefreshFailed: () => model.authorizationError === 'TOKEN_REFRESH_FAILED',
    hasCertificateCheckFailed: () => model.authorizationError === 'CERTIFICATE_CHECK_FAILED',
    hasAvailableRegularAuth: () => model.getAvailableRegularAuth() !== undefined,
    hasAvailableReserveAuth: () => model.reserveAuth.isExist,
    hasAvailableRegularAuthByOrigin: (origin) => model.hasAvailableRegularAuthByOrigin(origin),
    hasAvailableReserveAuthByOrigin: (origin) => model.hasAvailableReserveAuthByOrigin(origin),
    hasAvailableAnyAuthByOrigin: (origin) =>
      model.hasAvailableRegularAuthByOrigin(origin) || model.hasAvailableReserveAuthByOrigin(origin),
    hasCanRetryInitialize: () => model.isInitFailed,
    hasCanRetryAuthorization: () => model.canRetryAuthorization,
    hasCanStartNewAuthFlow: () => model.canStartNewAuthFlow,
    retryInitialize: () => model.send({ type: 'INITIALIZE' }),
  };
}
