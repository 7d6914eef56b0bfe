/*
 * Holds contacts and groups by uuid and derives each list from them. The sorted list of all
 * contacts feeds both the split into favourites and others and the index by number, so results of
 * a number look-up come in name order too. Nothing derived is stored by hand: a changed name,
 * number or membership shows at the next read.
 */
import { computed } from 'mobx';
import { types } from 'mobx-state-tree';

import { type Contact, ContactModel } from '../records/Contact';
import { type ContactsGroup, ContactsGroupsModel } from '../records/ContactsGroup';
import { indexByNumber, type LookupOptions, toNamesOrNumbers } from '../records/numbers';
import { FAVORITES_GROUP_NAME } from '../records/values';

/** By character codes, whatever the language. Among equal names the newer contact comes first. */
function sortByName(contacts: readonly Contact[]): Contact[] {
  // Names are lowered once each, not at each comparison. The sort is stable, so reversing first
  // puts the later one ahead on a tie: Bob, anna, Anna becomes Anna, anna, Bob.
  return contacts
    .map((contact) => ({ contact, name: contact.name.toLowerCase() }))
    .toReversed()
    .toSorted((a, b) => Number(a.name > b.name) - Number(a.name < b.name))
    .map(({ contact }) => contact);
}

/** The contacts and groups, and every way to read them. */
export const ContactsContent = types
  .model({ items: types.map(ContactModel), groups: types.optional(ContactsGroupsModel, {}) })
  .views((self) => ({
    // Once a number was looked up, the kept index observes this list, so reads outside of a
    // reaction get the cached array as well.
    get allContacts(): Contact[] {
      return sortByName([...self.items.values()]);
    },
    get isEmptyContacts() {
      return self.items.size === 0;
    },
    // If several groups bear the name, the first one stored decides who is a favourite.
    get favoriteGroup(): ContactsGroup | undefined {
      return self.groups.getGroupByName(FAVORITES_GROUP_NAME);
    },
    get isContainsFavoritesGroup(): boolean {
      return this.favoriteGroup !== undefined;
    },
    get primaryContacts(): Contact[] {
      return this.allContacts.filter(({ isFavorite }) => !isFavorite);
    },
    get favoriteContacts(): Contact[] {
      return this.allContacts.filter(({ isFavorite }) => isFavorite);
    },
    get primaryContactsCount(): number {
      return this.primaryContacts.length;
    },
    get favoriteContactsCount(): number {
      return this.favoriteContacts.length;
    },
    get allGroups(): ContactsGroup[] {
      return self.groups.allGroups;
    },
    // Goes by name, so a second group with the favourites' name is left out too.
    get userGroups(): ContactsGroup[] {
      return this.allGroups.filter(({ name }) => name !== FAVORITES_GROUP_NAME);
    },
    get isEmptyUserGroups(): boolean {
      return this.userGroups.length === 0;
    },
    getContact: (uuid: string): Contact | undefined => self.items.get(uuid),
    getGroupById: (uuid: string) => self.groups.getGroupById(uuid),
    getGroupByName: (name: string) => self.groups.getGroupByName(name),
  }))
  .views((self) => {
    // Kept for whoever reads it outside of a view, too: making it takes longer than many a look-up.
    const index = computed(() => indexByNumber(self.allContacts), { keepAlive: true });
    // Asks for the index at each call, as one held from before would miss later edits. With
    // "1234@srv" and no prepareNumber, a contact stored as "1234" is not found, for the full texts
    // differ.
    const findContactsByNumber = (number: string, options?: LookupOptions) => index.get()(number, options);
    /** One that knows the PIN is of more use than one that doesn't. */
    const getPreferredContactByNumber = (number: string, options?: LookupOptions): Contact | undefined => {
      // For "1234" and "1234#77" under one prepared number the second wins, wherever it stands. If
      // none has a PIN, the first by name is taken, or undefined if nobody matches.
      const found = findContactsByNumber(number, options);
      return found.find(({ pin }) => pin !== undefined) ?? found[0];
    };
    return {
      findContactsByNumber,
      getPreferredContactByNumber,
      getContactByNumber: getPreferredContactByNumber,
      // Compares the numbers as they are, since no options are passed on.
      getContactsNamesOrNumbers: <Entry extends string | undefined>(numbers: readonly Entry[]) =>
        toNamesOrNumbers(numbers, getPreferredContactByNumber),
      hasContactByNumber: (number: string, options?: LookupOptions) => findContactsByNumber(number, options).length > 0,
      hasNoContactByNumber: (number: string, options?: LookupOptions) =>
        findContactsByNumber(number, options).length === 0,
    };
  });
