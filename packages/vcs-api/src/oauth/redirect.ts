import { CODE_CHALLENGE_METHOD, REDIRECT_HOST, REDIRECT_PROTOCOL, RESPONSE_TYPE } from './protocol';

/** What comes back from a login. `secret` is the authorization code. */
export type AuthorizationCallback = { secret: string; state: string; origin: string };

export type AuthorizeParameters = {
  authorizationEndpoint: string;
  codeChallenge: string;
  state: string;
  /** A random value, no address. */
  origin: string;
  nonce: string;
  clientId: string;
  redirectUri: string;
  scope: string;
};

export function createAuthorizeUrl(parameters: AuthorizeParameters): string {
  const url = new URL(parameters.authorizationEndpoint);
  const query = {
    client_id: parameters.clientId,
    redirect_uri: parameters.redirectUri,
    response_type: RESPONSE_TYPE,
    scope: parameters.scope,
    code_challenge: parameters.codeChallenge,
    code_challenge_method: CODE_CHALLENGE_METHOD,
    state: parameters.state,
    nonce: parameters.nonce,
    origin: parameters.origin,
  };
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
  return url.href;
}

/** Reads a redirect to the client's "auth" link. */
export function parseRedirectUri(text: unknown): AuthorizationCallback {
  if (typeof text !== 'string' || !URL.canParse(text)) throw createRedirectError();
  const url = new URL(text);
  if (url.protocol !== REDIRECT_PROTOCOL || url.host !== REDIRECT_HOST) throw createRedirectError();
  const { code, state, origin } = requireValues(url.searchParams, ['code', 'state', 'origin']);
  return { secret: code, state, origin };
}

export function requireValues<Name extends string>(
  query: URLSearchParams,
  names: readonly Name[],
): Record<Name, string> {
  const values = names.map((name) => [name, query.get(name)] as const);
  if (values.some(([, value]) => !value)) throw createRedirectError();
  return Object.fromEntries(values) as Record<Name, string>;
}

const createRedirectError = () => new Error('OAuth authorization redirect URI is invalid');

/** The answer must be to this very login, not one that somebody else began. */
export function checkCallback(callback: AuthorizationCallback, expected: { state: string; origin: string }): void {
  if (!isSameText(callback.state, expected.state)) throw new Error('OAuth authorization state does not match');
  if (!isSameText(callback.origin, expected.origin)) throw new Error('OAuth authorization origin does not match');
}

/** Takes as long for a near miss as for any other, so that time tells nothing about the expected text. */
function isSameText(text: string, expected: string): boolean {
  let difference = text.length ^ expected.length;
  for (let index = 0; index < Math.max(text.length, expected.length); index += 1)
    difference |= (text.codePointAt(index) ?? 0) ^ (expected.codePointAt(index) ?? 0);
  return difference === 0;
}
