import { cleanServerAddress } from '@pelora/utils';

import type { StoredConnectionProfile, StoredConnectionSettings } from '../connectionSettings';
import { shouldApplyShellSetting, type ShellClientSettings, type ShellProfile } from './clientSettings';

export const CORPORATE_PROFILE_UUID = 'uuid-corporate-profile-0fa76dd5-9c48-48de-be1b-75b8df1b2208';
/** Stands for a name in the user's language, which only the page's screens know. */
export const CORPORATE_PROFILE_NAME = 'CORPORATE_PROFILE_NAME';

function findCorporateProfile(settings: StoredConnectionSettings): StoredConnectionProfile | undefined {
  return settings.connectionProfiles?._items?.[CORPORATE_PROFILE_UUID];
}

function buildCorporateProfile({ serverUrl, name, profileName }: ShellProfile): StoredConnectionProfile {
  return {
    uuid: CORPORATE_PROFILE_UUID,
    profileName: profileName?.value || CORPORATE_PROFILE_NAME,
    sipServerUrl: serverUrl?.value ?? '',
    isRegisteredUser: Boolean(name?.value),
    enteredName: name?.value ?? '',
    // The one that the user typed belongs to another account now.
    enteredPassword: '',
  };
}

/** Another spelling than the profile's form stores would count as another server at each start. */
function cleanProfile(profile: ShellProfile): ShellProfile {
  const { serverUrl } = profile;
  if (serverUrl?.value === undefined) return profile;
  return { ...profile, serverUrl: { ...serverUrl, value: cleanServerAddress(serverUrl.value) } };
}

/** The stored settings with the provided name and profile in them; nothing when neither applies. */
export function mergeShellConnectionSettings(
  { profile: provided, settings }: ShellClientSettings,
  initial: StoredConnectionSettings,
  stored: StoredConnectionSettings,
): StoredConnectionSettings | undefined {
  const { displayName } = stored;
  const isInitialName = displayName === undefined || displayName === initial.displayName;
  const named = shouldApplyShellSetting(settings?.displayName, isInitialName, displayName)
    ? { ...stored, displayName: settings?.displayName?.value }
    : undefined;
  const profile = provided && cleanProfile(provided);
  if (!profile || !shouldApplyProfile(profile, findCorporateProfile(stored))) return named;

  const _items = {
    ...stored.connectionProfiles?._items,
    [CORPORATE_PROFILE_UUID]: buildCorporateProfile(profile),
  };
  return {
    ...(named ?? stored),
    connectionProfiles: { _items },
    currentConnectionProfile: stored.currentConnectionProfile ?? CORPORATE_PROFILE_UUID,
  };
}

/** A new name of the profile alone is no reason to lose the password. */
function shouldApplyProfile({ serverUrl, name }: ShellProfile, stored: StoredConnectionProfile | undefined): boolean {
  return (
    shouldApplyShellSetting(serverUrl, !stored, stored?.sipServerUrl) ||
    shouldApplyShellSetting(name, !stored, stored?.enteredName)
  );
}
