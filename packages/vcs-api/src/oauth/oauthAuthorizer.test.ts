/*
 * Runs whole logins of OAuthAuthorizer against a stubbed server. The user's part is played by a
 * requestSecret that reads state and origin from the authorize address and answers with them at
 * once. The cases then spoil that answer, the token response or the key request, and look at both
 * the error and the requests sent. The last table tests the parsing of the redirect address alone.
 */
import { isCancelError } from '@pelora/async';
import { isTemporaryFailure } from '@pelora/fetch-json';
import { deferred } from '@pelora/utils';
import { afterEach, describe, expect, test, vi } from 'vitest';

import { stubServer } from '../testServer';
import { OAuthAuthorizer, type OAuthDependencies } from './oauthAuthorizer';
import { type AuthorizationCallback, parseRedirectUri } from './redirect';

afterEach(() => vi.unstubAllGlobals());

const URL_BASE = 'https://conf.example';
/**
 * The query in the authorization endpoint is there on purpose: it must survive when the login's
 * own parameters are added.
 */
const DISCOVERY = {
  json: {
    issuer: URL_BASE,
    authorization_endpoint: `${URL_BASE}/authorize?tenant=1`,
    token_endpoint: `${URL_BASE}/token`,
    userinfo_endpoint: `${URL_BASE}/userinfo`,
    jwks_uri: `${URL_BASE}/jwks`,
    revocation_endpoint: `${URL_BASE}/revoke`,
    response_types_supported: ['code'],
    grant_types_supported: ['authorization_code', 'refresh_token'],
    code_challenge_methods_supported: ['S256'],
    id_token_signing_alg_values_supported: ['RS256'],
  },
};
/**
 * Must pass although the type is in capitals and the scopes come in another order, with one that
 * wasn't asked for.
 */
const TOKENS = {
  access_token: 'access',
  refresh_token: 'refresh',
  id_token: 'id',
  token_type: 'BEARER',
  expires_in: 3600,
  scope: 'email profile openid',
};
/**
 * Keyed by method and path, so that a case can spread this and replace a single answer.
 */
const SERVER = {
  'GET /.well-known/openid-configuration': DISCOVERY,
  'POST /token': { json: TOKENS },
  'GET /jwks': { json: { keys: [{ kty: 'RSA' }] } },
  'POST /revoke': {},
};

/**
 * Starts a login that succeeds unless told otherwise: change spoils the user's answer, the second
 * parameter the scope or a dependency.
 */
function authorize(
  change: Partial<AuthorizationCallback> = {},
  { scope = 'openid profile', ...dependencies }: Partial<OAuthDependencies> & { scope?: string } = {},
) {
  const authorizer = new OAuthAuthorizer({
    // The id_token above is no JWT, so the real check would refuse every login here.
    validateIdToken: () => ({ promise: Promise.resolve({ subject: '1' }), abort() {} }),
    ...dependencies,
  });
  const client = { serverUrl: 'conf.example', clientId: 'desktop', redirectUri: 'pelora://auth', scope };
  return authorizer.authorize(client, {
    requestSecret: ({ authorizeUrl }) => {
      // Both are random for each login, so the address is the one place to learn them from.
      const { state, origin } = Object.fromEntries(new URL(authorizeUrl).searchParams);
      const callback = { secret: 'code', state: state ?? '', origin: origin ?? '', ...change };
      return { promise: Promise.resolve(callback), abort() {} };
    },
  });
}

