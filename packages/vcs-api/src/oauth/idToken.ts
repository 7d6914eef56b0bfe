/*
 * Checks an ID token and gives the subject it was issued for. The token's header picks the key,
 * jose verifies the signature and the standard claims with it, and then come the checks that jose
 * leaves to its caller: nonce, issue time, authorized party and access token hash. Nothing of the
 * payload is used before the signature holds. Any failure rejects the request.
 */
import { type AbortableRequest, CancelableRequest } from '@pelora/async';
import { base64url, decodeProtectedHeader, importJWK, type JWK, type JWTPayload, jwtVerify } from 'jose';

import { CLOCK_TOLERANCE, ID_TOKEN_ALGORITHM } from './protocol';
import { digest } from './randomValues';

export type IdTokenCheck = {
  idToken: string;
  keys: readonly JWK[];
  issuer: string;
  clientId: string;
  /** Of this login. */
  nonce: string;
  /** The one that came with the ID token. */
  accessToken: string;
};

const MAX_TOKEN_LENGTH = 16_384;
const MAX_KEY_ID_LENGTH = 255;
const MAX_SUBJECT_LENGTH = 512;
const MIN_MODULUS_BITS = 2048;

/** Makes sure that the provider issued the token for this client and this login. */
export function validateIdToken(check: IdTokenCheck): AbortableRequest<{ subject: string }> {
  // A requester for each call, so that abort ends this check and no other.
  const requester = new CancelableRequest(runChecks, { moduleName: 'validateIdToken' });
  return { promise: requester.request(check), abort: () => requester.cancelRequest() };
}

async function runChecks({ idToken, keys, issuer, clientId, nonce, accessToken }: IdTokenCheck) {
  if (idToken.length < 1 || idToken.length > MAX_TOKEN_LENGTH) throw new Error('Invalid ID token');
  // The header isn't verified yet; it serves just to choose among the provider's keys.
  const { kty, n, e } = findSigningKey(keys, readKeyId(idToken));
  // Only the public members are handed on, so the import can't yield a private key.
  const key = await importJWK({ kty, n, e }, ID_TOKEN_ALGORITHM);
  // Given an issuer and an audience, jose demands iss and aud as well, so they needn't be listed.
  // It doesn't refuse an iat in the future here; readSubject does.
  const { payload } = await jwtVerify(idToken, key, {
    algorithms: [ID_TOKEN_ALGORITHM],
    issuer,
    audience: clientId,
    requiredClaims: ['sub', 'exp', 'iat', 'nonce'],
    clockTolerance: CLOCK_TOLERANCE,
  });
  const subject = readSubject(payload, nonce);
  if (!isAuthorizedParty(payload, clientId)) throw new Error('Invalid ID token authorized party');
  // A token without at_hash fails too, as undefined equals no hash.
  if (payload.at_hash !== (await createTokenHash(accessToken))) throw new Error('Invalid ID token access token hash');
  return { subject };
}

function readKeyId(idToken: string): string {
  try {
    const { alg, kid, typ, crit } = decodeProtectedHeader(idToken);
    const isKeyId = typeof kid === 'string' && kid.length >= 1 && kid.length <= MAX_KEY_ID_LENGTH;
    // A crit entry names an extension that the reader must understand, and none is handled here.
    const isPlain = (typ === undefined || typ === 'JWT') && (crit === undefined || crit.length === 0);
    if (alg === ID_TOKEN_ALGORITHM && isKeyId && isPlain) return kid;
  } catch (error) {
    throw new Error('Invalid ID token header', { cause: error });
  }
  throw new Error('Invalid ID token header');
}

function findSigningKey(keys: readonly JWK[], keyId: string): JWK {
  // Two usable keys of one id leave open which is meant, so a second match is refused like none at
  // all.
  const [key, second] = keys.filter(({ kid, kty, n, e }) => kid === keyId && kty === 'RSA' && n && e);
  if (!key || second || !isStrongSigningKey(key)) throw new Error('Invalid ID token signing key');
  return key;
}

/**
 * In a JWK use, alg and key_ops are optional: left out they count as fitting, but when given they
 * must fit.
 */
function isStrongSigningKey({ use = 'sig', alg = ID_TOKEN_ALGORITHM, key_ops: operations, n }: JWK): boolean {
  const isForSigning = use === 'sig' && alg === ID_TOKEN_ALGORITHM && (operations?.includes('verify') ?? true);
  return isForSigning && countBits(n ?? '') >= MIN_MODULUS_BITS;
}

/** Length of a big-endian number without its leading zeros; 0 when it can't be read. */
function countBits(encoded: string): number {
  try {
    const bytes = base64url.decode(encoded);
    const first = bytes.findIndex((byte) => byte !== 0);
    // clz32 counts within 32 bits, hence the 24 taken off for a byte. 256 bytes starting with 0x80
    // give 2048 - (24 - 24) = 2048 bits; starting with 0x40 they give 2047, which is too short.
    return first < 0 ? 0 : (bytes.length - first) * 8 - (Math.clz32(bytes[first] ?? 0) - 24);
  } catch {
    return 0;
  }
}

function readSubject({ sub, nonce, iat }: JWTPayload, expectedNonce: string): string {
  const latest = Math.floor(Date.now() / 1000) + CLOCK_TOLERANCE;
  const isSubject = typeof sub === 'string' && sub.length >= 1 && sub.length <= MAX_SUBJECT_LENGTH;
  if (isSubject && nonce === expectedNonce && typeof iat === 'number' && iat <= latest) return sub;
  throw new Error('Invalid ID token claims');
}

function isAuthorizedParty({ azp, aud }: JWTPayload, clientId: string): boolean {
  const hasSeveral = Array.isArray(aud) && aud.length > 1;
  // A single audience needs no azp, but one that is given must name this client. With several
  // audiences a missing azp fails.
  return azp === undefined && !hasSeveral ? true : azp === clientId;
}

async function createTokenHash(accessToken: string): Promise<string> {
  const hash = await digest(accessToken);
  // The left half of the hash: 16 of the 32 bytes of SHA-256, which make 22 characters.
  return base64url.encode(hash.subarray(0, hash.length / 2));
}
