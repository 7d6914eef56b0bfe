import { createHash, randomBytes } from 'node:crypto';

import type { SipMessage } from './sipMessage';

const REALM = 'practice';

/** Who comes by a link is a number of at least six digits and has no account. */
export const isGuest = (user: string) => /^\d{6,}$/.test(user);

/** The password of an account; nothing for who has none. */
export type FindSecret = (user: string) => string | undefined;

/** Tells who may register. */
export class Accounts {
  readonly #nonces = new Set<string>();

  constructor(private readonly findSecret: FindSecret) {}

  /** Header line that asks for the password. */
  challenge(): string {
    const nonce = randomBytes(12).toString('hex');
    this.#nonces.add(nonce);
    return `WWW-Authenticate: Digest realm="${REALM}", nonce="${nonce}", algorithm=MD5, qop="auth"`;
  }

  /** Each challenge is good for one answer. */
  check(request: SipMessage): boolean {
    const user = request.userOf('from');
    const fields = Object.fromEntries(
      Array.from(request.get('authorization').matchAll(/(\w+)=(?:"([^"]*)"|([^\s,]+))/g), ([, name, quoted, plain]) => [
        name!.toLowerCase(),
        quoted ?? plain ?? '',
      ]),
    );
    const { username, nonce = '', uri, nc, cnonce, qop, response } = fields;
    const secret = this.findSecret(user);
    if (secret === undefined || username !== user || !this.#nonces.delete(nonce)) return false;
    const login = md5(`${user}:${REALM}:${secret}`);
    return response === md5(`${login}:${nonce}:${nc}:${cnonce}:${qop}:${md5(`${request.method}:${uri}`)}`);
  }
}

const md5 = (text: string) => createHash('md5').update(text).digest('hex');
