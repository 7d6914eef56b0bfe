/*
 * Keeps groups of contacts, where a group holds references and the contacts themselves live
 * elsewhere in the same tree. Each reference is keyed by its contact's uuid, so membership is a
 * key look-up and a contact can't be in a group twice. The outer model finds a group by uuid and
 * hands the change on to it; a uuid that no group has changes nothing.
 */
import { types, type Instance } from 'mobx-state-tree';

import { type Contact, ContactModel } from './Contact';

export type Identified = { readonly uuid: string };

/**
 * When a contact leaves the tree, its safe reference drops out of this map by itself, since
 * undefined isn't accepted in its place.
 */
const ContactsGroupModel = types
  .model('ContactsGroup', {
    uuid: types.identifier,
    name: types.string,
    /** Kept for the server; it means nothing here. */
    parentGroup: types.maybe(types.string),
    contacts: types.map(types.safeReference(ContactModel, { acceptsUndefined: false })),
  })
  .views((self) => ({
    get contactsUUIDList(): string[] {
      return [...self.contacts.keys()];
    },
    get contactsList(): Contact[] {
      return [...self.contacts.values()];
    },
    get size() {
      return self.contacts.size;
    },
    get isEmpty() {
      return self.contacts.size === 0;
    },
    hasContact: ({ uuid }: Identified) => self.contacts.has(uuid),
  }))
  .actions((self) => ({
    // The contact must be in the group's own tree, because the reference keeps just its identifier
    // and looks it up there.
    addContact(contact: Contact) {
      self.contacts.set(contact.uuid, contact);
    },
    removeContact({ uuid }: Identified) {
      self.contacts.delete(uuid);
    },
    // Replaces the whole membership, in the order given. Clearing drops references, not contacts.
    edit(name: string, contacts: readonly Contact[]) {
      self.name = name;
      self.contacts.clear();
      for (const contact of contacts) self.contacts.set(contact.uuid, contact);
    },
  }));

export interface ContactsGroup extends Instance<typeof ContactsGroupModel> {}

export const ContactsGroupsModel = types
  .model('ContactsGroups', { items: types.map(ContactsGroupModel) })
  .views((self) => ({
    get allGroups(): ContactsGroup[] {
      return [...self.items.values()];
    },
    getGroupById: (uuid: string): ContactsGroup | undefined => self.items.get(uuid),
  }))
  .views((self) => ({
    // Names may repeat under different uuids; the group that was stored first is found.
    getGroupByName: (name: string) => self.allGroups.find((group) => group.name === name),
    hasGroup: (name: string) => self.allGroups.some((group) => group.name === name),
  }))
  .actions((self) => ({
    addContact(group: Identified, contact: Contact) {
      self.items.get(group.uuid)?.addContact(contact);
    },
    removeContact(group: Identified, contact: Identified) {
      self.items.get(group.uuid)?.removeContact(contact);
    },
    /** A group that has this uuid already is emptied. */
    createNewGroup(name: string, uuid: string, parentGroup?: string): ContactsGroup {
      // The record has no contacts, so a known group falls back to an empty map, while its node
      // stays the same.
      return self.items.put({ name, uuid, parentGroup });
    },
    removeGroup({ uuid }: Identified) {
      self.items.delete(uuid);
    },
    clear() {
      self.items.clear();
    },
  }));
