/*
 * Turns start lines and header values into typed values, one rule for each kind of text.
 * Grammar.parse looks the rule up in a table and hands it the text. Most rules move a position
 * through the text with the helpers from syntax, where NONE means no match, and accept it only if
 * the last position is the end of the text. The boolean checks do this reading without building a
 * value, so a header can be tested on arrival and parsed when somebody asks for it.
 */
import { NameAddrHeader } from './nameAddrHeader';
import {
  code,
  NONE,
  readAddress,
  readAddresses,
  readParameters,
  readUri,
  skipBlanks,
  skipCallId,
  skipDigits,
  skipHost,
  skipParameterValue,
  skipSeparator,
  skipSipScheme,
  skipToken,
  unfold,
  type Parameters,
} from './syntax';
import { URI } from './uri';

type RequestLine = { method: string; /** Nothing for another kind of address. */ uri: URI | undefined };
export type StatusLine = { status_code: number; reason_phrase: string };
export type Via = { branch: string | undefined };
export type CSeq = { value: number; method: string };
export type SessionExpires = { expires: number; refresher: string | undefined };
export type Replaces = { call_id: string; from_tag: string; to_tag: string; early_only: boolean };
export type EventHeader = { event: string; params: Parameters };
export type Challenge = {
  scheme: string;
  realm: string | undefined;
  nonce: string | undefined;
  opaque: string | undefined;
  stale: boolean;
  algorithm: string | undefined;
  /** The offered values in lower case. */
  qop: string[] | undefined;
};
type AbsoluteURI = { scheme: string; host: string; port: number | undefined };
/**
 * Offsets into the text of the whole list, with end exclusive, so slice(start, end) gives back the
 * element as it was written.
 */
type ListElement = { start: number; end: number; parsed: NameAddrHeader };

/** What each rule gives for a text that keeps it. */
export type GrammarValues = {
  /**
   * Only a status line has status_code, which is how a caller can tell the two apart.
   */
  Request_Response: RequestLine | StatusLine;
  Status_Line: StatusLine;
  absoluteURI: AbsoluteURI;
  SIP_URI: URI;
  Via: Via;
  From: NameAddrHeader;
  To: NameAddrHeader;
  Refer_To: NameAddrHeader;
  Contact: ListElement[];
  Record_Route: ListElement[];
  Call_ID: string;
  CSeq: CSeq;
  Content_Length: number;
  Content_Type: string;
  Max_Forwards: number;
  Session_Expires: SessionExpires;
  Replaces: Replaces;
  Event: EventHeader;
  WWW_Authenticate: Challenge;
  Proxy_Authenticate: Challenge;
};

/**
 * 4294967295, the largest unsigned 32-bit number; parseCSeq refuses 4294967296.
 */
const MAX_CSEQ = 2 ** 32 - 1;
const MAX_HOPS = 255;

/** Nothing when the text breaks the rule, or when there is no such rule. No text makes a rule throw. */
export const Grammar = {
  parse<Rule extends keyof GrammarValues>(text: string, rule: Rule): GrammarValues[Rule] | undefined {
    return rules[rule]?.(text);
  },
};

/**
 * Grammar.parse reads this table when it is called, so the table may stand below it.
 * NameAddrHeader.parse is entered as a bare function and runs with the table as "this", so it
 * can't reach its class that way.
 */
const rules: { [Rule in keyof GrammarValues]: (text: string) => GrammarValues[Rule] | undefined } = {
  Request_Response: (text) => parseStatusLine(text) ?? parseRequestLine(text),
  Status_Line: parseStatusLine,
  absoluteURI: parseAbsoluteURI,
  SIP_URI: (text) => (isSipUri(text) ? URI.parse(text) : undefined),
  Via: parseVia,
  From: NameAddrHeader.parse,
  To: NameAddrHeader.parse,
  Refer_To: NameAddrHeader.parse,
  Contact: parseAddressList,
  Record_Route: parseAddressList,
  Call_ID: (text) => (isCallId(text) ? text : undefined),
  CSeq: parseCSeq,
  Content_Length: (text) => parseNumber(text, Infinity),
  Content_Type: parseContentType,
  Max_Forwards: (text) => parseNumber(text, MAX_HOPS),
  Session_Expires: parseSessionExpires,
  Replaces: parseReplaces,
  Event: parseEvent,
  WWW_Authenticate: parseChallenge,
  Proxy_Authenticate: parseChallenge,
};

/**
 * Takes codes from 100 to 699 and ignores the case of "SIP". "SIP/2.0 486 Busy Here" gives 486 and
 * "Busy Here"; "SIP/2.0 200" gives 200 and an empty reason.
 */
