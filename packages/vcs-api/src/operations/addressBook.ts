import type { JsonAnswer } from '@pelora/fetch-json';

import { promised } from '../transport/operation';
import type { ContactPresence, ContactStatus } from './presence';

export type AddressBookContact = { number: string; status?: ContactStatus } & Readonly<Record<string, unknown>>;
export type AddressBookGroup = {
  name: string;
  uuid: string;
  groups: AddressBookGroup[];
  contacts: AddressBookContact[];
};

export type ServerAddressBook = { id: string; name: string; groups: AddressBookGroup[] }[];

/** Its contacts are those of the group that holds it. */
const OWN_CONTACTS = '*';

/** Two levels of groups; what lies deeper is left out. */
export function convertServerGroupsToAddressBook(answer: ServerAddressBook): AddressBookGroup[] {
  return answer.map(({ id, name, groups }) => ({
    name,
    uuid: id,
    groups: groups.filter(({ uuid }) => uuid !== OWN_CONTACTS).map((group) => ({ ...group, groups: [] })),
    contacts: groups.find(({ uuid }) => uuid === OWN_CONTACTS)?.contacts ?? [],
  }));
}

/** A contact without an entry among the statuses is offline. */
export function getAddressBookWithStatuses({
  statuses,
  groups,
}: {
  statuses: ContactPresence;
  groups: readonly AddressBookGroup[];
}): AddressBookGroup[] {
  const byNumber = new Map(statuses.list.map(({ number, status }) => [number, status]));
  const addStatuses = (group: AddressBookGroup): AddressBookGroup => ({
    ...group,
    contacts: group.contacts.map((contact) => ({ ...contact, status: byNumber.get(contact.number) ?? 'offline' })),
    groups: group.groups.map(addStatuses),
  });
  return groups.map(addStatuses);
}

const requestAddressBook = promised('GET', '/api/v2/addressBook/compiled/account/:user', {
  read: ({ json }: JsonAnswer<ServerAddressBook>) => convertServerGroupsToAddressBook(json),
});

const readNumbers = (groups: readonly AddressBookGroup[]): string[] =>
  groups.flatMap((group) => [...group.contacts.map(({ number }) => number), ...readNumbers(group.groups)]);

export const addressBookOperations = {
  requestAddressBook,
  /** With the numbers of all its contacts. Without any contact it counts as empty, whatever groups there are. */
  async requesterAddressBook(
    call: Parameters<typeof requestAddressBook>[0],
  ): Promise<{ groups: AddressBookGroup[]; numbers: string[] }> {
    const groups = await requestAddressBook(call);
    const numbers = readNumbers(groups);
    return numbers.length ? { groups, numbers } : { groups: [], numbers: [] };
  },
};
