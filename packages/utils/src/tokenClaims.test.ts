/*
 * Builds an unsigned token by hand and reads its claims back.
 */
import { expect, test } from 'vitest';

import { readTokenClaims } from './index';

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');

test('a token tells its end and its issuer', () => {
  const token = [{ alg: 'none' }, { exp: 1700000000, iss: 'https://conf.example.org/ж' }].map(encode).join('.');
  // The added dot leaves the signature part empty; the "ж" comes back whole only if the payload is
  // decoded as UTF-8.
  expect(readTokenClaims(`${token}.`)).toEqual({ expiration: 1700000000, url: 'https://conf.example.org/ж' });
  expect(() => readTokenClaims('no token')).toThrow();
});