export function parseStatusLine(line: string): StatusLine | undefined {
  // A cheap test that turns away most request lines before the regular expression runs.
  if (line.charCodeAt(3) !== code.slash) return undefined;
  const match = /^SIP\/2\.0 ([1-6]\d\d)(?: (.*))?$/is.exec(line);
  return match ? { status_code: Number(match[1]), reason_phrase: match[2] ?? '' } : undefined;
}

/** Method and address of a request line as text. */
export function splitRequestLine(line: string): { method: string; uri: string } | undefined {
  const methodEnd = skipToken(line, 0);
  // The version is measured off from the end, so the address is whatever lies between. In "INVITE
  // sip:bob@host SIP/2.0", 27 characters long, the method ends at 6 and the address runs from 7 to
  // 19.
  const uriEnd = line.length - ' SIP/2.0'.length;
  // The last test refuses an empty address and also a line shorter than the version, whose
  // negative uriEnd would make slice count from the end.
  if (methodEnd === NONE || line[methodEnd] !== ' ' || uriEnd <= methodEnd + 1) return undefined;
  if (line.slice(uriEnd).toUpperCase() !== ' SIP/2.0') return undefined;
  return { method: line.slice(0, methodEnd), uri: line.slice(methodEnd + 1, uriEnd) };
}

function parseRequestLine(line: string): RequestLine | undefined {
  const parts = splitRequestLine(line);
  // An address that isn't SIP leaves uri undefined but keeps the method; only a line that can't be
  // split gives nothing at all.
  return parts && { method: parts.method, uri: Grammar.parse(parts.uri, 'SIP_URI') };
}

export function isSipUri(text: string): boolean {
  return skipSipScheme(text, 0) !== NONE && readUri(text, 0, false) === text.length;
}

