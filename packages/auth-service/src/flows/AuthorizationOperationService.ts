/*
 * Builds the flows around one shared context and routes each call to one of them. Since the flows
 * hold the same context object, a token write, provider or operation recorded by one is seen by
 * the others. Actions that name a profile and return a result capture its registration first and
 * work with that snapshot. Starting a profile resets the target, then lets the stored token
 * decide: use it, refresh it, or sign in. A success result means the action was carried out, not
 * that the user is signed in; that outcome reaches the model as events.
 */
import type { AbortableRequest } from '@pelora/async';
import { StoreService } from '@pelora/framework';
import { runInAction } from 'mobx';

import type {
  AuthorizationActionResult,
  AuthorizationKey,
  AuthorizationProfile,
  ExternalOAuthTokens,
  StartAuthorizationOptions,
} from '../contracts';
import type { AuthorizationModel } from '../machine/AuthorizationServiceModel';
import {
  AuthorizationProfileRegistry,
  type AuthorizationRegistration,
} from '../registries/AuthorizationProfileRegistry';
import { OperationRegistry } from '../registries/OperationRegistry';
import { TokenRequestRegistry } from '../registries/TokenRequestRegistry';
import type { AuthorizationDependencies } from '../service/dependencies';
import { isAccessTokenExpired, isAvailableRegularToken, isRefreshableRegularToken } from '../tokens/regularToken';
import { TokenCollectionRegistry } from '../tokens/TokenCollectionRegistry';
import { AccessTokenRequests } from './AccessTokenRequests';
import { ActiveTokenRefresh } from './ActiveTokenRefresh';
import { AuthorizationTarget } from './AuthorizationTarget';
import { ExternalTokens } from './ExternalTokens';
import { createErrorResult, createSuccessResult, type FlowContext } from './flowContext';
import { LoginPasswordSignIn } from './LoginPasswordSignIn';
import { Registrations } from './Registrations';
import { ServerWait } from './ServerWait';
import { SharedRefresh } from './SharedRefresh';

type Context = { instance: AuthorizationModel; dependencies: AuthorizationDependencies };
type Result = AuthorizationActionResult;

/** The door to all flows: it makes them, and leads each wish to the one that serves it. */
export class AuthorizationOperationService extends StoreService<Context> {
  readonly #context: FlowContext;
  readonly #target: AuthorizationTarget;
  readonly #signIn: LoginPasswordSignIn;
  readonly #refresh: ActiveTokenRefresh;
  readonly #accessTokens: AccessTokenRequests;
  readonly #externalTokens: ExternalTokens;
  readonly #registrations: Registrations;

  constructor(storeContext: Context) {
    // Must come first: instance and dependencies are read from this, which doesn't exist before
    // the base constructor has run.
    super(storeContext);
    const { serverApi, coreApi } = this.dependencies;
    // Kept in a variable because the context and the OperationRegistry need the same registry;
    // with two, an operation would be judged against registrations that no flow advances.
    const registrations = new AuthorizationProfileRegistry();
    const context: FlowContext = {
      model: this.instance,
      serverApi,
      profilesRegistry: coreApi.profilesRegistry,
      tokens: new TokenCollectionRegistry(coreApi.tokenCollection),
      registrations,
      operations: new OperationRegistry(registrations),
      tokenRequests: new TokenRequestRegistry(),
      providers: new Map(),
      tokenWrites: new Set(),
      timeBeforeTokenExpired: coreApi.timeBeforeTokenExpired,
    };
    const serverWait = new ServerWait(context);
    // One instance serves both the active profile's refresh and the callers' requests, so the two
    // can meet in one refresh group.
    const sharedRefresh = new SharedRefresh(context);
    this.#context = context;
    // Made before the flows that take it. They must share it: the waiters that AccessTokenRequests
    // adds are the ones that a reset or an external sign-in cancels.
    this.#target = new AuthorizationTarget(context);
    this.#signIn = new LoginPasswordSignIn(context, serverWait);
    this.#refresh = new ActiveTokenRefresh(context, serverWait, sharedRefresh);
    this.#accessTokens = new AccessTokenRequests(context, this.#target, sharedRefresh);
    this.#externalTokens = new ExternalTokens(context, this.#target);
    this.#registrations = new Registrations(context, this.#target);
  }

