/*
 * Works out the answer to an MD5 digest challenge and writes it as the value of an authorization
 * header. authenticate() gives up with false and a logged reason at the first thing it can't
 * serve; otherwise it hashes credentials, nonce and request and stores the result. toString()
 * writes from that stored answer and throws while there is none, so a successful authenticate()
 * has to come first. The count of answers lives as long as the object.
 */
import { Logger } from '../logger';
import type { Challenge } from '../messages/grammar';
import { quote } from '../messages/syntax';
import { calculateMD5, createRandomToken } from '../utils';

const logger = new Logger('DigestAuthentication');

/**
 * The count travels as eight hex digits, so ffffffff, one less than this, is the highest that
 * fits.
 */
const NONCE_COUNT_END = 2 ** 32;

export type Credentials = {
  username: string;
  password: string | undefined;
  /** HA1 and the realm it was made for, in place of a password. */
  realm: string | undefined;
  ha1: string | undefined;
};

export type SignedRequest = { method: string; ruri: { toString(): string }; body?: string | null };

type QualityOfProtection = 'auth' | 'auth-int' | null;

/**
 * What toString() needs, replaced as a whole so that the header's fields belong to one digest. A
 * refused challenge leaves the earlier answer and the count untouched.
 */
type Answer = {
  challenge: Challenge;
  uri: string;
  cnonce: string;
  qop: QualityOfProtection;
  ha1: string;
  text: string;
};

/** Answers the challenges of one server. Each answer counts up, so one object serves for all sends of a request. */
export class DigestAuthentication {
  #nonceCount = 0;
  #answer: Answer | undefined;

  constructor(private readonly credentials: Credentials) {}

  /** The last digest. */
  get response(): string | undefined {
    return this.#answer?.text;
  }

  get(name: 'realm' | 'ha1'): string | undefined {
    if (name === 'realm') return this.#answer?.challenge.realm;
    if (name === 'ha1') return this.#answer?.ha1;
    logger.warn('get() | cannot get "%s" parameter', name);
    return undefined;
  }

  /** False when the challenge can't be answered with these credentials. */
  authenticate(request: SignedRequest, challenge: Challenge, cnonce = createRandomToken(12)): boolean {
    const { nonce, realm, algorithm = 'MD5' } = challenge;
    if (algorithm.toUpperCase() !== 'MD5') {
      return refuse('challenge with Digest algorithm different than "MD5", authentication aborted');
    }
    if (!nonce) return refuse('challenge without Digest nonce, authentication aborted');
    if (!realm) return refuse('challenge without Digest realm, authentication aborted');
    // Logs its own reason when it finds nothing usable, so the next line just returns.
    const ha1 = this.#ha1(realm);
    if (!ha1) return false;
    const qop = chooseProtection(challenge.qop);
    // Null must pass here: it means that no qop was offered and the older form of the digest is
    // due.
    if (qop === undefined) {
      return refuse('challenge without Digest qop different than "auth" or "auth-int", authentication aborted');
    }

    // Behind ffffffff the remainder is 0, and "|| 1" starts again at 1, so 0 is not sent as a
    // count.
    this.#nonceCount = (this.#nonceCount + 1) % NONCE_COUNT_END || 1;
    const uri = request.ruri.toString();
    const a2 = [request.method, uri];
    if (qop === 'auth-int') a2.push(calculateMD5(request.body ?? ''));
    logger.debug('authenticate() | using qop=%s [a2:"%s"]', qop, a2.join(':'));
    // An empty list leaves the hash over ha1, nonce and the hashed a2, as a challenge without qop
    // wants it.
    const counted = qop ? [this.#nc, cnonce, qop] : [];
    const text = calculateMD5([ha1, nonce, ...counted, calculateMD5(a2.join(':'))].join(':'));
    this.#answer = { challenge, uri, cnonce, qop, ha1, text };
    logger.debug('authenticate() | response generated');
    return true;
  }

  /** The nonce count as it travels. */
  get #nc(): string {
    return this.#nonceCount.toString(16).padStart(8, '0');
  }

  /**
   * A password goes first because it can be hashed for whatever realm the challenge names. A
   * stored HA1 has its realm hashed in, so it serves that realm alone.
   */
  #ha1(realm: string): string | undefined {
    const { username, password, realm: storedRealm, ha1 } = this.credentials;
    if (password) return calculateMD5(`${username}:${realm}:${password}`);
    if (!ha1) {
      refuse('no plain SIP password nor ha1 provided, authentication aborted');
      return undefined;
    }
    if (storedRealm !== realm) {
      logger.warn(
        'authenticate() | no plain SIP password, and stored `realm` does not match the given `realm`, ' +
          'cannot authenticate [stored:"%s", given:"%s"]',
        storedRealm,
        realm,
      );
      return undefined;
    }
    return ha1;
  }

  /** The value of the Authorization or Proxy-Authorization header. */
  toString(): string {
    if (!this.#answer) throw new Error('response field does not exist, cannot generate Authorization header');
    // The uri is the one that was hashed, not read again from the request: the server checks the
    // digest against it.
    const { challenge, uri, cnonce, qop, text } = this.#answer;
    const fields = [
      `algorithm=${challenge.algorithm ?? 'MD5'}`,
      `username=${quote(this.credentials.username)}`,
      `realm="${challenge.realm}"`,
      `nonce="${challenge.nonce}"`,
      `uri="${uri}"`,
      `response="${text}"`,
    ];
    if (challenge.opaque) fields.push(`opaque="${challenge.opaque}"`);
    if (qop) fields.push(`qop=${qop}`, `cnonce="${cnonce}"`, `nc=${this.#nc}`);
    return `Digest ${fields.join(', ')}`;
  }
}

/** Null without an offer; nothing when none of the offered kinds is known. */
function chooseProtection(offered: readonly string[] | undefined): QualityOfProtection | undefined {
  // An empty list is an offer too: it holds no known kind, so the challenge is refused.
  if (!offered) return null;
  if (offered.includes('auth-int')) return 'auth-int';
  return offered.includes('auth') ? 'auth' : undefined;
}

function refuse(reason: string): false {
  logger.warn(`authenticate() | ${reason}`);
  return false;
}
