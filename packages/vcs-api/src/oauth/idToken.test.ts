/*
 * Signs ID tokens with a fresh RSA key and checks which of them validateIdToken lets through. The
 * check helper starts from claims, a header and keys that pass, and each case replaces just what
 * it is about. Keys are made once before the tests, as generating them is slow.
 */
import { createHash, generateKeyPairSync, type KeyObject } from 'node:crypto';

import { isCancelError } from '@pelora/async';
import { type JWK, type JWTHeaderParameters, SignJWT } from 'jose';
import { beforeAll, expect, test } from 'vitest';

import { type IdTokenCheck, validateIdToken } from './idToken';

/**
 * In seconds, as JWT times are. The cases shift it by 200 to stay within the clock tolerance and
 * by 400 to go beyond it.
 */
const NOW = Math.floor(Date.now() / 1000);
/**
 * The first 16 of the 32 bytes of SHA-256 over the access token that check passes in.
 */
const HASH = createHash('sha256').update('access').digest().subarray(0, 16).toString('base64url');
const CLAIMS = {
  iss: 'https://conf.example',
  aud: 'desktop',
  sub: '1001',
  nonce: 'n',
  iat: NOW,
  exp: NOW + 60,
  at_hash: HASH,
};

let privateKey: KeyObject;
let key: JWK;
let weak: JWK;
beforeAll(() => {
  const pair = generateKeyPairSync('rsa', { modulusLength: 2048 });
  privateKey = pair.privateKey;
  key = { ...(pair.publicKey.export({ format: 'jwk' }) as JWK), kid: 'k' };
  weak = {
    ...(generateKeyPairSync('rsa', { modulusLength: 1024 }).publicKey.export({ format: 'jwk' }) as JWK),
    kid: 'k',
  };
});

/**
 * Claims and header members set to undefined vanish when the token is written as JSON, which is
 * how the cases leave one out.
 */
async function check(
  claims: object = {},
  header: Partial<JWTHeaderParameters> = {},
  fields: Partial<IdTokenCheck> = {},
) {
  const idToken = await new SignJWT({ ...CLAIMS, ...claims })
    .setProtectedHeader({ alg: 'RS256', kid: 'k', ...header })
    .sign(privateKey);
  const expected = { issuer: CLAIMS.iss, clientId: 'desktop', nonce: 'n', accessToken: 'access' };
  // The EC key has the same id, so the right key is found only if the key type counts too. The
  // fields come last and can replace the keys or the whole token.
  return validateIdToken({ idToken, keys: [{ kty: 'EC', kid: 'k' }, key], ...expected, ...fields }).promise;
}

test.each([
  {},
  { aud: ['desktop', 'other'], azp: 'desktop' },
  { exp: NOW - 200 }, // clocks differ
  { iat: NOW + 200 },
])('%j is accepted', async (claims) => {
  expect(await check(claims, { typ: 'JWT' })).toEqual({ subject: '1001' });
});

// The patterns match messages of jose, the plain texts those of this package. A missing nonce is
// thus caught by jose, a wrong one by the code that follows it.
test.each<[object, Partial<JWTHeaderParameters>, string | RegExp]>([
  [{}, { typ: 'at+jwt' }, 'Invalid ID token header'],
  [{}, { kid: undefined }, 'Invalid ID token header'],
  [{}, { kid: 'other' }, 'Invalid ID token signing key'],
  [{ iss: 'https://evil.example' }, {}, /"iss"/],
  [{ aud: 'other' }, {}, /"aud"/],
  [{ exp: NOW - 400 }, {}, /"exp"/],
  [{ nonce: undefined }, {}, /"nonce"/],
  [{ nonce: 'other' }, {}, 'Invalid ID token claims'],
  [{ iat: NOW + 400 }, {}, 'Invalid ID token claims'],
  [{ sub: 's'.repeat(513) }, {}, 'Invalid ID token claims'],
  [{ aud: ['desktop', 'other'] }, {}, 'Invalid ID token authorized party'],
  [{ azp: 'other' }, {}, 'Invalid ID token authorized party'],
  [{ at_hash: undefined }, {}, 'Invalid ID token access token hash'],
  [{ at_hash: 'other' }, {}, 'Invalid ID token access token hash'],
])('claims %j with header %j are refused', async (claims, header, message) => {
  await expect(check(claims, header)).rejects.toThrow(message);
});

// Functions, because this table is built before beforeAll has made the keys.
test.each<[string, () => JWK[]]>([
  ['two of one name', () => [key, key]],
  ['too short', () => [weak]],
  ['for encryption', () => [{ ...key, use: 'enc' }]],
  ['for signing only', () => [{ ...key, key_ops: ['sign'] }]],
])('a key %s is refused', async (_, createKeys) => {
  await expect(check({}, {}, { keys: createKeys() })).rejects.toThrow('Invalid ID token signing key');
});

test('a token signed by somebody else is refused', async () => {
  // It has the expected id, type and size, so nothing but the signature can give it away.
  const foreign = generateKeyPairSync('rsa', { modulusLength: 2048 }).publicKey.export({ format: 'jwk' }) as JWK;
  await expect(check({}, {}, { keys: [{ ...foreign, kid: 'k' }] })).rejects.toThrow('signature verification failed');
});

// One character more than the 16,384 allowed.
test.each(['', 'a'.repeat(16_385)])('a token of impossible length is refused', async (idToken) => {
  await expect(check({}, {}, { idToken })).rejects.toThrow('Invalid ID token');
});

test('can be given up', async () => {
  const { promise, abort } = validateIdToken({
    idToken: 'a',
    keys: [],
    issuer: '',
    clientId: '',
    nonce: '',
    accessToken: '',
  });
  abort();
  // This token would fail at its header as well, yet the caller must see the cancellation.
  expect(isCancelError(await promise.catch((error: unknown) => error))).toBe(true);
});