  /** Ends with the flow, or when that has begun to wait for its server. */
  async startAuthorizationForProfile(
    authorizationKey: AuthorizationKey,
    options?: StartAuthorizationOptions,
  ): Promise<Result> {
    const { tokenWrites, registrations, providers, tokens, model } = this.#context;
    // A listener that runs during an external token write can't start a flow for the same key,
    // which would work with a registration in the midst of change.
    if (tokenWrites.has(authorizationKey)) return createErrorResult('ACTION_NOT_ALLOWED');
    const registration = registrations.capture(authorizationKey);
    if (!registration) return createErrorResult('PROFILE_NOT_FOUND');
    // Stored before the token is looked at, even if no login follows now. A later start without
    // options can then still use it, until a failed login or dispose removes it.
    if (options?.strategy === 'loginPassword') providers.set(authorizationKey, options.getLoginPasswordTokens);
    const regular = tokens.getProfileRegularToken(registration.profile);
    // Throws a cancellation if ending the old work led to another target; the promise then rejects
    // and none of the events below is sent.
    this.#target.resetAuthorizationFlow(registration);

    // Only an expired token is passed over here. One that is close to its end is used at once, and
    // its early renewal is left to refreshActiveTokenIfNeeded.
    if (isAvailableRegularToken(regular) && !isAccessTokenExpired(regular.accessToken)) {
      model.send({ type: 'ACTIVE_TOKEN_AVAILABLE', activeAuthorizationKey: authorizationKey, regular });
    } else if (isRefreshableRegularToken(regular)) {
      // Gives no outcome back: a refresh that failed, or that still waits for its server, also
      // leads to the success result below.
      await this.#refresh.refreshRegularToken(registration, regular, 'foreground');
    } else if (registration.profile.strategy === 'oauth') {
      // No request can be made from here: the sign-in runs outside, and its tokens come in through
      // completeExternalOAuthAuthorization.
      model.send({ type: 'ACTIVE_AUTH_MISSING', activeAuthorizationKey: authorizationKey });
    } else {
      // May still return MISSING_TOKEN_PROVIDER, by which time the target has already moved to
      // this profile.
      return this.#signIn.start(registration);
    }
    return createSuccessResult();
  }

  /**
   * Reports missing authorization whatever token is stored, and starts neither a refresh nor a
   * sign-in. A cancellation from the reset is thrown to the caller, not turned into a result.
   */
  activateProfileWithoutAuthorization(authorizationKey: AuthorizationKey): Result {
    const { tokenWrites, model } = this.#context;
    if (tokenWrites.has(authorizationKey)) return createErrorResult('ACTION_NOT_ALLOWED');
    return this.#withRegistration(authorizationKey, (registration) => {
      this.#target.resetAuthorizationFlow(registration);
      model.send({ type: 'ACTIVE_AUTH_MISSING', activeAuthorizationKey: authorizationKey });
    });
  }

  /**
   * Unlike a start, this is let through during a write of the same key: ExternalTokens notices the
   * nesting and leaves the mark for the outer write to remove.
   */
  completeExternalOAuthAuthorization(authorizationKey: AuthorizationKey, tokens: ExternalOAuthTokens): Result {
    return this.#withRegistration(authorizationKey, (found) => this.#externalTokens.complete(found, tokens));
  }

  saveExternalOAuthTokens(authorizationKey: AuthorizationKey, tokens: ExternalOAuthTokens): Result {
    return this.#withRegistration(authorizationKey, (found) => this.#externalTokens.save(found, tokens));
  }

  logoutProfile(authorizationKey: AuthorizationKey): Result {
    return this.#withRegistration(authorizationKey, (found) => this.#registrations.logoutProfile(found));
  }

  /**
   * The target stays chosen, so a later change of its tokens can still reach the model. Succeeds
   * even if nothing was running.
   */
  stopAuthorization(): Result {
    this.#target.stopAuthorization();
    return createSuccessResult();
  }

  requestProfileAccessToken(
    authorizationKey: AuthorizationKey,
    signal: AbortSignal,
  ): AbortableRequest<string | undefined> {
    return this.#accessTokens.request(authorizationKey, signal);
  }

  cancelTokenRequests(): void {
    this.#context.tokenRequests.cancelCallers();
  }

  refreshActiveTokenIfNeeded(): Promise<void> {
    return this.#refresh.refreshActiveTokenIfNeeded();
  }

  replaceRefusedToken(accessToken: string): Promise<void> {
    return this.#refresh.replaceRefusedToken(accessToken);
  }

  reconcileProfiles(profiles: readonly AuthorizationProfile[]): void {
    // One MobX action, so reactions run after the whole list is reconciled and don't see it half
    // done.
    runInAction(() => this.#registrations.reconcileProfiles(profiles));
  }

  /**
   * May be called for changes the flows made themselves: the target ignores those during its own
   * activation, and those while the model has work in flight.
   */
  applyActiveTokensChanged(): void {
    this.#target.applyActiveTokensChanged();
  }

  override dispose(): void {
    const { registrations, tokenRequests, operations, providers } = this.#context;
    this.#registrations.dispose();
    // Forgotten before the operations stop, so that a token change set off by the ending work
    // finds no target and sends nothing to the model.
    this.#target.forget();
    registrations.dispose();
    tokenRequests.dispose();
    operations.stop();
    providers.clear();
  }

  /**
   * Runs work synchronously and drops what it returns. Success means that the profile was known
   * and work didn't throw; a throw passes through to the caller.
   */
  #withRegistration(
    authorizationKey: AuthorizationKey,
    work: (registration: AuthorizationRegistration) => void,
  ): Result {
    const registration = this.#context.registrations.capture(authorizationKey);
    if (!registration) return createErrorResult('PROFILE_NOT_FOUND');
    work(registration);
    return createSuccessResult();
  }
}
