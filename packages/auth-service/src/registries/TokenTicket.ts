import type { AbortableRequest } from '@pelora/async';
import { Store } from '@pelora/framework';
import { deferred } from '@pelora/utils';

import { createAuthorizationCanceledError } from '../cancellation';
import { isSameRegistration, type RegistrationSnapshot } from './AuthorizationProfileRegistry';

/** "caller": somebody asked for a profile's access token. "actor": a refresh that the machine follows. */
export type TicketKind = 'caller' | 'actor';

/** One party's wish for a fresh token, with all that has to end when the wish does. */
export class TokenTicket {
  readonly #cleanups: (() => void)[] = [];
  #snapshot: RegistrationSnapshot;
  #isActive = true;

  constructor(
    snapshot: RegistrationSnapshot,
    readonly kind: TicketKind,
  ) {
    this.#snapshot = snapshot;
  }

  get snapshot(): RegistrationSnapshot {
    return this.#snapshot;
  }

  get active(): boolean {
    return this.#isActive;
  }

  /** Follows its own registration to a newer revision, and to nothing else. */
  acceptSnapshot(snapshot: RegistrationSnapshot): void {
    if (isSameRegistration(this.#snapshot, snapshot) && snapshot.tokenRevision >= this.#snapshot.tokenRevision)
      this.#snapshot = snapshot;
  }

  /** Runs `cleanup` at the ticket's end, or at once if that is past. */
  addCleanup(cleanup: () => void): void {
    if (this.#isActive) this.#cleanups.push(cleanup);
    else Store.runCleanup(cleanup);
  }

  /** Ends the ticket with its work. If the ticket ends first, the request is cancelled and the outcome dropped. */
  run<Result>(work: () => Promise<Result>): AbortableRequest<Result> {
    const { promise, resolve, reject } = deferred<Result>();
    this.addCleanup(() => reject(createAuthorizationCanceledError()));
    if (this.#isActive) {
      void work()
        .then(resolve, reject)
        .then(() => this.cancel());
    }
    return { promise, abort: () => this.cancel() };
  }

  cancel(): void {
    this.#isActive = false;
    for (const cleanup of this.#cleanups.splice(0)) Store.runCleanup(cleanup);
  }
}
