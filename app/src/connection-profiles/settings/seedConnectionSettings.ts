import { createDebugLogger } from '@pelora/features';
import { CORPORATE_PROFILE_NAME, importOrmaSettings, type StoredConnectionSettings } from '@pelora/sdk';
import type { DirectoryConfiguration } from '@pelora/shell-bridge';

import type { ConnectionSettings } from '../contracts';

const debug = createDebugLogger('connectionSettings');

/** Whether the directory system's record names a whole account. */
export function isValidOrmaSettings(ormaSettings: unknown): boolean {
  const imported = importOrmaSettings(ormaSettings, {});
  return imported.status === 'valid' && imported.value.connectionSettings !== undefined;
}

/** What the page starts with: the stored settings, unless the directory system's account takes their place. */
export function seedConnectionSettings(
  stored: StoredConnectionSettings | undefined,
  directory: DirectoryConfiguration | undefined,
): StoredConnectionSettings | undefined {
  const imported = importOrmaSettings(directory?.settings, {});
  if (imported.status !== 'valid') {
    // Without the record: it holds a password.
    debug('the settings of the directory system are invalid and are ignored');
    return stored;
  }
  const given = imported.value.connectionSettings;
  if (!given) return stored;
  return directory?.keepsDisplayName && stored?.displayName ? { ...given, displayName: stored.displayName } : given;
}

/** Once, at the start: a later change of language doesn't rename the profile. */
export function localizeCorporateProfileName(settings: ConnectionSettings, getLocalName: () => string): void {
  const profile = settings.corporateConnectionProfile;
  if (profile?.profileName === CORPORATE_PROFILE_NAME) profile.setProfileName(getLocalName());
}
