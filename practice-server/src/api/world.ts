import { randomInt } from 'node:crypto';

import { type PracticeServerFacts, type RouteHandler, RouteRefusal, type RouteRequest } from '../routes';
import { Conference } from './conference';
import { addEverydayConferences } from './everydayConferences';
import { type Account, createAccounts, createOthers, type Person, Presence } from './people';
import { Tokens } from './tokens';

const HOUR = 3600;

/** Its playlist names a codec that doesn't exist. */
export const UNPLAYABLE_WEBCAST = '3005';

/** How the API reaches people at their clients. */
export interface Telephony {
  /** Calls somebody into a conference: whether the call is taken. Nothing for who has no client that could ring. */
  call(conference: Conference, number: string): Promise<boolean> | undefined;
  /** Tells a client something outside any call, if it is there. */
  notify(number: string, command: object): void;
}

/** All that the server knows. It starts anew with each start of the server. */
export class World {
  readonly accounts = createAccounts();
  readonly others = createOthers();
  readonly conferences = new Map<string, Conference>();
  /** Keys for the administration of accounts. */
  readonly apiKeys = new Set<string>();
  readonly tokens: Tokens;
  /** Clients offer their conference editor from this one on. */
  version = '2.43.0';
  /** Nobody has a client until calls are possible. */
  telephony: Telephony = { call: () => undefined, notify: () => undefined };

  constructor(readonly server: PracticeServerFacts) {
    this.tokens = new Tokens(server.url);
    this.#addConferences();
  }

  get people(): Person[] {
    return [...this.accounts, ...this.others];
  }

  findPerson(number: string): Person | undefined {
    return this.people.find((person) => person.number === number);
  }

  findLogin(login: unknown, password: unknown): Account | undefined {
    return this.accounts.find((account) => account.login === login && account.password === password);
  }

  findConference(number: unknown): Conference {
    const conference = this.conferences.get(String(number));
    if (!conference) throw new RouteRefusal(404, { message: 'This conference does not exist' });
    return conference;
  }

  addConference({ isWebcast = false, creator = '', number = this.#findFreeNumber() } = {}): Conference {
    const conference = new Conference(number, creator, isWebcast);
    conference.onStartDue = (isCalling) => {
      // It may have been deleted since.
      if (this.conferences.get(number) !== conference) return;
      conference.plan.active = true;
      if (isCalling) for (const each of conference.participants.keys()) void this.callIn(conference, each);
    };
    this.conferences.set(number, conference);
    return conference;
  }

  /** Whoever has no client takes the call at once, unless it is known to be offline. */
  async callIn(conference: Conference, number: string): Promise<boolean> {
    if (conference.calls.has(number)) return true;
    const person = this.findPerson(number);
    const participant = conference.enter(number, person?.name ?? number);
    const answer = this.telephony.call(conference, number);
    participant.isOnline = answer === undefined && person !== undefined && person.presence !== Presence.offline;
    return answer ?? participant.isOnline;
  }

  /** Wraps a handler that only those who signed in may ask. Guests have a number and no account. */
  asUser(handle: (request: RouteRequest, number: string) => ReturnType<RouteHandler>): RouteHandler {
    return async (request) => handle(request, await this.readBearer('access', request));
  }

  asAccount(handle: (request: RouteRequest, account: Account) => ReturnType<RouteHandler>): RouteHandler {
    return this.asUser((request, number) => {
      const account = this.accounts.find((each) => each.number === number);
      if (!account) throw new RouteRefusal(403, { message: 'Access denied' });
      return handle(request, account);
    });
  }

  /** A refresh token is spent by it. */
  async readBearer(use: 'access' | 'refresh', { headers }: RouteRequest): Promise<string> {
    const [, token = ''] = /^Bearer (.+)$/.exec(headers.authorization ?? '') ?? [];
    const number = await (use === 'refresh' ? this.tokens.spend(token) : this.tokens.readSubject(use, token));
    if (number === undefined) throw new RouteRefusal(401, { message: 'You are not authenticated' });
    return number;
  }

  #findFreeNumber(): string {
    for (;;) {
      const number = String(randomInt(4000, 10_000));
      if (!this.conferences.has(number)) return number;
    }
  }

  #addConferences(): void {
    const now = Math.floor(Date.now() / 1000);

    const planning = this.addConference({ number: '3001', creator: '1001' });
    planning.change({
      description: 'Weekly planning',
      active: true,
      moderators: ['1001'],
      creatorEmail: 'anna@practice.example',
    });
    planning.enter('2001', 'Meeting room East').isLead = true;
    planning.enter('2002', 'Dora Lind').params.remoteMic = false;
    planning.enter('500001', 'Visitor', { isAnonymous: true });
    planning.purgatory.set('500002', 'Somebody at the door');
    planning.leave(planning.enter('2005', 'Goran Petrov').number);

    const review = this.addConference({ number: '3002', creator: '1001' });
    const date = now + 24 * HOUR;
    review.change({
      description: 'Design review',
      temporary: true,
      moderators: ['1001', '1003'],
      stopTime: date + HOUR,
      schedules: [{ date, duration: 60 }],
      openConference: false,
      pin: 4711,
    });

    const hall = this.addConference({ number: '3003', creator: '2004', isWebcast: true });
    hall.change({ description: 'Town hall', active: true, moderators: ['1003'], chat: false });
    hall.state.webcast = true;
    hall.enter('2004', 'Fatima Haddad').isLecturer = true;

    for (const [number, description] of [
      ['3004', 'Product news'],
      [UNPLAYABLE_WEBCAST, 'Faulty encoder'],
    ])
      this.addConference({ number, isWebcast: true }).change({ description, active: true }).state.webcast = true;

    addEverydayConferences(this, now);
  }
}

const worlds = new WeakMap<PracticeServerFacts, World>();

/** The one world of a server, for whichever table asks. */
export function findWorld(server: PracticeServerFacts): World {
  const world = worlds.get(server) ?? new World(server);
  worlds.set(server, world);
  return world;
}
