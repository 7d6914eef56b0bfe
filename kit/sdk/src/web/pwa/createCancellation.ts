/*
 * Makes a one-way flag that can be read at once or awaited. `cancel` sets the flag before it
 * resolves the promise.
 */
import { deferred } from '@pelora/utils';

export interface PwaCancellation {
  cancelled: boolean;
  /** Resolves when it is cancelled. */
  promise: Promise<void>;
  cancel(): void;
}

export function createCancellation(): PwaCancellation {
  const { promise, resolve } = deferred();
  const cancellation = {
    cancelled: false,
    promise,
    cancel() {
      cancellation.cancelled = true;
      resolve();
    },
  };
  return cancellation;
}
