import { assertOrCancel } from '../cancellation';
import type { AuthorizationKey } from '../contracts';
import { isSameRegistration, type RegistrationSnapshot } from '../registries/AuthorizationProfileRegistry';
import type { TokenTicket } from '../registries/TokenTicket';
import { isAvailableRegularToken, isEmptyRegularToken } from '../tokens/regularToken';
import type { FlowContext } from './flowContext';

/** The profile that the machine is meant to show. */
export class AuthorizationTarget {
  /** Callers that wait for the machine to settle. */
  readonly #waiters = new Set<TokenTicket>();
  #expected: RegistrationSnapshot | undefined;
  #isActivatingToken = false;

  constructor(private readonly context: FlowContext) {}

  get isSelected(): boolean {
    return this.#expected !== undefined;
  }

  is(registration: RegistrationSnapshot): boolean {
    return isSameRegistration(this.#expected, registration);
  }

  /** It is the target, and its tokens haven't changed since the snapshot. */
  isCurrent(snapshot: RegistrationSnapshot): boolean {
    return this.is(snapshot) && this.context.registrations.hasCurrent(snapshot);
  }

  /** Whatever the machine was doing, it then stands in `ready` with this profile and no token. */
  select(snapshot: RegistrationSnapshot): void {
    const { authorizationKey, epoch } = snapshot;
    this.#expected = snapshot;
    this.context.model.send({ type: 'AUTHORIZATION_TARGET_SELECTED', authorizationKey, epoch });
  }

  forget(): void {
    this.#expected = undefined;
  }

  /** Ends all work for the target before, and makes requests carry this profile's token or none. */
  resetAuthorizationFlow(snapshot: RegistrationSnapshot): void {
    this.#expected = snapshot;
    this.cancelWaiters(snapshot.authorizationKey);
    this.context.operations.stop();
    // Ending work runs other people's code, which may have chosen another target.
    assertOrCancel(this.isCurrent(snapshot));
    this.select(snapshot);
    this.#activateToken(snapshot.authorizationKey);
    assertOrCancel(this.isCurrent(snapshot));
  }

  stopAuthorization(): void {
    const { operations, model } = this.context;
    operations.stop();
    model.send({ type: 'BG_REFRESH_STOP' });
    model.send({ type: 'STOP' });
  }

  addWaiter(ticket: TokenTicket): void {
    this.#waiters.add(ticket);
    ticket.addCleanup(() => this.#waiters.delete(ticket));
  }

  cancelWaiters(exceptFor?: AuthorizationKey): void {
    for (const ticket of this.#waiters) {
      if (ticket.snapshot.authorizationKey !== exceptFor) ticket.cancel();
    }
  }

  /** Follows a change of the target's token that no flow of the machine made, such as the end of a caller's refresh. */
  applyActiveTokensChanged(): void {
    const { model, registrations, tokens } = this.context;
    const registration = this.#expected && registrations.capture(this.#expected.authorizationKey);
    if (this.#isActivatingToken || !registration || !this.is(registration)) return;
    if (model.hasInFlight || model.isBackgroundRefreshing) return;
    const activeAuthorizationKey = registration.authorizationKey;
    const regular = tokens.getProfileRegularToken(registration.profile);
    if (isAvailableRegularToken(regular)) {
      model.send({ type: 'ACTIVE_TOKEN_AVAILABLE', activeAuthorizationKey, regular });
    } else if (isEmptyRegularToken(regular) && !isEmptyRegularToken(model.regularAuth)) {
      model.send({ type: 'ACTIVE_AUTH_MISSING', activeAuthorizationKey });
    }
  }

  #activateToken(authorizationKey: AuthorizationKey): void {
    const wasActivating = this.#isActivatingToken;
    this.#isActivatingToken = true;
    try {
      this.context.tokens.activateRegularToken(authorizationKey);
    } finally {
      this.#isActivatingToken = wasActivating;
    }
  }
}
