/*
 * Checks how settings provided by an installation are laid over the stored desktop preferences.
 * Most tests go through `importSettings`, which hands the shared `initial` values and a test's own
 * provided and stored ones to `importShellClientSettings` and returns the changed records by id,
 * so `{}` means that there is nothing to write back. The table of refused inputs calls the import
 * itself, because it compares the issues.
 */
import { DEFAULT_NOTIFICATION_SETTINGS } from '@pelora/notifications';
import type { ClientSettingsFromShell } from '@pelora/shell-bridge';
import { expect, test } from 'vitest';

import { CORPORATE_PROFILE_UUID } from './connectionSettings';
import { importShellClientSettings, type ShellImportInputs } from './importShellClientSettings';

const initial = {
  connectionSettings: { connectionProfiles: {} },
  hardwareNotification: {},
  appSettings: { themeMode: 'dark' },
  notifications: { settings: DEFAULT_NOTIFICATION_SETTINGS, notificationsStack: {} },
};

/** The changed records by id. */
function importSettings(
  clientSettingsFromShell: ClientSettingsFromShell,
  persisted: ShellImportInputs['persisted'] = {},
): Record<string, unknown> {
  const result = importShellClientSettings({ shellCacheVersion: 1, clientSettingsFromShell, initial, persisted });
  // Without the throw, a refused import would have no `value`, and the failure would not show its
  // issues.
  if (result.status === 'invalid') throw new Error(JSON.stringify(result.issues));
  return Object.fromEntries(result.value.map(({ id, state }) => [id, state]));
}

// Each row gives the stored `isAutoRun`, the force flag and the expected value, where `undefined`
// stands for no change. The provided value is true throughout: over a stored false it gives `{}`
// without force and true with it.
test.each([
  ['on a first run', undefined, false, true],
  ['over the same value', true, false, undefined],
  ["not over the user's own", false, false, undefined],
  ["over the user's own by force", false, true, true],
])('a provided switch applies %s', (_title, isAutoRun, overwriteUserSettings, applied) => {
  const changes = importSettings(
    { settings: { autorun: { value: true, overwriteUserSettings } } },
    { appSettings: { volumeAudio: 5, isAutoRun } },
  );
  // `volumeAudio` is not provided, so its presence shows that a changed record keeps the rest of
  // what was stored.
  expect(changes).toEqual(applied === undefined ? {} : { appSettings: { volumeAudio: 5, isAutoRun: applied } });
});

// Both switches are provided as true, yet the chat is stored as false: the participants win.
test('the list of participants leaves no room for the chat', () => {
  const settings = { autoOpenChat: { value: true }, autoOpenParticipants: { value: true } };
  // The theme in `initial` doesn't turn up here, so a change holds no initial values that nobody
  // provided.
  expect(importSettings({ settings })).toEqual({
    appSettings: { isAutoOpenParticipants: true, isAutoOpenChat: false },
  });
});

const own = { uuid: 'own', profileName: 'Own', sipServerUrl: 'a', isRegisteredUser: false };
const corporate = {
  uuid: CORPORATE_PROFILE_UUID,
  profileName: 'CORPORATE_PROFILE_NAME',
  sipServerUrl: 'conf.example.org',
  isRegisteredUser: true,
  enteredName: '1001',
  enteredPassword: '',
};

test('a provided profile stands beside the own ones, and is chosen where none is', () => {
  const profile = { serverUrl: { value: 'conf.example.org' }, name: { value: '1001' } };
  const profiles = { connectionProfiles: { _items: { own } } };
  const both = { connectionProfiles: { _items: { own, [CORPORATE_PROFILE_UUID]: corporate } } };
  // No password is provided, and the new profile still gets an empty `enteredPassword`, as in
  // `corporate`.
  expect(importSettings({ profile }, { connectionSettings: profiles })).toEqual({
    connectionSettings: { ...both, currentConnectionProfile: CORPORATE_PROFILE_UUID },
  });
  // A choice that is already stored stays, although the provided profile is added all the same.
  const chosen = { ...profiles, currentConnectionProfile: 'own' };
  expect(importSettings({ profile }, { connectionSettings: chosen })).toEqual({
    connectionSettings: { ...both, currentConnectionProfile: 'own' },
  });
  // A profile name without a server makes no profile, hence no change.
  expect(importSettings({ profile: { profileName: { value: 'Work' } } })).toEqual({});
});

