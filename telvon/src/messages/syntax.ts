// The pieces that SIP's header fields are made of. Each function starts at a position of the text and gives the
// position after its piece, or NONE when the piece isn't there. None of them goes back over what it has read, so the
// time grows with the text and no further, whatever a stranger sends.

export const NONE = -1;

/** The bit that tells a small letter from its capital. */
const LOWER_CASE = 0x20;

const TOKEN = 1;
const BLANK = 2;
const HOST = 4;
const USER = 8;
const URI_PARAMETER = 16;
const URI_HEADER = 32;
const DIGIT = 64;
/** User part of an address without "<" and ">": there ";", "?" and "," belong to the header. */
const BARE_USER = 128;
const PARAMETER = 256;
const ADDRESS = 512;
const BARE_ADDRESS = 1024;
const CALL_ID = 2048;

const kinds = new Uint16Array(128);

function mark(characters: string, kind: number) {
  for (const character of characters) kinds[character.charCodeAt(0)]! |= kind;
}

const digits = '0123456789';
const alphanumeric = `abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ${digits}`;
const unreserved = `${alphanumeric}-_.!~*'()%`;

mark(digits, DIGIT);
mark(`${alphanumeric}-.!%*_+\`'~`, TOKEN);
mark(' \t\r\n', BLANK);
// "_" is no legal host character, but machines in private networks carry it in their names.
mark(`${alphanumeric}-._`, HOST);
mark(`${alphanumeric}-.!%*_+\`'~:[]`, PARAMETER);
mark(`${unreserved}&=+$,;?/`, USER);
mark(`${unreserved}&=+$/`, BARE_USER);
mark(`${unreserved}&=+$,;?/:@[]#`, ADDRESS);
mark(`${unreserved}&=+$/:@[]#`, BARE_ADDRESS);
mark(`${unreserved}[]/:&+$`, URI_PARAMETER);
mark(`${unreserved}[]/?:+$&=`, URI_HEADER);

// Nothing reads a Call-ID, so all that can't be taken for something else is let through.
mark(`${alphanumeric}-.!%*_+\`'~()<>:\\"/[]?{}@=&$#^|`, CALL_ID);

export const code = {
  quote: 0x22,
  comma: 0x2c,
  slash: 0x2f,
  colon: 0x3a,
  semicolon: 0x3b,
  less: 0x3c,
  equals: 0x3d,
  greater: 0x3e,
  question: 0x3f,
  at: 0x40,
  opening: 0x5b,
  backslash: 0x5c,
  closing: 0x5d,
} as const;

function isKind(character: number, kind: number): boolean {
  return character < 128 && (kinds[character]! & kind) !== 0;
}

function skip(text: string, at: number, kind: number): number {
  let position = at;
  while (position < text.length && isKind(text.charCodeAt(position), kind)) position += 1;
  return position;
}

export function skipBlanks(text: string, at: number): number {
  return skip(text, at, BLANK);
}

export function skipToken(text: string, at: number): number {
  const end = skip(text, at, TOKEN);
  return end === at ? NONE : end;
}

export function skipCallId(text: string, at: number): number {
  const end = skip(text, at, CALL_ID);
  return end === at ? NONE : end;
}

export function skipDigits(text: string, at: number): number {
  const end = skip(text, at, DIGIT);
  return end === at ? NONE : end;
}

/** A text in double quotes; a backslash takes the meaning from the character behind it. */
function skipQuoted(text: string, at: number): number {
  if (text.charCodeAt(at) !== code.quote) return NONE;
  for (let position = at + 1; position < text.length; position += 1) {
    const character = text.charCodeAt(position);
    if (character === code.quote) return position + 1;
    if (character === code.backslash) position += 1;
  }
  return NONE;
}

/** Joins a value that runs over several lines. */
export function unfold(text: string): string {
  return text.includes('\r\n') ? text.replaceAll(/\r\n[ \t]*/g, ' ') : text;
}

