/*
 * Runs the authorization code login with PKCE, and the refresh, logout and user info requests that
 * follow it. A login is a pipeline: discovery, fresh random values, sign-in by the caller's
 * requestSecret, exchange of the code, then the check of the ID token with the provider's keys.
 * What later steps need is kept in variables of that one call. Once tokens are issued, a failure
 * or an abort revokes the refresh token before the caller hears of it. The other requests run
 * discovery first as well, to learn their endpoint.
 */
import { type AbortableRequest, CancelableRequest } from '@pelora/async';

import type { AuthorizationResult } from '../operations/tokens';
import { PipelineBuilder } from '../transport/pipeline';
import { mapRequest } from '../transport/requests';
import type { ServerInfo } from './discovery';
import { validateIdToken } from './idToken';
import { DEFAULT_SCOPE } from './protocol';
import { generateCodeChallenge, generateRandomValue } from './randomValues';
import { type AuthorizationCallback, checkCallback, createAuthorizeUrl } from './redirect';
import {
  requestOAuthJwks,
  requestOAuthRefreshToken,
  requestOAuthRevoke,
  requestOAuthToken,
  requestOAuthUserInfo,
  requestOpenIdConfig,
  requestSecretByLoginPassword,
  type TokenResponse,
  type UserInfo,
} from './requests';

/**
 * The type below is taken from this object, so a replacement must have the signature of the
 * function that it replaces.
 */
const DEFAULT_DEPENDENCIES = {
  requestOpenIdConfig,
  requestOAuthToken,
  requestOAuthRefreshToken,
  requestOAuthJwks,
  requestOAuthUserInfo,
  requestOAuthRevoke,
  generateRandomValue,
  generateCodeChallenge,
  createAuthorizeUrl,
  validateIdToken,
  requestSecretByLoginPassword,
};

export type OAuthDependencies = typeof DEFAULT_DEPENDENCIES;

/** Made anew for each login. */
export type AuthorizationValues = {
  /**
   * Kept back until the code is exchanged; the authorize address carries just the challenge made
   * from it.
   */
  codeVerifier: string;
  codeChallenge: string;
  state: string;
  /**
   * A random value that must come back with the answer, not an address. The origin of an
   * AuthorizationResult is the server.
   */
  origin: string;
  /**
   * Goes out with the authorize address and must return inside the ID token, which ties that token
   * to this login.
   */
  idTokenNonce: string;
  scope: string;
};

export type OAuthClient = { serverUrl: string; clientId: string; redirectUri: string; scope?: string };

/** Has the user sign in at `authorizeUrl`; the shell's system browser does it, for instance. */
export type RequestSecret = (parameters: { authorizeUrl: string }) => AbortableRequest<AuthorizationCallback>;

/** Signs users in at the identity provider that the conferencing server itself is. */
export class OAuthAuthorizer {
  readonly #dependencies: OAuthDependencies;
  /**
   * Belongs to the instance, so logins that run at once on one authorizer share it.
   */
  readonly codeChallengeRequester: CancelableRequest<[verifier: string], string>;

