/*
 * Answers a caller with a profile's access token, as a promise that can be aborted. A ticket
 * follows each registered request. For the active profile the caller waits until the model settles
 * and reads the token there; for any other the stored token is used, or renewed through a refresh
 * group joined by refresh token. Both ways meet in one last check that the ticket is active and
 * its snapshot current, so a token got for an outdated registration ends as a cancellation.
 */
import type { AbortableRequest } from '@pelora/async';
import { when } from 'mobx';

import { assertOrCancel, createAuthorizationCanceledError } from '../cancellation';
import type { AuthorizationKey, AuthorizationProfile } from '../contracts';
import type { SharedRefreshGroup } from '../registries/SharedRefreshGroup';
import type { TokenTicket } from '../registries/TokenTicket';
import { isAccessTokenExpiring, isAvailableRegularToken, isEmptyRegularToken } from '../tokens/regularToken';
import type { AuthorizationTarget } from './AuthorizationTarget';
import type { FlowContext } from './flowContext';
import { shouldCheckCertificate } from './ServerWait';
import type { SharedRefresh } from './SharedRefresh';

/** Gives callers the access token of any profile. They never move the machine. */
export class AccessTokenRequests {
  /** The callers of one group share one certificate question. */
  readonly #certificateChecks = new WeakMap<SharedRefreshGroup, AbortableRequest<void>>();

  constructor(
    private readonly context: FlowContext,
    private readonly target: AuthorizationTarget,
    private readonly sharedRefresh: SharedRefresh,
  ) {}

  request(authorizationKey: AuthorizationKey, signal: AbortSignal): AbortableRequest<string | undefined> {
    const { model, registrations, tokenRequests, tokenWrites } = this.context;
    // A request made while ExternalTokens writes this key is refused like an aborted one. An
    // unknown profile is no error: it resolves to undefined.
    if (signal.aborted || tokenWrites.has(authorizationKey))
      return { promise: Promise.reject(createAuthorizationCanceledError()), abort: () => {} };
    const registration = registrations.capture(authorizationKey);
    if (!registration) return { promise: Promise.resolve(undefined), abort: () => {} };
    const ticket = tokenRequests.register(registration, 'caller', signal);
    return ticket.run(async () => {
      const token = await (authorizationKey === model.activeAuthorizationKey
        ? this.#waitForActiveProfileAccessToken(ticket)
        : this.#requestInactiveProfileAccessToken(registration.profile, ticket));
      this.#assertCurrent(ticket);
      return token;
    });
  }

  async #waitForActiveProfileAccessToken(ticket: TokenTicket): Promise<string | undefined> {
    const { model, registrations } = this.context;
    // Lets the target cancel this ticket when another profile is chosen; a reset to the same
    // profile spares it.
    this.target.addWaiter(ticket);
    const settling = when(() => model.hasSteadyOrTerminal);
    // Without this the MobX reaction would outlive a canceled caller, until the model settles.
    ticket.addCleanup(() => settling.cancel());
    await settling;
    assertOrCancel(ticket.active);
    // The registration may have advanced during the wait, so the ticket takes the present one
    // before request compares it.
    const registration = registrations.capture(ticket.snapshot.authorizationKey);
    if (registration) ticket.acceptSnapshot(registration);
    return model.getAvailableRegularAuth()?.accessToken.token;
  }

  async #requestInactiveProfileAccessToken(
    profile: AuthorizationProfile,
    ticket: TokenTicket,
  ): Promise<string | undefined> {
    const { tokens, tokenRequests, timeBeforeTokenExpired } = this.context;
    const regular = tokens.getProfileRegularToken(profile);
    if (isEmptyRegularToken(regular)) return undefined;
    // A token that is about to expire isn't handed out; it goes on to the refresh.
    if (isAvailableRegularToken(regular) && !isAccessTokenExpiring(regular.accessToken, timeBeforeTokenExpired))
      return regular.accessToken.token;
    // Joining comes first, since the certificate question is kept per group and lives as long as
    // the group has active callers.
    const group = tokenRequests.join(ticket, regular.refreshToken);
    if (shouldCheckCertificate(profile, regular)) await this.#checkCertificate(group, profile, ticket);
    // The user may take long to answer; a caller that left meanwhile must not set off a refresh.
    assertOrCancel(ticket.active);
    const settlement = await this.sharedRefresh.request(group, profile);
    ticket.acceptSnapshot(settlement.snapshot);
    // A terminal settlement gives undefined, while a failed request rejects.
    return settlement.type === 'tokens' ? settlement.tokens.accessToken.token : undefined;
  }

  #checkCertificate(group: SharedRefreshGroup, profile: AuthorizationProfile, ticket: TokenTicket): Promise<void> {
    const check = this.#certificateChecks.get(group) ?? this.context.serverApi.checkCertificateTrust(profile);
    this.#certificateChecks.set(group, check);
    // With two callers, the first to leave finds the other active and the question stands. When
    // none is active, the entry goes and the check is aborted; delete gives true once, so later
    // cleanups do nothing.
    ticket.addCleanup(() => {
      if (!group.hasActiveCallers() && this.#certificateChecks.delete(group)) check.abort();
    });
    return check.promise;
  }

  #assertCurrent(ticket: TokenTicket): void {
    assertOrCancel(ticket.active && this.context.registrations.hasCurrent(ticket.snapshot));
  }
}
