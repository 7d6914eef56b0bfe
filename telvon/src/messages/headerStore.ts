import type { CSeq, Challenge, EventHeader, Replaces, SessionExpires, Via } from './grammar';
import type { NameAddrHeader } from './nameAddrHeader';

export type HeaderEntry = {
  raw: string;
  /** Spelling of the name in a message to be sent, where it isn't the canonical one. */
  name?: string;
  /** Kept from the first reading on. */
  parsed?: unknown;
};

/** Entries by canonical name, in the order in which they came. */
export type HeaderStore = Map<string, HeaderEntry[]>;

/** What `parseHeader` gives, by header name. */
export type ParsedHeaders = {
  via: Via;
  from: NameAddrHeader;
  to: NameAddrHeader;
  contact: NameAddrHeader;
  'record-route': NameAddrHeader;
  'refer-to': NameAddrHeader;
  cseq: CSeq;
  'call-id': string;
  'content-length': number;
  'content-type': string;
  'max-forwards': number;
  'session-expires': SessionExpires;
  replaces: Replaces;
  event: EventHeader;
  'www-authenticate': Challenge;
  'proxy-authenticate': Challenge;
};

const NAMES_KEPT = 500;
const LONGEST_NAME_KEPT = 60;
const canonicalNames = new Map<string, string>();

/** "call_id", "call-id" and "Call-ID" are one name: "Call-ID". */
export function canonicalName(name: string): string {
  const known = canonicalNames.get(name);
  if (known) return known;
  const canonical = name
    .toLowerCase()
    .replaceAll('_', '-')
    .replaceAll(/(?:^|-)[a-z]/g, (start) => start.toUpperCase());
  const spelled = SPELLINGS[canonical] ?? canonical;
  // Peers can invent names without end; these are kept for those that come again and again.
  if (canonicalNames.size >= NAMES_KEPT) canonicalNames.clear();
  if (name.length <= LONGEST_NAME_KEPT) canonicalNames.set(name, spelled);
  return spelled;
}

const SPELLINGS: Readonly<Record<string, string | undefined>> = {
  'Call-Id': 'Call-ID',
  Cseq: 'CSeq',
  'Www-Authenticate': 'WWW-Authenticate',
};
