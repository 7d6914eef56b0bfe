import { isCancelError, isNotActualError, type AbortableRequest } from '@pelora/async';
import { createFeatureLogger } from '@pelora/features';
import { noop } from '@pelora/utils';

const log = createFeatureLogger('ConnectionState');

/** Cancelled or superseded work: nobody is told of it. */
export const hasIgnorableError = (error: unknown) => isCancelError(error) || isNotActualError(error);

export const createDestroyedError = () => new Error('ConnectionState is destroyed');

/** A request whose work can't be given up. */
export const toUnabortable = <Result>(promise: Promise<Result>): AbortableRequest<Result> => ({ promise, abort: noop });

export const rejectAsDestroyed = () => toUnabortable<never>(Promise.reject(createDestroyedError()));

/** The members of a value that may be anything, as a failure or a message of the other side. */
export function readFields(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}

/** The end of a call that was being answered: a caller who didn't wait any longer is no trouble to tell of. */
export function hasCallerGivenUp(end: unknown): boolean {
  const { originator, cause } = readFields(end);
  return originator === 'remote' && cause === 'Canceled';
}

export const textOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '');

/** Runs every step, also after one that failed; a failure is only logged. */
export function runCleanup(...steps: (() => void)[]): void {
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      log('cleanup failed', error);
    }
  }
}
