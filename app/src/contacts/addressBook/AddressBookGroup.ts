/*
 * Builds a read-only tree of groups from plain records, and searches it by uuid or text. Each
 * group makes its contacts first and then its subgroups, to which it hands itself as the parent,
 * and all contacts share one map of presences. A search by text gives plain objects for the
 * groups, but the contacts in them are those of the tree, so their status stays current.
 */
import { AddressBookContact, type PlainAddressBookContact, type Presences } from './AddressBookContact';

export type PlainAddressBookGroup = {
  uuid: string;
  name: string;
  abbr?: string;
  contacts: readonly PlainAddressBookContact[];
  groups?: readonly PlainAddressBookGroup[];
};

export type FilteredAddressBookGroup = {
  uuid: string;
  name: string;
  abbr?: string;
  contacts: readonly AddressBookContact[];
  groups: readonly FilteredAddressBookGroup[];
};

/** Of two entries with one uuid the later takes the place of the earlier. */
const keyByUuid = <Entry extends { uuid: string }>(list: readonly Entry[]) => [
  ...new Map(list.map((entry) => [entry.uuid, entry])).values(),
];

/**
 * Duplicates are dropped among siblings only, so a uuid may recur deeper in the tree. The later
 * entry takes over the position of the earlier: a1, b, a2 become a2, b.
 */
export const createGroups = (
  list: readonly PlainAddressBookGroup[],
  presences: Presences,
  parentGroup?: AddressBookGroup,
): AddressBookGroup[] => keyByUuid(list).map((plain) => new AddressBookGroup(plain, presences, parentGroup));

/**
 * Depth first: a group and everything below it come before its next sibling.
 */
export function findGroupById(groups: readonly AddressBookGroup[], uuid: string): AddressBookGroup | undefined {
  for (const group of groups) {
    const found = group.findGroupById(uuid);
    if (found) return found;
  }
  return undefined;
}

export const filterGroups = (groups: readonly AddressBookGroup[], text?: string): FilteredAddressBookGroup[] =>
  groups.flatMap((group) => group.filter(text) ?? []);

/** It never changes: another book is made of new groups. */
export class AddressBookGroup {
  readonly uuid: string;
  readonly name: string;
  readonly abbr?: string;
  readonly parentGroup?: AddressBookGroup;
  readonly contacts: readonly AddressBookContact[];
  readonly groups: readonly AddressBookGroup[];

  constructor(plain: PlainAddressBookGroup, presences: Presences, parentGroup?: AddressBookGroup) {
    this.uuid = plain.uuid;
    this.name = plain.name;
    this.abbr = plain.abbr;
    this.parentGroup = parentGroup;
    // The group's uuid goes into the key of each contact: ida in firm gets the key idafirm.
    this.contacts = keyByUuid(plain.contacts).map((contact) => new AddressBookContact(contact, plain.uuid, presences));
    // Has to be the last step: the subgroups receive this group while its constructor is still
    // running, and its other fields are set by then.
    this.groups = createGroups(plain.groups ?? [], presences, this);
  }

  get contactsSize() {
    return this.contacts.length;
  }

  get groupsSize() {
    return this.groups.length;
  }

  /**
   * Counts direct members only. A group whose one member is an empty subgroup has size 1, and so
   * isn't empty.
   */
  get size() {
    return this.contactsSize + this.groupsSize;
  }

  get isEmpty() {
    return this.size === 0;
  }

  findGroupById(uuid: string): AddressBookGroup | undefined {
    return uuid === this.uuid ? this : findGroupById(this.groups, uuid);
  }

  /** The whole group when its name holds the text; else what holds it inside, if anything does. */
  filter(text = ''): FilteredAddressBookGroup | undefined {
    const { uuid, name, abbr } = this;
    const wanted = text.toLowerCase();
    // A missing value gives undefined, which counts as no match.
    const holds = (value?: string) => value?.toLowerCase().includes(wanted);
    // Every name includes the empty text, so a filter without text returns the whole tree. The
    // subgroups are filtered without the text here, which keeps them complete.
    if (holds(name)) return { uuid, name, abbr, contacts: this.contacts, groups: filterGroups(this.groups) };

    const contacts = this.contacts.filter(
      (contact) => holds(contact.name) || holds(contact.number) || holds(contact.email) || holds(contact.arbitraryData),
    );
    const groups = filterGroups(this.groups, text);
    // A group stays if a subgroup has a match, so the path down to each match is kept.
    return contacts.length + groups.length > 0 ? { uuid, name, abbr, contacts, groups } : undefined;
  }
}
