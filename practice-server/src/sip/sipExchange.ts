import { Accounts, isGuest } from './accounts';
import type { SipMessage } from './sipMessage';

/** Whoever takes part in calls: a client behind its socket, or a room of this server. */
export interface SipParty {
  receive(message: SipMessage): void;
  /** It has said who it is. */
  identify?(user: string): void;
}

/** A call by the users at its ends: their sockets may change while it lasts. */
type Call = { caller: string; callerTag: string | undefined; callee: string };

/**
 * Registers accounts and carries messages between the parties. It keeps no transactions: where an answer has to go
 * stands in the branch that the request was given here.
 */
export class SipExchange {
  readonly #accounts = new Accounts();
  readonly #parties = new Map<string, SipParty>();
  readonly #ids = new Map<SipParty, string>();
  readonly #places = new Map<string, SipParty>();
  readonly #calls = new Map<string, Call>();
  #joined = 0;

  constructor(
    private readonly host: string,
    /** Parties that are no clients, by the number that is called. */
    private readonly findRoom: (number: string) => SipParty | undefined = () => undefined,
  ) {}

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
      const [, id = ''] = /^z9hG4bK-(\d+)-/.exec(message.branch) ?? [];
      this.#parties.get(id)?.receive(message.dropVia());
      return;
    }
    const user = message.userOf('from');
    from.identify?.(user);
    // A guest is where it was last heard of; its call may go on over another socket.
    if (isGuest(user)) this.#places.set(user, from);
    const refusal = message.tagOf('to') ? this.#carryWithinCall(message, from) : this.#open(message, from);
    if (refusal && message.method !== 'ACK') from.receive(message.answer(...refusal));
  }

  /** Gives the answer of the server itself, if it is the one to answer. */
  #open(request: SipMessage, from: SipParty): Parameters<SipMessage['answer']> | undefined {
    const user = request.userOf('from');
    if (request.method === 'OPTIONS') return ['200 OK', ['Allow: INVITE,ACK,CANCEL,BYE,OPTIONS,INFO,UPDATE']];
    if (request.method === 'REGISTER') return this.#register(request, from, user);
    if (this.#places.get(user) !== from) return ['403 Forbidden'];

    const { target } = request;
    const place = this.#places.get(target) ?? this.findRoom(target);
    if (!place) return ['404 Not Found'];
    if (request.method === 'INVITE') {
      this.#calls.set(request.get('call-id'), { caller: user, callerTag: request.tagOf('from'), callee: target });
    }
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
    const other = request.tagOf('from') === call.callerTag ? call.callee : call.caller;
    const place = this.#places.get(other) ?? this.findRoom(other);
    if (!place) return ['480 Temporarily Unavailable'];
    this.#carry(request, from, place);
    return undefined;
  }

  #carry(request: SipMessage, from: SipParty, to: SipParty): void {
    // Made of the received branch, so that a CANCEL or ACK finds the INVITE it belongs to.
    const branch = `z9hG4bK-${this.#ids.get(from)}-${request.branch}`;
    to.receive(request.addVia(`SIP/2.0/WSS ${this.host};branch=${branch}`));
  }
}
