/*
 * Plays the authorization server in memory, so that tests can count, delay, fail and abort
 * requests. All of them pass through #answer, which logs the request, waits for a hold if there is
 * one, throws a planted failure, and only then creates the result. The owners map decides which
 * refresh tokens are still good.
 */
import { createAbortableRequest } from '@pelora/async';
import { deferred } from '@pelora/utils';
import type { AuthorizationResult } from '@pelora/vcs-api';

import type { AuthorizationRequests } from '../contracts';

export const LOST = new TypeError('Failed to fetch');
/**
 * The server also throws this by itself, for a wrong password or a refresh token it does not know.
 */
export const REFUSED = { id: 'ID_401_ERROR' };
export const MISSING = { id: 'ID_404_ERROR', status: 404 };
export const BROKEN = { id: 'ID_500_ERROR', status: 500 };

export type RequestName = 'address' | 'login' | 'refresh' | 'oauthRefresh' | 'revoke';

/** Issues tokens such as "anna-access-1", for an hour each, and takes each refresh token once. */
export class FakeServer implements AuthorizationRequests {
  readonly requests: RequestName[] = [];
  readonly aborted: RequestName[] = [];
  /**
   * A failure stays until the test removes it. It is looked up when the answer is due, so it can
   * still be set while a request is held.
   */
  readonly failures: Partial<Record<RequestName, unknown>> = {};
  /** By refresh token. */
  readonly owners = new Map<string, string>();
  readonly #holds = new Map<RequestName, Promise<void>>();
  /**
   * One counter for all logins: anna-refresh-1 may be followed by ben-refresh-2.
   */
  #issued = 0;

  readonly explicit: AuthorizationRequests['explicit'] = {
    refreshOAuthTokens: ({ refreshToken }) => this.#answer('oauthRefresh', () => this.#spend(refreshToken)),
    // Withdrawing an unknown token is no error.
    logout: ({ token }) => this.#answer('revoke', () => void this.owners.delete(token)),
  };

  requestServerIpWithTimeLog() {
    return this.#answer('address', () => ({}));
  }

  requestJwtToken({ name, password }: { name: string; password: string }) {
    return this.#answer('login', () => {
      if (password !== `${name}-password`) throw REFUSED;
      return this.issue(name);
    });
  }

  requestAuthRefresh({ refreshToken }: { refreshToken: string }) {
    return this.#answer('refresh', () => this.#spend(refreshToken));
  }

  count(name: RequestName): number {
    return this.requests.filter((request) => request === name).length;
  }

  /** Keeps back the answer to the next such request; returns what lets it go. */
  holdNext(name: RequestName): () => void {
    // Holds one request only. A second call before that request arrives replaces the first hold.
    const { promise, resolve } = deferred();
    this.#holds.set(name, promise);
    return resolve;
  }

  issue(login: string): AuthorizationResult {
    this.#issued += 1;
    const refreshToken = `${login}-refresh-${this.#issued}`;
    this.owners.set(refreshToken, login);
    // expiresIn is a point in time in seconds, not a duration. With the clock at
    // 2030-01-01T00:00:00Z it is 1893456000 + 3600 = 1893459600.
    const accessToken = { token: `${login}-access-${this.#issued}`, expiresIn: Math.floor(Date.now() / 1000) + 3600 };
    // The server's own name for itself, which no profile uses.
    return { origin: 'https://issuer.example.org', accessToken, refreshToken };
  }

  #spend(refreshToken: string): AuthorizationResult {
    const login = this.owners.get(refreshToken);
    // Removed before the new pair is issued, so a second use is refused. Spending anna-refresh-1
    // may give anna-refresh-2, which is then the only good one.
    this.owners.delete(refreshToken);
    if (login === undefined) throw REFUSED;
    return this.issue(login);
  }

  #answer<Result>(name: RequestName, create: () => Result) {
    // Logged at once, so held, failed and aborted requests count as well.
    this.requests.push(name);
    const hold = this.#holds.get(name);
    this.#holds.delete(name);
    const { promise, abort } = createAbortableRequest(async () => {
      await hold;
      // Thrown before create() runs, so a failed refresh does not use up its token.
      if (this.failures[name]) throw this.failures[name];
      return create();
    });
    return {
      promise,
      abort: () => {
        this.aborted.push(name);
        abort();
      },
    };
  }
}
