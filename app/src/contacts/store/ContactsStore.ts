/*
 * Changes the contacts and groups, on top of the views and the sync state it is composed of.
 * Records come in through the add, set and edit actions, become nodes in the two maps, and go out
 * again as plain snapshots. Contacts have to be stored before the groups that list them, because a
 * member's uuid is looked up among the stored contacts. The last list of groups is remembered, so
 * that a repeated one doesn't undo what was changed since.
 */
import { compareStructural } from 'mobx';
import { types, type Instance, type SnapshotIn } from 'mobx-state-tree';

import { createUuid } from '../../shared';
import type { Contact, ContactModel } from '../records/Contact';
import type { ContactsGroup, Identified } from '../records/ContactsGroup';
import { FAVORITES_GROUP_NAME, toContactStatus } from '../records/values';
import { ContactsContent } from './ContactsContent';
import { ContactsSyncState } from './ContactsSyncState';

/**
 * isFavorite is no field of a contact: it is taken out on the way in and becomes membership in the
 * favourites group.
 */
export type NewContact = Omit<SnapshotIn<typeof ContactModel>, 'uuid'> & { uuid?: string; isFavorite?: boolean };
/**
 * A field that is left out stays as it is.
 */
export type ContactChange = { uuid: string; name?: string; number?: string; email?: string; isFavorite?: boolean };
export type ContactRecord = { uuid: string; name: string; number: string; email?: string };
export type GroupRecord = { uuid: string; name: string; parentGroup?: string; contacts: readonly Identified[] };

/**
 * Counted in UTF-16 units, so one emoji can take up two or more.
 */
const MAX_NAME_LENGTH = 130;

