/*
 * Holds the loaded address book with its loading status, and answers lookups by uuid, number,
 * group and text. A book that comes in is flattened into a row of values, and the groups and
 * indexes are built anew only if that row differs from the last one. The presences are refilled
 * each time, and since contacts read their status from them, a new status reaches observers
 * without new objects. The book and its indexes are swapped as one value, so they can't disagree.
 */
import { resolveSetter } from '@pelora/framework';
import { compareShallow, observable } from 'mobx';
import { types, type Instance } from 'mobx-state-tree';

import { indexByNumber, type LookupOptions, toNamesOrNumbers } from '../records/numbers';
import type { ContactStatus } from '../records/values';
import type { AddressBookContact } from './AddressBookContact';
import {
  type AddressBookGroup,
  createGroups,
  filterGroups,
  findGroupById,
  type PlainAddressBookGroup,
} from './AddressBookGroup';

/**
 * Both the plain groups and the built ones have this shape, so one function can list the contacts
 * of either.
 */
type Tree<Entry> = { readonly contacts: readonly Entry[]; readonly groups?: readonly Tree<Entry>[] };

/**
 * A group's own contacts come before those of its subgroups. This order decides which entry stands
 * for somebody who is in several groups.
 */
const listContacts = <Entry>(groups: readonly Tree<Entry>[] = []): Entry[] =>
  groups.flatMap((group) => [...group.contacts, ...listContacts(group.groups)]);

/** Everything in a book but who is there just now, as one row of values. */
function listValues(groups: readonly PlainAddressBookGroup[] = [], values: unknown[] = []): unknown[] {
  // The counts mark where each list ends. Without them, two empty groups side by side would give
  // the same row as one inside the other.
  values.push(groups.length);
  for (const group of groups) {
    values.push(group.uuid, group.name, group.abbr, group.contacts.length);
    for (const { uuid, name, number, email, abbr, arbitraryData, fps, protocol, resolution } of group.contacts) {
      // A new field of a contact has to be added here as well, or a change to it alone would leave
      // the old book in place.
      values.push(uuid, name, number, email, abbr, arbitraryData, fps, protocol, resolution);
    }
    listValues(group.groups, values);
  }
  return values;
}

function indexBook(groups: readonly AddressBookGroup[]) {
  const byUuid = new Map<string, AddressBookContact>();
  // The first entry wins here, whereas among duplicates within one group the last one does.
  for (const contact of listContacts(groups)) if (!byUuid.has(contact.uuid)) byUuid.set(contact.uuid, contact);
  const allContacts: readonly AddressBookContact[] = [...byUuid.values()];
  return { groups, allContacts, byUuid, findByNumber: indexByNumber(allContacts) };
}

const STATUSES = ['NOT_SYNCHED', 'SYNC_IN_PROGRESS', 'AVAILABLE', 'NOT_AVAILABLE', 'FAILED'] as const;
/**
 * One shared object, so clearing a store that is already empty doesn't count as a change of the
 * book.
 */
const EMPTY_BOOK = indexBook([]);

/** The account's directory, which the user only reads. */
export const AddressBookStoreModel = types
  .model('AddressBookStore', {
    status: types.optional(types.enumeration(STATUSES), 'NOT_SYNCHED'),
    /** The groups are shown as a tree to walk through, and not as one list. */
    isNestingGroups: false,
  })
  .volatile(() => ({ book: EMPTY_BOOK }))
  .views((self) => ({
    get isNotSynced() {
      return self.status === 'NOT_SYNCHED';
    },
    get isSyncInProgress() {
      return self.status === 'SYNC_IN_PROGRESS';
    },
    get isAvailable() {
      return self.status === 'AVAILABLE';
    },
    get isNotAvailable() {
      return self.status === 'NOT_AVAILABLE';
    },
    get isFailed() {
      return self.status === 'FAILED';
    },
    /** It is known whether there is a book. */
    get isSynced(): boolean {
      return this.isAvailable || this.isNotAvailable;
    },
    /** Its loading has ended, in whichever way. */
    get isReady(): boolean {
      return this.isSynced || this.isFailed;
    },
    get isEmpty() {
      return self.book.groups.length === 0;
    },
    get groups() {
      return self.book.groups;
    },
    /** Somebody who is in several groups is here once. */
    get allContacts() {
      return self.book.allContacts;
    },
    getContact: (uuid: string) => self.book.byUuid.get(uuid),
    // Several contacts may share a number; the first match is taken, and without a match the
    // result is undefined.
    getContactByNumber: (number: string, options?: LookupOptions): AddressBookContact | undefined =>
      self.book.findByNumber(number, options)[0],
    filter: (text?: string) => filterGroups(self.book.groups, text),
    findGroupById: (uuid: string) => findGroupById(self.book.groups, uuid),
  }))
  .views((self) => ({
    hasAvailable: () => self.isAvailable,
    getContactsNamesOrNumbers: <Entry extends string | undefined>(numbers: readonly Entry[]) =>
      toNamesOrNumbers(numbers, self.getContactByNumber),
  }))
  .actions((self) => {
    // One map for the whole life of the store. The contacts keep a reference to it, so it has to
    // be refilled and never exchanged for another.
    const presences = observable.map<string, ContactStatus>(undefined, { deep: false });
    let appliedValues: unknown[] | undefined;

    function clear(status: (typeof STATUSES)[number]) {
      // Must be forgotten along with the book. Otherwise the same book, loaded again after a
      // failure, would pass for unchanged and the store would stay empty.
      appliedValues = undefined;
      presences.clear();
      self.book = EMPTY_BOOK;
      self.status = status;
    }

    return {
      setIsNestingGroups: resolveSetter(self)('isNestingGroups'),
      setNotSynced() {
        self.status = 'NOT_SYNCHED';
      },
      // Changes the status only, so the contacts loaded before can still be found during a sync.
      setSyncInProgress() {
        self.status = 'SYNC_IN_PROGRESS';
      },
      /** When only statuses have changed, the groups and contacts stay the same objects. */
      setAvailableWithGroups(groups: readonly PlainAddressBookGroup[]) {
        const values = listValues(groups);
        // The first time, and after a clear, there are no earlier values, so the book is built in
        // any case.
        if (!compareShallow(values, appliedValues)) self.book = indexBook(createGroups(groups, presences));
        appliedValues = values;

        const present = new Map<string, ContactStatus>();
        for (const { number, status = 'offline' } of listContacts(groups)) {
          // A number that occurs twice keeps the status that isn't offline: registered in one
          // group and offline in another gives registered, in either order. Whoever is left out
          // here reads as offline.
          if (status !== 'offline') present.set(number, status);
        }
        // Refills the map in place, which also drops the numbers of those who have gone offline
        // since.
        presences.replace(present);
        self.status = 'AVAILABLE';
      },
      setNotAvailableAndClear: () => clear('NOT_AVAILABLE'),
      setFailedAndClear: () => clear('FAILED'),
      resetToInitialState() {
        self.isNestingGroups = false;
        clear('NOT_SYNCHED');
      },
    };
  });

export interface AddressBookStore extends Instance<typeof AddressBookStoreModel> {}
