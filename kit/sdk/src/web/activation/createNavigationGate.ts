/*
 * Turns the plain decision functions on the gate record into asynchronous operations on a shared
 * database. Each call reads and parses the record, lets the decision change it in place, and
 * writes it back only if it differs. start() has to succeed before any of the operations, and
 * nothing works after close. The last failure is kept in state, where a page can find out why it
 * was turned away.
 */
import { LEGACY_TRANSITION_LOCK } from '../../storage/LegacyWriter';
import { createRecordDatabase } from '../../storage/recordDatabase';
import { createStorageLocks } from '../../storage/storageLocks';
import { ensure } from '../checks';
import { GATE_CHANGES, GATE_READS } from './gateDecisions';
import { parseGateRecord, type NavigationGateRecord } from './gateRecord';

type Decision = (record: NavigationGateRecord, ...parameters: never[]) => unknown;
/**
 * Drops the record from the parameters and wraps the result: (record, seal) => boolean becomes
 * (seal) => Promise<boolean>.
 */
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
  let starting: Promise<void> | undefined;
  let isStarted = false;
  let isClosed = false;
  let error: unknown;
  const database = createRecordDatabase({
    name: 'pelora:application-sdk:legacy-navigation',
    store: 'gate',
    family: 'LEGACY_NAVIGATION_GATE',
    unknownFailure: 'LEGACY_NAVIGATION_GATE_FAILED',
    onClose(reason) {
      isClosed = true;
      // Stays as the final reason, because noting() leaves the error alone once the gate is
      // closed.
      error = reason;
    },
  });

  const assertOpen = () => ensure(!isClosed, 'LEGACY_NAVIGATION_GATE_CLOSED');

  async function noting<Result>(work: Promise<Result>): Promise<Result> {
    try {
      const result = await work;
      // A success clears an earlier failure, so state speaks of the latest finished operation.
      if (!isClosed) error = undefined;
      return result;
    } catch (failure) {
      if (!isClosed) error = failure;
      throw failure;
    }
  }

  async function transact<Result>(
    mode: 'readonly' | 'readwrite',
    decide: (record: NavigationGateRecord) => Result,
  ): Promise<Result> {
    assertOpen();
    ensure(isStarted, 'LEGACY_NAVIGATION_GATE_NOT_STARTED');
    return database.transact(mode, (stored, put) => {
      const record = parseGateRecord(stored);
      // Taken as text, because the decision alters this very object and a reference would show no
      // difference.
      const before = JSON.stringify(record);
      const result = decide(record);
      // The gate may have closed while the transaction was waiting. Throwing here comes before the
      // write.
      assertOpen();
      // A record that nobody could read again would lock everybody out.
      if (JSON.stringify(record) !== before) put(parseGateRecord(record));
      return result;
    });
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
      // Parsing is the point here: a record that can't be read fails the start, and the gate stays
      // unstarted.
      const open = () => database.transact('readonly', (stored) => void parseGateRecord(stored));
      // Calls that come together share one attempt. It is forgotten when it ends, so a failed
      // start can be tried again.
      if (!isStarted) await (starting ??= noting(open()).finally(() => (starting = undefined)));
      isStarted = true;
    },
    /** A gate that can't be read counts as sealed. */
    readBlocked: (): Promise<boolean> => operations.readRecovery().then(Boolean, () => true),
    /** Frees a seal that nothing was staged under and whose owner is gone. Tells whether it did. */
    async recover(): Promise<boolean> {
      ensure(clients, 'LEGACY_NAVIGATION_CLIENTS_UNAVAILABLE');
      // The lock may not be granted, and then nothing is recovered. Pages take the same lock
      // before they ask for a seal, so while it is held here no new update can slip in between the
      // look and the release.
      const lock = await createStorageLocks().acquire(LEGACY_TRANSITION_LOCK, 'exclusive', true).promise;
      try {
        const found = lock && (await operations.readRecovery());
        // A staged authorization means that the change has gone too far to be dropped here, and an
        // owner that is still found may yet finish.
        if (!found || found.authorization || (await clients.get(found.seal.ownerClientId))) return false;
        await operations.release(found.seal);
        return true;
      } finally {
        lock?.release();
      }
    },
    close: database.close,
  };
}
