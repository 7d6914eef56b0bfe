import { runCleanups } from '@pelora/async';

import { ApplicationSdkStorageError } from './storageError';

/** The right to write into the stored preferences, for one write. */
export interface WritePermit {
  readonly epoch: number;
  /** Throws once the right has ended. Ask before and after each access: others may write from then on. */
  assertActive(): void;
  /** Calls `callback` when the right is taken away early, at once if it has gone already. Returns its removal. */
  onLost(callback: () => void): () => void;
}

/** The side of the one who gives a permit and ends it. */
export class LegacyWritePermit {
  readonly permit: WritePermit;
  #isActive = true;
  readonly #callbacks = new Set<{ run: () => void }>();

  /** `guard` throws when the ground of the right is gone. */
  constructor(epoch: number, guard: () => void) {
    this.permit = {
      epoch,
      assertActive: () => {
        if (!this.#isActive) throw new ApplicationSdkStorageError('LEGACY_PERMIT_CLOSED');
        guard();
      },
      onLost: (callback) => {
        if (!this.#isActive) {
          callback();
          return () => undefined;
        }
        const entry = { run: callback };
        this.#callbacks.add(entry);
        return () => void this.#callbacks.delete(entry);
      },
    };
  }

  /** The write is over. */
  finish(): void {
    this.#isActive = false;
    this.#callbacks.clear();
  }

  /** Takes the right away from a write that is still under way. */
  cancel(): void {
    if (!this.#isActive) return;
    const callbacks = [...this.#callbacks].map(({ run }) => run);
    this.finish();
    runCleanups(callbacks, 'Legacy write cancellation failed');
  }
}
