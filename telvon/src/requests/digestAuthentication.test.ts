/*
 * Checks the digest against published example values, then the choice of protection, the count,
 * the refusals and the use of a stored HA1. The tests share one request, one set of credentials
 * and one challenge, to which each test adds the fields it needs. Where the digest must be
 * predictable, a fixed cnonce takes the place of the random one.
 */
import { expect, test } from 'vitest';

import { Grammar } from '../messages/grammar';
import { calculateMD5 } from '../utils';
import { DigestAuthentication } from './digestAuthentication';

// The example of RFC 2617, 3.5; without qop the digest is the one of RFC 2069 as its errata give it.
const request = { method: 'GET', ruri: '/dir/index.html', body: 'body' };
const fields =
  'realm="testrealm@host.com", nonce="dcd98b7102dd2f0e8b11d0f600bfb0c093", opaque="5ccc069c403ebaf9f0171e9517f40e41"';
const credentials = { username: 'Mufasa', password: 'Circle Of Life', realm: undefined, ha1: undefined };

const challenge = (more = '') => Grammar.parse(`Digest ${fields}${more}`, 'WWW_Authenticate')!;

// With a qop, the count, the cnonce and the qop go into the hash; without one they stay out of
// both hash and header. So the same cnonce is passed in both rows but shows in the first alone.
test.each([
  [', qop="auth"', '6629fae49393a05397450978507c4ef1', ', qop=auth, cnonce="0a4f113b", nc=00000001'],
  ['', '670fd8c2df070c60b045671b8b24ff02', ''],
])('the challenge%s is answered with %s', (more, response, end) => {
  const digest = new DigestAuthentication(credentials);
  expect(digest.authenticate(request, challenge(more), '0a4f113b')).toBe(true);
  expect(digest.toString()).toBe(
    `Digest algorithm=MD5, username="Mufasa", realm="testrealm@host.com", nonce="dcd98b7102dd2f0e8b11d0f600bfb0c093", ` +
      `uri="/dir/index.html", response="${response}", opaque="5ccc069c403ebaf9f0171e9517f40e41"${end}`,
  );
});

test('auth-int is preferred and signs the body; each answer counts up', () => {
  const digest = new DigestAuthentication(credentials);
  // One object answers twice, so the count goes from 1 to 2. The null body of the second round is
  // hashed as an empty text.
  for (const body of ['body', null]) {
    digest.authenticate({ ...request, body }, challenge(', qop="auth, auth-int"'), 'c');
    const a2 = calculateMD5(`GET:/dir/index.html:${calculateMD5(body ?? '')}`);
    const nc = body ? '00000001' : '00000002';
    expect(digest.response).toBe(
      calculateMD5(`${digest.get('ha1')}:dcd98b7102dd2f0e8b11d0f600bfb0c093:${nc}:c:auth-int:${a2}`),
    );
    expect(digest.toString()).toContain(`qop=auth-int, cnonce="c", nc=${nc}`);
  }
});

// Each row fails at another check of authenticate(), before an answer is stored, which is why
// toString() throws afterwards.
test.each([
  ['another algorithm', credentials, `Digest ${fields}, algorithm=SHA-256`],
  ['no nonce', credentials, 'Digest realm="a"'],
  ['no realm', credentials, 'Digest nonce="a"'],
  ['unknown protection', credentials, `Digest ${fields}, qop="token"`],
  ['no credentials', { ...credentials, password: undefined }, `Digest ${fields}`],
  ['an HA1 of another realm', { ...credentials, password: undefined, ha1: 'x', realm: 'other' }, `Digest ${fields}`],
])('%s can not be answered', (_, given, text) => {
  const digest = new DigestAuthentication(given);
  expect(digest.authenticate(request, Grammar.parse(text, 'WWW_Authenticate')!)).toBe(false);
  expect(() => digest.toString()).toThrow('response field does not exist, cannot generate Authorization header');
});

test('an HA1 of the same realm does without the password', () => {
  const withPassword = new DigestAuthentication(credentials);
  withPassword.authenticate(request, challenge(), 'c');
  const ha1 = withPassword.get('ha1');
  // The stored HA1 is the hash of user name, realm and password, so both objects hash the same
  // values from there on. It counts for the named realm alone.
  const withHa1 = new DigestAuthentication({
    username: 'Mufasa',
    password: undefined,
    realm: 'testrealm@host.com',
    ha1,
  });
  withHa1.authenticate(request, challenge(), 'c');
  expect(withHa1.response).toBe(withPassword.response);
});
