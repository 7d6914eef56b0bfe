/*
 * Turns the text of a contacts file into checked records, and a contacts store back into such
 * text. Reading goes through JSON.parse and then through type guards that look at each entry, so a
 * single bad contact or group rejects the whole file. What does not fit ends as a
 * ContactsFileError, which lets a caller tell a bad file from other failures. Writing stamps the
 * same version number that reading demands, so the two sides must change together.
 */
import { isValidObject } from '@pelora/utils';

import type { FileToSave } from '../../shared';
import { CONTACT_PROTOCOLS, CONTACT_RESOLUTIONS, CONTACT_STATUSES } from '../records/values';
import {
  type ContactsStore,
  type GroupRecord,
  type NewContact,
  toContactsSnapshot,
  toGroupsSnapshot,
} from '../store/ContactsStore';

export type ContactsFile = { contacts: NewContact[]; groups?: GroupRecord[] };

const CONTACTS_FILE_VERSION = 2;

/** The file is no JSON, or none of contacts. */
export class ContactsFileError extends Error {
  constructor(cause?: unknown) {
    super('Invalid contacts file', { cause });
  }
}

/**
 * An absent field passes but null does not, since typeof null is 'object'. A contact with email:
 * null therefore fails the whole list.
 */
const isAbsentOr = (type: string, value: unknown) => value === undefined || typeof value === type;
const isAbsentOrAmong = (values: readonly unknown[], value: unknown) => value === undefined || values.includes(value);
const isListOf = <Entry>(isEntry: (entry: unknown) => entry is Entry, value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every(isEntry);

const isContactRecord = (value: unknown): value is NewContact =>
  isValidObject(value) &&
  typeof value.name === 'string' &&
  typeof value.number === 'string' &&
  isAbsentOr('string', value.uuid) &&
  isAbsentOr('string', value.email) &&
  isAbsentOr('boolean', value.isFavorite) &&
  isAbsentOr('number', value.fps) &&
  isAbsentOrAmong(CONTACT_STATUSES, value.status) &&
  isAbsentOrAmong(CONTACT_PROTOCOLS, value.protocol) &&
  isAbsentOrAmong(CONTACT_RESOLUTIONS, value.resolution);

const isMember = (value: unknown): value is { uuid: string } => isValidObject(value) && typeof value.uuid === 'string';

const isGroupRecord = (value: unknown): value is GroupRecord =>
  isValidObject(value) &&
  typeof value.uuid === 'string' &&
  typeof value.name === 'string' &&
  isAbsentOr('string', value.parentGroup) &&
  isListOf(isMember, value.contacts);

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // What the parser says quotes the text, which may hold a PIN.
    throw new ContactsFileError('not JSON');
  }
}

/** Takes what an export has written, or a bare list of contacts. */
export function parseContactsFile(text: string): ContactsFile {
  const content = parseJson(text);
  // The bare list is tried first. An empty array counts as one, because every() holds for no
  // entries, and so '[]' gives no contacts and no groups.
  if (isListOf(isContactRecord, content)) return { contacts: content };
  // The comparison is strict: the number 2 passes, the text '2' does not.
  if (isValidObject(content) && content.version === CONTACTS_FILE_VERSION) {
    const { contacts, groups } = content;
    // Groups are required in this form, though the type has them optional. An object without them
    // falls through to the error below.
    if (isListOf(isContactRecord, contacts) && isListOf(isGroupRecord, groups)) return { contacts, groups };
  }
  throw new ContactsFileError();
}

export const buildContactsExportFile = (contactsStore: ContactsStore): FileToSave & { body: string } => ({
  body: JSON.stringify({
    contacts: toContactsSnapshot(contactsStore),
    groups: toGroupsSnapshot(contactsStore),
    version: CONTACTS_FILE_VERSION,
  }),
  type: 'text/json',
  fileName: 'contacts.json',
});
