/*
 * Decides how a profile gets authorized and starts the matching actions of the authorization
 * service. A changed profile comes in as a snapshot through `applyAuthorization`, which may log it
 * out first and then either signs it in or activates it without a login. `retryAuth` takes no
 * snapshot but reads the current profile from the settings, and `resumeAuthorization` goes through
 * it. Neither way starts an action before the service has initialized.
 */
import type { AuthorizationKey, AuthorizationService } from '@pelora/auth-service';
import { createDebugLogger } from '@pelora/features';

import type { ConnectionSettings } from '../contracts';
import type { AuthorizationToApply } from './ProfileAuthorizationSynchronizer';

const debug = createDebugLogger('authorizationService');

/** Signs profiles in and out. Nothing waits for the outcome: that shows in the service's state. */
export function createProfileAuthorization({
  authorizationService: { state, executableActions: actions },
  connectionSettingsStore: settings,
  profilesRegistry,
  tokenCollection,
}: {
  authorizationService: AuthorizationService;
  connectionSettingsStore: ConnectionSettings;
  profilesRegistry: { getAuthorizationKey(profileId: string): AuthorizationKey | undefined };
  tokenCollection: { hasAvailableRegularToken(authorizationKey: AuthorizationKey): boolean };
}) {
  // Login and password are captured as values, so the service gets those of this call even if the
  // profile is edited before it asks for them.
  const startLoginPasswordAuthorization = (authorizationKey: AuthorizationKey, login: string, password: string) =>
    actions.startAuthorizationForProfile.execute({
      authorizationKey,
      options: { strategy: 'loginPassword', getLoginPasswordTokens: () => ({ login, password }) },
    });

  const applyAuthorization = ({
    authorizationKey,
    profileId,
    snapshot,
    shouldLogoutBeforeAuth,
  }: AuthorizationToApply) => {
    // A call that comes too early is dropped, not queued.
    if (!state.hasInitialized()) return;
    const { isRegisteredUserProfile, displayName, enteredName, enteredPassword } = snapshot;
    // With one part missing there is no sign-in. A registered profile with a name but no password
    // is activated without authorization, and is logged out first if it still holds a regular
    // token.
    const isSigningIn = isRegisteredUserProfile && displayName && enteredName && enteredPassword;
    // A profile that gave up its account while another was current still holds its token, and so can't be activated.
    if (shouldLogoutBeforeAuth || (!isSigningIn && tokenCollection.hasAvailableRegularToken(authorizationKey))) {
      debug('logoutProfileBeforeReauth', { profileId });
      // Has to be started before the sign-in or activation below, which would otherwise be what
      // the logout undoes.
      actions.logoutProfile.execute({ authorizationKey });
    }
    debug('applyAuthorizationForProfile', { profileId });
    if (isSigningIn) startLoginPasswordAuthorization(authorizationKey, enteredName, enteredPassword);
    else actions.activateProfileWithoutAuthorization.execute({ authorizationKey });
  };

  const retryAuth = () => {
    if (!state.hasInitialized()) return;
    const { isValidForAuthorizationByLoginPassword, currentProfileId, currentConnectionProfile: profile } = settings;
    debug('retryAuth', { isValidForAuthorizationByLoginPassword, currentProfileId });
    if (!isValidForAuthorizationByLoginPassword || !profile) {
      debug('retryAuth: no isValidForAuthorizationByLoginPassword or currentProfileId');
      return;
    }
    // Without a key in the registry the retry ends here quietly.
    const authorizationKey = profilesRegistry.getAuthorizationKey(profile.uuid);
    if (authorizationKey)
      startLoginPasswordAuthorization(authorizationKey, profile.enteredName, profile.enteredPassword);
  };

  /** Saving a profile unchanged applies nothing, yet it shows that what held the sign-in up is over. */
  const resumeAuthorization = (profileId: string) => {
    // If neither state holds, nothing is waiting for a retry, and saving the profile must not
    // start a second sign-in.
    const isHeldUp = state.hasWaitingServer() || state.hasCanStartNewAuthFlow();
    if (isHeldUp && profileId === settings.currentProfileId) retryAuth();
  };

  return { applyAuthorization, retryAuth, resumeAuthorization };
}
