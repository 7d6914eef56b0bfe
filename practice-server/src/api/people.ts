import { createHash } from 'node:crypto';

import { createOwnContacts } from './ownContacts';
import { STAFF } from './staff';

/** How a person is, as the server counts it. */
export enum Presence {
  offline = 0,
  inCall = 1,
  dnd = 2,
  registered = 3,
}

export interface Person {
  number: string;
  name: string;
  presence: Presence;
}

/** A person who can sign in. */
export interface Account extends Person {
  login: string;
  password: string;
  email: string;
  /** With the number, the login of the SIP account. */
  secret: string;
  profile: { allowGroupCall: boolean; interpreter: boolean };
  contacts: { uuid: string; number: string; name: string; email?: string }[];
  groups: { uuid: string; name: string; contacts: { uuid: string }[] }[];
}

const PASSWORD = 'practice';

/** Told in the README: it is for this computer only. */
export const createAccounts = (): Account[] => [
  createAccount('anna', '1001', 'Anna Berg', { allowGroupCall: true, interpreter: false }),
  createAccount('ben', '1002', 'Ben Okafor', { allowGroupCall: false, interpreter: false }),
  createAccount('clara', '1003', 'Clara Weiss', { allowGroupCall: true, interpreter: true }),
];

/** What a client needs to start as one of the accounts. */
export function findAccount(login: string): Pick<Account, 'login' | 'password' | 'name'> {
  const account = createAccounts().find((each) => each.login === login);
  if (!account) throw new Error(`The practice server has no account ${login}`);
  return { login, password: account.password, name: account.name };
}

const STAFF_PRESENCES = [Presence.registered, Presence.offline, Presence.registered, Presence.inCall, Presence.dnd];

/** They have no login, but can be called, and some are in a conference already. */
export const createOthers = (): Person[] => [
  { number: '2001', name: 'Meeting room East', presence: Presence.inCall },
  { number: '2002', name: 'Dora Lind', presence: Presence.inCall },
  { number: '2003', name: 'Emil Novak', presence: Presence.dnd },
  { number: '2004', name: 'Fatima Haddad', presence: Presence.registered },
  { number: '2005', name: 'Goran Petrov', presence: Presence.offline },
  ...STAFF.flatMap(({ members }) => members).map(({ number, name }, index) => ({
    number,
    name,
    presence: STAFF_PRESENCES[index % STAFF_PRESENCES.length]!,
  })),
];

export function createAccount(login: string, number: string, name: string, profile: Account['profile']): Account {
  return {
    login,
    password: PASSWORD,
    number,
    name,
    email: `${login}@practice.example`,
    // The same after a restart, since clients register again without signing in again.
    secret: createHash('sha256').update(`${number}:${PASSWORD}`).digest('base64url'),
    presence: Presence.offline,
    profile,
    ...createOwnContacts(login, number),
  };
}
