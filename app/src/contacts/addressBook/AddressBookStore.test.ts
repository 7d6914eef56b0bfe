/*
 * Tests the address book store on one small book: a firm with Ida in it and two subgroups, a lab
 * with Ida again and Max, and an empty shop. Each test loads the book through the same action and
 * then looks at the views.
 */
import { autorun } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import { createPrepareNumber } from '../records/numbers';
import type { PlainAddressBookContact } from './AddressBookContact';
import { AddressBookStoreModel } from './AddressBookStore';

/**
 * The same record of Ida is put into both groups, so a change shows in both places.
 */
function createBook(change?: Partial<PlainAddressBookContact>) {
  const ida = { uuid: 'ida', name: 'Ida', number: '1@srv', email: 'ABC@example.org', ...change };
  const lab = { uuid: 'lab', name: 'Lab', contacts: [ida, { uuid: 'max', name: 'Max', number: '1' }] };
  return [{ uuid: 'firm', name: 'Firm', contacts: [ida], groups: [lab, { uuid: 'shop', name: 'Shop', contacts: [] }] }];
}

function createStore() {
  const store = AddressBookStoreModel.create();
  store.setAvailableWithGroups(createBook());
  return store;
}

test('somebody in two groups is listed once, and a number finds the first who has it', () => {
  const store = createStore();
  const prepareNumber = createPrepareNumber({ serverUrl: 'srv' });
  expect(store.allContacts.map(({ key }) => key)).toEqual(['idafirm', 'maxlab']);
  expect(store.getContactByNumber('1#9', { prepareNumber })?.name).toBe('Ida');
  // Without the option the plain 1 finds Max, not Ida with her 1@srv, and a number that nobody has
  // comes back as it is.
  expect(store.getContactsNamesOrNumbers(['1', '1@other'])).toEqual(['Max', '1@other']);
  expect(store.findGroupById('shop')?.parentGroup?.name).toBe('Firm');
});

// For LAB the name of the group matches, so Ida and Max are both kept although neither holds the
// text. For abc it is Ida's email that matches, in both of her groups, and the shop drops out.
test.each([
  ['abc', [{ contacts: [{ name: 'Ida' }], groups: [{ contacts: [{ name: 'Ida' }] }] }]],
  ['LAB', [{ contacts: [], groups: [{ contacts: [{ name: 'Ida' }, { name: 'Max' }] }] }]],
  ['', [{ groups: [{ name: 'Lab' }, { name: 'Shop' }] }]],
  ['nobody', []],
])('the search for "%s"', (text, found) => expect(createStore().filter(text)).toMatchObject(found));

test('a new status is seen without the book being built anew, as it is for any other change', () => {
  const store = createStore();
  const { groups } = store;
  const seen: unknown[] = [];
  // The autorun runs once right away, which accounts for the first offline in the list.
  onTestFinished(autorun(() => seen.push(store.getContact('ida')?.status)));
  store.setAvailableWithGroups(createBook({ status: 'dnd' }));
  // Compares identity: the groups must be the very same object, not just an equal one.
  expect(store.groups).toBe(groups);
  store.setFailedAndClear();
  store.setAvailableWithGroups(createBook());
  expect(seen).toEqual(['offline', 'dnd', undefined, 'offline']);
  store.setAvailableWithGroups(createBook({ name: 'Ida Lind' }));
  expect(store.getContact('ida')?.name).toBe('Ida Lind');
});