function unquote(text: string): string {
  return unfold(text.slice(1, -1)).replaceAll(/\\([^])/g, '$1');
}

export function quote(text: string): string {
  return `"${text.replaceAll(/["\\]/g, '\\$&')}"`;
}

/** A separator with the blanks that may stand around it. */
export function skipSeparator(text: string, at: number, separator: number): number {
  const position = skipBlanks(text, at);
  return text.charCodeAt(position) === separator ? skipBlanks(text, position + 1) : NONE;
}

/** Host name, IPv4 address, or IPv6 address in brackets. */
export function skipHost(text: string, at: number): number {
  if (text.charCodeAt(at) !== code.opening) {
    const end = skip(text, at, HOST);
    return end === at ? NONE : end;
  }
  for (let position = at + 1; position < text.length; position += 1) {
    const character = text.charCodeAt(position);
    if (character === code.closing) return position === at + 1 ? NONE : position + 1;
    if (character !== code.colon && !isKind(character, HOST)) return NONE;
  }
  return NONE;
}

export type Parameters = Map<string, string | null>;

/** Any number of ";name" and ";name=value". `into` takes them, names in lower case, quoted values without quotes. */
export function readParameters(text: string, at: number, into?: Parameters): number {
  let position = at;
  for (;;) {
    const start = skipSeparator(text, position, code.semicolon);
    if (start === NONE) return position;
    position = skipToken(text, start);
    if (position === NONE) return NONE;
    const nameEnd = position;
    const valueStart = skipSeparator(text, position, code.equals);
    if (valueStart === NONE) {
      into?.set(text.slice(start, nameEnd).toLowerCase(), null);
      continue;
    }
    position = skipParameterValue(text, valueStart);
    if (position === NONE) return NONE;
    if (into) {
      const value = text.slice(valueStart, position);
      into.set(text.slice(start, nameEnd).toLowerCase(), value.startsWith('"') ? unquote(value) : value);
    }
  }
}

/** Token, quoted text or host; an address in "received" is an IPv6 address without brackets. */
export function skipParameterValue(text: string, at: number): number {
  if (text.charCodeAt(at) === code.quote) return skipQuoted(text, at);
  const end = skip(text, at, PARAMETER);
  return end === at ? NONE : end;
}

/** Parts of an address, as they stand in the text. `parameters` and `headers` begin behind their first mark. */
export type UriParts = {
  scheme: string;
  user: string | undefined;
  host: string;
  port: number | undefined;
  parameters: string;
  headers: string;
};

/**
 * A SIP address, or an address of any other scheme (tel, urn, ...), of which all that follows the scheme is taken as
 * user. `isBare` says that no "<" stands before it, so ";", "?" and "," end it.
 */
export function readUri(text: string, at: number, isBare: boolean, into?: UriParts): number {
  const sipStart = skipSipScheme(text, at);
  if (sipStart !== NONE) {
    if (into) into.scheme = text.slice(at, sipStart - 1).toLowerCase();
    return readSipUri(text, sipStart, isBare, into);
  }
  const schemeEnd = skipToken(text, at);
  if (schemeEnd === NONE || text.charCodeAt(schemeEnd) !== code.colon) return NONE;
  if (into) into.scheme = text.slice(at, schemeEnd).toLowerCase();
  return readOtherUri(text, schemeEnd + 1, isBare, into);
}

/** "sip:" or "sips:", in any case. */
export function skipSipScheme(text: string, at: number): number {
  for (let index = 0; index < 3; index += 1) {
    if ((text.charCodeAt(at + index) | LOWER_CASE) !== 'sip'.charCodeAt(index)) return NONE;
  }
  const end = (text.charCodeAt(at + 3) | LOWER_CASE) === 's'.charCodeAt(0) ? at + 4 : at + 3;
  return text.charCodeAt(end) === code.colon ? end + 1 : NONE;
}

