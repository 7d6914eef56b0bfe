import { deleteDB, openDB } from 'idb';

import type { AuthorizationKey, SecretStore } from '../contracts';
import { DatabaseConnection } from '../DatabaseConnection';

export const TOKEN_DATABASE = {
  databaseName: 'auth-service-token-collection-db',
  storeName: 'auth-service-token-collection-store',
  keyCollection: 'auth-service-token-collection-key',
  version: 1,
} as const;

const { databaseName, storeName, keyCollection, version } = TOKEN_DATABASE;

/** Begins a `refreshToken` field that only names an entry of the secret store. Older clients wrote the token itself. */
const REFERENCE_MARK = 'credential-store:';

export type StoredToken = { tokenId: AuthorizationKey; origin: string; refreshToken: string };
type StoredCollection = { refreshTokens?: Record<AuthorizationKey, StoredToken> };

export type TokenStorage = Pick<TokenCollectionDatabase, 'open' | 'close' | 'getCollection' | 'putIntoCollection'>;

/** Refresh tokens between two runs: a record of references in the database, and the tokens in the secret store. */
export class TokenCollectionDatabase {
  readonly #connection = new DatabaseConnection({
    notOpen: 'Data base not opened',
    overtaken: 'Data base open cancelled',
  });

  constructor(private readonly secrets: SecretStore) {}

  open(): Promise<void> {
    return this.#connection.open(async () => {
      await deleteNewerDatabase();
      return openDB(databaseName, version, { upgrade: (database) => void database.createObjectStore(storeName) });
    });
  }

  close(): void {
    this.#connection.close();
  }

  /** Leaves out a token that the secret store no longer gives. */
  async getCollection(): Promise<StoredToken[]> {
    const stored: StoredCollection | undefined = await this.#connection.database.get(storeName, keyCollection);
    return Object.values(stored?.refreshTokens ?? {}).flatMap(({ tokenId, origin, refreshToken: field }) => {
      const refreshToken = field.startsWith(REFERENCE_MARK)
        ? this.secrets.get(field.slice(REFERENCE_MARK.length))
        : field;
      return refreshToken === undefined ? [] : [{ tokenId, origin, refreshToken }];
    });
  }

  /** Replaces all that is stored. */
  async putIntoCollection(tokens: readonly StoredToken[]): Promise<void> {
    // First of all, so that a save after the end leaves the secrets alone.
    const { database } = this.#connection;
    const refreshTokens: Record<AuthorizationKey, StoredToken> = {};
    for (const { tokenId, origin, refreshToken } of tokens) {
      if (this.secrets.get(tokenId) !== refreshToken) this.secrets.set(tokenId, refreshToken);
      refreshTokens[tokenId] = { tokenId, origin, refreshToken: REFERENCE_MARK + tokenId };
    }
    for (const tokenId of this.secrets.keys()) {
      if (!Object.hasOwn(refreshTokens, tokenId)) this.secrets.remove(tokenId);
    }
    await database.put(storeName, { refreshTokens } satisfies StoredCollection, keyCollection);
  }
}

/** What a newer client left can't be opened. Losing it costs one sign-in. */
async function deleteNewerDatabase(): Promise<void> {
  if (typeof indexedDB.databases !== 'function') return;
  const stored = (await indexedDB.databases()).find(({ name }) => name === databaseName);
  if ((stored?.version ?? 0) > version) await deleteDB(databaseName);
}
