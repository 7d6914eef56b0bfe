import { deferred, noop } from '@pelora/utils';
import { type IDBPDatabase, openDB } from 'idb';

export type LocalTable = {
  readAll(): Promise<unknown[]>;
  /** Puts what `change` makes of the rows in their place. No other tab can write in between. */
  replaceAll(change: (rows: unknown[]) => readonly object[]): Promise<void>;
};

const SYNC_LOCAL_CONTACTS_DB_VERSION = 1;

function createTable(databaseName: string, storeName: string): LocalTable {
  async function withDatabase<Result>(task: (database: IDBPDatabase) => Promise<Result>): Promise<Result> {
    const lost = deferred<never>();
    const database = await openDB(databaseName, SYNC_LOCAL_CONTACTS_DB_VERSION, {
      upgrade(created) {
        if (!created.objectStoreNames.contains(storeName)) created.createObjectStore(storeName, { keyPath: 'uuid' });
      },
      // As on a full disk. What is under way then may never end.
      terminated: () => lost.reject(new Error('The browser has closed the database. Is the disk full?')),
    });
    return Promise.race([task(database), lost.promise]).finally(() => database.close());
  }

  return {
    readAll: () => withDatabase((database) => database.getAll(storeName)),
    replaceAll: (change) =>
      withDatabase(async (database) => {
        const transaction = database.transaction(storeName, 'readwrite');
        const requests: Promise<unknown>[] = [transaction.done];
        // Nobody waits for it yet while the rows are read.
        transaction.done.catch(noop);
        const rows = change(await transaction.store.getAll());
        try {
          requests.push(transaction.store.clear());
          for (const row of rows) requests.push(transaction.store.put(row));
        } catch (error) {
          // Or the emptied table would be committed.
          transaction.abort();
          await Promise.allSettled(requests);
          throw error;
        }
        // Its own failure names the reason, such as a full disk; those of its requests only say that it failed.
        await Promise.allSettled(requests);
        await transaction.done;
      }),
  };
}

export const LOCAL_TABLES = {
  contacts: createTable('db-contacts', 'contacts-list'),
  groups: createTable('db-groups', 'contacts-groups'),
};