function readSipUri(text: string, at: number, isBare: boolean, into?: UriParts): number {
  const userKind = isBare ? BARE_USER : USER;
  let host = at;
  let userEnd = skip(text, at, userKind);
  // A password may follow the user's name. It is kept as part of the user, so that the address can be written again.
  if (text.charCodeAt(userEnd) === code.colon) userEnd = skip(text, userEnd + 1, userKind);
  if (text.charCodeAt(userEnd) === code.at) {
    if (userEnd === at) return NONE;
    host = userEnd + 1;
  }

  const hostEnd = skipHost(text, host);
  if (hostEnd === NONE) return NONE;
  let position = hostEnd;
  if (text.charCodeAt(position) === code.colon) {
    position = skipDigits(text, position + 1);
    if (position === NONE || position - hostEnd > 6) return NONE;
  }
  if (into) {
    into.user = host === at ? undefined : text.slice(at, host - 1);
    into.host = text.slice(host, hostEnd);
    into.port = position === hostEnd ? undefined : Number(text.slice(hostEnd + 1, position));
  }
  if (isBare) return position;

  const parameters = position;
  while (text.charCodeAt(position) === code.semicolon) {
    const nameEnd = skip(text, position + 1, URI_PARAMETER);
    if (nameEnd === position + 1) return NONE;
    position = text.charCodeAt(nameEnd) === code.equals ? skip(text, nameEnd + 1, URI_PARAMETER) : nameEnd;
  }
  if (into) into.parameters = text.slice(parameters + 1, position);

  if (text.charCodeAt(position) === code.question) {
    const headers = position + 1;
    position = skip(text, headers, URI_HEADER);
    if (into) into.headers = text.slice(headers, position);
  }
  return position;
}

function readOtherUri(text: string, at: number, isBare: boolean, into?: UriParts): number {
  const position = skip(text, at, isBare ? BARE_ADDRESS : ADDRESS);
  if (position === at) return NONE;
  if (into) into.user = text.slice(at, position);
  return position;
}

export type AddressParts = { display_name: string | undefined; uri: UriParts; parameters: Parameters };

export function emptyUriParts(): UriParts {
  return { scheme: '', user: undefined, host: '', port: undefined, parameters: '', headers: '' };
}

/** An address with or without display name and "<>", and the parameters behind it. */
export function readAddress(text: string, at: number, into?: AddressParts): number {
  let position = text.charCodeAt(at) === code.quote ? skipQuoted(text, at) : skipPlainName(text, at);
  if (position === NONE) return NONE;
  const nameEnd = position;
  position = skipBlanks(text, position);

  if (text.charCodeAt(position) === code.less) {
    position = readUri(text, position + 1, false, into?.uri);
    if (position === NONE || text.charCodeAt(position) !== code.greater) return NONE;
    position += 1;
    if (into && nameEnd > at) {
      const name = text.slice(at, nameEnd);
      into.display_name = name.startsWith('"') ? unquote(name) : name.trimEnd().replaceAll(/\s+/g, ' ');
    }
  } else {
    position = readUri(text, at, true, into?.uri);
    if (position === NONE) return NONE;
  }
  return readParameters(text, position, into?.parameters);
}

/** Words without quotes. Some peers write names of other alphabets so, and nothing else could be meant. */
function skipPlainName(text: string, at: number): number {
  let position = at;
  while (position < text.length) {
    const character = text.charCodeAt(position);
    if (character < 128 && !isKind(character, TOKEN | BLANK)) break;
    position += 1;
  }
  return position;
}

/**
 * Addresses with a comma between them. `each` gets start and end of every one. Gives the position after the last.
 */
export function readAddresses(text: string, each?: (start: number, end: number) => void): number {
  let start = 0;
  for (;;) {
    const end = readAddress(text, start);
    if (end === NONE) return NONE;
    each?.(start, end);
    const next = skipSeparator(text, end, code.comma);
    if (next === NONE) return end;
    start = next;
  }
}