  constructor(dependencies: Partial<OAuthDependencies> = {}) {
    this.#dependencies = { ...DEFAULT_DEPENDENCIES, ...dependencies };
    // Built from the merged dependencies, so that a replaced generateCodeChallenge is the one
    // used.
    this.codeChallengeRequester = new CancelableRequest(this.#dependencies.generateCodeChallenge, {
      moduleName: 'OAuthAuthorizer',
    });
  }

  /**
   * The login starts with this call, not when the promise is awaited.
   */
  authorize(
    { serverUrl, clientId, redirectUri, scope }: OAuthClient,
    { requestSecret }: { requestSecret: RequestSecret },
  ): AbortableRequest<AuthorizationResult> {
    let info: ServerInfo;
    let values: AuthorizationValues;
    // Doubles as a mark: while it is undefined, there is nothing to revoke.
    let tokens: TokenResponse | undefined;
    let result: AuthorizationResult;

    const login = new PipelineBuilder()
      .pipe(() => this.#dependencies.requestOpenIdConfig({ serverUrl }))
      .pipe((found) => {
        info = found;
        return this.prepareAuthorizationValues(scope);
      })
      .pipe((prepared) => {
        values = prepared;
        return this.requestAuthorizationSecret({ info, values, clientId, redirectUri, requestSecret });
      })
      .pipe((callback) => {
        const exchange = this.createAuthorizationExchange({ info, values, callback, clientId, redirectUri });
        return mapRequest(exchange, (issued) => {
          // At once: an abort may come before the next step, and the token's time runs.
          tokens = issued;
          result = createResult(serverUrl, issued);
        });
      })
      .pipe(() => this.#dependencies.requestOAuthJwks({ jwksUri: info.jwksUri }))
      .pipe(({ keys }) => {
        // The cast holds because this step runs only after the exchange has set the tokens.
        const { idToken, accessToken } = tokens as TokenResponse;
        const { issuer } = info;
        const nonce = values.idTokenNonce;
        return this.#dependencies.validateIdToken({ keys, clientId, issuer, nonce, idToken, accessToken });
      });

    const run = async () => {
      try {
        // The pipeline's own value, the subject, is dropped. The result existed since the exchange
        // but is handed out only now that the ID token has passed.
        await login.run();
        return result;
      } catch (error) {
        // Outside the pipeline, so login.abort doesn't cut it off. It is awaited, which delays the
        // error until the revocation has settled, and as it never rejects, the first error is the
        // one thrown.
        if (tokens) await this.revokeIssuedRefreshTokenBestEffort({ info, tokens, clientId });
        throw error;
      }
    };
    return { promise: run(), abort: () => login.abort() };
  }

  authorizeByLoginPassword({
    login,
    password,
    ...client
  }: OAuthClient & { login: string; password: string }): AbortableRequest<AuthorizationResult> {
    // Only the sign-in differs. The comparison of state and origin, the exchange and the token
    // check are those of authorize, and the password isn't part of client.
    return this.authorize(client, {
      requestSecret: ({ authorizeUrl }) => this.requestSecretByLoginPassword({ authorizeUrl, login, password }),
    });
  }

  requestSecretByLoginPassword(
    parameters: Parameters<OAuthDependencies['requestSecretByLoginPassword']>[0],
  ): AbortableRequest<AuthorizationCallback> {
    return this.#dependencies.requestSecretByLoginPassword(parameters);
  }

  refreshTokens({
    serverUrl,
    refreshToken,
    clientId,
  }: {
    serverUrl: string;
    refreshToken: string;
    clientId: string;
  }): AbortableRequest<AuthorizationResult> {
    // The result is made when the answer arrives, so the lifetime counts from then and not from
    // the start of discovery.
    return this.#afterDiscovery(serverUrl, ({ tokenEndpoint }) =>
      mapRequest(this.#dependencies.requestOAuthRefreshToken({ tokenEndpoint, refreshToken, clientId }), (tokens) =>
        createResult(serverUrl, tokens),
      ),
    );
  }

  /** Revokes `token`, a refresh token. */
  logout({
    serverUrl,
    token,
    clientId,
  }: {
    serverUrl: string;
    token: string;
    clientId: string;
  }): AbortableRequest<void> {
    return this.#afterDiscovery(serverUrl, ({ revocationEndpoint }) =>
      this.#dependencies.requestOAuthRevoke({ revocationEndpoint, token, clientId }),
    );
  }

  getUserInfo({ serverUrl, token }: { serverUrl: string; token?: string }): AbortableRequest<UserInfo> {
    return this.#afterDiscovery(serverUrl, ({ userinfoEndpoint }) =>
      this.#dependencies.requestOAuthUserInfo({ userinfoEndpoint, token }),
    );
  }

  /**
   * The default also serves authorize, which passes on an undefined scope when the client names
   * none.
   */
  prepareAuthorizationValues(scope = DEFAULT_SCOPE): AbortableRequest<AuthorizationValues> {
    const { generateRandomValue: generate } = this.#dependencies;
    // Four separate values: state, origin and nonce travel in the authorize address, so a verifier
    // equal to one of them would be exposed there.
    const [codeVerifier, state, origin, idTokenNonce] = [generate(), generate(), generate(), generate()];
    const challenge = this.codeChallengeRequester.request(codeVerifier);
    return {
      promise: challenge.then((codeChallenge) => ({ codeVerifier, codeChallenge, state, origin, idTokenNonce, scope })),
      abort: () => this.codeChallengeRequester.cancelRequest(),
    };
  }

  requestAuthorizationSecret({
    info,
    values,
    clientId,
    redirectUri,
    requestSecret,
  }: {
    info: ServerInfo;
    values: AuthorizationValues;
    clientId: string;
    redirectUri: string;
    requestSecret: RequestSecret;
  }): AbortableRequest<AuthorizationCallback> {
    // The verifier is left out on purpose; see createAuthorizationExchange for where it is sent.
    const { codeChallenge, state, origin, idTokenNonce: nonce, scope } = values;
    const { authorizationEndpoint } = info;
    const authorizeUrl = this.#dependencies.createAuthorizeUrl({
      authorizationEndpoint,
      codeChallenge,
      state,
      origin,
      nonce,
      clientId,
      redirectUri,
      scope,
    });
    return requestSecret({ authorizeUrl });
  }

  /** Gives the code for tokens, if it is the answer to this login. */
  createAuthorizationExchange({
    info,
    values,
    callback,
    clientId,
    redirectUri,
  }: {
    info: ServerInfo;
    values: AuthorizationValues;
    callback: AuthorizationCallback;
    clientId: string;
    redirectUri: string;
  }): AbortableRequest<TokenResponse> {
    // Throws on a foreign answer before any request goes out. The login then rejects with no
    // tokens issued and nothing to revoke.
    checkCallback(callback, values);
    // The redirect address must be the one from the authorize address, as OAuth has the provider
    // compare them. The scope is what was asked for, against which the answer is checked.
    return this.#dependencies.requestOAuthToken({
      tokenEndpoint: info.tokenEndpoint,
      secret: callback.secret,
      codeVerifier: values.codeVerifier,
      clientId,
      redirectUri,
      expectedScope: values.scope,
    });
  }

  /** Nothing shall remain of a login that failed. Never rejects. */
  async revokeIssuedRefreshTokenBestEffort({
    info: { revocationEndpoint },
    tokens: { refreshToken: token },
    clientId,
  }: {
    info: ServerInfo;
    tokens: TokenResponse;
    clientId: string;
  }): Promise<void> {
    try {
      // Started inside the try, so an error thrown before there is a promise is swallowed too.
      await this.#dependencies.requestOAuthRevoke({ revocationEndpoint, token, clientId }).promise;
    } catch {
      // The token ends by itself.
    }
  }

  #afterDiscovery<Result>(
    serverUrl: string,
    step: (info: ServerInfo) => AbortableRequest<Result>,
  ): AbortableRequest<Result> {
    // Both requests form one pipeline, so a single abort serves whichever is under way.
    const pipeline = new PipelineBuilder().pipe(() => this.#dependencies.requestOpenIdConfig({ serverUrl })).pipe(step);
    return { promise: pipeline.run(), abort: () => pipeline.abort() };
  }
}

function createResult(origin: string, { accessToken, refreshToken, expiresIn }: TokenResponse): AuthorizationResult {
  const now = Math.floor(Date.now() / 1000);
  // The same name has two meanings: a span in the token response, a moment in the result. With
  // 3600 received at 1,000,000 the result says 1,003,600, in seconds. The origin is the server
  // address as the caller wrote it.
  return { origin, accessToken: { token: accessToken, expiresIn: now + expiresIn }, refreshToken };
}
