/*
 * Runs the version migration on an in-memory storage and compares the keys and texts left behind.
 * The cases cover a normal move from 13 to 14, a storage without spare room, a write that keeps
 * failing, and versions that can't be migrated. The first also reads the result through the
 * snapshot reader, to show that moved texts can still be decoded.
 */
import { expect, test } from 'vitest';

import { createCredentialStore } from '../credentials/createCredentialStore';
import { MemoryStorage } from '../storage/fakes';
import { StoredSnapshots } from '../storage/StoredSnapshots';
import { convertAutoPictureInPicture, migrateLegacyCacheVersion } from './migrateLegacyCacheVersion';
import { STORED_VERSION_13 } from './storedVersion13';

test('the storage of the last version moves to this one', () => {
  const storage = new MemoryStorage(STORED_VERSION_13);
  migrateLegacyCacheVersion(storage);
  // The three keys still under 13 were not moved: dailerDataStore is not among the names the
  // migration handles, and the other two hold nothing it can read. None of them counts as a loss,
  // so no purge follows.
  expect(Object.keys(storage.toObject()).toSorted()).toEqual([
    '13:dailerDataStore',
    '13:intlStore',
    '13:navigationStore',
    '14:appSettingsStore',
    '14:shareSettingsStore',
    '14:userConnectionSettingsStore',
    'cacheVersion',
    'lang',
  ]);
  const credentials = createCredentialStore({ space: 'test', key: undefined, storage });
  const snapshots = new StoredSnapshots('desktop', storage, credentials);
  expect(snapshots.read('appSettings')).toMatchObject({ volumeAudio: 70, pictureInPictureMode: 'always' });
  expect(snapshots.read('connectionSettings')?.connectionProfiles?._items?.p1?.enteredPassword).toBe('old secret');
  expect(snapshots.read('mediaDevicesPreferences')?.share).toEqual({ resolutionId: '1080p' });
});

test('a full storage loses nothing on the way', () => {
  // The limit is the summed length of all old keys and texts, so there is no room for a second
  // copy. The first write of a snapshot fails, its old entry is removed, and the second write fits
  // because the new key is as long as the old one and the text no longer.
  const storage = new MemoryStorage(STORED_VERSION_13, Object.entries(STORED_VERSION_13).flat().join('').length);
  migrateLegacyCacheVersion(storage);
  const roomy = new MemoryStorage(STORED_VERSION_13);
  migrateLegacyCacheVersion(roomy);
  expect(storage.toObject()).toEqual(roomy.toObject());
});

test('a snapshot that can not be written is lost alone', () => {
  const storage = new MemoryStorage(STORED_VERSION_13);
  const { setItem } = storage;
  storage.setItem = (key, text) => {
    // Refuses this key on both tries, before and after the old entry is removed.
    if (key === '14:userConnectionSettingsStore') throw new DOMException('', 'QuotaExceededError');
    setItem(key, text);
  };
  migrateLegacyCacheVersion(storage);
  // One loss purges what is left of version 13 under the known names, so intlStore and
  // navigationStore disappear here, while the snapshots already moved stay.
  expect(Object.keys(storage.toObject()).toSorted()).toEqual([
    '13:dailerDataStore',
    '14:appSettingsStore',
    '14:shareSettingsStore',
    'cacheVersion',
    'lang',
  ]);
});

const SNAPSHOTS = { '12:appSettingsStore': '{}', '14:appSettingsStore': '{}', '15:appSettingsStore': '{}' };
/**
 * A purge must spare both: the first has a version but no known name, the second does not begin
 * with a number.
 */
const OTHERS = { '14:dailerDataStore': '{}', 'credentials:connectionSettings:p1': 'ff' };

test.each([
  ['no version', undefined, true],
  ['an old version', '"12"', true],
  ['a version of the future', '"15"', true],
  ['no JSON', '14"', true],
  ['the version as a number', '14', false],
])('%s', (_title, cacheVersion, isPurged) => {
  // Spreading undefined adds nothing, so the first case has no version key at all.
  const entries = { ...SNAPSHOTS, ...OTHERS, lang: 'de', ...(cacheVersion && { cacheVersion }) };
  const storage = new MemoryStorage(entries);
  migrateLegacyCacheVersion(storage);
  // A purge takes versions up to 14, so 12 and 14 go and 15 stays. The language goes too.
  expect(storage.toObject()).toEqual(
    isPurged ? { ...OTHERS, '15:appSettingsStore': '{}', cacheVersion: '"14"' } : entries,
  );
});

// A mode already chosen wins over the old switch, and a switch that is not boolean is dropped
// without setting a mode.
test.each([
  [{ isAutoPictureInPictureEnabled: false }, { pictureInPictureMode: 'never' }],
  [{ isAutoPictureInPictureEnabled: false, pictureInPictureMode: 'presenter' }, { pictureInPictureMode: 'presenter' }],
  [{ isAutoPictureInPictureEnabled: 'yes', volumeAudio: 1 }, { volumeAudio: 1 }],
])('%o becomes %o', (old, converted) => {
  expect(convertAutoPictureInPicture(old)).toEqual(converted);
});
