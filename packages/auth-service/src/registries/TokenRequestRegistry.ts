import { assertOrCancel } from '../cancellation';
import { isSameRegistration, type RegistrationSnapshot } from './AuthorizationProfileRegistry';
import { SharedRefreshGroup } from './SharedRefreshGroup';
import { TokenTicket, type TicketKind } from './TokenTicket';

/** All living tickets, and the groups in which they share a refresh. */
export class TokenRequestRegistry {
  readonly #tickets = new Set<TokenTicket>();
  readonly #groups = new Set<SharedRefreshGroup>();
  #isDisposed = false;

  register(snapshot: RegistrationSnapshot, kind: TicketKind, signal?: AbortSignal): TokenTicket {
    const ticket = new TokenTicket(snapshot, kind);
    const cancel = () => ticket.cancel();
    this.#tickets.add(ticket);
    signal?.addEventListener('abort', cancel);
    ticket.addCleanup(() => {
      this.#tickets.delete(ticket);
      signal?.removeEventListener('abort', cancel);
    });
    if (this.#isDisposed || signal?.aborted) cancel();
    return ticket;
  }

  join(ticket: TokenTicket, refreshToken: string): SharedRefreshGroup {
    assertOrCancel(this.#tickets.has(ticket));
    const { snapshot } = ticket;
    const group: SharedRefreshGroup =
      [...this.#groups].find((candidate) => candidate.matches(snapshot, refreshToken)) ??
      new SharedRefreshGroup(snapshot, refreshToken, () => this.#groups.delete(group));
    this.#groups.add(group);
    group.join(ticket);
    return group;
  }

  cancelCallers(): void {
    this.#cancel(({ kind }) => kind === 'caller');
  }

  cancelRegistration(registration: RegistrationSnapshot): void {
    this.#cancel(({ snapshot }) => isSameRegistration(snapshot, registration));
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#cancel(() => true);
  }

  #cancel(isMeant: (ticket: TokenTicket) => boolean): void {
    for (const ticket of [...this.#tickets].filter(isMeant)) ticket.cancel();
  }
}
