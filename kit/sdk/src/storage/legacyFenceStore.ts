import { deferred } from '@pelora/utils';
import { openDB, type IDBPDatabase } from 'idb';
import { compareStructural } from 'mobx';

import { parseLegacyFence, type LegacyFence } from './legacyFence';
import { ApplicationSdkStorageError } from './storageError';

export interface LegacyFencePort {
  /** The stored record as it is: parse it before use. */
  read(): Promise<unknown>;
  /** Stores `next` if the stored record still is `expected`. */
  compareAndSet(expected: LegacyFence | undefined, next: LegacyFence): Promise<void>;
  /** Marks this transition failed, if it is still pending. */
  fail(pendingId: string): Promise<void>;
  /** Whoever still waits for an answer gets a failure. */
  close(): void;
}

const DATABASE = 'pelora:application-sdk:legacy-control';
const STORE = 'fence';
const KEY = 'state';

type Abortable = { abort(): void };

function abort(transaction: Abortable) {
  try {
    transaction.abort();
  } catch {
    // It has ended already.
  }
}

export function createLegacyFence(): LegacyFencePort {
  const closed = deferred<never>();
  closed.promise.catch(() => undefined);
  let isClosed = false;
  let database: Promise<IDBPDatabase> | undefined;
  const transactions = new Set<Abortable>();

  function close(code: 'LEGACY_FENCE_CLOSED' | 'LEGACY_FENCE_VERSION_CHANGED') {
    isClosed = true;
    closed.reject(new ApplicationSdkStorageError(code));
    for (const transaction of transactions) abort(transaction);
    database?.then(
      (opened) => opened.close(),
      () => undefined,
    );
  }

  function open(): Promise<IDBPDatabase> {
    database ??= openFenceDatabase(() => close('LEGACY_FENCE_VERSION_CHANGED')).catch((error: unknown) => {
      database = undefined; // the next one tries again
      throw error;
    });
    return database;
  }

  /** Shows `step` the stored record. What it returns takes the record's place. */
  async function transact(mode: IDBTransactionMode, step: (stored: unknown) => LegacyFence | undefined) {
    const transaction = (await open()).transaction(STORE, mode, { durability: 'strict' });
    transactions.add(transaction);
    transaction.done.catch(() => undefined); // an early failure is told below
    try {
      const stored: unknown = await transaction.store.get(KEY);
      const next = step(stored);
      if (next) await transaction.store.put?.(next, KEY);
      await transaction.done;
      return stored;
    } catch (error) {
      abort(transaction);
      throw error;
    } finally {
      transactions.delete(transaction);
    }
  }

  function run<Result>(operation: () => Promise<Result>): Promise<Result> {
    if (isClosed) return Promise.reject(new ApplicationSdkStorageError('LEGACY_FENCE_CLOSED'));
    return Promise.race([closed.promise, operation()]);
  }

  return {
    read: () => run(() => transact('readonly', () => undefined)),
    compareAndSet: (expected, next) =>
      run(async () => {
        const [parsedExpected, parsedNext] = [parseLegacyFence(expected), parseLegacyFence(next)];
        await transact('readwrite', (stored) => {
          if (!compareStructural(parseLegacyFence(stored), parsedExpected))
            throw new ApplicationSdkStorageError('LEGACY_FENCE_CAS_CONFLICT');
          return parsedNext;
        });
      }),
    fail: (pendingId) =>
      run(async () => {
        await transact('readwrite', (stored) => {
          const fence = parseLegacyFence(stored);
          if (fence?.pending?.id !== pendingId || fence.pending.failed) return undefined;
          return { ...fence, pending: { ...fence.pending, failed: true } };
        });
      }),
    close: () => close('LEGACY_FENCE_CLOSED'),
  };
}

/** A database of another shape belongs to somebody else: it stays as it is. */
async function openFenceDatabase(onVersionChange: () => void): Promise<IDBPDatabase> {
  if (!globalThis.indexedDB) throw new ApplicationSdkStorageError('LEGACY_FENCE_UNAVAILABLE');
  const blocked = deferred<never>();
  const opening = openDB(DATABASE, 1, {
    upgrade: (database) => void database.createObjectStore(STORE),
    blocked: () => blocked.reject(new ApplicationSdkStorageError('LEGACY_FENCE_BLOCKED')),
    blocking: onVersionChange,
  });
  const opened = await Promise.race([opening, blocked.promise]).catch((error: unknown) => {
    opening.then(
      (late) => late.close(),
      () => undefined,
    );
    throw error;
  });
  if (!hasFenceStore(opened)) {
    opened.close();
    throw new ApplicationSdkStorageError('LEGACY_FENCE_UNSUPPORTED_DATABASE');
  }
  return opened;
}

function hasFenceStore(database: IDBPDatabase): boolean {
  if (database.objectStoreNames.length !== 1 || !database.objectStoreNames.contains(STORE)) return false;
  const { keyPath, autoIncrement } = database.transaction(STORE).store;
  return keyPath === null && !autoIncrement;
}
