import { Accounts, type FindSecret, isGuest } from './accounts';
import { newTag, SipMessage } from './sipMessage';

/** Whoever takes part in calls: a client behind its socket, or a room of this server. */
export interface SipParty {
  receive(message: SipMessage): void;
  /** It has said who it is. */
  identify?(user: string): void;
  /** The way to it is gone. */
  cut?(): void;
}

export interface Directory {
  findSecret: FindSecret;
  /** Parties that are no clients, by the number that is called. */
  findRoom?: (number: string) => SipParty | undefined;
}

/** A call by the users at its ends: their sockets may change while it lasts. */
type Call = { caller: string; callee: string; invite: SipMessage; answer?: SipMessage };

/** Higher than any number that the ends have reached themselves. */
const LAST_SEQUENCE = 1_000_000;

/**
 * Registers accounts and carries messages between the parties. It keeps no transactions: where an answer has to go
 * stands in the station that the request was given here.
 */
export class SipExchange {
  readonly #accounts: Accounts;
  readonly #parties = new Map<string, SipParty>();
  readonly #ids = new Map<SipParty, string>();
  readonly #places = new Map<string, SipParty>();
  readonly #calls = new Map<string, Call>();
  /** Until when a user's sockets are cut, in milliseconds. */
  readonly #cutUntil = new Map<string, number>();
  #joined = 0;

  constructor(
    private readonly host: string,
    private readonly directory: Directory,
  ) {
    this.#accounts = new Accounts(directory.findSecret);
  }

  /** The result takes the party out again. */
  join(party: SipParty): () => void {
    this.#joined += 1;
    const id = String(this.#joined);
    this.#parties.set(id, party);
    this.#ids.set(party, id);
    return () => {
      this.#parties.delete(id);
      this.#ids.delete(party);
      for (const [user, place] of this.#places) if (place === party) this.#places.delete(user);
    };
  }

  handle(message: SipMessage, from: SipParty): void {
    if (message.status) {
      const call = this.#calls.get(message.get('call-id'));
      if (message.kind === 'INVITE-200' && call) call.answer ??= message;
      if (message.kind.startsWith('BYE-')) this.#calls.delete(message.get('call-id'));
      const [, id = ''] = /;party=(\d+)/.exec(message.get('via')) ?? [];
      // Whoever has asked may have come back over another socket.
      const asker = this.#parties.get(id) ?? this.#places.get(message.userOf('from'));
      asker?.receive(message.dropVia());
      return;
    }
    const user = message.userOf('from');
    if (from.cut && Date.now() < (this.#cutUntil.get(user) ?? 0)) {
      from.cut();
      return;
    }
    from.identify?.(user);
    // A guest is where it was last heard of; its call may go on over another socket.
    if (isGuest(user)) this.#places.set(user, from);
    const refusal = message.tagOf('to') ? this.#carryWithinCall(message, from) : this.#open(message, from);
    if (refusal && message.method !== 'ACK') from.receive(message.answer(...refusal));
  }

  /** Brings a request of the server itself to a client. False when nobody is there under this name. */
  tell(user: string, request: SipMessage, from: SipParty): boolean {
    const place = this.#places.get(user);
    if (!place) return false;
    if (request.method === 'INVITE') this.#note(request, user);
    this.#carry(request, from, place);
    return true;
  }

  isThere(user: string): boolean {
    return this.#places.has(user);
  }

  /** Cuts the way to a client, and for `seconds` each new one at its first request. */
  cut(user: string, seconds = 0): void {
    this.#cutUntil.set(user, Date.now() + seconds * 1000);
    this.#places.get(user)?.cut?.();
  }

  /** Ends the call that somebody has with another client: each end hears it from the other. */
  hangUp(user: string, from: SipParty): void {
    for (const [id, { caller, callee, invite, answer }] of this.#calls) {
      if (!answer || ![caller, callee].includes(user) || ![caller, callee].every((end) => this.isThere(end))) continue;
      const [near, far] = [answer.get('from'), answer.get('to')];
      this.tell(caller, this.#createBye(id, { target: invite.contact, from: far, to: near }), from);
      this.tell(callee, this.#createBye(id, { target: answer.contact, from: near, to: far }), from);
    }
  }

  #createBye(id: string, { target, from, to }: { target: string; from: string; to: string }): SipMessage {
    return SipMessage.create(`BYE ${target} SIP/2.0`, [
      `Via: SIP/2.0/WSS ${this.host};branch=z9hG4bK${newTag()}`,
      'Max-Forwards: 70',
      `From: ${from}`,
      `To: ${to}`,
      `Call-ID: ${id}`,
      `CSeq: ${LAST_SEQUENCE} BYE`,
    ]);
  }

  #note(invite: SipMessage, callee: string): void {
    this.#calls.set(invite.get('call-id'), { caller: invite.userOf('from'), callee, invite });
  }

  #find(user: string): SipParty | undefined {
    return this.#places.get(user) ?? this.directory.findRoom?.(user);
  }

  /** Gives the answer of the server itself, if it is the one to answer. */
  #open(request: SipMessage, from: SipParty): Parameters<SipMessage['answer']> | undefined {
    const user = request.userOf('from');
    if (request.method === 'OPTIONS') return ['200 OK', ['Allow: INVITE,ACK,CANCEL,BYE,OPTIONS,INFO,UPDATE']];
    if (request.method === 'REGISTER') return this.#register(request, from, user);
    if (this.#places.get(user) !== from) return ['403 Forbidden'];

    const { target } = request;
    const place = this.#find(target);
    if (!place) return ['404 Not Found'];
    if (request.method === 'INVITE') this.#note(request, target);
    this.#carry(request, from, place);
    return undefined;
  }

  #register(request: SipMessage, from: SipParty, user: string): Parameters<SipMessage['answer']> {
    if (isGuest(user)) return ['403 Forbidden'];
    if (!this.#accounts.check(request)) return ['401 Unauthorized', [this.#accounts.challenge()]];
    const contact = request.get('contact');
    const expires = Number(/;\s*expires=(\d+)/i.exec(contact)?.[1] ?? (request.get('expires') || 300));
    if (expires === 0) {
      this.#places.delete(user);
      return ['200 OK'];
    }
    this.#places.set(user, from);
    return ['200 OK', [`Contact: ${contact.replace(/;\s*expires=\d+/i, '')};expires=${expires}`]];
  }

  #carryWithinCall(request: SipMessage, from: SipParty): Parameters<SipMessage['answer']> | undefined {
    const call = this.#calls.get(request.get('call-id'));
    if (!call) return ['481 Call/Transaction Does Not Exist'];
    const other = request.tagOf('from') === call.invite.tagOf('from') ? call.callee : call.caller;
    const place = this.#find(other);
    if (!place) return ['480 Temporarily Unavailable'];
    this.#carry(request, from, place);
    return undefined;
  }

  #carry(request: SipMessage, from: SipParty, to: SipParty): void {
    // Made of the received branch, so that a CANCEL, an ACK or a repetition finds the INVITE it belongs to.
    const branch = `z9hG4bK-${request.tagOf('from')}-${request.branch}`;
    to.receive(request.addVia(`SIP/2.0/WSS ${this.host};branch=${branch};party=${this.#ids.get(from)}`));
  }
}
