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

/** The web page has one form in place of profiles: its password stands under this key. */
const FORM_KEY = 'connectionSettings';

function listPasswords({ connectionProfiles, enteredPassword }: StoredConnectionSettings): Map<string, string> {
  const owners = [...Object.values(connectionProfiles?._items ?? {}), { uuid: FORM_KEY, enteredPassword }];
  return new Map(
    owners.flatMap(({ uuid, enteredPassword }) => (enteredPassword === undefined ? [] : [[uuid, enteredPassword]])),
  );
}

export function withoutPasswords({
  enteredPassword: _taken,
  ...settings
}: StoredConnectionSettings): StoredConnectionSettings {
  return mapProfiles(settings, ({ enteredPassword: _taken, ...profile }) => profile);
}

/** Moves the passwords into `credentials`, and gives the settings without them: ready to be stored. */
export function takePasswordsOut(
  settings: StoredConnectionSettings,
  credentials: CredentialStore,
): StoredConnectionSettings {
  const passwords = listPasswords(settings);
  for (const [key, password] of passwords) {
    if (credentials.get(key) !== password) credentials.set(key, password);
  }
  for (const key of credentials.keys()) {
    if (!passwords.has(key)) credentials.remove(key);
  }
  return withoutPasswords(settings);
}

/** Like `takePasswordsOut`, for a text that was found in the storage: what `credentials` holds already is newer. */
export function rescuePasswords(
  settings: StoredConnectionSettings,
  credentials: CredentialStore,
): StoredConnectionSettings {
  for (const [key, password] of listPasswords(settings)) {
    if (credentials.get(key) === undefined) credentials.set(key, password);
  }
  return withoutPasswords(settings);
}

/**
 * Gives the stored settings their passwords back. One that an earlier version, or the installation's settings, left in
 * the text counts more than the one in `credentials`, even an empty one.
 */
export function putPasswordsBack(
  settings: StoredConnectionSettings,
  credentials: CredentialStore,
): StoredConnectionSettings {
  const complete = <Owner extends { enteredPassword?: string }>(owner: Owner, key: string): Owner => {
    const enteredPassword = owner.enteredPassword ?? credentials.get(key);
    return enteredPassword === undefined ? owner : { ...owner, enteredPassword };
  };
  return mapProfiles(complete(settings, FORM_KEY), (profile) => complete(profile, profile.uuid));
}

/** Such a text has to be written again. */
export const hasPasswords = (settings: StoredConnectionSettings): boolean => listPasswords(settings).size > 0;
