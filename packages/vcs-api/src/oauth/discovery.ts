/*
 * Turns the description that an identity provider gives of itself into a ServerInfo whose members
 * are all present. The origin to expect is settled first, since the issuer and the endpoints are
 * then held to it. After the addresses come the abilities that the login relies on. The first
 * check that fails throws, so a caller gets a complete result or none.
 */
import { toServerBaseUrl } from '../transport/address';
import {
  AUTHORIZATION_CODE_GRANT,
  CODE_CHALLENGE_METHOD,
  ID_TOKEN_ALGORITHM,
  REFRESH_TOKEN_GRANT,
  RESPONSE_TYPE,
} from './protocol';

/** The provider's own description, as far as it is used here. */
export type OpenIdConfiguration = {
  issuer?: string;
  authorization_endpoint?: string;
  token_endpoint?: string;
  userinfo_endpoint?: string;
  jwks_uri?: string;
  revocation_endpoint?: string;
  response_types_supported?: string[];
  grant_types_supported?: string[];
  code_challenge_methods_supported?: string[];
  id_token_signing_alg_values_supported?: string[];
};

export type ServerInfo = {
  issuer: string;
  authorizationEndpoint: string;
  tokenEndpoint: string;
  userinfoEndpoint: string;
  jwksUri: string;
  revocationEndpoint: string;
};

const MAX_URL_LENGTH = 2048;

/** Refuses a provider that isn't the server itself, or that can't do what the client needs. */
export function readOpenIdConfiguration(configuration: OpenIdConfiguration, serverUrl: string): ServerInfo {
  const origin = findExpectedOrigin(configuration.issuer, serverUrl);
  // Must come before the next check, where new URL would throw its own error on a missing or
  // malformed issuer.
  const issuer = checkEndpoint(configuration.issuer, 'issuer', origin);
  if (new URL(issuer).href.replace(/\/$/, '') !== origin)
    throw new Error('OAuth issuer does not match the requested server');

  const info = {
    issuer,
    authorizationEndpoint: checkEndpoint(configuration.authorization_endpoint, 'authorization endpoint', origin),
    tokenEndpoint: checkEndpoint(configuration.token_endpoint, 'token endpoint', origin),
    userinfoEndpoint: checkEndpoint(configuration.userinfo_endpoint, 'UserInfo endpoint', origin),
    jwksUri: checkEndpoint(configuration.jwks_uri, 'JWKS URI', origin),
    revocationEndpoint: checkEndpoint(configuration.revocation_endpoint, 'revocation endpoint', origin),
  };

  checkSupport(configuration.response_types_supported, [RESPONSE_TYPE], 'response type "code"');
  checkSupport(
    configuration.grant_types_supported,
    [AUTHORIZATION_CODE_GRANT, REFRESH_TOKEN_GRANT],
    'authorization code and refresh token grants',
  );
  checkSupport(configuration.code_challenge_methods_supported, [CODE_CHALLENGE_METHOD], 'code challenge method "S256"');
  checkSupport(
    configuration.id_token_signing_alg_values_supported,
    [ID_TOKEN_ALGORITHM],
    'ID token signing algorithm "RS256"',
  );
  return info;
}

/** A server under development, on a port of this computer, may name another origin as its own. */
function findExpectedOrigin(issuer: string | undefined, serverUrl: string): string {
  const { origin, hostname, port } = new URL(toServerBaseUrl(serverUrl));
  // URL leaves out a scheme's default port, so localhost:443 over https counts as having none.
  const isUnderDevelopment = hostname === 'localhost' && port !== '';
  // With an issuer that is missing or can't be parsed, the server's own origin is returned, and
  // checkEndpoint then reports what is wrong.
  return isUnderDevelopment && issuer && URL.canParse(issuer) ? new URL(issuer).origin : origin;
}

function checkEndpoint(text: string | undefined, name: string, expectedOrigin: string): string {
  if (!text || text.length > MAX_URL_LENGTH) throw new Error(`OAuth ${name} is missing or invalid`);
  if (!URL.canParse(text)) throw new Error(`OAuth ${name} is not a valid URL`);
  const { protocol, origin, username, password, hash } = new URL(text);
  // An origin holds neither credentials nor a fragment, so these are looked at separately. A query
  // is allowed, as in /authorize?tenant=1.
  if (protocol !== 'https:' || origin !== expectedOrigin || username || password || hash)
    throw new Error(`OAuth ${name} has an unexpected origin`);
  // The text goes back as it was written, not as URL would normalize it, because the issuer is
  // later compared with the token's iss, where a final slash makes a difference.
  return text;
}

function checkSupport(supported: string[] | undefined, needed: string[], name: string): void {
  // A list that is left out counts as no support.
  if (!needed.every((value) => supported?.includes(value))) throw new Error(`OAuth server does not support ${name}`);
}
