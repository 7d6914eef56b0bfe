import { compareStructural } from 'mobx';

import { parseLegacyFence, type LegacyFence } from './legacyFence';
import { createRecordDatabase } from './recordDatabase';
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

export function createLegacyFence(): LegacyFencePort {
  const database = createRecordDatabase({
    name: 'pelora:application-sdk:legacy-control',
    store: 'fence',
    family: 'LEGACY_FENCE',
    unknownFailure: 'LEGACY_FENCE_NATIVE_FAILED',
  });
  const transact: typeof database.transact = async (mode, step) => {
    if (!globalThis.indexedDB) throw new ApplicationSdkStorageError('LEGACY_FENCE_UNAVAILABLE');
    return database.transact(mode, step);
  };

  return {
    read: () => transact('readonly', (stored) => stored),
    async compareAndSet(expected, next) {
      const [parsedExpected, parsedNext] = [parseLegacyFence(expected), parseLegacyFence(next)];
      await transact('readwrite', (stored, put) => {
        if (!compareStructural(parseLegacyFence(stored), parsedExpected))
          throw new ApplicationSdkStorageError('LEGACY_FENCE_CAS_CONFLICT');
        if (!parsedNext) throw new ApplicationSdkStorageError('LEGACY_FENCE_INVALID');
        put(parsedNext);
      });
    },
    fail: (pendingId) =>
      transact('readwrite', (stored, put) => {
        const fence = parseLegacyFence(stored);
        if (fence?.pending?.id !== pendingId || fence.pending.failed) return;
        put({ ...fence, pending: { ...fence.pending, failed: true } });
      }),
    close: database.close,
  };
}
