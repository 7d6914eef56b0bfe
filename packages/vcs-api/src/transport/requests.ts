import type { AbortableRequest } from '@pelora/async';
import { createAbortedError, hasAborted } from '@pelora/fetch-json';

/** Begins a request. What `begin` throws at once becomes the rejection of a request that can't be aborted. */
export function startRequest<T>(begin: () => AbortableRequest<T>): AbortableRequest<T> {
  try {
    return begin();
  } catch (error) {
    return { promise: Promise.reject(error), abort() {} };
  }
}

export function mapRequest<T, Result>(
  { promise, abort }: AbortableRequest<T>,
  read: (value: T) => Result | Promise<Result>,
): AbortableRequest<Result> {
  return { promise: promise.then(read), abort };
}

/** A request that never fails: instead of any failure, an abort included, it gives `result`. */
export function withDefault<T>({ promise, abort }: AbortableRequest<T>, result: T): AbortableRequest<T> {
  return { promise: promise.catch(() => result), abort };
}

/**
 * `replace` decides what becomes of a failure: it begins another request or throws. An abort stops whichever request
 * runs.
 */
export function withFallback<T>(
  first: AbortableRequest<T>,
  replace: (error: unknown) => AbortableRequest<T>,
): AbortableRequest<T> {
  let running = first;
  let isAborted = false;
  return {
    promise: first.promise.catch((error: unknown) => {
      if (isAborted) throw hasAborted(error) ? error : createAbortedError({ error });
      running = replace(error);
      return running.promise;
    }),
    abort() {
      isAborted = true;
      running.abort();
    },
  };
}
