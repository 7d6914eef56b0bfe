import { randomBytes } from 'node:crypto';

/** Short forms of the headers that are read here. */
const SHORT: Readonly<Record<string, string>> = {
  v: 'via',
  f: 'from',
  t: 'to',
  i: 'call-id',
  m: 'contact',
  l: 'content-length',
};

/** Headers that an answer repeats from its request. */
const REPEATED = ['via', 'from', 'to', 'call-id', 'cseq'];

type Header = { name: string; line: string };

export const newTag = () => randomBytes(6).toString('hex');

/** A SIP message whose lines pass through unchanged, apart from those that are meant to change. */
export class SipMessage {
  private constructor(
    readonly firstLine: string,
    private readonly headers: readonly Header[],
    readonly body: string,
  ) {}

  /** Nothing for a text that is no SIP message, such as a sign of life. */
  static parse(text: string): SipMessage | undefined {
    const end = text.indexOf('\r\n\r\n');
    const [firstLine = '', ...lines] = text
      .slice(0, end < 0 ? 0 : end)
      .replaceAll(/\r\n[ \t]+/g, ' ')
      .split('\r\n');
    if (!/^(SIP\/2\.0 \d{3}( .*)?|[A-Z]+ \S+ SIP\/2\.0)$/.test(firstLine)) return undefined;
    return new SipMessage(firstLine, lines.map(toHeader), text.slice(end + 4));
  }

  static create(firstLine: string, lines: readonly string[], body = ''): SipMessage {
    const headers = [...lines, `Content-Length: ${Buffer.byteLength(body)}`].map(toHeader);
    return new SipMessage(firstLine, headers, body);
  }

  /** Empty for an answer. */
  get method(): string {
    return this.status ? '' : this.firstLine.split(' ', 1)[0]!;
  }

  /** 0 for a request. */
  get status(): number {
    return Number(/^SIP\/2\.0 (\d+)/.exec(this.firstLine)?.[1] ?? 0);
  }

  /** "INVITE" for the request, "INVITE-200" for its answer. */
  get kind(): string {
    const asked = this.get('cseq').split(/\s+/)[1] ?? '';
    return this.status ? `${asked}-${this.status}` : this.method;
  }

  /** User part of the address that a request is for. */
  get target(): string {
    return userOf(this.firstLine);
  }

  get(name: string): string {
    const line = this.headers.find((header) => header.name === name)?.line ?? '';
    return line.slice(line.indexOf(':') + 1).trim();
  }

  /** Where the sender takes requests, without the brackets. */
  get contact(): string {
    return /<([^>]+)>/.exec(this.get('contact'))?.[1] ?? '';
  }

  userOf(name: 'from' | 'to'): string {
    return userOf(this.get(name));
  }

  tagOf(name: 'from' | 'to'): string | undefined {
    return /;\s*tag=([^;\s]+)/i.exec(this.get(name))?.[1];
  }

  get branch(): string {
    return /;\s*branch=([^;,\s]+)/i.exec(this.get('via'))?.[1] ?? '';
  }

  /** A copy with one more station on the way back. */
  addVia(value: string): SipMessage {
    return new SipMessage(this.firstLine, [toHeader(`Via: ${value}`), ...this.headers], this.body);
  }

  /** A copy without the latest station. */
  dropVia(): SipMessage {
    const at = this.headers.findIndex(({ name }) => name === 'via');
    return new SipMessage(this.firstLine, this.headers.toSpliced(at, 1), this.body);
  }

  /** The answer to this request. Answers that belong to one call bear the same `tag`. */
  answer(status: string, extraLines: readonly string[] = [], { tag = newTag(), body = '' } = {}): SipMessage {
    const repeated = this.headers
      .filter(({ name }) => REPEATED.includes(name))
      .map(({ name, line }) => (name === 'to' && !this.tagOf('to') ? `${line};tag=${tag}` : line));
    return SipMessage.create(`SIP/2.0 ${status}`, [...repeated, ...extraLines], body);
  }

  toString(): string {
    return `${[this.firstLine, ...this.headers.map(({ line }) => line)].join('\r\n')}\r\n\r\n${this.body}`;
  }
}

function toHeader(line: string): Header {
  const name = line.split(':', 1)[0]!.trim().toLowerCase();
  return { name: SHORT[name] ?? name, line };
}

function userOf(text: string): string {
  const user = /sips?:([^@:;>\s]*)[^@>\s]*@/i.exec(text)?.[1] ?? '';
  try {
    return decodeURIComponent(user);
  } catch {
    return user;
  }
}
