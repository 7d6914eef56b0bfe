import { isValidObject } from '@pelora/utils';

import type { PlainAddressBookContact } from '../addressBook/AddressBookContact';
import type { PlainAddressBookGroup } from '../addressBook/AddressBookGroup';
import type { ContactRecord, GroupRecord } from '../store/ContactsStore';
import { CONTACT_PROTOCOLS, CONTACT_RESOLUTIONS, toContactStatus } from './values';

// The built page checks no types, so what the server and the databases give is checked here.

export const toText = (value: unknown) =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : undefined;

const toObjects = (list: unknown) => (Array.isArray(list) ? list.filter(isValidObject) : []);

/** An answer that holds no list must not be taken for an empty one. */
export function readRows(list: unknown): unknown[] {
  if (!Array.isArray(list)) throw new Error('Invalid contacts list');
  return list;
}

/** What isn't shown must stay where it is. A record without a uuid couldn't be told from others: it fails the load. */
function readAll<Entry>(
  list: unknown,
  read: (fields: Record<string, unknown>, uuid: string) => Entry | undefined,
): Entry[] {
  return readRows(list).flatMap((fields) => {
    const uuid = isValidObject(fields) ? toText(fields.uuid) : undefined;
    if (uuid === undefined) throw new Error('Invalid contacts record');
    return read(fields as Record<string, unknown>, uuid) ?? [];
  });
}

function readContact(fields: Record<string, unknown>): ContactRecord | undefined {
  const uuid = toText(fields.uuid);
  const number = toText(fields.number);
  if (uuid === undefined || number === undefined) return undefined;
  return { uuid, number, name: toText(fields.name) ?? number, email: toText(fields.email) };
}

/** Without a number there is nobody to call. */
export const readContacts = (list: unknown): ContactRecord[] => readAll(list, readContact);

/** The uuids of a group's members. */
export const readMembers = (list: unknown): string[] => toObjects(list).flatMap((member) => toText(member.uuid) ?? []);

export const readGroups = (list: unknown): GroupRecord[] =>
  readAll(list, (fields, uuid) => ({
    uuid,
    name: toText(fields.name) ?? '',
    parentGroup: toText(fields.parentGroup),
    contacts: readMembers(fields.contacts).map((member) => ({ uuid: member })),
  }));

function readEntry(fields: Record<string, unknown>): PlainAddressBookContact | undefined {
  const contact: PlainAddressBookContact | undefined = readContact(fields);
  if (!contact) return undefined;
  contact.abbr = toText(fields.abbr);
  contact.arbitraryData = toText(fields.arbitraryData);
  contact.status = toContactStatus(fields.status);
  contact.fps = typeof fields.fps === 'number' ? fields.fps : undefined;
  contact.protocol = CONTACT_PROTOCOLS.find((protocol) => protocol === fields.protocol);
  contact.resolution = CONTACT_RESOLUTIONS.find((resolution) => resolution === fields.resolution);
  return contact;
}

/** An address book is only read: what makes no sense in it is left out. */
export function readAddressBook(groups: unknown): PlainAddressBookGroup[] {
  return toObjects(groups).flatMap((fields) => {
    const uuid = toText(fields.uuid);
    if (!uuid) return [];
    return {
      uuid,
      name: toText(fields.name) ?? '',
      abbr: toText(fields.abbr),
      contacts: toObjects(fields.contacts)
        .map(readEntry)
        .filter((entry) => entry !== undefined),
      groups: readAddressBook(fields.groups),
    };
  });
}
