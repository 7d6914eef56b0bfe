/*
 * Joins the accounts' tokens, the conference token and the storage behind one interface, and picks
 * the token that a request to a given server carries. start() must have opened the storage before
 * anything can be saved. Changes to the accounts' tokens happen in memory first and are then
 * saved, while the conference token stays in memory.
 */
import { createDebugChannel } from '@pelora/features';

import type { AuthorizationKey, RefreshableRegularToken, RegularToken, ReserveToken, SecretStore } from '../contracts';
import { Listeners } from '../Listeners';
import { normalizeTokenOrigin } from './origins';
import { isAvailableRegularToken } from './regularToken';
import { RegularTokenCollection, type RegularTokenInput } from './RegularTokenCollection';
import { ReserveTokenCollection } from './ReserveTokenCollection';
import { TokenCollectionDatabase, type TokenStorage } from './TokenCollectionDatabase';

const debug = createDebugChannel('@pelora/auth-service');

/**
 * The page's bearer tokens. Only the authorization service writes here. A change is made and told before its method
 * returns; the promise is that of the save, and only refresh tokens are saved.
 */
export class TokenCollection {
  readonly #regular = new RegularTokenCollection();
  readonly #reserve = new ReserveTokenCollection();
  readonly #tokenRefused = new Listeners<string>();
  readonly #storage: TokenStorage;

  constructor(options: { credentialStore: SecretStore } | { storage: TokenStorage }) {
    this.#storage = 'storage' in options ? options.storage : new TokenCollectionDatabase(options.credentialStore);
  }

  get regularTokens(): RefreshableRegularToken[] {
    return this.#regular.tokens;
  }

  get activeRegularToken(): RegularToken {
    return this.#regular.activeToken;
  }

  async start(): Promise<void> {
    debug('TokenCollection starting');
    await this.#storage.open();
    // Goes past setRegularToken, so loading does not save. A repeated start simply sets the same
    // keys again.
    for (const token of await this.#storage.getCollection()) this.#regular.setToken(token);
    debug('TokenCollection started');
  }

  stop(): void {
    // The tokens are then cleared in memory only, with no save, so the next start finds them
    // again.
    this.#storage.close();
    this.#regular.clear();
    this.#reserve.clear();
    debug('TokenCollection stopped');
  }

  /** The active profile's token if it is for that server, even an expired one; else the conference's. */
  getActiveAccessToken(origin: string): string | undefined {
    const server = normalizeTokenOrigin(origin);
    const regular = this.#regular.activeToken;
    // The regular origin was normalised when it was set; the conference's is kept as given and
    // normalised for the comparison below. With both held for one server the account's token wins,
    // and after its logout the conference's serves.
    if (isAvailableRegularToken(regular) && regular.origin === server) return regular.accessToken.token;
    const reserve = this.#reserve.get();
    return reserve.isExist && normalizeTokenOrigin(reserve.origin) === server ? reserve.token : undefined;
  }

  /** For requests whose token the server has refused before its time. */
  handleRefusedToken(accessToken: string): void {
    this.#tokenRefused.notify(accessToken);
  }

  hasIncludesOrigin(origin: string): boolean {
    return this.getActiveAccessToken(origin) !== undefined;
  }

  getRegularToken(tokenId: AuthorizationKey): RegularToken {
    return this.#regular.getRegularToken(tokenId);
  }

  /** A refresh token alone counts. */
  hasAvailableRegularToken(tokenId: AuthorizationKey): boolean {
    return this.#regular.hasAvailableToken(tokenId);
  }

  setRegularToken(input: RegularTokenInput): Promise<void> {
    // Not undone if the save fails: the token serves until the page ends, and the caller learns of
    // the failure from the promise.
    this.#regular.setToken(input);
    return this.#save();
  }

  clearRegularToken(tokenId: AuthorizationKey): Promise<void> {
    this.#regular.clearToken(tokenId);
    return this.#save();
  }

  activateRegularToken(tokenId: AuthorizationKey): Promise<void> {
    this.#regular.setActiveToken(tokenId);
    // The active key itself is not part of what is saved, but this rewrites the tokens, including
    // those read in an older form.
    return this.#save();
  }

  /**
   * Keeps only the listed keys; an empty list drops all. With anna and ben held and only anna
   * listed, ben is cleared and one save follows. If nothing has to go, nothing is written.
   */
  async retainRegularTokens(tokenIds: readonly AuthorizationKey[]): Promise<void> {
    const unknown = this.#regular.tokens.filter(({ tokenId }) => !tokenIds.includes(tokenId));
    for (const { tokenId } of unknown) this.#regular.clearToken(tokenId);
    if (unknown.length > 0) await this.#save();
  }

  setReserveToken(reserve: { token: string; origin: string }): void {
    this.#reserve.set(reserve);
  }

  clearReserveToken(): void {
    this.#reserve.clear();
  }

  subscribeActiveRegularToken(listener: () => void): () => void {
    return this.#regular.onChangeActiveToken(listener);
  }

  subscribeRefusedToken(listener: (accessToken: string) => void): () => void {
    return this.#tokenRefused.add(listener);
  }

  subscribeReserveToken(listener: (reserve: ReserveToken) => void): () => void {
    return this.#reserve.onChangeToken(listener);
  }

  #save(): Promise<void> {
    // Writes the full list each time, so a later save also makes up for an earlier one that
    // failed.
    return this.#storage.putIntoCollection(this.#regular.tokens);
  }
}
