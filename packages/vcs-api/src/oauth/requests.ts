/*
 * Makes the HTTP calls of an OpenID Connect login. The provider's configuration is read first; the
 * later calls take their endpoints as parameters. An authorization code, from a redirect or from
 * the login form, is exchanged together with its verifier for tokens, which then serve the user
 * info, refresh and revoke calls. The token, key and user info answers pass `requireOk` and then a
 * check of their fields, so a bad one throws instead of giving half-filled data. Nothing is kept
 * between calls: the caller holds the state, the verifier and the tokens.
 */
import type { AbortableRequest } from '@pelora/async';
import type { JWK } from 'jose';

import { customInstance, type GeneratedResponse, postUrlEncodedForm } from '../transport/customInstance';
import { createRequestConfig, getHeaders, type RequestConfig } from '../transport/requestConfig';
import { mapRequest, startRequest } from '../transport/requests';
import { type OpenIdConfiguration, readOpenIdConfiguration, type ServerInfo } from './discovery';
import { AUTHORIZATION_CODE_GRANT, CODE_CHALLENGE_METHOD, REFRESH_TOKEN_GRANT, RESPONSE_TYPE } from './protocol';
import { type AuthorizationCallback, parseRedirectUri, requireValues } from './redirect';

export type TokenResponse = {
  accessToken: string;
  refreshToken: string;
  idToken: string;
  tokenType: string;
  /** How long the access token lasts, in seconds. */
  expiresIn: number;
  scope?: string;
};

export type UserInfo = {
  /** To show. */
  userName: string;
  login: string;
};

/**
 * Upper bound for the key set in `requestOAuthJwks`: 16 keys pass, 17 make the whole answer
 * invalid.
 */
const MAX_KEYS = 16;

/** Of a request to an address that the provider named. */
function createConfig(baseURL: string, token?: string): RequestConfig {
  // The referrer policy keeps the page's own address out of these requests, and cookies go along
  // only if the endpoint shares the page's origin.
  return { baseURL, headers: getHeaders({ token }), referrerPolicy: 'no-referrer', credentials: 'same-origin' };
}

function get<Data>({ baseURL, ...options }: RequestConfig): AbortableRequest<GeneratedResponse<Data>> {
  return customInstance(baseURL, { ...options, method: 'GET' });
}

/**
 * Takes status 200 and no other, so even a 201 or 204 throws. The full response stays in `cause`
 * for callers that need the status or body.
 */
function requireOk<Data>(response: GeneratedResponse<Data>, name: string): Data {
  if (response.status !== 200) throw new Error(`OAuth ${name} request failed`, { cause: response });
  return response.data;
}

export function requestOpenIdConfig({ serverUrl }: { serverUrl: string }): AbortableRequest<ServerInfo> {
  const { baseURL, ...config } = createRequestConfig({ serverUrl });
  const request = get<OpenIdConfiguration | null>({
    ...config,
    baseURL: `${baseURL}/.well-known/openid-configuration`,
  });
  return mapRequest(request, ({ data }) => readOpenIdConfiguration(data ?? {}, serverUrl));
}

/** Signs in with the server's login form, in place of the page that `authorizeUrl` would show. */
export function requestSecretByLoginPassword({
  authorizeUrl,
  login,
  password,
}: {
  authorizeUrl: string;
  login: string;
  password: string;
}): AbortableRequest<AuthorizationCallback> {
  return startRequest(() => {
    // Of the URL just the origin and the query are used; its path gives way to that of the login
    // form.
    const { origin, searchParams } = new URL(authorizeUrl);
    // `requireValues` throws if one of these is missing or empty, so no password is sent for an
    // incomplete authorize URL. The response type and challenge method come from the constants
    // instead.
    const names = ['client_id', 'redirect_uri', 'scope', 'state', 'nonce', 'origin', 'code_challenge'] as const;
    const { baseURL, ...config } = createConfig(`${origin}/oauth/authorize/login`);
    const request = customInstance<{ redirect_uri?: string } | null>(baseURL, {
      ...config,
      method: 'POST',
      body: JSON.stringify({
        ...requireValues(searchParams, names),
        response_type: RESPONSE_TYPE,
        code_challenge_method: CODE_CHALLENGE_METHOD,
        username: login,
        password,
      }),
    });
    // Without a body the text is undefined, which `parseRedirectUri` refuses like any malformed
    // link. The state and origin are returned uncompared: `checkCallback` does that.
    return mapRequest(request, ({ data }) => parseRedirectUri(data?.redirect_uri));
  });
}

