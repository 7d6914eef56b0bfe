/*
 * Runs the encrypted store and the settings functions on top of it over an in-memory storage, so
 * nothing outlives a test. The first two tests use the store alone, with a key and without. The
 * others send settings through `takePasswordsOut`, which moves passwords into the store, and
 * `putPasswordsBack`, which joins them again. Stores made on the same storage see each other's
 * entries as far as space and key agree.
 */
import { expect, test } from 'vitest';

import { MemoryStorage } from '../storage/fakes';
import { putPasswordsBack, takePasswordsOut } from './connectionCredentials';
import { createCredentialStore } from './createCredentialStore';

const KEY = '00112233445566778899aabbccddeeff00112233445566778899aabbccddeeff';
/**
 * Only the two bytes `ff` change, to `ee`, so this is still a valid key of 64 digits.
 */
const OTHER_KEY = KEY.replaceAll('f', 'e');

/**
 * An undefined password leaves the field out altogether, while an empty one stays as a field.
 */
const settingsOf = (passwords: Record<string, string | undefined>) => ({
  displayName: 'Ann',
  connectionProfiles: {
    _items: Object.fromEntries(
      Object.entries(passwords).map(([uuid, enteredPassword]) => [
        uuid,
        {
          uuid,
          profileName: uuid,
          sipServerUrl: '',
          isRegisteredUser: true,
          ...(enteredPassword != null && { enteredPassword }),
        },
      ]),
    ),
  },
});

test('an entry opens with its own key, under its own name, and nowhere else', () => {
  const storage = new MemoryStorage();
  const store = createCredentialStore({ space: 'profiles', key: KEY, storage });
  store.set('p1', 'пароль 🔑');
  expect(JSON.stringify(storage.toObject())).not.toContain('пароль');
  expect(createCredentialStore({ space: 'profiles', key: KEY, storage }).get('p1')).toBe('пароль 🔑');
  expect(createCredentialStore({ space: 'profiles', key: OTHER_KEY, storage }).get('p1')).toBeUndefined();
  // The text is intact and the key is right, but it was sealed under the name of p1, so decryption
  // fails.
  storage.setItem('credentials:profiles:p2', storage.getItem('credentials:profiles:p1') ?? '');
  expect(store.get('p2')).toBeUndefined();
});

test('without a key passwords stay out of the storage', () => {
  const storage = new MemoryStorage();
  const store = createCredentialStore({ space: 'profiles', key: undefined, storage });
  store.set('p1', 'secret');
  expect([store.get('p1'), store.keys(), storage.length]).toEqual(['secret', ['p1'], 0]);
});

test('saved settings decide which passwords are kept, and only in their own space', () => {
  const storage = new MemoryStorage();
  const profiles = createCredentialStore({ space: 'profiles', key: KEY, storage });
  const tokens = createCredentialStore({ space: 'tokens', key: KEY, storage });
  tokens.set('p1', 'refresh token');
  for (const uuid of ['changed', 'emptied', 'gone', 'forgotten']) profiles.set(uuid, 'old');

  // "gone" has no profile any more and "forgotten" has one without a password: both must lose
  // their entry. "emptied" keeps one that holds an empty text.
  const settings = settingsOf({ changed: 'new', emptied: '', forgotten: undefined });
  const stored = takePasswordsOut(settings, profiles);
  expect(JSON.stringify(stored)).not.toContain('enteredPassword');
  expect(profiles.keys().toSorted()).toEqual(['changed', 'emptied']);
  expect(putPasswordsBack(stored, profiles)).toEqual(settings);
  // No profile is called p1, so a cleanup that reached beyond its own prefix would have removed
  // this.
  expect(tokens.get('p1')).toBe('refresh token');
});

test('a password in the stored text counts more than the one kept, even an empty one', () => {
  const profiles = createCredentialStore({ space: 'profiles', key: KEY, storage: new MemoryStorage() });
  profiles.set('rebuilt', 'of the old account');
  const settings = settingsOf({ rebuilt: '', old: 'plain' });
  expect(putPasswordsBack(settings, profiles)).toEqual(settings);
  takePasswordsOut(settings, profiles);
  expect([profiles.get('rebuilt'), profiles.get('old')]).toEqual(['', 'plain']);
});
