import { isAbortedOrCanceled, isTemporaryFailure, saysNothing } from '@pelora/fetch-json';
import { deferred, type Deferred } from '@pelora/utils';
import type { AuthorizationResult } from '@pelora/vcs-api';
import { runInAction } from 'mobx';

import { assertOrCancel } from '../cancellation';
import type { AuthorizationProfile } from '../contracts';
import type { AuthorizationRegistration } from '../registries/AuthorizationProfileRegistry';
import type { AuthorizationOperation } from '../registries/OperationRegistry';
import type { RefreshOutcome, RefreshSettlement, SharedRefreshGroup } from '../registries/SharedRefreshGroup';
import type { TokenTicket } from '../registries/TokenTicket';
import { createProfileToken } from '../tokens/regularToken';
import { log, type FlowContext } from './flowContext';

/** The place that the machine's own refresh holds in a group. Only this member may sign in anew; callers never do. */
export type ActorRefresh = {
  operation: AuthorizationOperation;
  ticket: TokenTicket;
  group: SharedRefreshGroup;
  /** True once its server check has passed; false if it left before. */
  ready: Deferred<boolean>;
  /** Renewing the token and signing in anew have both been tried. */
  isExhausted: boolean;
  /** Tells the machine that the token is lost for good. */
  reportFailure(): void;
};

/** Makes a group's one request, and turns its outcome into stored tokens, a new sign-in or an emptied token. */
export class SharedRefresh {
  /** One operation runs at a time, so there is one at most. */
  #actor: ActorRefresh | undefined;

  constructor(private readonly context: FlowContext) {}

  /** Done before the server check, so that a caller's refresh that ends meanwhile counts for the machine too. */
  reserveActorRefresh(
    operation: AuthorizationOperation,
    refreshToken: string,
    reportFailure: () => void,
  ): ActorRefresh {
    const { tokenRequests } = this.context;
    const ticket = tokenRequests.register(operation.registration, 'actor');
    const group = tokenRequests.join(ticket, refreshToken);
    const actor = { operation, ticket, group, ready: deferred<boolean>(), isExhausted: false, reportFailure };
    this.#actor = actor;
    ticket.addCleanup(() => {
      actor.ready.resolve(false);
      if (this.#actor === actor) this.#actor = undefined;
    });
    ticket.addCleanup(operation.addCancelable(() => ticket.cancel()));
    return actor;
  }

  /** Starts the request unless another member has. Rejects after an abort, or while the server is in trouble. */
  request(group: SharedRefreshGroup, profile: AuthorizationProfile): Promise<RefreshSettlement> {
    group.start(
      () => {
        this.#assertCurrent(group);
        return this.context.serverApi.refresh(profile, group.refreshToken);
      },
      (outcome) => this.#settle(group, outcome),
    );
    return group.promise;
  }

  /**
   * Signs in anew where the password is known, and else empties the token. Rejects while the server is in trouble:
   * that says nothing about login or token, so both stay for the next try.
   */
  async reissueOrFailRefresh(actor: ActorRefresh, refreshError: unknown): Promise<RefreshSettlement> {
    const { group, operation } = actor;
    actor.isExhausted = true;
    const tokens = await this.#reissue(operation, refreshError);
    // Callers may still be waiting: for them, a flow that was overtaken is as good as none.
    if (!operation.isCurrent) return this.#fail(group);
    return tokens ? this.#commit(group, tokens) : this.#fail(group, actor);
  }

  async #settle(group: SharedRefreshGroup, outcome: RefreshOutcome): Promise<RefreshSettlement> {
    this.#assertCurrent(group);
    if ('tokens' in outcome) return this.#commit(group, outcome.tokens);
    const { error } = outcome;
    if (isAbortedOrCanceled(error) || isTemporaryFailure(error)) throw error;
    log('settleSharedRefresh terminal failure', error);
    const actor = this.#getActorOf(group);
    const canRecover = actor && (await actor.ready.promise) && actor.operation.isCurrent;
    if (canRecover) return this.reissueOrFailRefresh(actor, error);
    if (saysNothing(error)) throw error;
    return this.#fail(group);
  }

  async #reissue(operation: AuthorizationOperation, refreshError: unknown): Promise<AuthorizationResult | undefined> {
    const { providers, serverApi } = this.context;
    const { profile } = operation;
    const { authorizationKey, serverUrl } = profile;
    const provider = profile.strategy === 'loginPassword' ? providers.get(authorizationKey) : undefined;
    if (!provider) {
      if (saysNothing(refreshError)) throw refreshError;
      return undefined;
    }
    try {
      return await serverApi.login(profile, provider({ authorizationKey, serverUrl, reason: 'refreshTokenExpired' }));
    } catch (error) {
      log('reissueLoginPasswordRefresh error', error);
      if (saysNothing(error)) throw error;
      if (operation.isCurrent) providers.delete(authorizationKey);
      return undefined;
    }
  }

  #commit(group: SharedRefreshGroup, tokens: AuthorizationResult): RefreshSettlement {
    const snapshot = this.#advance(group);
    this.context.tokens.setRegularToken(createProfileToken(snapshot.profile, tokens));
    return { type: 'tokens', snapshot, tokens };
  }

  #fail(group: SharedRefreshGroup, failedOwner?: ActorRefresh): RefreshSettlement {
    const snapshot = this.#advance(group);
    // In one action, so that whoever starts anew on seeing the failure finds the dead token gone.
    runInAction(() => {
      // First, or the emptied token would tell the machine a vaguer reason.
      failedOwner?.reportFailure();
      this.context.tokens.clearRegularToken(snapshot.authorizationKey);
    });
    return { type: 'terminal', snapshot };
  }

  /** From here on a request forms a new group, and so never sends the spent token. */
  #advance(group: SharedRefreshGroup): AuthorizationRegistration {
    assertOrCancel(!group.isClosed);
    const advanced = this.context.registrations.advance(group.snapshot);
    assertOrCancel(advanced);
    const actor = this.#getActorOf(group);
    if (actor) actor.operation.registration = advanced;
    return advanced;
  }

  #getActorOf(group: SharedRefreshGroup): ActorRefresh | undefined {
    return this.#actor?.group === group ? this.#actor : undefined;
  }

  #assertCurrent(group: SharedRefreshGroup): void {
    assertOrCancel(!group.isClosed && this.context.registrations.hasCurrent(group.snapshot));
  }
}
