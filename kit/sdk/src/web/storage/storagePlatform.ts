import { openDB, type IDBPDatabase } from 'idb';

import type { CredentialStore } from '../../contracts/storage';
import { createStorageLocks, type LockPort } from '../../storage/storageLocks';
import { createPreferencesTransport, type PreferencesTransport } from './createPreferencesTransport';

/**
 * The revision of the envelope that was written last. A lock doesn't order the local storage between tabs: the next holder
 * may still read the old envelope. A database is in order, so it tells what to wait for.
 */
export interface RevisionNote {
  read(): Promise<number | undefined>;
  write(revision: number): Promise<unknown>;
}

export interface StoragePlatform {
  preferences: PreferencesTransport;
  locks: LockPort;
  revisionNote: RevisionNote;
  credentials: CredentialStore;
  writerId: string;
  /** Tells when the page goes away. */
  page: Pick<EventTarget, 'addEventListener' | 'removeEventListener'>;
}

const STORE = 'revisions';

/** The note only spares a rare loss: where the database fails, saving goes on without it. */
function createRevisionNote(namespace: string): RevisionNote {
  const use = async <Result>(work: (database: IDBPDatabase) => Promise<Result>) => {
    let database: IDBPDatabase | undefined;
    try {
      database = await openDB('pelora:application-sdk:preferences-order', 1, {
        upgrade: (created) => void created.createObjectStore(STORE),
      });
      return await work(database);
    } catch {
      return undefined;
    } finally {
      database?.close();
    }
  };
  return {
    read: () => use((database) => database.get(STORE, namespace) as Promise<number | undefined>),
    write: (revision) => use((database) => database.put(STORE, revision, namespace)),
  };
}

export const createStoragePlatform = (namespace: string, credentials: CredentialStore): StoragePlatform => ({
  preferences: createPreferencesTransport(namespace),
  locks: createStorageLocks(),
  revisionNote: createRevisionNote(namespace),
  credentials,
  writerId: crypto.randomUUID(),
  page: window,
});
