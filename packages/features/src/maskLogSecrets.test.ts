/*
 * Checks that secrets in log text become `***` while everything around them stays intact. The
 * first table runs through levels of nested JSON, the second through joined, cut-off and unquoted
 * values.
 */
import { expect, test } from 'vitest';

import { maskLogField, maskLogSecrets } from './maskLogSecrets';

/**
 * Serializes `depth` times. Quotes around a field have 0, 1, 3 and 7 backslashes at depths 1 to 4.
 */
const json = (value: unknown, depth = 1): string =>
  depth === 0 ? (value as string) : json(JSON.stringify(value), depth - 1);

// The matched part of a name returns in lower case, hence `refreshtoken`. "opinion", "tokens" and
// "somebody" merely contain a secret word and must stay.
test.each([
  [
    'a value with quotes and backslashes',
    { login: 'ann', password: 'p"q\\"r\\', age: 4 },
    { login: 'ann', password: '***', age: 4 },
  ],
  ['an empty value', { jwt: '', a: 'b' }, { jwt: '***', a: 'b' }],
  ['a longer name', { refreshToken: 'x' }, { refreshtoken: '***' }],
  ['an authorization scheme', { Authorization: 'Bearer abc', a: 'b' }, { Authorization: 'bearer ***', a: 'b' }],
  [
    'several fields',
    [{ token: '1' }, { token: '2', password: '3' }],
    [{ token: '***' }, { token: '***', password: '***' }],
  ],
  ['a key of the server', { 'X-API-Key': 'abc' }, { 'x-api-key': '***' }],
  ['the password of the directory system', { pswd: 'abc' }, { pswd: '***' }],
  ['a PIN', { pin: '0815', opinion: '1' }, { pin: '***', opinion: '1' }],
  [
    'the body of a request',
    { options: { method: 'POST', body: '{"text":"Ann\'s \\"plan\\""}' }, somebody: 'else' },
    { options: { method: 'POST', body: '***' }, somebody: 'else' },
  ],
  ['harmless fields', { user: 'ann', tokens: ['1'] }, { user: 'ann', tokens: ['1'] }],
])('%s is masked in JSON text, however deeply nested', (_name, value, masked) => {
  // The expected value is nested equally deep, so a lost or surplus backslash fails the comparison
  // too.
  for (const depth of [1, 2, 3, 4]) expect(maskLogSecrets(json(value, depth))).toBe(json(masked, depth));
});

// In the cut-off row, the value opens after one backslash but meets a bare quote; having fewer
// backslashes, that quote ends the value and is kept.
test.each([
  ['a name logged before its value', '"password""abc""next"', '"password""***""next"'],
  ['a word of a message before its value', '"New token""abc"', '"New token""***"'],
  ['the rest of a message after the word', '"refresh token failed: 401"{"a":"b"}', '"refresh token ***"{"a":"b"}'],
  ['a value that was cut off', String.raw`"{\"token\":\"abc""next"`, String.raw`"{\"token\":\"***""next"`],
  [
    'a PIN that is a number',
    String.raw`"{\"pin\":77665,\"a\":1}"{"pin":null}`,
    String.raw`"{\"pin\":***,\"a\":1}"{"pin":null}`,
  ],
  ['a value over two lines', '"token":"a\nb"', '"token":"a\nb"'],
])('%s', (_name, text, masked) => {
  expect(maskLogSecrets(text)).toBe(masked);
});

test('any field can be masked by its name', () => {
  expect(maskLogField('{"X-API-Key":"abc","password":"p"}', 'X-API-Key')).toBe('{"x-api-key":"***","password":"p"}');
});
