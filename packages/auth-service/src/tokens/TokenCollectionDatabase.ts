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
type SealedToken = Omit<StoredToken, 'origin'>;
type StoredCollection = { refreshTokens?: Record<string, StoredToken> };

export type TokenStorage = Pick<TokenCollectionDatabase, 'open' | 'close' | 'getCollection' | 'putIntoCollection'>;

/** Refresh tokens between two runs: a record of references in the database, and the tokens in the secret store. */
export class TokenCollectionDatabase {
  readonly #connection = new DatabaseConnection({
    notOpen: 'Data base not opened',
    overtaken: 'Data base open cancelled',
  });

  /** What stands for each token's id on the disk. Against the id itself anybody could try passwords. */
  #aliases = new Map<AuthorizationKey, string>();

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

  /** Leaves out a damaged record, and a token that the secret store no longer gives: each costs one sign-in. */
  async getCollection(): Promise<StoredToken[]> {
    const stored: StoredCollection | undefined = await this.#connection.database.get(storeName, keyCollection);
    return Object.values(stored?.refreshTokens ?? {}).flatMap((entry: Partial<StoredToken> | null) => {
      if (!isStoredToken(entry)) return [];
      if (!entry.refreshToken.startsWith(REFERENCE_MARK)) return [entry];
      const alias = entry.refreshToken.slice(REFERENCE_MARK.length);
      const sealed = this.#readSealed(alias);
      if (!sealed) return [];
      this.#aliases.set(sealed.tokenId, alias);
      return [{ ...sealed, origin: entry.origin }];
    });
  }

  /** Replaces all that is stored. */
  async putIntoCollection(tokens: readonly StoredToken[]): Promise<void> {
    // First of all, so that a save after the end leaves the secrets alone.
    const { database } = this.#connection;
    const refreshTokens: Record<string, StoredToken> = {};
    const known = this.#aliases;
    this.#aliases = new Map();
    for (const { tokenId, origin, refreshToken } of tokens) {
      const alias = known.get(tokenId) ?? crypto.randomUUID();
      const secret = JSON.stringify({ tokenId, refreshToken } satisfies SealedToken);
      this.#aliases.set(tokenId, alias);
      if (this.secrets.get(alias) !== secret) this.secrets.set(alias, secret);
      refreshTokens[alias] = { tokenId: alias, origin, refreshToken: REFERENCE_MARK + alias };
    }
    for (const alias of this.secrets.keys()) {
      if (!Object.hasOwn(refreshTokens, alias)) this.secrets.remove(alias);
    }
    await database.put(storeName, { refreshTokens } satisfies StoredCollection, keyCollection);
  }

  #readSealed(alias: string): SealedToken | undefined {
    try {
      return JSON.parse(this.secrets.get(alias) ?? '') as SealedToken;
    } catch {
      return undefined;
    }
  }
}

const isStoredToken = (entry: Partial<StoredToken> | null): entry is StoredToken =>
  [entry?.tokenId, entry?.origin, entry?.refreshToken].every((text) => typeof text === 'string');

/** What a newer client left can't be opened. Losing it costs one sign-in. */
async function deleteNewerDatabase(): Promise<void> {
  if (typeof indexedDB.databases !== 'function') return;
  const stored = (await indexedDB.databases()).find(({ name }) => name === databaseName);
  if ((stored?.version ?? 0) > version) await deleteDB(databaseName);
}
