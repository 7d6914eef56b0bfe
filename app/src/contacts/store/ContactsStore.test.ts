/*
 * Checks the store through its public actions and views, from raw records to sorted lists, number
 * look-ups and snapshots. createStore gives a test a fresh store with three contacts and two
 * groups, so changes don't carry over. The records are built so that names tie, two contacts share
 * a number apart from the PIN, and one group member doesn't exist.
 */
import { expect, test, vi } from 'vitest';

import { createPrepareNumber } from '../records/numbers';
import { FAVORITES_GROUP_NAME } from '../records/values';
import { ContactsStoreModel, toContactsSnapshot, toGroupsSnapshot } from './ContactsStore';

const prepareNumber = createPrepareNumber({ serverUrl: 'srv', sipServerIp: '10.0.0.1' });
const uuids = (list: readonly { uuid: string }[]) => list.map(({ uuid }) => uuid);
/**
 * 'nobody' is no contact's uuid, so the team ends up with bob and old.
 */
const GROUPS = [
  { uuid: 'stars', name: FAVORITES_GROUP_NAME, contacts: [{ uuid: 'bob' }] },
  { uuid: 'team', name: 'Team', parentGroup: 'firm', contacts: [{ uuid: 'bob' }, { uuid: 'nobody' }, { uuid: 'old' }] },
];

/**
 * Contacts go in before groups, or the groups would find no members. The order bob, old, new
 * decides the tie between "anna" and "Anna".
 */
function createStore() {
  const store = ContactsStoreModel.create();
  store.addContacts([
    { uuid: 'bob', name: 'Bob', number: '1234#77#8' },
    { uuid: 'old', name: 'anna', number: '1234' },
    { uuid: 'new', name: 'Anna', number: '5' },
  ]);
  store.setGroups(GROUPS);
  return store;
}

test.each([
  ['purgatory@srv', 'srv'],
  ['1234@srv#77', '1234'],
  ['1234@10.0.0.1', '1234'],
  ['1234@10.0.0.15', '1234@10.0.0.15'],
  ['1234@srv.example#77', '1234@srv.example'],
])('%s is compared as %s', (text, prepared) => expect(prepareNumber(text)).toBe(prepared));

test('contacts are sorted by name, the newer first among equals, and favourites stand apart', () => {
  const store = createStore();
  expect(uuids(toContactsSnapshot(store))).toEqual(['new', 'old', 'bob']);
  expect([store.favoriteContacts, store.primaryContacts, store.userGroups].map(uuids)).toEqual([
    ['bob'],
    ['new', 'old'],
    ['team'],
  ]);
  store.editContact({ uuid: 'bob', name: 'Aaron' });
  store.editContact({ uuid: 'old', isFavorite: true });
  // The favourites exist as 'stars', so the uuid 'second' goes unused and the new member joins
  // those already there.
  store.createNewGroup(FAVORITES_GROUP_NAME, { uuid: 'second', contacts: [{ uuid: 'new' }] });
  expect([store.favoriteContacts, store.allGroups].map(uuids)).toEqual([
    ['bob', 'new', 'old'],
    ['stars', 'team'],
  ]);
});

test('a number finds the contact that knows the PIN, and a status reaches all who have it', () => {
  const store = createStore();
  // Both old and bob match once prepared; bob is taken for his PIN.
  expect(store.getContactByNumber('1234@srv', { prepareNumber })).toMatchObject({ uuid: 'bob', pin: '77' });
  // Unprepared, "1234" equals old's number but not "1234#77#8", hence 'anna'.
  expect(store.getContactsNamesOrNumbers(['1234', undefined, '9'])).toEqual(['anna', undefined, '9']);
  store.syncStatusesContacts([
    { number: '1234', status: 'dnd' },
    { number: '5', status: 'asleep' },
  ]);
  // The order is new, old, bob. 'asleep' is no known status and becomes 'offline'.
  expect(store.allContacts.map(({ status }) => status)).toEqual(['offline', 'dnd', 'dnd']);
});

test('a number finds whoever has it by now, and is compared with theirs alone', () => {
  const store = createStore();
  const compare = vi.fn(prepareNumber);
  const find = () => uuids(store.findContactsByNumber('1234@srv', { prepareNumber: compare }));
  // Three calls: one for the wanted number and one each for old and bob. The contact with "5" has
  // another stem and is never compared. find() has to stand first, as the count is read after it.
  expect([find(), compare.mock.calls.length]).toEqual([['old', 'bob'], 3]);
  // Sorted anew for each look-up, thousands of them would freeze the window.
  expect(store.allContacts).toBe(store.allContacts);
  store.editContact({ uuid: 'new', number: '1234@10.0.0.1' });
  store.removeContact({ uuid: 'old' });
  expect(find()).toEqual(['new', 'bob']);
  store.editContact({ uuid: 'bob', name: 'Aaron', number: '1234' });
  store.addContact({ uuid: 'last', name: 'Zoe', number: '1234#5' });
  // By name now: Aaron, Anna, Zoe. All three prepare to "1234".
  expect(find()).toEqual(['bob', 'new', 'last']);
});

test('a contact that is stored again stays in its groups, and a removed one leaves them', () => {
  const store = createStore();
  expect(store.addContact({ uuid: 'old', name: 'x'.repeat(200), number: '6' }).name).toHaveLength(130);
  store.removeContact({ uuid: 'bob' });
  // Removing bob took him out of both groups without a call to either.
  expect(toGroupsSnapshot(store)).toEqual([
    { ...GROUPS[0], contacts: [] },
    { ...GROUPS[1], contacts: [{ uuid: 'old' }] },
  ]);
});

test('the same groups are applied again only after the store was cleared', () => {
  const store = createStore();
  store.removeGroupById('team');
  // An equal copy counts as the same list, so the removed team doesn't come back.
  store.setGroups(structuredClone(GROUPS));
  expect(store.isEmptyUserGroups).toBe(true);
  store.resetToInitialState();
  store.setGroups(GROUPS);
  // The team returns without members, since the contacts were cleared as well.
  expect([store.allContacts, store.userGroups].map(uuids)).toEqual([[], ['team']]);
});
