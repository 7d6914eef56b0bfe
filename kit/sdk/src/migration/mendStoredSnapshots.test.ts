/*
 * Damages snapshots in an in-memory storage and checks what mending leaves under the key and what
 * copy it puts beside it. The small builders make records that count as sound unless a case spoils
 * a field, so each expected value shows how far the damage reached.
 */
import { expect, test } from 'vitest';

import { MemoryStorage } from '../storage/fakes';
import { mendStoredSnapshots } from './mendStoredSnapshots';

/**
 * Returns the mended text and the copy in that order, with null for an entry that does not exist.
 */
function mend(name: string, text: string) {
  const storage = new MemoryStorage();
  storage.setItem(`14:${name}`, text);
  mendStoredSnapshots(storage);
  return [storage.getItem(`14:${name}`), storage.getItem(`damaged:14:${name}`)];
}

const call = (id: string, type = 'MISSED_INCOMING_CALL') => ({
  [id]: { id, serverUrl: 'conf.example', serverIp: '192.0.2.1', startTime: Number(id), type },
});
const history = (_items: object) => ({ addressBook: {}, contacts: {}, callHistory: { _items } });
const profile = (uuid: string, more: object = {}) => ({
  [uuid]: { uuid, profileName: uuid, sipServerUrl: 'conf.example', isRegisteredUser: true, ...more },
});
const profiles = (_items: object) => ({ displayName: 'Ann', connectionProfiles: { _items } });

// An optional field with a bad value goes alone, so call 2 outlives its unknown type. Profile b
// goes entirely: once the number 5 is taken out, the required address is missing, and the next
// pass removes the record.
test.each([
  ['appSettingsStore', { mode: 'WORKSPACE', widthAside: 'wide' }, { mode: 'WORKSPACE' }],
  [
    'dailerDataStore',
    history({ ...call('1'), ...call('2', 'OF_ANOTHER_VERSION') }),
    history({ ...call('1'), '2': expect.any(Object) }),
  ],
  ['dailerDataStore', history({ ...call('1'), '2': { id: '2' } }), history(call('1'))],
  [
    'userConnectionSettingsStore',
    profiles({ ...profile('a'), ...profile('b', { sipServerUrl: 5 }) }),
    profiles(profile('a')),
  ],
])('of a damaged %s what is sound is kept', (name, damaged, sound) => {
  const text = JSON.stringify(damaged);
  const [mended, copy] = mend(name, text);
  expect([JSON.parse(mended ?? ''), copy]).toEqual([sound, text]);
});

test.each(['{"mode":"WORK', 'null', '[]', ''])('of %j nothing is left but the copy', (text) => {
  expect(mend('dailerDataStore', text)).toEqual([null, text]);
});

test('what can be read stays as it is, and no copy is made of a password', () => {
  const text = JSON.stringify(profiles(profile('a', { enteredPassword: 'secret' })));
  expect(mend('userConnectionSettingsStore', text)).toEqual([text, null]);
  // Cutting off three closing braces makes the text unreadable, but the password is still in it,
  // so neither a snapshot nor a copy may remain.
  expect(mend('userConnectionSettingsStore', text.slice(0, -3))).toEqual([null, null]);
});
