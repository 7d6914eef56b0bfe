/*
 * Plays an OpenID Connect provider with the authorization code flow and PKCE. `signIn` checks the
 * login and files a grant under a fresh code; `exchange` takes that grant out, compares it with
 * what the client sends and has `answerTokens` issue the tokens. `refresh` reaches `answerTokens`
 * without a grant, by spending a refresh token. The grants live in memory, one map for each call
 * of `createOpenIdRoutes`.
 */
import { createHash, randomBytes } from 'node:crypto';

import { type RouteAnswer, RouteRefusal, type Routes } from '../routes';
import { readBody, readFields } from './handlers';
import type { Account } from './people';
import type { World } from './world';

/** A login that waits for its code to be exchanged. */
type Grant = {
  account: Account;
  clientId: string;
  /**
   * The exchange must name the same address again, character for character.
   */
  redirectUri: string;
  /**
   * The SHA-256 of the client's verifier in base64url; the verifier itself arrives only with the
   * exchange.
   */
  challenge: string;
  /**
   * Goes unchanged into the ID token, by which the client can tie the token to its own request.
   */
  nonce: string;
  scope: string;
};

type Fields = Awaited<ReturnType<typeof readFields>>;

/**
 * In seconds; it serves both as the life of the ID token and as the `expires_in` that the client
 * is told.
 */
const ACCESS_LIFETIME = 3600;

/**
 * Gives raw bytes, because one caller cuts them before encoding and the other encodes them whole.
 */
const hash = (text: string) => createHash('sha256').update(text).digest();

/** The identity provider: a login gives a code, which whoever knows the verifier exchanges for tokens, once. */
export function createOpenIdRoutes(world: World): Routes {
  const { url } = world.server;
  const grants = new Map<string, Grant>();

  function signIn(query: Readonly<Record<string, unknown>>, username: unknown, password: unknown): string {
    const { client_id, redirect_uri, scope, state, nonce, origin, code_challenge, code_challenge_method } = query;
    // The login is checked first, so a wrong password gives 401 even when the rest of the request
    // is invalid too.
    const account = world.findLogin(username, password);
    if (!account) throw new RouteRefusal(401, { message: 'Wrong login or password' });
    // A missing address becomes the text 'undefined', which then fails the test of the prefix.
    const redirect = String(redirect_uri);
    // A code goes to clients on this computer only, never to a page.
    if (!redirect.startsWith('pelora://auth') || code_challenge_method !== 'S256')
      throw new RouteRefusal(400, { error: 'invalid_request' });
    // 24 random bytes give 32 characters that need no escaping in an address.
    const code = randomBytes(24).toString('base64url');
    grants.set(code, {
      account,
      clientId: String(client_id),
      redirectUri: redirect,
      challenge: String(code_challenge),
      nonce: String(nonce),
      scope: String(scope),
    });
    // `state` and `origin` go back as they came, so the client can match the answer to its
    // request.
    return `${redirect}?${new URLSearchParams({ code, state: String(state), origin: String(origin) }).toString()}`;
  }

  async function answerTokens(number: string, clientId: string, { nonce, scope }: Pick<Grant, 'nonce' | 'scope'>) {
    const { token, refreshToken } = await world.tokens.issuePair(number);
    // The `at_hash` of OpenID Connect: the left half of the SHA-256 of the access token, here 16
    // of 32 bytes, or 22 characters. The access token must therefore exist before the ID token is
    // signed.
    const tokenHash = hash(token).subarray(0, 16).toString('base64url');
    const idToken = await world.tokens.sign({ sub: number, aud: clientId, nonce, at_hash: tokenHash }, ACCESS_LIFETIME);
    const json = {
      access_token: token,
      refresh_token: refreshToken,
      id_token: idToken,
      token_type: 'Bearer',
      expires_in: ACCESS_LIFETIME,
      scope,
    };
    return { json };
  }

  async function exchange({ code = '', client_id, redirect_uri, code_verifier = '' }: Fields): Promise<RouteAnswer> {
    const grant = grants.get(code);
    // Taken out before the checks, so a failed attempt uses up the code as well. Nothing is
    // awaited between reading and deleting, so two requests at once cannot both get the grant.
    grants.delete(code);
    const isRightful =
      grant?.clientId === client_id &&
      grant?.redirectUri === redirect_uri &&
      grant?.challenge === hash(code_verifier).toString('base64url');
    // The grant is tested by itself too, since with no grant and no `client_id` the first
    // comparison would hold as undefined on both sides.
    if (!grant || !isRightful) throw new RouteRefusal(400, { error: 'invalid_grant' });
    return answerTokens(grant.account.number, grant.clientId, grant);
  }

  async function refresh({ refresh_token = '', client_id = '' }: Fields): Promise<RouteAnswer> {
    // The token is given up here, and `answerTokens` hands out a new pair, so the client has to
    // keep the new refresh token.
    const number = await world.tokens.spend(refresh_token);
    if (number === undefined) throw new RouteRefusal(400, { error: 'invalid_grant' });
    // There is no grant to take these from, so the nonce is empty and the scope is fixed, whatever
    // the first login asked for.
    return answerTokens(number, client_id, { nonce: '', scope: 'openid' });
  }

  return {
    'GET /.well-known/openid-configuration': () => ({
      json: {
        issuer: url,
        authorization_endpoint: `${url}/oauth/authorize`,
        token_endpoint: `${url}/oauth/token`,
        userinfo_endpoint: `${url}/oauth/userinfo`,
        jwks_uri: `${url}/oauth/jwks`,
        revocation_endpoint: `${url}/oauth/revoke`,
        response_types_supported: ['code'],
        grant_types_supported: ['authorization_code', 'refresh_token'],
        code_challenge_methods_supported: ['S256'],
        id_token_signing_alg_values_supported: ['RS256'],
      },
    }),
    // For a browser: the form is sent to the address that it was asked under, query included.
    'GET /oauth/authorize': () => ({
      headers: { 'Content-Type': 'text/html; charset=utf-8' },
      body: `<!doctype html><title>Practice server</title><form method="post">
<label>Login <input name="username" autofocus></label>
<label>Password <input name="password" type="password"></label>
<button>Log in</button></form>`,
    }),
    'POST /oauth/authorize': async (request) => {
      const { username, password } = await readFields(request);
      // Login and password come from the form, the rest from the query. Status 303 makes the
      // browser follow with a GET.
      return { status: 303, headers: { Location: signIn(Object.fromEntries(request.query), username, password) } };
    },
    'POST /oauth/authorize/login': async (request) => {
      // The same login for a client that sends JSON: what remains beside the name and password
      // plays the part of the query, and the address comes back as data instead of a redirect.
      const { username, password, ...query } = await readBody(request);
      return { json: { redirect_uri: signIn(query, username, password) } };
    },
    'POST /oauth/token': async (request) => {
      const fields = await readFields(request);
      // Any other grant type, or none, is treated as the exchange of a code.
      return fields.grant_type === 'refresh_token' ? refresh(fields) : exchange(fields);
    },
    'GET /oauth/jwks': async () => ({ json: await world.tokens.readPublicKeys() }),
    'GET /oauth/userinfo': world.asAccount((_, { number, name, login, email }) => ({
      json: { sub: number, name, preferred_username: login, email },
    })),
    'POST /oauth/revoke': async (request) => {
      const { token = '' } = await readFields(request);
      world.tokens.revoke(token);
      return { json: {} };
    },
  };
}
