import type { AbortableRequest } from '@pelora/async';
import { deferred } from '@pelora/utils';

export interface StorageLock {
  release(): void;
}

/** Locks that all pages of the origin share by name. */
export interface LockPort {
  /**
   * Gives nothing when `ifAvailable` is set and the lock is taken. An abort also gives back a lock that was granted.
   */
  acquire(name: string, mode: LockMode, ifAvailable?: boolean): AbortableRequest<StorageLock | undefined>;
}

export function createStorageLocks(manager: LockManager | undefined = globalThis.navigator?.locks): LockPort {
  return {
    acquire(name, mode, ifAvailable = false) {
      const answer = deferred<StorageLock | undefined>();
      const held = deferred();
      const waiting = new AbortController();
      function hold(lock: Lock | null) {
        if (!lock) return answer.resolve(undefined);
        answer.resolve({ release: held.resolve });
        // The browser keeps the lock until this settles, which an abort may have done already.
        return held.promise;
      }
      if (manager) {
        // The browser refuses a signal beside `ifAvailable`.
        const options = ifAvailable ? { mode, ifAvailable } : { mode, signal: waiting.signal };
        manager.request(name, options, hold).catch(answer.reject);
      } else {
        answer.reject(new Error('Application SDK storage requires native Web Locks'));
      }
      return {
        promise: answer.promise,
        abort() {
          answer.reject(new Error('Application SDK storage lock acquisition canceled'));
          held.resolve();
          waiting.abort();
        },
      };
    },
  };
}
