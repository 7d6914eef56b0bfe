import { emptyUriParts, readUri, type UriParts } from './syntax';

export type UriParameters = Record<string, string | number | null | undefined>;

/** `value` is null where there is no "=". */
type Pair = { name: string; value: string | null };

const RESERVED_IN_USER = /[^A-Za-z0-9\-_.!~*'()&=+$,;?/]/gu;

/** The text behind its %-escapes; the text itself where they spell no UTF-8. */
export function unescape(text: string): string {
  if (!text.includes('%')) return text;
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

export function escapeUser(user: string): string {
  return user.toWellFormed().replaceAll(RESERVED_IN_USER, (character) => encodeURIComponent(character));
}

/**
 * A SIP address. One of another scheme (tel, urn) has all that follows the scheme as its user and an empty host.
 *
 * What was parsed is written again as it came: the peer's Contact must reach the peer unchanged.
 */
export class URI {
  scheme: string;
  host: string;
  port: number | undefined;
  /** User and password with their escapes. */
  #userInfo: string | undefined;
  /** By name in lower case. */
  #parameters = new Map<string, Pair>();
  #headers: Pair[] = [];

  constructor(scheme: string, user: string | undefined, host: string, port?: number, parameters: UriParameters = {}) {
    this.scheme = scheme.toLowerCase();
    this.host = host;
    this.port = port;
    this.user = user;
    for (const [name, value] of Object.entries(parameters)) this.setParam(name, value);
  }

  static parse(text: string): URI | undefined {
    const parts = emptyUriParts();
    return readUri(text, 0, false, parts) === text.length ? URI.fromParts(parts) : undefined;
  }

  static fromParts(parts: UriParts): URI {
    const uri = new URI(parts.scheme, undefined, parts.host, parts.port);
    uri.#userInfo = parts.user;
    for (const parameter of parts.parameters.split(';').filter(Boolean)) {
      const pair = splitPair(parameter);
      uri.#parameters.set(pair.name.toLowerCase(), pair);
    }
    uri.#headers = parts.headers.split('&').filter(Boolean).map(splitPair);
    return uri;
  }

  /** Without escapes and password. */
  get user(): string | undefined {
    if (this.#userInfo === undefined) return undefined;
    return unescape(this.host ? this.#userInfo.split(':', 1)[0]! : this.#userInfo);
  }

  set user(user: string | undefined) {
    this.#userInfo = user ? escapeUser(user) : undefined;
  }

  /** Null for a parameter without value. */
  getParam(name: string): string | null | undefined {
    return this.#parameters.get(name.toLowerCase())?.value;
  }

  hasParam(name: string): boolean {
    return this.#parameters.has(name.toLowerCase());
  }

  setParam(name: string, value: string | number | null = null): void {
    this.#parameters.set(name.toLowerCase(), { name, value: value === null ? null : String(value) });
  }

  /** With its escapes, as it stands behind the "?". */
  getHeader(name: string): string | undefined {
    return this.#findHeader(name)?.value ?? undefined;
  }

  hasHeader(name: string): boolean {
    return this.#findHeader(name) !== undefined;
  }

  #findHeader(name: string): Pair | undefined {
    return this.#headers.find((header) => header.name.toLowerCase() === name.toLowerCase());
  }

  clearHeaders(): void {
    this.#headers = [];
  }

  clone(): URI {
    const copy = new URI(this.scheme, undefined, this.host, this.port);
    copy.#userInfo = this.#userInfo;
    copy.#parameters = new Map(this.#parameters);
    copy.#headers = [...this.#headers];
    return copy;
  }

  /** Scheme, user and host alone: who is meant, whatever the way there. */
  toAor(): string {
    const user = this.#userInfo ?? '';
    return `${this.scheme}:${user}${user && this.host ? '@' : ''}${this.host}`;
  }

  toString(): string {
    const port = this.port === undefined ? '' : `:${this.port}`;
    const parameters = Array.from(this.#parameters.values(), (parameter) => `;${writePair(parameter)}`).join('');
    const headers = this.#headers.map(writePair).join('&');
    return `${this.toAor()}${port}${parameters}${headers && `?${headers}`}`;
  }
}

function splitPair(text: string): Pair {
  const at = text.indexOf('=');
  return at === -1 ? { name: text, value: null } : { name: text.slice(0, at), value: text.slice(at + 1) };
}

function writePair({ name, value }: Pair): string {
  return value === null ? name : `${name}=${value}`;
}
