/*
 * Builds the address book and contact groups that an account starts with, all derived from the
 * login and the owner's number. Each contact's uuid is computed from its own number, and group
 * members are named only by uuid. Both go through the same helper, so a group entry points at its
 * contact without any lookup.
 */
import type { Account } from './people';
import { STAFF } from './staff';

/** Clients tell the favourites from other groups by this name. */
const FAVORITES = 'FAVORITES_INTERNAL_aff83628-1e81-4e32-b483-fba455ee908c';

const FATIMA = { number: '2004', name: 'Fatima Haddad' };

const ANNAS_CONTACTS = [
  { number: '1002', name: 'Ben Okafor', email: 'ben@practice.example' },
  { number: '1003', name: 'Clara Weiss' },
  { number: '2001', name: 'Meeting room East' },
  { number: '2002', name: 'Dora Lind' },
  { number: '2003', name: 'Emil Novak' },
  FATIMA,
  { number: '2005', name: 'Goran Petrov' },
  { number: '3002#4711', name: 'Design review' },
  ...STAFF[0]!.members.slice(0, 7).map(({ number, name, email }) => ({ number, name, email })),
];

/** Anna has a full list. The others have one contact, and no group yet: not even their favourites. */
export function createOwnContacts(login: string, owner: string): Pick<Account, 'contacts' | 'groups'> {
  // Number.parseInt stops at the first character that is no digit, so '3002#4711' becomes
  // contact-1001-3002 for owner 1001. That is why the favourites can name this contact as plain
  // '3002'.
  const toUuid = (number: string) => `contact-${owner}-${Number.parseInt(number, 10)}`;
  const toContacts = (people: Omit<Account['contacts'][number], 'uuid'>[]) =>
    people.map((person) => ({ uuid: toUuid(person.number), ...person }));
  if (login !== 'anna') return { contacts: toContacts([FATIMA]), groups: [] };

  const groups: [name: string, members: string[]][] = [
    [FAVORITES, ['1002', '2004', '3002']],
    ['Project team', ['1002', '1003', '2004']],
    ['Engineers', ['2101', '2102', '2103', '2104']],
  ];
  return {
    contacts: toContacts(ANNAS_CONTACTS),
    groups: groups.map(([name, members], index) => ({
      uuid: `group-${owner}-${index + 1}`,
      name,
      contacts: members.map((number) => ({ uuid: toUuid(number) })),
    })),
  };
}
