/*
 * Holds readOpenIdConfiguration to what it accepts and refuses, starting from a description that
 * passes and spoiling one field at a time. As the other fields stay good, the message thrown tells
 * which check stopped it.
 */
import { expect, test } from 'vitest';

import { type OpenIdConfiguration, readOpenIdConfiguration } from './discovery';

/**
 * The issuer ends in a slash and two lists hold more than is needed; both must pass.
 */
const create = (origin = 'https://conf.example'): OpenIdConfiguration => ({
  issuer: `${origin}/`,
  authorization_endpoint: `${origin}/authorize`,
  token_endpoint: `${origin}/token`,
  userinfo_endpoint: `${origin}/userinfo`,
  jwks_uri: `${origin}/jwks`,
  revocation_endpoint: `${origin}/revoke`,
  response_types_supported: ['code', 'token'],
  grant_types_supported: ['refresh_token', 'authorization_code'],
  code_challenge_methods_supported: ['S256'],
  id_token_signing_alg_values_supported: ['RS256'],
});

test('a provider that is the server itself is taken', () => {
  expect(readOpenIdConfiguration(create(), 'conf.example')).toMatchObject({
    tokenEndpoint: 'https://conf.example/token',
  });
});

test('a server under development may name another origin', () => {
  const configuration = create('https://dev.example');
  // The port is what marks the server as under development. Without it the expected origin comes
  // from the address, and the same issuer fails.
  expect(readOpenIdConfiguration(configuration, 'localhost:8443').issuer).toBe('https://dev.example/');
  expect(() => readOpenIdConfiguration(configuration, 'localhost')).toThrow('OAuth issuer has an unexpected origin');
});

// The tenant issuer has the right origin and falls at the later comparison of the whole address. A
// user name is no part of a URL's origin, so it needs a check of its own. The long endpoint has 21
// + 2048 = 2069 characters, over the limit of 2048.
test.each<[Partial<OpenIdConfiguration>, string]>([
  [{ issuer: 'https://conf.example/tenant' }, 'OAuth issuer does not match the requested server'],
  [{ token_endpoint: 'https://evil.example/token' }, 'OAuth token endpoint has an unexpected origin'],
  [{ jwks_uri: 'http://conf.example/jwks' }, 'OAuth JWKS URI has an unexpected origin'],
  [{ userinfo_endpoint: 'https://a@conf.example/' }, 'OAuth UserInfo endpoint has an unexpected origin'],
  [{ authorization_endpoint: '/authorize' }, 'OAuth authorization endpoint is not a valid URL'],
  [{ revocation_endpoint: undefined }, 'OAuth revocation endpoint is missing or invalid'],
  [{ token_endpoint: `https://conf.example/${'a'.repeat(2048)}` }, 'OAuth token endpoint is missing or invalid'],
  [{ response_types_supported: ['token'] }, 'OAuth server does not support response type "code"'],
  [
    { grant_types_supported: ['authorization_code'] },
    'OAuth server does not support authorization code and refresh token grants',
  ],
  [{ code_challenge_methods_supported: ['plain'] }, 'OAuth server does not support code challenge method "S256"'],
  [
    { id_token_signing_alg_values_supported: undefined },
    'OAuth server does not support ID token signing algorithm "RS256"',
  ],
])('%j: %s', (fields, message) => {
  // The changed fields are spread last, so an undefined one wipes out the good value.
  expect(() => readOpenIdConfiguration({ ...create(), ...fields }, 'conf.example')).toThrow(message);
});
