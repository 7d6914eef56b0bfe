/*
 * Follows the settings of the current profile and asks for its authorization to be applied, along
 * with whether to log out first. Each snapshot is compared with the previous one, which start and
 * stop both forget, so the first snapshot after a start never asks for a logout.
 */
import { compareStructural } from 'mobx';

import type { AuthorizationKey } from '@pelora/auth-service';
import { createDebugLogger } from '@pelora/features';

import type { CurrentProfileSettings } from './ConnectionSettingsProfilesSource';

export type AuthorizationToApply = {
  authorizationKey: AuthorizationKey;
  profileId: string;
  snapshot: CurrentProfileSettings;
  shouldLogoutBeforeAuth: boolean;
};

const debug = createDebugLogger('authorizationService');

/** The same profile had an account, and now has none or another. */
function hasProfileCredentialsChanged(now: CurrentProfileSettings, before?: CurrentProfileSettings): boolean {
  // Switching from one profile to another gives false, and so does a guest who gets an account. A
  // registered profile whose password changes from "a" to "b" gives true.
  if (!before?.isRegisteredUserProfile || before.currentProfileId !== now.currentProfileId) return false;
  return (
    !now.isRegisteredUserProfile ||
    now.enteredName !== before.enteredName ||
    now.enteredPassword !== before.enteredPassword ||
    now.sipServerUrl !== before.sipServerUrl
  );
}

/** Has the authorization applied again whenever the settings of the current profile change. */
export class ProfileAuthorizationSynchronizer {
  private previous?: CurrentProfileSettings;
  private unsubscribe?: () => void;

  constructor(
    private readonly ports: {
      profilesRegistry: { getAuthorizationKey(profileId: string): AuthorizationKey | undefined };
      subscribeToUpdatedSettings(listener: (settings: CurrentProfileSettings) => void): () => void;
      applyAuthorization(authorization: AuthorizationToApply): void;
    },
  ) {}

  start(): void {
    this.stop();
    this.unsubscribe = this.ports.subscribeToUpdatedSettings((settings) =>
      this.synchronizeProfileAuthorization(settings),
    );
  }

  stop(): void {
    this.unsubscribe?.();
    this.unsubscribe = undefined;
    this.previous = undefined;
  }

  private synchronizeProfileAuthorization(snapshot: CurrentProfileSettings): void {
    // The source also reports when only another profile has changed; the current settings are then
    // equal and need no new authorization.
    if (compareStructural(snapshot, this.previous)) return;
    const { currentProfileId: profileId } = snapshot;
    const shouldLogoutBeforeAuth = hasProfileCredentialsChanged(snapshot, this.previous);
    debug('when hasReady: reaction authorization snapshot', { currentProfileId: profileId, shouldLogoutBeforeAuth });
    // Remembered even when no profile is chosen. Going from a profile to none and back is thus
    // compared with the empty state and asks for no logout.
    this.previous = snapshot;
    if (!profileId) return;
    // Relies on the registry having been updated before this listener is called; a key looked up
    // earlier could belong to the old credentials. Without a key nothing is applied.
    const authorizationKey = this.ports.profilesRegistry.getAuthorizationKey(profileId);
    if (authorizationKey)
      this.ports.applyAuthorization({ authorizationKey, profileId, snapshot, shouldLogoutBeforeAuth });
  }
}
