import { createCancelError } from './cancelError';

/** Work under way that its caller can give up. `promise` then rejects with a cancel error. */
export type AbortableRequest<T> = { promise: Promise<T>; abort(): void };

/** Calls `run` at once. An abort only releases whoever waits: the work itself goes on, and its outcome is dropped. */
export function createAbortableRequest<T>(run: () => Promise<T>, moduleName = ''): AbortableRequest<T> {
  const basePromise = startPromise(run);
  let abort = () => {};
  const promise = new Promise<T>((resolve, reject) => {
    abort = () => reject(createCancelError(moduleName, basePromise));
    basePromise.then(resolve, reject);
  });
  return { promise, abort };
}

/** The promise that `run` returns; a failure that it throws at once becomes a rejection. */
export function startPromise<T>(run: () => Promise<T>): Promise<T> {
  try {
    return Promise.resolve(run());
  } catch (error) {
    return Promise.reject(error);
  }
}
