/*
 * Gets tokens by login, by refresh or from a running session, and brings them all into one result.
 * Login and refresh share readTokens, which checks status and shape; all three end in
 * createResult, which takes the expiry and the server's address from the claims inside the tokens.
 */
import type { JsonAnswer } from '@pelora/fetch-json';
import { readTokenClaims } from '@pelora/utils';

import { type GeneratedResponse, readMessage } from '../transport/customInstance';
import { generated, promised } from '../transport/operation';
import { getHeaders } from '../transport/requestConfig';

export type AuthorizationResult = {
  /** The server that the tokens are for. */
  origin: string;
  /** `expiresIn` is a moment, in seconds since the epoch. */
  accessToken: { token: string; expiresIn: number };
  refreshToken: string;
};

export type SessionTokens = AuthorizationResult & { sessionId: string };

type Login = { name: string; password: string };
type TokenPair = { token: string; refreshToken: string };

export const tokenOperations = {
  requestJwtToken: generated('POST', '/api/v1/auth/jwt', {
    headers: () => getHeaders(),
    // The server's name for `name` is `username`.
    body: ({ name, password }: Login) => ({ username: name, password }),
    // A login creates something and must answer 201, a refresh 200; any other status is a failure.
    read: (answer) => readTokens(answer, 201, 'Authorization failed'),
  }),
  requestAuthRefresh: generated('GET', '/api/v1/auth/refresh', {
    // The refresh token takes the place of the access token in the headers.
    headers: ({ refreshToken }: { refreshToken: string }) => getHeaders({ token: refreshToken }),
    read: (answer) => readTokens(answer, 200, 'Token refresh failed'),
  }),
  /** The tokens of a session that the server itself began. */
  requestApiToken: promised('GET', '/api/v1/token', {
    headers: () => ({}),
    // Here the access token itself names the server, whereas readTokens relies on the refresh
    // token for that.
    read: ({ json }: JsonAnswer<{ data: TokenPair & { sessionId: string } }>): SessionTokens => ({
      ...createResult(json.data, json.data.token),
      sessionId: json.data.sessionId,
    }),
  }),
};

function readTokens({ data, status }: GeneratedResponse, expected: number, failure: string): AuthorizationResult {
  // The server's own message is preferred to the general text.
  if (status !== expected) throw new Error(readMessage(data) || failure);
  // The pair may come bare or inside `data`; both forms are accepted.
  const pair = hasData(data) ? data.data : data;
  if (!isTokenPair(pair)) throw new Error('Invalid auth response');
  return createResult(pair, pair.refreshToken);
}

/** `issued` is the token whose issuer names the server. */
function createResult({ token, refreshToken }: TokenPair, issued: string): AuthorizationResult {
  const { expiration } = readTokenClaims(token);
  const { url } = readTokenClaims(issued);
  // Without both claims the result would lack its expiry or its origin, so it is refused.
  if (expiration === undefined || url === undefined) throw new Error('Invalid auth response');
  return { origin: url, accessToken: { token, expiresIn: expiration }, refreshToken };
}

const hasData = (value: unknown): value is { data: unknown } =>
  typeof value === 'object' && value !== null && 'data' in value;

/**
 * Empty tokens count as missing.
 */
function isTokenPair(value: unknown): value is TokenPair {
  if (typeof value !== 'object' || value === null) return false;
  const { token, refreshToken } = value as Partial<Record<keyof TokenPair, unknown>>;
  return typeof token === 'string' && token !== '' && typeof refreshToken === 'string' && refreshToken !== '';
}
