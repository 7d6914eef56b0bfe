import type { CredentialStore } from '../contracts/storage';
import type { StoredConnectionProfile, StoredConnectionSettings } from '../preferences/connectionSettings';

type Profiles = Record<string, StoredConnectionProfile>;

function mapProfiles(
  settings: StoredConnectionSettings,
  change: (profile: StoredConnectionProfile) => StoredConnectionProfile,
): StoredConnectionSettings {
  const items = settings.connectionProfiles?._items;
  if (!items) return settings;
  const _items: Profiles = Object.fromEntries(Object.entries(items).map(([uuid, profile]) => [uuid, change(profile)]));
  return { ...settings, connectionProfiles: { _items } };
}

/** Moves the profiles' passwords into `credentials`, and gives the settings without them: ready to be stored. */
export function takePasswordsOut(
  settings: StoredConnectionSettings,
  credentials: CredentialStore,
): StoredConnectionSettings {
  const profiles = settings.connectionProfiles?._items ?? {};
  for (const { uuid, enteredPassword } of Object.values(profiles)) {
    if (enteredPassword !== undefined && credentials.get(uuid) !== enteredPassword)
      credentials.set(uuid, enteredPassword);
  }
  for (const uuid of credentials.keys()) {
    if (profiles[uuid]?.enteredPassword === undefined) credentials.remove(uuid);
  }
  return mapProfiles(settings, ({ enteredPassword: _taken, ...profile }) => profile);
}

/**
 * Gives the stored settings their passwords back. One that an earlier version, or the installation's settings, left in
 * the text counts more than the one in `credentials`, even an empty one.
 */
export function putPasswordsBack(
  settings: StoredConnectionSettings,
  credentials: CredentialStore,
): StoredConnectionSettings {
  return mapProfiles(settings, (profile) => {
    if (profile.enteredPassword !== undefined) return profile;
    const kept = credentials.get(profile.uuid);
    return kept === undefined ? profile : { ...profile, enteredPassword: kept };
  });
}

/** Such a text has to be written again. */
export function hasPasswords({ connectionProfiles }: StoredConnectionSettings): boolean {
  return Object.values(connectionProfiles?._items ?? {}).some(({ enteredPassword }) => enteredPassword !== undefined);
}