function parseAbsoluteURI(text: string): AbsoluteURI | undefined {
  const match = /^([a-z][a-z\d+.-]*):\/\/(\[[\da-f:.]+\]|[^/?#:@\s[\]]+)(?::(\d{1,5}))?(?:[/?#]\S*)?$/i.exec(text);
  if (!match) return undefined;
  const [, scheme, host, port] = match;
  return { scheme: scheme!.toLowerCase(), host: host!, port: port ? Number(port) : undefined };
}

/** One or several with a comma between them; the first is the nearest and the only one that is read. */
export function isVia(text: string, first?: Parameters): boolean {
  // Only this call gets the map. Later elements are checked without it, so their parameters can't
  // replace the branch of the first.
  let position = readVia(text, 0, first);
  while (position !== NONE && position < text.length) {
    const next = skipSeparator(text, position, code.comma);
    position = next === NONE ? NONE : readVia(text, next);
  }
  return position !== NONE;
}

function parseVia(text: string): Via | undefined {
  const parameters: Parameters = new Map();
  return isVia(text, parameters) ? { branch: parameters.get('branch') ?? undefined } : undefined;
}

/** "SIP/2.0/WSS host:port;parameters". */
function readVia(text: string, at: number, into?: Parameters): number {
  let position = skipToken(text, at);
  // Two rounds of slash and token follow the first token; once a step fails, NONE is carried
  // through the rest.
  for (let slashes = 0; slashes < 2; slashes += 1) {
    if (position !== NONE) position = skipSeparator(text, position, code.slash);
    if (position !== NONE) position = skipToken(text, position);
  }
  if (position === NONE) return NONE;
  const host = skipBlanks(text, position);
  // At least one blank has to part the transport from the host.
  if (host === position) return NONE;
  position = skipHost(text, host);
  if (position === NONE) return NONE;
  const port = skipSeparator(text, position, code.colon);
  // The port is optional, but a colon without digits after it spoils the whole element.
  if (port !== NONE) position = skipDigits(text, port);
  return position === NONE ? NONE : readParameters(text, position, into);
}

export function isAddress(text: string): boolean {
  return readAddress(text, 0) === text.length;
}

function parseAddressList(text: string): ListElement[] | undefined {
  const spans: [start: number, end: number][] = [];
  // Spans are only collected here and parsed once the whole list has proved readable, since one
  // bad element refuses them all. The "!" below relies on NameAddrHeader.parse accepting each span
  // that readAddresses reports.
  if (readAddresses(text, (start, end) => spans.push([start, end])) !== text.length) return undefined;
  return spans.map(([start, end]) => ({ start, end, parsed: NameAddrHeader.parse(text.slice(start, end))! }));
}

export function isCallId(text: string): boolean {
  // Comparing with the length also covers failure, as long as NONE can't equal a text length.
  return skipCallId(text, 0) === text.length;
}

function parseCSeq(text: string): CSeq | undefined {
  const digitsEnd = skipDigits(text, 0);
  if (digitsEnd === NONE) return undefined;
  const method = skipBlanks(text, digitsEnd);
  const value = Number(text.slice(0, digitsEnd));
  // "314 INVITE" has its digits end at 3 and its method start at 4; equal positions would mean
  // that no blank came between. The method keeps its case.
  if (method === digitsEnd || skipToken(text, method) !== text.length || value > MAX_CSEQ) return undefined;
  return { value, method: text.slice(method) };
}

function parseNumber(text: string, limit: number): number | undefined {
  // The whole text must be digits, so "-1" and "7a" are refused before any conversion.
  if (skipDigits(text, 0) !== text.length) return undefined;
  const value = Number(text);
  return value <= limit ? value : undefined;
}

export function isContentType(text: string): boolean {
  const typeEnd = skipToken(text, 0);
  const subtype = typeEnd === NONE ? NONE : skipSeparator(text, typeEnd, code.slash);
  const subtypeEnd = subtype === NONE ? NONE : skipToken(text, subtype);
  return subtypeEnd !== NONE && readParameters(text, subtypeEnd) === text.length;
}

/** Without its parameters, in lower case. */
function parseContentType(text: string): string | undefined {
  // Blanks may stand round the separators, so they are removed after the cut: "Application/SDP ;
  // charset=utf-8" becomes "application/sdp".
  return isContentType(text) ? text.split(';', 1)[0]!.replaceAll(/\s/g, '').toLowerCase() : undefined;
}

function parseSessionExpires(text: string): SessionExpires | undefined {
  const parameters: Parameters = new Map();
  const end = skipDigits(text, 0);
  if (end === NONE || readParameters(text, end, parameters) !== text.length) return undefined;
  // "1800;refresher=UAC" gives 1800 and "uac"; without the parameter, refresher stays undefined.
  return { expires: Number(text.slice(0, end)), refresher: parameters.get('refresher')?.toLowerCase() };
}

function parseReplaces(text: string): Replaces | undefined {
  const parameters: Parameters = new Map();
  const end = skipCallId(text, 0);
  if (end === NONE || readParameters(text, end, parameters) !== text.length) return undefined;
  const from_tag = parameters.get('from-tag');
  const to_tag = parameters.get('to-tag');
  // A tag that is missing or has no value makes the header useless for finding a dialog, so both
  // are required.
  if (!from_tag || !to_tag) return undefined;
  // A flag without a value, so its presence is what counts.
  return { call_id: text.slice(0, end), from_tag, to_tag, early_only: parameters.has('early-only') };
}

function parseEvent(text: string): EventHeader | undefined {
  const params: Parameters = new Map();
  const end = skipToken(text, 0);
  if (end === NONE || readParameters(text, end, params) !== text.length) return undefined;
  return { event: text.slice(0, end).toLowerCase(), params };
}

/** 'Digest realm="a", nonce="b", qop="auth,auth-int"'. */
function parseChallenge(value: string): Challenge | undefined {
  // Positions from here on count in the unfolded text, so slices must come from it and not from
  // value.
  const text = unfold(value);
  const schemeEnd = skipToken(text, 0);
  if (schemeEnd === NONE) return undefined;
  const fields: Parameters = new Map();
  let position = skipBlanks(text, schemeEnd);
  while (position < text.length) {
    const nameEnd = skipToken(text, position);
    const start = nameEnd === NONE ? NONE : skipSeparator(text, nameEnd, code.equals);
    const valueEnd = start === NONE ? NONE : skipParameterValue(text, start);
    if (valueEnd === NONE) return undefined;
    // Only the quotes go: a backslash counts in the digest, and the value is sent back within quotes as it came.
    const raw = text.slice(start, valueEnd);
    // Lower-case names let the lookups below ignore the sender's spelling. If a field comes twice,
    // the later value replaces the earlier.
    fields.set(text.slice(position, nameEnd).toLowerCase(), raw.startsWith('"') ? raw.slice(1, -1) : raw);
    // The last field has no comma after it; going on to look for one would refuse a complete
    // challenge.
    if (valueEnd === text.length) break;
    position = skipSeparator(text, valueEnd, code.comma);
    if (position === NONE) return undefined;
  }
  const get = (name: string) => fields.get(name) ?? undefined;
  // Absent fields stay undefined rather than failing the parse. A stale value of "TRUE" counts as
  // true, and a qop of "auth, AUTH-INT" becomes "auth" and "auth-int".
  return {
    scheme: text.slice(0, schemeEnd).toLowerCase(),
    realm: get('realm'),
    nonce: get('nonce'),
    opaque: get('opaque'),
    stale: get('stale')?.toLowerCase() === 'true',
    algorithm: get('algorithm'),
    qop: get('qop')
      ?.split(',')
      .map((value) => value.trim().toLowerCase()),
  };
}
