import { deferred } from '@pelora/utils';
import { openDB, type IDBPDatabase } from 'idb';

import { ApplicationSdkStorageError, type StorageErrorCode } from './storageError';

type Failure =
  | 'BLOCKED'
  | 'OPEN_FAILED'
  | 'UNSUPPORTED_DATABASE'
  | 'VERSION_CHANGED'
  | 'CLOSED'
  | 'READ_FAILED'
  | 'TRANSACTION_ABORTED';

interface Options {
  name: string;
  store: string;
  /** What the codes of its failures begin with. */
  family: 'LEGACY_FENCE' | 'LEGACY_NAVIGATION_GATE';
  /** For what is thrown and is no error. */
  unknownFailure: StorageErrorCode;
  onClose?(error: ApplicationSdkStorageError): void;
}

export interface RecordDatabase {
  /** Shows `step` the stored record, within one transaction. What it gives to `put` takes the record's place. */
  transact<Result>(
    mode: 'readonly' | 'readwrite',
    step: (stored: unknown, put: (next: unknown) => void) => Result,
  ): Promise<Result>;
  /** Whoever still waits for an answer gets a failure, and what has not been written yet is not written. */
  close(): void;
}

const KEY = 'state';

type Abortable = { abort(): void };

function abort(transaction: Abortable) {
  try {
    transaction.abort();
  } catch {
    // It has ended already.
  }
}

/** A database with a single record, which all pages and workers of the origin share. It is opened by the first use. */
export function createRecordDatabase({ name, store, family, unknownFailure, onClose }: Options): RecordDatabase {
  const createError = (failure: Failure) => new ApplicationSdkStorageError(`${family}_${failure}`);
  const closed = deferred<never>();
  closed.promise.catch(() => undefined);
  let isClosed = false;
  let database: Promise<IDBPDatabase> | undefined;
  const transactions = new Set<Abortable>();

  function close(reason: 'CLOSED' | 'VERSION_CHANGED') {
    if (isClosed) return;
    isClosed = true;
    const error = createError(reason);
    closed.reject(error);
    onClose?.(error);
    for (const transaction of transactions) abort(transaction);
    database?.then(
      (opened) => opened.close(),
      () => undefined,
    );
  }

  /** A database of another shape belongs to somebody else: it stays as it is. */
  async function openNow(): Promise<IDBPDatabase> {
    const blocked = deferred<never>();
    const opening = openDB(name, 1, {
      upgrade: (created) => void created.createObjectStore(store),
      blocked: () => blocked.reject(createError('BLOCKED')),
      blocking: () => close('VERSION_CHANGED'),
      // The browser has cut the connection, say to clear the site's data. The next use makes another.
      terminated: () => (database = undefined),
    });
    const opened = await Promise.race([opening, blocked.promise]).catch((error: unknown) => {
      opening.then(
        (late) => late.close(),
        () => undefined,
      );
      throw error ?? createError('OPEN_FAILED');
    });
    if (hasOnlyStore(opened, store)) return opened;
    opened.close();
    throw createError('UNSUPPORTED_DATABASE');
  }

  function open(): Promise<IDBPDatabase> {
    database ??= openNow().catch((error: unknown) => {
      database = undefined; // the next one tries again
      throw error;
    });
    return database;
  }

  const transact: RecordDatabase['transact'] = async (mode, step) => {
    const transaction = (await open()).transaction(store, mode, { durability: 'strict' });
    transactions.add(transaction);
    transaction.done.catch(() => undefined); // an early failure is told below
    try {
      const stored: unknown = await transaction.store.get(KEY).catch((error: unknown) => {
        throw error ?? createError('READ_FAILED');
      });
      let next: { value: unknown } | undefined;
      const result = step(stored, (value) => (next = { value }));
      if (next) await transaction.store.put?.(next.value, KEY);
      await transaction.done.catch(() => {
        throw transaction.error ?? createError('TRANSACTION_ABORTED');
      });
      return result;
    } catch (error) {
      abort(transaction);
      throw error instanceof Error ? error : new ApplicationSdkStorageError(unknownFailure, error);
    } finally {
      transactions.delete(transaction);
    }
  };

  return {
    transact: (mode, step) =>
      isClosed ? Promise.reject(createError('CLOSED')) : Promise.race([closed.promise, transact(mode, step)]),
    close: () => close('CLOSED'),
  };
}

function hasOnlyStore(database: IDBPDatabase, name: string): boolean {
  if (database.objectStoreNames.length !== 1 || !database.objectStoreNames.contains(name)) return false;
  const { keyPath, autoIncrement, indexNames } = database.transaction(name).store;
  return keyPath === null && !autoIncrement && indexNames.length === 0;
}
