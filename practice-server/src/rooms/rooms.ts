/*
 * Connects the SIP side of the server with its conferences: it takes in messages, finds or opens
 * the room that is meant, and keeps the calls until they end. A message is matched to its call by
 * Call-ID; an INVITE that belongs to none opens one. Calls to clients start here too, and share
 * the same bookkeeping. Until connect has handed over the exchange, nobody counts as there and
 * nothing is sent.
 */
import { randomUUID } from 'node:crypto';

import { Conference } from '../api/conference';
import { toText } from '../api/handlers';
import { Presence } from '../api/people';
import { findWorld, type Telephony, type World } from '../api/world';
import type { PracticeServerFacts } from '../routes';
import type { SipExchange, SipParty } from '../sip/sipExchange';
import { newTag, SipMessage } from '../sip/sipMessage';
import { Call, type Party, readDevices } from './call';
import { Dialog, type Ends, readEnds } from './dialog';
import { Room } from './room';
import { ENTRANCE, findScenario, type Scenario } from './scenarios';

/** What of the server itself can be called: its conferences, the rooms for tests, and people without a client. */
export class Rooms implements SipParty, Telephony {
  /**
   * By conference number. Entrances and calls between two are not entered here, so nobody else can
   * join them by dialling.
   */
  readonly #rooms = new Map<string, Room>();
  /**
   * By Call-ID, which stays the same for all messages of a call in both directions.
   */
  readonly #calls = new Map<string, Call>();
  #exchange: SipExchange | undefined;

  constructor(private readonly world: World) {
    world.telephony = this;
  }

  connect(exchange: SipExchange): void {
    this.#exchange = exchange;
    exchange.join(this);
  }

  canAnswer(number: string): boolean {
    return (
      this.world.conferences.has(number) ||
      this.world.findPerson(number) !== undefined ||
      findScenario(number) !== undefined
    );
  }

  /**
   * An answer that fits no call is dropped, such as one to a notice from notify. Requests get 481
   * instead, except ACK, which SIP never answers. An INVITE with a tag in To claims an existing
   * call, so it must not open a new one.
   */
  receive(message: SipMessage): void {
    const call = this.#calls.get(message.get('call-id'));
    if (message.status) call?.receiveAnswer(message);
    else if (call) call.receive(message);
    else if (message.method === 'INVITE' && !message.tagOf('to')) this.#open(message);
    else if (message.method !== 'ACK') this.#send(message.answer('481 Call/Transaction Does Not Exist'));
  }

  /** Calls of a person, or all to a room. */
  find(who: string): Call[] {
    return [...this.#calls.values()].filter(({ number, room }) => number === who || room.conference.number === who);
  }

  /** Tells a client something outside any call. False when it isn't there. */
  notify(number: string, command: object): boolean {
    const { host } = this.world.server;
    // Stands alone, with tags and a Call-ID of its own, so it can't be mistaken for part of a
    // running call.
    const notice = SipMessage.create(`NOTIFY sip:${number}@${host} SIP/2.0`, [
      `Via: SIP/2.0/WSS ${host};branch=z9hG4bK${newTag()}`,
      'Max-Forwards: 70',
      `From: <sip:server@${host}>;tag=${newTag()}`,
      `To: <sip:${number}@${host}>`,
      `Call-ID: ${randomUUID()}`,
      'CSeq: 1 NOTIFY',
      'Event: conference',
      `x-pelora-notify: ${JSON.stringify(command)}`,
    ]);
    return this.#exchange?.tell(number, notice, this) ?? false;
  }

  /**
   * Undefined means that the client isn't connected and nothing was tried; otherwise the promise
   * tells how the ringing went.
   */
  call({ number, plan }: Conference, callee: string): Promise<boolean> | undefined {
    if (!this.#exchange?.isThere(callee)) return undefined;
    // Whoever is asked out of a call between two is not left with both.
    this.#exchange.hangUp(callee, this);
    for (const call of this.find(callee)) if (call.room.conference.number.startsWith('p2p')) call.end();
    const { host } = this.world.server;
    const client = `sip:${callee}@${host}`;
    // The title goes between quotation marks in a header, where a quotation mark, backslash or
    // line break would end it early or split the header. An empty description gives way to the
    // number.
    const title = (plan.description || number).replaceAll(/["\\\r\n]/g, '');
    const ends = { own: `"${title}" <sip:${number}@${host}>`, client: `<${client}>`, target: client };
    const name = this.world.findPerson(callee)?.name ?? callee;
    return this.#createCall(
      this.#findConferenceRoom(number),
      { callId: randomUUID(), ...ends },
      { number: callee, name },
    ).ring();
  }

  /** Cuts the way to a client, and with it everything that it has here if `media` is gone too. */
  cutOff(number: string, { media, seconds }: { media: boolean; seconds: number }): boolean {
    // Asked before the cut, which may change the answer.
    const isThere = this.#exchange?.isThere(number) ?? false;
    if (media) for (const call of this.find(number)) call.lose();
    this.#exchange?.cut(number, seconds);
    return isThere;
  }

  /** The clients hear nothing of it, as with any server that stops. */
  close(): void {
    for (const call of this.#calls.values()) call.lose();
  }

  /**
   * A request without a tag in To starts something new, so the client has to be found by its
   * number. Answers and later requests go the way of what they belong to.
   */
  #send(message: SipMessage): void {
    if (message.status || message.tagOf('to')) this.#exchange?.handle(message, this);
    else this.#exchange?.tell(message.userOf('to'), message, this);
  }

  #open(invite: SipMessage): void {
    const number = invite.userOf('from');
    // Clients write their names without blanks.
    const [, given = ''] = /^"?([^"<]*)"?\s*</.exec(invite.get('from')) ?? [];
    // "Ann_Lee" becomes "Ann Lee". Without a name in the header, that of a known person is used,
    // and otherwise "Guest 710001".
    const name = given.trim().replaceAll('_', ' ') || (this.world.findPerson(number)?.name ?? `Guest ${number}`);
    const isPresentation = invite.get('x-pelora-presentation-call') === 'yes';
    const party = { number, name, isPresentation, devices: readDevices(invite) };
    void this.#createCall(this.#findRoom(invite), readEnds(invite), party).answer(invite);
  }

