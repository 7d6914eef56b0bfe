import { openDB, type IDBPDatabase } from 'idb';

import { LEGACY_TRANSITION_LOCK } from '../../storage/LegacyWriter';
import { ApplicationSdkStorageError, type StorageErrorCode } from '../../storage/storageError';
import { createStorageLocks } from '../../storage/storageLocks';
import { ensure } from '../checks';
import { GATE_CHANGES, GATE_READS } from './gateDecisions';
import { parseGateRecord, type NavigationGateRecord } from './gateRecord';

const DATABASE = 'pelora:application-sdk:legacy-navigation';
const STORE = 'gate';
const KEY = 'state';

type Decision = (record: NavigationGateRecord, ...parameters: never[]) => unknown;
type Operations<Decisions> = {
  [Name in keyof Decisions]: Decisions[Name] extends (
    record: NavigationGateRecord,
    ...parameters: infer Parameters
  ) => infer Result
    ? (...parameters: Parameters) => Promise<Result>
    : never;
};

export type NavigationGate = ReturnType<typeof createNavigationGate>;

/**
 * What pages and workers have agreed on, and what has to outlive both: who may start, and how far a change of the build has
 * come. Each operation is one transaction. Only a worker has `clients`.
 */
export function createNavigationGate(clients?: { get(id: string): Promise<unknown> }) {
  let database: IDBPDatabase | undefined;
  let starting: Promise<void> | undefined;
  let isClosed = false;
  let error: unknown;

  function close(code: StorageErrorCode = 'LEGACY_NAVIGATION_GATE_CLOSED') {
    if (isClosed) return;
    isClosed = true;
    error = new ApplicationSdkStorageError(code);
    database?.close();
  }

  const assertOpen = () => ensure(!isClosed, 'LEGACY_NAVIGATION_GATE_CLOSED');

  async function noting<Result>(work: Promise<Result>): Promise<Result> {
    try {
      const result = await work;
      if (!isClosed) error = undefined;
      return result;
    } catch (failure) {
      if (!isClosed) error = failure;
      throw failure;
    }
  }

  async function open(): Promise<void> {
    const opened = await openGateDatabase(() => close('LEGACY_NAVIGATION_GATE_VERSION_CHANGED'));
    try {
      assertOpen();
      parseGateRecord(await opened.get(STORE, KEY));
      assertOpen();
      database = opened;
    } catch (failure) {
      opened.close();
      throw failure;
    }
  }

  async function transact<Result>(
    mode: 'readonly' | 'readwrite',
    decide: (record: NavigationGateRecord) => Result,
  ): Promise<Result> {
    assertOpen();
    ensure(database, 'LEGACY_NAVIGATION_GATE_NOT_STARTED');
    const transaction = database.transaction(STORE, mode, { durability: 'strict' });
    transaction.done.catch(() => {}); // an early failure is told below
    const record = parseGateRecord(await transaction.store.get(KEY));
    const before = JSON.stringify(record);
    const result = decide(record);
    assertOpen();
    // A record that nobody could read again would lock everybody out.
    if (JSON.stringify(record) !== before) await transaction.store.put?.(parseGateRecord(record), KEY);
    await transaction.done;
    return result;
  }

  function bind<Decisions extends Record<string, Decision>>(mode: 'readonly' | 'readwrite', decisions: Decisions) {
    const operations = Object.entries(decisions).map(([name, decide]) => [
      name,
      (...parameters: never[]) => noting(transact(mode, (record) => decide(record, ...parameters))),
    ]);
    return Object.fromEntries(operations) as Operations<Decisions>;
  }

  const operations = { ...bind('readonly', GATE_READS), ...bind('readwrite', GATE_CHANGES) };

  return {
    ...operations,
    get state() {
      return { error };
    },
    async start(): Promise<void> {
      assertOpen();
      if (!database) await (starting ??= noting(open()).finally(() => (starting = undefined)));
    },
    /** A gate that can't be read counts as sealed. */
    readBlocked: (): Promise<boolean> => operations.readRecovery().then(Boolean, () => true),
    /** Frees a seal that nothing was staged under and whose owner is gone. Tells whether it did. */
    async recover(): Promise<boolean> {
      ensure(clients, 'LEGACY_NAVIGATION_CLIENTS_UNAVAILABLE');
      const lock = await createStorageLocks().acquire(LEGACY_TRANSITION_LOCK, 'exclusive', true).promise;
      try {
        const found = lock && (await operations.readRecovery());
        if (!found || found.authorization || (await clients.get(found.seal.ownerClientId))) return false;
        await operations.release(found.seal);
        return true;
      } finally {
        lock?.release();
      }
    },
    close: () => close(),
  };
}

/** A database of another shape belongs to somebody else: it stays as it is. */
async function openGateDatabase(onVersionChange: () => void): Promise<IDBPDatabase> {
  const opened = await openDB(DATABASE, 1, {
    upgrade: (database) => void database.createObjectStore(STORE),
    blocking: onVersionChange,
  });
  const hasOwnStore = opened.objectStoreNames.length === 1 && opened.objectStoreNames.contains(STORE);
  const store = hasOwnStore ? opened.transaction(STORE).store : undefined;
  if (store?.keyPath === null && !store.autoIncrement && store.indexNames.length === 0) return opened;
  opened.close();
  throw new ApplicationSdkStorageError('LEGACY_NAVIGATION_GATE_UNSUPPORTED_DATABASE');
}