test('sends the user to the provider with a challenge whose verifier it keeps', async () => {
  const sent = stubServer(SERVER);
  let query: Record<string, string> = {};
  const authorizer = new OAuthAuthorizer({
    // Stands in for all four random values, so state, origin and nonce equal the verifier here.
    generateRandomValue: () => 'dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk',
    validateIdToken: () => ({ promise: Promise.resolve({ subject: '1' }), abort() {} }),
  });
  const client = { serverUrl: 'conf.example', clientId: 'desktop', redirectUri: 'pelora://auth', scope: 'openid' };
  const result = await authorizer.authorize(client, {
    requestSecret: ({ authorizeUrl }) => {
      query = Object.fromEntries(new URL(authorizeUrl).searchParams);
      return { promise: Promise.resolve({ secret: 'code', state: query.state!, origin: query.origin! }), abort() {} };
    },
  }).promise;
  // The challenge that RFC 7636 gives for this verifier.
  expect(query).toMatchObject({ tenant: '1', code_challenge: 'E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM' });
  // The authorize address carried just the challenge; the verifier itself goes out with the code.
  expect(String(sent.find(({ url }) => url.endsWith('/token'))?.body)).toContain('code_verifier=dBjftJeZ4CVP');
  expect(result).toMatchObject({ origin: 'conf.example', accessToken: { token: 'access' }, refreshToken: 'refresh' });
  // A point in time, not a span: the 3600 seconds are added to the present, and 3000 leaves room
  // for a slow run.
  expect(result.accessToken.expiresIn).toBeGreaterThan(Date.now() / 1000 + 3000);
});

test.each([
  [{ state: 'other' }, 'OAuth authorization state does not match'],
  [{ origin: 'other' }, 'OAuth authorization origin does not match'],
])('an answer to another login (%j) gets no token', async (callback, message) => {
  const sent = stubServer(SERVER);
  await expect(authorize(callback).promise).rejects.toThrow(message);
  // The comparison has to come before the exchange, or the code of another login would be traded
  // in.
  expect(sent.map(({ url }) => url)).not.toContain(`${URL_BASE}/token`);
});

// The lifetime must be a whole number above 0. The scope openid alone lacks the profile that was
// asked for, and a missing scope isn't taken as agreement.
test.each([
  { token_type: 'mac' },
  { expires_in: 0 },
  { expires_in: 3600.5 },
  { id_token: undefined },
  { scope: 'openid' },
  { scope: undefined },
])('an answer with %j is refused', async (fields) => {
  stubServer({ ...SERVER, 'POST /token': { json: { ...TOKENS, ...fields } } });
  const error = await authorize().promise.catch((failure: unknown) => failure);
  expect(error).toMatchObject({ message: 'OAuth token response is invalid' });
  // Or the same request would be sent again as soon as the server can be reached, which it can.
  expect(isTemporaryFailure(error)).toBe(false);
});

describe('tokens of a login that came to nothing are revoked', () => {
  // The start of the body proves that the refresh token is revoked, not the access token.
  const countRevocations = (sent: ReturnType<typeof stubServer>) =>
    sent.filter(({ url, body }) => url.endsWith('/revoke') && String(body).startsWith('token=refresh&')).length;

  // A 202 is no failure for the transport but brings no keys, so it gets a message of its own,
  // unlike the 500.
  test.each([
    [{ status: 202 }, { message: 'OAuth JWKS request failed' }],
    [{ status: 500 }, { id: 'ID_500_ERROR' }],
    [{ json: { keys: [] } }, { message: 'OAuth JWKS response is invalid' }],
  ])('when the keys answer %j', async (jwks, error) => {
    // The revocation fails as well, and still the caller must get the error of the key request.
    const sent = stubServer({ ...SERVER, 'GET /jwks': jwks, 'POST /revoke': { status: 500 } });
    await expect(authorize().promise).rejects.toMatchObject(error);
    expect(countRevocations(sent)).toBe(1);
  });

  test('when it is given up', async () => {
    const { promise: isChecking, resolve } = deferred();
    // The handler settles isChecking when the keys are asked for. By then the tokens are issued,
    // so the abort falls between exchange and check.
    const sent = stubServer({ ...SERVER, 'GET /jwks': resolve });
    const { promise, abort } = authorize();
    // Caught before the abort, so that the rejection has a handler from the start.
    const settled = promise.catch((error: unknown) => error);
    await isChecking;
    abort();
    // The login settles after its revocation has, so the requests can be counted right away.
    expect(isCancelError(await settled)).toBe(true);
    expect(countRevocations(sent)).toBe(1);
  });
});

// A wrong scheme, a wrong host, an empty state and no address at all.
test.each([
  'https://auth?code=1&state=2&origin=3',
  'pelora://room?code=1&state=2&origin=3',
  'pelora://auth?code=1&state=&origin=3',
  undefined,
])('%s is no end of a login', (text) => {
  expect(() => parseRedirectUri(text)).toThrow('OAuth authorization redirect URI is invalid');
});
