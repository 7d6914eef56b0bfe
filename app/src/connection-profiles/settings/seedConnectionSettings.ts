import { createDebugLogger } from '@pelora/features';
import { CORPORATE_PROFILE_NAME, importOrmaSettings, type StoredConnectionSettings } from '@pelora/sdk';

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
  ormaSettings: unknown,
): StoredConnectionSettings | undefined {
  const imported = importOrmaSettings(ormaSettings, {});
  if (imported.status === 'valid') return imported.value.connectionSettings ?? stored;
  // Without the record: it holds a password.
  debug('the settings of the directory system are invalid and are ignored');
  return stored;
}

/** Once, at the start: a later change of language doesn't rename the profile. */
export function localizeCorporateProfileName(settings: ConnectionSettings, getLocalName: () => string): void {
  const profile = settings.corporateConnectionProfile;
  if (profile?.profileName === CORPORATE_PROFILE_NAME) profile.setProfileName(getLocalName());
}
