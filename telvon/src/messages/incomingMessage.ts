import { parse as parseSessionDescription, type SessionDescription } from 'sdp-transform';

import { Logger } from '../logger';
import type { InviteServerTransaction } from '../transactions/inviteServerTransaction';
import type { NonInviteServerTransaction } from '../transactions/nonInviteServerTransaction';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { Grammar, type EventHeader, type GrammarValues, type Replaces, type Via } from './grammar';
import { canonicalName, type HeaderEntry, type HeaderStore, type ParsedHeaders } from './headerStore';
import type { NameAddrHeader } from './nameAddrHeader';
import { writeReply, writeStatelessReply } from './reply';
import { URI } from './uri';

const logger = new Logger('SIPMessage');

const BRANCH_COOKIE = 'z9hG4bK';

/** What a received text was found to hold. */
export type MessageRecord = {
  data: string;
  headers: HeaderStore;
  method: string;
  call_id: string | undefined;
  cseq: number | undefined;
  body: string;
};

/**
 * A received message. The headers it needs were checked when it came; their values become objects when somebody reads
 * them, since most messages are looked at in one or two places only.
 */
export class IncomingMessage {
  data: string | null;
  headers: HeaderStore;
  method: string | null;
  body: string | null;
  call_id: string | undefined;
  cseq: number | undefined;
  /** Nothing until `parseSDP` was called. */
  sdp: SessionDescription | null = null;
  private ownToTag: string | undefined;

  constructor(record?: MessageRecord) {
    this.data = record?.data ?? null;
    this.headers = record?.headers ?? new Map<string, HeaderEntry[]>();
    this.method = record?.method ?? null;
    this.body = record?.body ?? null;
    this.call_id = record?.call_id;
    this.cseq = record?.cseq;
  }

  get via(): Via | undefined {
    return this.parseHeader('via');
  }

  /** Names the transaction. Old peers give none, or only its beginning; what is the same in all their copies then does. */
  get via_branch(): string {
    const branch = this.via?.branch;
    if (branch && branch !== BRANCH_COOKIE) return branch;
    return `${this.getHeader('via')} ${this.call_id} ${this.cseq}`;
  }

  get from(): NameAddrHeader | null {
    return this.parseHeader('from') ?? null;
  }

  get to(): NameAddrHeader | null {
    return this.parseHeader('to') ?? null;
  }

  get from_tag(): string | undefined {
    return this.from?.getParam('tag') ?? undefined;
  }

  get to_tag(): string | undefined {
    return this.ownToTag ?? this.to?.getParam('tag') ?? undefined;
  }

  /** Set by the session that answers a request, so that all its replies carry one tag. */
  set to_tag(tag: string | undefined) {
    this.ownToTag = tag;
  }

  get session_expires(): number | undefined {
    return this.#parseIfPresent('session-expires')?.expires;
  }

  get session_expires_refresher(): string | undefined {
    return this.#parseIfPresent('session-expires')?.refresher;
  }

  get refer_to(): NameAddrHeader | undefined {
    return this.#parseIfPresent('refer-to');
  }

  get replaces(): Replaces | undefined {
    return this.#parseIfPresent('replaces');
  }

  get event(): EventHeader | undefined {
    return this.#parseIfPresent('event');
  }

  #parseIfPresent<Name extends keyof ParsedHeaders>(name: Name): ParsedHeaders[Name] | undefined {
    return this.hasHeader(name) ? this.parseHeader(name) : undefined;
  }

  static addHeader(headers: HeaderStore, name: string, value: string): void {
    const key = canonicalName(name);
    const entries = headers.get(key);
    if (entries) entries.push({ raw: value });
    else headers.set(key, [{ raw: value }]);
  }

  static setHeader(headers: HeaderStore, name: string, value: string): void {
    headers.set(canonicalName(name), [{ raw: value }]);
  }

  static getHeader(headers: HeaderStore, name: string): string | undefined {
    return headers.get(canonicalName(name))?.[0]?.raw;
  }

  static getHeaders(headers: HeaderStore, name: string): string[] {
    return headers.get(canonicalName(name))?.map((entry) => entry.raw) ?? [];
  }

  static hasHeader(headers: HeaderStore, name: string): boolean {
    return Boolean(headers.get(canonicalName(name))?.length);
  }

  static parseHeader<Name extends keyof ParsedHeaders>(
    headers: HeaderStore,
    name: Name,
    index = 0,
  ): ParsedHeaders[Name] | undefined {
    const key = canonicalName(name);
    const entries = headers.get(key);
    if (!entries?.length) {
      logger.debug('header "%s" not present', name);
      return undefined;
    }
    const entry = entries[index];
    if (!entry) {
      logger.debug('not so many "%s" headers present', name);
      return undefined;
    }
    if (entry.parsed === undefined) {
      entry.parsed = parseValue(key, entry.raw);
      if (entry.parsed === undefined) {
        entries.splice(index, 1);
        logger.debug('error parsing "%s" header field with value "%s"', name, entry.raw);
      }
    }
    return entry.parsed as ParsedHeaders[Name] | undefined;
  }

  addHeader(name: string, value: string): void {
    IncomingMessage.addHeader(this.headers, name, value);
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

  parseHeader<Name extends keyof ParsedHeaders>(name: Name, index = 0): ParsedHeaders[Name] | undefined {
    return IncomingMessage.parseHeader(this.headers, name, index);
  }

  parseSDP(force = false): SessionDescription {
    if (!this.sdp || force) this.sdp = parseSessionDescription(this.body ?? '');
    return this.sdp;
  }

  toString(): string {
    return this.data ?? '';
  }
}

function parseValue(key: string, raw: string): unknown {
  const rule = key.replaceAll('-', '_') as keyof GrammarValues;
  // Each entry holds one element of these lists.
  if (rule === 'Contact' || rule === 'Record_Route') return Grammar.parse(raw, rule)?.[0]?.parsed;
  return Grammar.parse(raw, rule);
}

export class IncomingRequest extends IncomingMessage {
  /** Where the request came from; set by the user agent, for replies outside a transaction. */
  transport: MessageSender | null = null;
  server_transaction: InviteServerTransaction | NonInviteServerTransaction | null = null;
  private target: URI | string | null;

  constructor(
    readonly ua: UserAgentServices,
    record?: MessageRecord,
    ruri: string | null = null,
  ) {
    super(record);
    this.target = ruri;
  }

  get ruri(): URI | null {
    if (typeof this.target === 'string') this.target = URI.parse(this.target) ?? null;
    return this.target;
  }

  /**
   * Answers through the request's transaction. The callbacks tell whether the answer was handed to the network; for
   * provisional answers they are not called.
   */
  reply(
    code: number,
    reason?: string | null,
    extraHeaders?: readonly string[] | null,
    body?: string | null,
    onSuccess?: () => void,
    onFailure?: () => void,
  ): void {
    const response = writeReply(this, code, reason, extraHeaders ?? [], body);
    this.server_transaction?.receiveResponse(code, response, onSuccess, onFailure);
  }

  /** Answers outside any transaction. */
  reply_sl(code: number, reason?: string | null): void {
    this.transport?.send(writeStatelessReply(this, code, reason));
  }
}

export class IncomingResponse extends IncomingMessage {
  /** Without arguments it is an empty response, which can stand for a failure that no peer reported. */
  constructor(
    record?: MessageRecord,
    public status_code: number | null = null,
    public reason_phrase: string | null = null,
  ) {
    super(record);
  }
}
