import type { AuthorizationProfile } from '../contracts';
import type { AuthorizationRegistration } from '../registries/AuthorizationProfileRegistry';
import { isRefreshableRegularToken } from '../tokens/regularToken';
import type { AuthorizationTarget } from './AuthorizationTarget';
import { log, type FlowContext } from './flowContext';

/** Admits the profiles that appear, and ends everything of those that disappear or are logged out. */
export class Registrations {
  /** The newest list. Closing a registration runs listeners, which may bring another one. */
  #pending: readonly AuthorizationProfile[] | undefined;
  #busyDepth = 0;
  #isDisposed = false;

  constructor(
    private readonly context: FlowContext,
    private readonly target: AuthorizationTarget,
  ) {}

  reconcileProfiles(profiles: readonly AuthorizationProfile[]): void {
    this.#pending = profiles;
    while (this.#pending && this.#busyDepth === 0 && !this.#isDisposed) {
      const list = this.#pending;
      this.#pending = undefined;
      this.#whileBusy(() => this.#reconcile(list));
    }
  }

  /** The profile is admitted again at once, under a new epoch and without a token. */
  logoutProfile(registration: AuthorizationRegistration): void {
    const { model, profilesRegistry, registrations } = this.context;
    const { authorizationKey } = registration;
    const missing = { type: 'ACTIVE_AUTH_MISSING', activeAuthorizationKey: authorizationKey } as const;
    this.#whileBusy(() =>
      this.#close(registration, () => {
        this.target.stopAuthorization();
        model.send(missing);
      }),
    );
    this.reconcileProfiles(profilesRegistry.getAuthorizationProfiles());
    const readmitted = registrations.capture(authorizationKey);
    if (!readmitted || model.activeAuthorizationKey !== authorizationKey) return;
    this.target.select(readmitted);
    model.send(missing);
  }

  dispose(): void {
    this.#isDisposed = true;
  }

  /** A key is a hash over the profile's id and server, so no two profiles share one and none changes under it. */
  #reconcile(profiles: readonly AuthorizationProfile[]): void {
    const { model, registrations } = this.context;
    const listed = new Set(profiles.map(({ authorizationKey }) => authorizationKey));
    for (const registration of registrations.getAll()) {
      const { authorizationKey, epoch } = registration;
      if (listed.has(authorizationKey)) continue;
      this.#close(registration, () => {
        model.send({ type: 'AUTHORIZATION_REMOVED', authorizationKey, epoch });
        this.target.stopAuthorization();
      });
    }
    if (this.#pending || this.#isDisposed) return;
    for (const profile of profiles) registrations.admit(profile);
  }

  #close(registration: AuthorizationRegistration, onTargetClosed: () => void): void {
    const { registrations, providers, tokenRequests, tokens, serverApi } = this.context;
    const { authorizationKey, profile } = registration;
    const regular = tokens.getRegularToken(authorizationKey);
    const wasTarget = this.target.is(registration);
    registrations.close(registration);
    if (wasTarget) this.target.forget();
    providers.delete(authorizationKey);
    tokenRequests.cancelRegistration(registration);
    tokens.clearRegularToken(authorizationKey);
    if (wasTarget && !this.target.isSelected) onTargetClosed();
    if (isRefreshableRegularToken(regular))
      serverApi.logout(profile, regular.refreshToken).catch((error: unknown) => log('logout failed', error));
  }

  #whileBusy(work: () => void): void {
    this.#busyDepth += 1;
    try {
      work();
    } finally {
      this.#busyDepth -= 1;
    }
  }
}
