import type { AuthorizationKey, AuthorizationProfile } from '../contracts';

/** Taken before a wait, it tells afterwards whether the profile and its tokens are still the same. */
export type RegistrationSnapshot = {
  readonly authorizationKey: AuthorizationKey;
  /** New with each admission. */
  readonly epoch: number;
  /** Grows when a refresh ends or tokens come from outside. */
  readonly tokenRevision: number;
};

export type AuthorizationRegistration = RegistrationSnapshot & { readonly profile: AuthorizationProfile };

export const isSameRegistration = (first: RegistrationSnapshot | undefined, second: RegistrationSnapshot): boolean =>
  first?.authorizationKey === second.authorizationKey && first.epoch === second.epoch;

/** The profiles that the service works for. */
export class AuthorizationProfileRegistry {
  readonly #registrations = new Map<AuthorizationKey, AuthorizationRegistration>();
  #lastEpoch = 0;
  #isDisposed = false;

  getAll(): AuthorizationRegistration[] {
    return [...this.#registrations.values()];
  }

  /** Registrations never change, so each is its own snapshot. */
  capture(authorizationKey: AuthorizationKey): AuthorizationRegistration | undefined {
    return this.#registrations.get(authorizationKey);
  }

  hasCurrent(snapshot: RegistrationSnapshot): boolean {
    const current = this.capture(snapshot.authorizationKey);
    return current?.epoch === snapshot.epoch && current.tokenRevision === snapshot.tokenRevision;
  }

  /** A profile that is there already stays as it is. */
  admit(profile: AuthorizationProfile): void {
    if (this.#isDisposed) throw new Error('Authorization profile registry is disposed');
    const { authorizationKey } = profile;
    if (this.#registrations.has(authorizationKey)) return;
    this.#lastEpoch += 1;
    this.#registrations.set(authorizationKey, { authorizationKey, epoch: this.#lastEpoch, tokenRevision: 0, profile });
  }

  close(snapshot: RegistrationSnapshot): void {
    if (isSameRegistration(this.capture(snapshot.authorizationKey), snapshot))
      this.#registrations.delete(snapshot.authorizationKey);
  }

  /** Makes all earlier snapshots stale. Gives nothing when `snapshot` is stale itself. */
  advance(snapshot: RegistrationSnapshot): AuthorizationRegistration | undefined {
    const current = this.capture(snapshot.authorizationKey);
    if (!current || !this.hasCurrent(snapshot)) return undefined;
    const advanced = { ...current, tokenRevision: current.tokenRevision + 1 };
    this.#registrations.set(advanced.authorizationKey, advanced);
    return advanced;
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#registrations.clear();
  }
}