export function requestOAuthToken({
  tokenEndpoint,
  secret,
  codeVerifier,
  clientId,
  redirectUri,
  expectedScope,
}: {
  tokenEndpoint: string;
  secret: string;
  codeVerifier: string;
  clientId: string;
  redirectUri: string;
  expectedScope: string;
}): AbortableRequest<TokenResponse> {
  // `redirect_uri` and `client_id` must repeat the values of the authorize request, and the
  // verifier must be the one its challenge was made from, or the provider refuses the code.
  const fields = {
    grant_type: AUTHORIZATION_CODE_GRANT,
    code: secret,
    redirect_uri: redirectUri,
    client_id: clientId,
    code_verifier: codeVerifier,
  };
  return mapRequest(postUrlEncodedForm(fields, createConfig(tokenEndpoint)), (response) => {
    const tokens = readTokenResponse(requireOk(response, 'token'));
    // An answer that names no scope fails here too, because `hasScope` takes it as nothing
    // granted.
    if (!hasScope(tokens.scope, expectedScope)) throw createTokenResponseError();
    return tokens;
  });
}

export function requestOAuthRefreshToken({
  tokenEndpoint,
  refreshToken,
  clientId,
}: {
  tokenEndpoint: string;
  refreshToken: string;
  clientId: string;
}): AbortableRequest<TokenResponse> {
  // The answer goes through the same reader as a first login, so it must bring a new refresh token
  // and an ID token as well. The scope isn't compared here.
  const fields = { grant_type: REFRESH_TOKEN_GRANT, refresh_token: refreshToken, client_id: clientId };
  return mapRequest(postUrlEncodedForm(fields, createConfig(tokenEndpoint)), (response) =>
    readTokenResponse(requireOk(response, 'token')),
  );
}

export function requestOAuthJwks({ jwksUri }: { jwksUri: string }): AbortableRequest<{ keys: JWK[] }> {
  return mapRequest(get<{ keys?: JWK[] } | null>(createConfig(jwksUri)), (response) => {
    const keys = requireOk(response, 'JWKS')?.keys;
    if (!Array.isArray(keys) || keys.length < 1 || keys.length > MAX_KEYS)
      throw new Error('OAuth JWKS response is invalid');
    return { keys };
  });
}

type UserInfoAnswer = { name?: string; preferred_username?: string; email?: string };

export function requestOAuthUserInfo({
  userinfoEndpoint,
  token,
}: {
  userinfoEndpoint: string;
  token?: string;
}): AbortableRequest<UserInfo> {
  return mapRequest(get<UserInfoAnswer | null>(createConfig(userinfoEndpoint, token)), (response) => {
    const { name, preferred_username: login = '', email } = requireOk(response, 'UserInfo') ?? {};
    // `||` rather than `??`, so that an empty name also falls through. With just an email in the
    // answer, `userName` is that email and `login` is ''.
    const userName = name || login || email;
    if (!userName) throw new Error('OAuth UserInfo response is invalid');
    return { userName, login };
  });
}

export function requestOAuthRevoke({
  revocationEndpoint,
  token,
  clientId,
}: {
  revocationEndpoint: string;
  token: string;
  clientId: string;
}): AbortableRequest<void> {
  // The constant's text 'refresh_token' is also the standard hint for this kind of token, so
  // `token` is meant to be the refresh token.
  const fields = { token, token_type_hint: REFRESH_TOKEN_GRANT, client_id: clientId };
  return mapRequest(postUrlEncodedForm(fields, createConfig(revocationEndpoint)), (response) => {
    requireOk(response, 'revoke');
  });
}

function readTokenResponse(data: unknown): TokenResponse {
  // A missing body becomes an empty object, so the first `readText` throws the usual token error
  // and not a TypeError.
  const answer = (data ?? {}) as Record<string, unknown>;
  const readText = (name: string) => {
    const text = answer[name];
    if (typeof text !== 'string' || !text) throw createTokenResponseError();
    return text;
  };
  const expiresIn = answer.expires_in;
  const tokens = {
    accessToken: readText('access_token'),
    refreshToken: readText('refresh_token'),
    idToken: readText('id_token'),
    tokenType: readText('token_type'),
    scope: typeof answer.scope === 'string' ? answer.scope : undefined,
  };
  // A number is required: 3600 passes, while '3600', 0 and 1.5 are refused.
  const isDuration = typeof expiresIn === 'number' && Number.isInteger(expiresIn) && expiresIn > 0;
  // The type is compared without regard to case, but returned in the server's spelling.
  if (!isDuration || tokens.tokenType.toLowerCase() !== 'bearer') throw createTokenResponseError();
  return { ...tokens, expiresIn };
}

/** Every word that was asked for is among those granted. */
function hasScope(granted: string | undefined, expected: string): boolean {
  // Order and extra spaces don't matter: for 'openid email', a grant of 'email  openid profile' is
  // enough and 'openid' alone isn't.
  const toWords = (text = '') => text.split(/\s+/).filter(Boolean);
  const words = toWords(expected);
  // The length check is needed because `every` is true for an empty list: an empty expectation
  // would otherwise accept any grant.
  return words.length > 0 && words.every((word) => toWords(granted).includes(word));
}

const createTokenResponseError = () => new Error('OAuth token response is invalid');
