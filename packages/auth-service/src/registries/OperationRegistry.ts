import type { AuthorizationProfile } from '../contracts';
import type { AuthorizationProfileRegistry, AuthorizationRegistration } from './AuthorizationProfileRegistry';

/** One sign-in or refresh that the machine follows. */
export class AuthorizationOperation {
  readonly #cancelers = new Set<() => void>();
  #isStopped = false;

  constructor(
    /** A refresh moves it along when it advances the revision itself. */
    public registration: AuthorizationRegistration,
    private readonly registrations: AuthorizationProfileRegistry,
  ) {}

  get profile(): AuthorizationProfile {
    return this.registration.profile;
  }

  get isStopped(): boolean {
    return this.#isStopped;
  }

  /** To be asked after each wait. Work that is no longer current ends without an event and stores nothing. */
  get isCurrent(): boolean {
    return !this.#isStopped && this.registrations.hasCurrent(this.registration);
  }

  /** Runs `cancel` when the operation stops, or at once if it has. Returns a function that takes it back. */
  addCancelable(cancel: () => void): () => void {
    if (this.#isStopped) cancel();
    else this.#cancelers.add(cancel);
    return () => void this.#cancelers.delete(cancel);
  }

  stop(): void {
    this.#isStopped = true;
    const cancelers = [...this.#cancelers];
    this.#cancelers.clear();
    for (const cancel of cancelers) cancel();
  }
}

/** At most one operation runs. */
export class OperationRegistry {
  #current: AuthorizationOperation | undefined;

  constructor(private readonly registrations: AuthorizationProfileRegistry) {}

  getRunning(): AuthorizationOperation | undefined {
    return this.#current?.isStopped ? undefined : this.#current;
  }

  createOrReplace(registration: AuthorizationRegistration): AuthorizationOperation {
    this.stop();
    this.#current = new AuthorizationOperation(registration, this.registrations);
    return this.#current;
  }

  stop(): void {
    this.#current?.stop();
  }
}
