import { randomUUID } from 'node:crypto';

import { exportJWK, generateKeyPair, jwtVerify, SignJWT } from 'jose';

type Use = 'access' | 'refresh';

const LIFETIMES: Record<Use, number> = { access: 3600, refresh: 30 * 24 * 3600 };

/** Issues and reads the server's own tokens. Their key is made at start, so each start forgets all logins. */
export class Tokens {
  readonly #keys = generateKeyPair('RS256');
  readonly #keyId = randomUUID();
  readonly #revoked = new Set<string>();

  constructor(readonly issuer: string) {}

  async issuePair(subject: string) {
    const [token, refreshToken] = await Promise.all([this.issue('access', subject), this.issue('refresh', subject)]);
    return { token, refreshToken };
  }

  issue(use: Use, subject: string): Promise<string> {
    return this.sign({ use, sub: subject, jti: randomUUID() }, LIFETIMES[use]);
  }

  /** `lifetime` in seconds. */
  async sign(claims: Record<string, unknown>, lifetime: number): Promise<string> {
    const now = Math.floor(Date.now() / 1000);
    return new SignJWT({ iss: this.issuer, iat: now, exp: now + lifetime, ...claims })
      .setProtectedHeader({ alg: 'RS256', typ: 'JWT', kid: this.#keyId })
      .sign((await this.#keys).privateKey);
  }

  /** Whose token it is; nothing for one that is foreign, over, revoked or for another use. */
  async readSubject(use: Use, token: string): Promise<string | undefined> {
    try {
      const { publicKey } = await this.#keys;
      const { payload } = await jwtVerify(token, publicKey, { issuer: this.issuer, algorithms: ['RS256'] });
      return payload.use === use && !this.#revoked.has(token) ? payload.sub : undefined;
    } catch {
      return undefined;
    }
  }

  /** Whose refresh token it is. Each is good for one time, also when it comes twice at once. */
  async spend(token: string): Promise<string | undefined> {
    const subject = await this.readSubject('refresh', token);
    if (subject === undefined || this.#revoked.has(token)) return undefined;
    this.revoke(token);
    return subject;
  }

  revoke(token: string): void {
    this.#revoked.add(token);
  }

  async readPublicKeys() {
    const { publicKey } = await this.#keys;
    return { keys: [{ ...(await exportJWK(publicKey)), kid: this.#keyId, use: 'sig', alg: 'RS256' }] };
  }
}
