import type { AbortableRequest } from '@pelora/async';
import { deferred } from '@pelora/utils';
import type { AuthorizationResult } from '@pelora/vcs-api';

import { assertOrCancel, createAuthorizationCanceledError } from '../cancellation';
import { isSameRegistration, type RegistrationSnapshot } from './AuthorizationProfileRegistry';
import type { TokenTicket } from './TokenTicket';

export type RefreshOutcome = { tokens: AuthorizationResult } | { error: unknown };

/** `snapshot` is the registration after the settlement has advanced it. */
export type RefreshSettlement =
  | { type: 'tokens'; snapshot: RegistrationSnapshot; tokens: AuthorizationResult }
  | { type: 'terminal'; snapshot: RegistrationSnapshot };

/**
 * All who want to spend one refresh token, which the server takes only once. The group lives until its last member
 * leaves, so one who joins after the answer gets that same answer.
 */
export class SharedRefreshGroup {
  readonly #members = new Set<TokenTicket>();
  readonly #completion = deferred<RefreshSettlement>();
  #state: 'open' | 'requesting' | 'sealed' | 'closed' = 'open';
  #abortRequest: (() => void) | undefined;

  constructor(
    readonly snapshot: RegistrationSnapshot,
    readonly refreshToken: string,
    private readonly onClosed: () => void,
  ) {
    // A member that is still checking the server isn't waiting yet.
    this.promise.catch(() => {});
  }

  get promise(): Promise<RefreshSettlement> {
    return this.#completion.promise;
  }

  get isClosed(): boolean {
    return this.#state === 'closed';
  }

  matches(snapshot: RegistrationSnapshot, refreshToken: string): boolean {
    return (
      isSameRegistration(this.snapshot, snapshot) &&
      this.snapshot.tokenRevision === snapshot.tokenRevision &&
      this.refreshToken === refreshToken
    );
  }

  hasActiveCallers(): boolean {
    return [...this.#members].some(({ kind, active }) => kind === 'caller' && active);
  }

  join(ticket: TokenTicket): void {
    assertOrCancel(!this.isClosed && ticket.active);
    this.#members.add(ticket);
    ticket.addCleanup(() => {
      this.#members.delete(ticket);
      if (this.#members.size === 0) this.#close();
    });
  }

  /** Only the first call counts. What `settle` makes of the outcome is what all members get. */
  start(
    request: () => AbortableRequest<AuthorizationResult>,
    settle: (outcome: RefreshOutcome) => Promise<RefreshSettlement>,
  ): void {
    if (this.#state !== 'open') return;
    this.#state = 'requesting';
    void this.#request(request).then((outcome) => {
      if (this.isClosed) return;
      this.#state = 'sealed';
      settle(outcome).then(this.#completion.resolve, this.#completion.reject);
    });
  }

  async #request(request: () => AbortableRequest<AuthorizationResult>): Promise<RefreshOutcome> {
    try {
      const transport = request();
      this.#abortRequest = () => transport.abort();
      return { tokens: await transport.promise };
    } catch (error) {
      return { error };
    }
  }

  #close(): void {
    const wasRequesting = this.#state === 'requesting';
    this.#state = 'closed';
    this.onClosed();
    this.#completion.reject(createAuthorizationCanceledError());
    if (wasRequesting) this.#abortRequest?.();
  }
}