/** The user's own contacts and groups. It saves nothing itself. */
export const ContactsStoreModel = types
  .compose('ContactsStore', ContactsSyncState, ContactsContent)
  .actions((self) => ({
    addContactToGroup: (group: Identified, contact: Contact) => self.groups.addContact(group, contact),
    removeContactFromGroup: (group: Identified, contact: Identified) => self.groups.removeContact(group, contact),
    removeGroup: (group: Identified) => self.groups.removeGroup(group),
    removeGroupById: (uuid: string) => self.groups.removeGroup({ uuid }),
  }))
  .actions((self) => ({
    // Without a favourites group this does nothing; it doesn't make one.
    addContactToFavorites(contact: Contact) {
      const group = self.favoriteGroup;
      if (group && !group.hasContact(contact)) self.addContactToGroup(group, contact);
    },
    removeContactFromFavorites(contact: Identified) {
      const group = self.favoriteGroup;
      if (group?.hasContact(contact)) self.removeContactFromGroup(group, contact);
    },
  }))
  .actions((self) => {
    // Kept in the closure, so each store has its own, and it is neither observed nor part of a
    // snapshot.
    let appliedGroups: readonly GroupRecord[] | undefined;

    // A uuid without a contact turns into an empty list, which flatMap drops; the order of the
    // rest is kept.
    const findContacts = (members: readonly Identified[]) => members.flatMap(({ uuid }) => self.getContact(uuid) ?? []);

    /** A contact that has this uuid already takes the new values, and stays in its groups. */
    function addContact({ uuid = createUuid(), name, isFavorite, ...fields }: NewContact): Contact {
      // Putting a known uuid updates the same node, which is why references to it hold. Fields
      // missing from the record are reset: a contact 'inCall' that is stored again without a
      // status is 'offline'.
      const contact = self.items.put({ ...fields, uuid, name: name.slice(0, MAX_NAME_LENGTH) });
      if (isFavorite) self.addContactToFavorites(contact);
      return contact;
    }

    function addContacts(list: readonly NewContact[]) {
      for (const contact of list) addContact(contact);
    }

    /** Members that aren't in the store are left out. Favourites that exist already only gain members. */
    function createNewGroup(
      name: string,
      { uuid, parentGroup, contacts = [] }: { uuid: string; parentGroup?: string; contacts?: readonly Identified[] },
    ): ContactsGroup {
      // For favourites that exist, the given uuid and parentGroup are ignored. Any other group is
      // made anew or, if its uuid is known, emptied and then filled.
      const existing = name === FAVORITES_GROUP_NAME ? self.favoriteGroup : undefined;
      const group = existing ?? self.groups.createNewGroup(name, uuid, parentGroup);
      for (const contact of findContacts(contacts)) group.addContact(contact);
      return group;
    }

    /** Removes no group, and does nothing when it is given the same list again. */
    function setGroups(list: readonly GroupRecord[]) {
      // Nothing was applied at first or after clear(), so then even an empty list gets past this.
      if (compareStructural(list, appliedGroups)) return;
      // The list is kept, not copied. A caller that changed it later and passed it again would
      // have it compared with itself, and the change would be skipped.
      appliedGroups = list;
      for (const { name, ...group } of list) createNewGroup(name, group);
    }

    // Forgetting the applied list is what lets the same groups be loaded again.
    function clear() {
      self.groups.clear();
      self.items.clear();
      appliedGroups = undefined;
    }

    return {
      addContact,
      addContacts,
      createNewGroup,
      setGroups,
      clear,
      editContact({ uuid, name, number, email, isFavorite }: ContactChange) {
        const contact = self.getContact(uuid);
        if (!contact) return;
        if (name !== undefined) contact.setName(name);
        if (number !== undefined) contact.setNumber(number);
        // A form says "" for none, which is no change.
        if (email !== undefined && email !== (contact.email ?? '')) contact.setEmail(email);
        // Compared with true and false by name, because undefined has to leave the favourites
        // alone.
        if (isFavorite === true) self.addContactToFavorites(contact);
        if (isFavorite === false) self.removeContactFromFavorites(contact);
      },
      // The groups need no call here: their safe references to the contact go with it.
      removeContact({ uuid }: Identified) {
        self.items.delete(uuid);
      },
      // Members without a stored contact are left out. The result is undefined if there is no such
      // group.
      editGroupById(uuid: string, { name, contacts }: { name: string; contacts: readonly Identified[] }) {
        const group = self.getGroupById(uuid);
        group?.edit(name, findContacts(contacts));
        return group;
      },
      syncStatusesContacts(list: readonly { number: string; status?: string }[]) {
        // If a number is listed twice, the later status counts. Keys are matched against numbers
        // without PIN, so "1234" reaches both "1234" and "1234#77#8", while a key with a PIN
        // reaches nobody.
        const statuses = new Map(list.map(({ number, status }) => [number, toContactStatus(status)]));
        for (const contact of self.items.values()) {
          const status = statuses.get(contact.numberWithoutPin);
          // A contact whose number isn't listed keeps its status.
          if (status) contact.setStatus(status);
        }
      },
      // Records and status change within one action, so observers see both at once.
      setWithSyncedStatusContacts(list: readonly NewContact[]) {
        addContacts(list);
        self.setSyncedContacts();
      },
      // Call it after the contacts are in. Members unknown at this point are dropped, and the same
      // list given again is skipped, so it wouldn't bring them back.
      setWithSyncedStatusGroups(list: readonly GroupRecord[]) {
        setGroups(list);
        self.setSyncedGroups();
      },
      resetToInitialState() {
        self.setNotSyncedContacts();
        self.setNotSyncedGroups();
        self.setSourceNotAvailable();
        clear();
      },
    };
  });

export interface ContactsStore extends Instance<typeof ContactsStoreModel> {}

/** The form in which the databases, the server and the exported file have the contacts. */
export const toContactsSnapshot = ({ allContacts }: ContactsStore): ContactRecord[] =>
  allContacts.map(({ uuid, email, name, number }) => ({ uuid, email, name, number }));

/**
 * Favourites are included like any group. The uuids come from the map's keys, so no reference has
 * to be resolved.
 */
export const toGroupsSnapshot = ({ allGroups }: ContactsStore): GroupRecord[] =>
  allGroups.map(({ uuid, name, parentGroup, contactsUUIDList }) => ({
    uuid,
    name,
    parentGroup,
    contacts: contactsUUIDList.map((member) => ({ uuid: member })),
  }));