  #createCall(room: Room, ends: Ends, party: Omit<Party, 'dialog'>): Call {
    const dialog = new Dialog(ends, this.world.server.host, (message) => this.#send(message));
    const call: Call = new Call(room, { ...party, dialog }, () => {
      this.#calls.delete(ends.callId);
      // The call is deleted first, or it would count itself and the room would never be empty. The
      // room is read from the call at its end, so that a call which has moved counts for the room
      // it is in by then.
      if ([...this.#calls.values()].every((each) => each.room !== call.room)) this.#forgetRoom(call.room);
    });
    // Entered before the caller of this method rings or answers, so that the replies of the client
    // find the call.
    this.#calls.set(ends.callId, call);
    return call;
  }

  #findRoom(invite: SipMessage): Room {
    const { target } = invite;
    // A new conference for each caller, unknown to the world: strangers in the entrance don't
    // meet, and they get no token there.
    if (target === ENTRANCE) return this.#createRoom(new Conference(ENTRANCE), findScenario(ENTRANCE) ?? {});
    const person = this.world.findPerson(target);
    if (!person) return this.#findConferenceRoom(target);

    // A call between two, which ends with it.
    const conference = new Conference(`p2p${invite.userOf('from')}to${target}`);
    conference.enter(target, person.name);
    // An account is answered by its client only: a call that gets here has found none.
    const presence = this.world.others.includes(person) ? person.presence : Presence.offline;
    // Offline refuses with 480 and do not disturb with 486. Any other presence finds no entry,
    // which leaves the room without a refusal.
    const answer = { [Presence.offline]: 480, [Presence.dnd]: 486 }[presence as number];
    return this.#createRoom(conference, { answer });
  }

  /**
   * Callers of the same number must get the same room, so an open one comes first and a new one is
   * remembered.
   */
  #findConferenceRoom(number: string): Room {
    const open = this.#rooms.get(number);
    if (open) return open;
    const { world } = this;
    const known = world.conferences.get(number);
    const conference = known ?? world.addConference({ number });
    // Only for a conference made up here; one that exists keeps its state and its moderators.
    if (!known) conference.change({ active: true, moderators: world.accounts.map((account) => account.number) });
    const scenario = findScenario(number) ?? {};
    if (scenario.pin) conference.change({ openConference: false, pin: Number(scenario.pin) });
    const room = this.#createRoom(conference, scenario);
    this.#rooms.set(number, room);
    return room;
  }

  /** Rooms for tests are gone with the last call, and their conferences with them. */
  #forgetRoom({ conference: { number } }: Room): void {
    this.#rooms.delete(number);
    // Other conferences outlast their room, and the next call opens a new room for them.
    if (findScenario(number)) this.world.conferences.delete(number);
  }

  #createRoom(conference: Conference, scenario: Scenario): Room {
    return new Room(conference, scenario, {
      // Looked up at the time of asking, so a conference that has been deleted meanwhile yields no
      // token.
      issueToken: async (number) =>
        this.world.conferences.has(conference.number) ? this.world.tokens.issue('access', number) : undefined,
      notify: (number, command) => void this.notify(number, command),
      isInterpreter: (number) => this.world.accounts.some((each) => each.number === number && each.profile.interpreter),
      findByPin: (pin) => {
        // An empty PIN matches nothing. The setting may be a number, so both are compared as text,
        // and the first match wins. Its room is opened if nobody is in it yet.
        const found = [...this.world.conferences.values()].find(({ settings }) => pin && toText(settings.pin) === pin);
        return found && this.#findConferenceRoom(found.number);
      },
    });
  }
}

/**
 * One instance for each server, because a second one would replace the first as the telephony of
 * the world without knowing its calls.
 */
const all = new WeakMap<PracticeServerFacts, Rooms>();

/** The rooms of a server, for whichever table asks. */
export function findRooms(server: PracticeServerFacts): Rooms {
  const rooms = all.get(server) ?? new Rooms(findWorld(server));
  all.set(server, rooms);
  return rooms;
}
