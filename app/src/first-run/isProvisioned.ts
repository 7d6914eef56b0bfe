import { isValidConnectionSettings, isValidOrmaSettings, type ConnectionSettings } from '../connection-profiles';

/** Whoever deployed the client has provided all that the setup would ask for. */
export function isProvisioned(settings: ConnectionSettings, ormaSettings: unknown): boolean {
  if (isValidOrmaSettings(ormaSettings)) return true;
  const { displayName, corporateConnectionProfile: profile } = settings;
  if (!profile) return false;
  const { sipServerUrl, isRegisteredUser, enteredName, enteredPassword } = profile;
  return isValidConnectionSettings({ displayName, sipServerUrl, isRegisteredUser, enteredName, enteredPassword });
}
