import { Logger } from '../logger';
import type { UserAgentServices } from '../userAgentServices';
import { Grammar, isAddress, isCallId, isContentType, isVia, type CSeq, type GrammarValues } from './grammar';
import { canonicalName, type HeaderStore } from './headerStore';
import { IncomingMessage, IncomingRequest, IncomingResponse, type MessageRecord } from './incomingMessage';
import { readAddresses } from './syntax';

const logger = new Logger('IncomingMessageBuilder');

/** Stores one header; false when its value breaks the header's rule. */
type HeaderRule = (headers: HeaderStore, value: string) => boolean;

/** Keeps the last one received. */
function single(key: string, isValid: (value: string) => boolean): HeaderRule {
  return (headers, raw) => {
    if (!isValid(raw)) return false;
    headers.set(key, [{ raw }]);
    return true;
  };
}

/** As `single`, for short values: what the check has read is kept. */
function parsed(key: string, rule: keyof GrammarValues): HeaderRule {
  return (headers, raw) => {
    const value = Grammar.parse(raw, rule);
    if (value === undefined) return false;
    headers.set(key, [{ raw, parsed: value }]);
    return true;
  };
}

/** One entry for each address of the value. */
function addressList(key: string): HeaderRule {
  return (headers, value) => {
    const entries = headers.get(key) ?? [];
    if (readAddresses(value, (start, end) => entries.push({ raw: value.slice(start, end) })) !== value.length) {
      return false;
    }
    headers.set(key, entries);
    return true;
  };
}

const contactList = addressList('Contact');

/** By canonical name; a single letter is the compact form. */
const rules = new Map<string, HeaderRule>([
  ['Via', addVia],
  ['V', addVia],
  ['From', single('From', isAddress)],
  ['F', single('From', isAddress)],
  ['To', single('To', isAddress)],
  ['T', single('To', isAddress)],
  ['Record-Route', addressList('Record-Route')],
  ['Call-ID', single('Call-ID', isCallId)],
  ['I', single('Call-ID', isCallId)],
  ['Contact', addContact],
  ['M', addContact],
  ['Content-Length', setContentLength],
  ['L', setContentLength],
  ['Content-Type', single('Content-Type', isContentType)],
  ['C', single('Content-Type', isContentType)],
  ['CSeq', parsed('CSeq', 'CSeq')],
  ['Max-Forwards', parsed('Max-Forwards', 'Max_Forwards')],
  ['WWW-Authenticate', parsed('WWW-Authenticate', 'WWW_Authenticate')],
  ['Proxy-Authenticate', parsed('Proxy-Authenticate', 'Proxy_Authenticate')],
  ['Session-Expires', parsed('Session-Expires', 'Session_Expires')],
  ['X', parsed('Session-Expires', 'Session_Expires')],
  ['Refer-To', single('Refer-To', isAddress)],
  ['R', single('Refer-To', isAddress)],
  ['Replaces', parsed('Replaces', 'Replaces')],
  ['Event', parsed('Event', 'Event')],
  ['O', parsed('Event', 'Event')],
]);

/** Only the first one concerns this user agent; the others are sent back as they came. */
function addVia(headers: HeaderStore, raw: string): boolean {
  const entries = headers.get('Via');
  if (entries) {
    entries.push({ raw });
    return true;
  }
  if (!isVia(raw)) return false;
  headers.set('Via', [{ raw }]);
  return true;
}

/** Two lengths that differ leave open where the body ends. */
function setContentLength(headers: HeaderStore, raw: string): boolean {
  const known = headers.get('Content-Length')?.[0]?.parsed;
  const length = Grammar.parse(raw, 'Content_Length');
  if (length === undefined || (known !== undefined && known !== length)) return false;
  headers.set('Content-Length', [{ raw, parsed: length }]);
  return true;
}

/** "*" stands for all contacts, in a REGISTER that removes them. */
function addContact(headers: HeaderStore, raw: string): boolean {
  if (raw !== '*') return contactList(headers, raw);
  headers.set('Contact', [{ raw }]);
  return true;
}

/** Collects the headers of one message and checks those that the user agent depends on. */
export class IncomingMessageBuilder {
  readonly #headers: HeaderStore = new Map();

  /** False when the value can't be read, and with it the whole message. */
  addRawHeader(name: string, value: string): boolean {
    const key = canonicalName(name);
    const rule = rules.get(key);
    if (rule) return rule(this.#headers, value);
    const entries = this.#headers.get(key);
    if (entries) entries.push({ raw: value });
    else this.#headers.set(key, [{ raw: value }]);
    return true;
  }

  hasHeader(name: string): boolean {
    return IncomingMessage.hasHeader(this.#headers, name);
  }

  getHeader(name: string): string | undefined {
    return IncomingMessage.getHeader(this.#headers, name);
  }

  buildRequest(
    ua: UserAgentServices,
    data: string,
    method: string,
    ruri: string,
    body: string,
  ): IncomingRequest | undefined {
    if (!this.#hasParties()) return undefined;
    return new IncomingRequest(ua, this.#record(data, method, body), ruri);
  }

  buildResponse(data: string, status_code: number, reason_phrase: string, body: string): IncomingResponse | undefined {
    const cseq = this.#cseq();
    if (!cseq) return drop('cseq');
    if (!this.#hasParties()) return undefined;
    return new IncomingResponse(this.#record(data, cseq.method, body), status_code, reason_phrase);
  }

  #hasParties(): boolean {
    const missing = ['From', 'To'].find((name) => !this.#headers.has(name));
    if (missing) drop(missing.toLowerCase());
    return !missing;
  }

  #cseq(): CSeq | undefined {
    return this.#headers.get('CSeq')?.[0]?.parsed as CSeq | undefined;
  }

  #record(data: string, method: string, body: string): MessageRecord {
    const call_id = this.#headers.get('Call-ID')?.[0]?.raw;
    return { data, headers: this.#headers, method, call_id, cseq: this.#cseq()?.value, body };
  }
}

function drop(header: string): undefined {
  logger.debug('missing mandatory header field : %s, dropping message', header);
}
