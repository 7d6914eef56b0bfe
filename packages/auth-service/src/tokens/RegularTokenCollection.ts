/*
 * Holds the accounts' tokens in memory by profile key, plus the key of the active profile, and
 * tells listeners when the active token may have changed. State is always updated before listeners
 * are told, so they can read the new token at once. Nothing is saved here.
 */
import type { AccessToken, AuthorizationKey, RefreshableRegularToken, RegularToken } from '../contracts';
import { Listeners } from '../Listeners';
import { normalizeTokenOrigin } from './origins';
import {
  createAccessAndRefreshRegularToken,
  createEmptyRegularToken,
  createRefreshOnlyRegularToken,
} from './regularToken';

export type RegularTokenInput = {
  tokenId: AuthorizationKey;
  origin: string;
  refreshToken: string;
  accessToken?: AccessToken;
};

/** The profiles' tokens, and which of them is in use. */
export class RegularTokenCollection {
  readonly #entries = new Map<AuthorizationKey, RefreshableRegularToken>();
  readonly #activeTokenChanged = new Listeners();
  /** May name a profile that has no token yet. */
  #activeTokenId: AuthorizationKey | undefined;

  /**
   * A copy, so a caller may clear tokens while walking through the list.
   */
  get tokens(): RefreshableRegularToken[] {
    return [...this.#entries.values()];
  }

  get activeToken(): RegularToken {
    return this.#activeTokenId === undefined ? createEmptyRegularToken() : this.getRegularToken(this.#activeTokenId);
  }

  getRegularToken(tokenId: AuthorizationKey): RegularToken {
    return this.#entries.get(tokenId) ?? createEmptyRegularToken();
  }

  hasAvailableToken(tokenId: AuthorizationKey): boolean {
    return this.#entries.has(tokenId);
  }

  setToken({ tokenId, origin, refreshToken, accessToken }: RegularTokenInput): void {
    // Replaces the entry as a whole: without an access token in the input, one held before is
    // gone. The origin is normalised here so that it can later be compared directly.
    const fields = { tokenId, origin: normalizeTokenOrigin(origin), refreshToken };
    this.#entries.set(
      tokenId,
      accessToken
        ? createAccessAndRefreshRegularToken({ ...fields, accessToken })
        : createRefreshOnlyRegularToken(fields),
    );
    if (tokenId === this.#activeTokenId) this.#activeTokenChanged.notify();
  }

  clearToken(tokenId: AuthorizationKey): void {
    // Removing an unknown token, or one that is not active, tells nobody.
    if (!this.#entries.delete(tokenId) || tokenId !== this.#activeTokenId) return;
    // Once its token is cleared, the profile is no longer the active one, and a new token for it
    // does not make it so.
    this.#activeTokenId = undefined;
    this.#activeTokenChanged.notify();
  }

  setActiveToken(tokenId: AuthorizationKey): void {
    if (tokenId === this.#activeTokenId) return;
    this.#activeTokenId = tokenId;
    this.#activeTokenChanged.notify();
  }

  clear(): void {
    if (this.#entries.size === 0) return;
    // Read before the entries go, as afterwards there is no active token left to find.
    const hadActiveToken = this.activeToken.exist !== 'nothing';
    this.#entries.clear();
    this.#activeTokenId = undefined;
    if (hadActiveToken) this.#activeTokenChanged.notify();
  }

  onChangeActiveToken(listener: () => void): () => void {
    return this.#activeTokenChanged.add(listener);
  }
}