test('another server takes the password of the provided profile with it', () => {
  const connectionProfiles = {
    _items: { [CORPORATE_PROFILE_UUID]: { ...corporate, enteredPassword: 'typed by the user' } },
  };
  // The force flag is needed here, since the stored profile already has a server of its own.
  const serverUrl = { value: 'new.example.org', overwriteUserSettings: true };
  const connectionSettings = { connectionProfiles, currentConnectionProfile: CORPORATE_PROFILE_UUID };
  expect(importSettings({ profile: { serverUrl } }, { connectionSettings })).toMatchObject({
    connectionSettings: {
      connectionProfiles: {
        _items: { [CORPORATE_PROFILE_UUID]: { sipServerUrl: 'new.example.org', enteredPassword: '' } },
      },
    },
  });
});

test.each(['https://conf.example.org', 'HTTPS://www.conf.example.org/', ' conf.example.org '])(
  'the server given as "%s" is the stored one, and leaves the password',
  (value) => {
    const profile = { serverUrl: { value, overwriteUserSettings: true } };
    const read = (stored: object) => {
      const connectionProfiles = { _items: { [CORPORATE_PROFILE_UUID]: { ...corporate, ...stored } } };
      return importSettings({ profile }, { connectionSettings: { connectionProfiles } });
    };
    // Compared as raw text, the address would count as another server and the typed password would
    // be lost.
    expect(read({ enteredPassword: 'typed by the user' })).toEqual({});
    // A stored address in the long spelling is itself rewritten to the short one.
    expect(JSON.stringify(read({ sipServerUrl: value }))).toContain('"sipServerUrl":"conf.example.org"');
  },
);

test('provided switches of notifications go by the names of their groups', () => {
  const { notifications } = importSettings({ settings: { disableErrors: { value: true } } }) as {
    notifications: { settings: typeof DEFAULT_NOTIFICATION_SETTINGS };
  };
  const { groups } = notifications.settings;
  // Nothing was stored before, so the record holds the switched groups alone and not the whole
  // catalogue.
  expect(Object.keys(groups)).toEqual(
    Object.keys(DEFAULT_NOTIFICATION_SETTINGS.groups).filter((id) => id.startsWith('GROUP_ERRORS')),
  );
  const items = Object.values(groups).flatMap((group) => Object.values(group.items));
  // The set must be exactly `false`: one active item would add `true`, and groups without items
  // would leave it empty.
  expect(new Set(items.map(({ active }) => active))).toEqual(new Set([false]));
  // Importing over its own result changes nothing, so a repeated start doesn't write again.
  expect(importSettings({ settings: { disableErrors: { value: true } } }, { notifications })).toEqual({});
  // A forced false turns the items on again, which differs from the stored state and so counts as
  // a change.
  const isForced = { value: false, overwriteUserSettings: true };
  expect(importSettings({ settings: { disableErrors: isForced } }, { notifications })).toHaveProperty('notifications');
});

// Each row spoils an otherwise valid call and expects exactly one issue. A path such as
// `persisted.hardwareNotification$` is the label, the id and the decoder's own path, here `$`,
// joined without a separator.
test.each<[inputs: object, path: string, reason: string]>([
  [{ shellCacheVersion: 2 }, 'shellCacheVersion', 'Unsupported shell settings version'],
  [{ persisted: { locale: 'en' } }, 'persisted', 'Unknown shell startup preference'],
  [{ persisted: { hardwareNotification: 1 } }, 'persisted.hardwareNotification$', 'Expected plain object'],
  [
    { clientSettingsFromShell: { settings: { autorun: { value: 'yes' } } } },
    '$.settings.autorun.value',
    'Expected boolean',
  ],
  [
    { initial: {}, clientSettingsFromShell: { settings: { disableErrors: { value: true } } } },
    'initial.notifications',
    'Missing notification catalog for GROUP_ERRORS',
  ],
])('%o stops the start', (inputs, path, reason) => {
  // `inputs` is spread last, so that a row replaces the valid defaults.
  const result = importShellClientSettings({ shellCacheVersion: 1, clientSettingsFromShell: {}, initial, ...inputs });
  expect(result).toEqual({ status: 'invalid', issues: [{ path, reason }] });
});

test('an unknown theme does not stop the start', () => {
  const appSettings = { themeMode: 'blue' };
  // The unknown 'blue' becomes 'dark', and the provided switch is still applied to the same
  // record.
  expect(importSettings({ settings: { autoMute: { value: false } } }, { appSettings })).toEqual({
    appSettings: { themeMode: 'dark', _isAutoMute: false },
  });
});
