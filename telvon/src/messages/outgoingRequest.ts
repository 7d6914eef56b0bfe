/*
 * Builds a SIP request and turns it into text for the wire. The constructor settles the identity
 * of the request, that is Call-ID, CSeq and the two tags, and writes it into an ordered header
 * store, followed by the caller's extra lines. Those headers are snapshots: later changes to the
 * fields don't reach them, while the request line and body are read afresh by toString. What
 * depends on the final state, such as Content-Length and a default Allow or Supported, is added
 * only when writing.
 */
import { C } from '../constants';
import type { InviteClientTransaction } from '../transactions/inviteClientTransaction';
import type { UserAgentServices } from '../userAgentServices';
import { createRandomToken, newTag } from '../utils';
import { canonicalName, type HeaderStore } from './headerStore';
import { IncomingMessage } from './incomingMessage';
import { NameAddrHeader } from './nameAddrHeader';
import { optionTags } from './optionTags';
import type { URI } from './uri';
import { utf8Length } from './utf8';
import { writeLines } from './wireText';

export type OutgoingRequestParameters = {
  route_set?: readonly string[];
  call_id?: string;
  cseq?: number;
  from_uri?: URI;
  from_display_name?: string;
  from_tag?: string;
  to_uri?: URI;
  to_tag?: string;
};

/** A Call-ID by which this user agent knows its own requests when they come back to it. */
export function createCallId(ua: UserAgentServices): string {
  return `${ua.configuration.telvon_id}${createRandomToken(15)}`;
}

export class OutgoingRequest {
  readonly call_id: string;
  readonly from: NameAddrHeader;
  readonly to: NameAddrHeader;
  /**
   * Raising this number alone leaves the CSeq header as it was written, so whoever changes it has
   * to set the header as well.
   */
  cseq: number;
  headers: HeaderStore = new Map();
  /** Set by the transaction of an INVITE. */
  transaction: InviteClientTransaction | null = null;

  constructor(
    readonly method: string,
    public ruri: URI,
    readonly ua: UserAgentServices,
    parameters: OutgoingRequestParameters = {},
    extraHeaders: readonly string[] | null = [],
    public body: string | null = null,
  ) {
    const { configuration } = ua;
    this.call_id = parameters.call_id ?? createCallId(ua);
    // Without a given number the sequence starts somewhere from 1 to 10000: a random 0.5 gives 1 +
    // 5000 = 5001.
    this.cseq = parameters.cseq ?? 1 + Math.floor(Math.random() * 10_000);
    this.to = new NameAddrHeader(parameters.to_uri ?? ruri);
    // The tags must be set before the To and From headers are written below, because toString
    // copies them into the header text. A request outside a dialog has no To tag.
    if (parameters.to_tag) this.to.setParam('tag', parameters.to_tag);
    const displayName = parameters.from_display_name ?? configuration.display_name;
    this.from = new NameAddrHeader(parameters.from_uri ?? configuration.uri, displayName);
    this.from.setParam('tag', parameters.from_tag ?? newTag());

    // Each transaction puts its own in this place.
    this.setHeader('Via', '');
    this.setHeader('Max-Forwards', String(C.MAX_FORWARDS));
    // Routes are added one by one and not set, so that all of them stay, in the order of the route
    // set.
    for (const route of parameters.route_set ?? []) IncomingMessage.addHeader(this.headers, 'Route', route);
    this.setHeader('To', this.to.toString());
    this.setHeader('From', this.from.toString());
    this.setHeader('Call-ID', this.call_id);
    this.setHeader('CSeq', `${this.cseq} ${method}`);
    for (const line of extraHeaders ?? []) this.#addLine(line.trim());
  }

  #addLine(line: string): void {
    if (!line) return;
    const colon = line.indexOf(':');
    // A line without colon becomes a header with an empty value.
    const name = colon === -1 ? line : line.slice(0, colon).trim();
    const entry = { name, raw: colon === -1 ? '' : line.slice(colon + 1).trim() };
    const key = canonicalName(name);
    // The entry joins those already under this name, so two lines "X-Two: a" and "X-Two: b" both
    // go out. The key is the canonical name for lookups, while the entry keeps the caller's
    // spelling for writing.
    this.headers.set(key, [...(this.headers.get(key) ?? []), entry]);
  }

  setHeader(name: string, value: string): void {
    IncomingMessage.setHeader(this.headers, name, value);
  }

  getHeader(name: string): string | undefined {
    return IncomingMessage.getHeader(this.headers, name);
  }

  getHeaders(name: string): string[] {
    return IncomingMessage.getHeaders(this.headers, name);
  }

  hasHeader(name: string): boolean {
    return IncomingMessage.hasHeader(this.headers, name);
  }

  /** A copy that can be changed and sent without touching this one. */
  clone(): OutgoingRequest {
    const copy = new OutgoingRequest(
      this.method,
      this.ruri.clone(),
      this.ua,
      {
        call_id: this.call_id,
        cseq: this.cseq,
        from_uri: this.from.uri,
        from_display_name: this.from.display_name,
        from_tag: this.from.getParam('tag') ?? undefined,
        to_uri: this.to.uri,
        to_tag: this.to.getParam('tag') ?? undefined,
      },
      [],
      this.body,
    );
    // The store that the constructor filled is replaced as a whole, which is why no routes or
    // extra headers are passed above. The entries are copied too, so that changing one in the copy
    // can't show up here.
    copy.headers = new Map(Array.from(this.headers, ([key, entries]) => [key, entries.map((entry) => ({ ...entry }))]));
    return copy;
  }

  toString(): string {
    const { configuration } = this.ua;
    const lines = [`${this.method} ${this.ruri.toString()} SIP/2.0`];
    for (const [key, entries] of this.headers) {
      // A length set by a caller is left out, since the one counted from the present body is
      // written below and two could contradict each other.
      if (key === 'Content-Length') continue;
      for (const { name, raw } of entries) lines.push(`${name ?? key}: ${raw}`);
    }
    // The answer to these two says nothing about what this side can do.
    if (this.method !== C.ACK && this.method !== C.CANCEL) {
      if (!this.hasHeader('Allow')) lines.push(`Allow: ${C.ALLOWED_METHODS}`);
      if (!this.hasHeader('Supported')) {
        // The body matters for an UPDATE, which offers ice only when it has one.
        lines.push(`Supported: ${optionTags(this.ua, this.method, Boolean(this.body)).join(',')}`);
      }
    }
    if (!this.hasHeader('User-Agent')) lines.push(`User-Agent: ${configuration.user_agent}`);
    // The length counts UTF-8 octets, not string units: a body of one "ж" has length 1 in the
    // string but 2 here.
    lines.push(`Content-Length: ${utf8Length(this.body ?? '')}`);
    // The additional line break makes the empty line between headers and body, and is needed even
    // when there is no body.
    return `${writeLines(lines)}\r\n${this.body ?? ''}`;
  }
}

/** The first INVITE of an outgoing call. */
export class InitialOutgoingInviteRequest extends OutgoingRequest {
  constructor(
    ruri: URI,
    ua: UserAgentServices,
    parameters?: OutgoingRequestParameters,
    extraHeaders?: readonly string[] | null,
    body?: string | null,
  ) {
    super(C.INVITE, ruri, ua, parameters, extraHeaders, body);
  }
}
