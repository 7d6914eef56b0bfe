import { createCancelError } from './cancelError';

/** Work under way that its caller can give up. `promise` then rejects with a cancel error. */
export type AbortableRequest<T> = { promise: Promise<T>; abort(): void };

/** Calls `run` at once. An abort only releases whoever waits: the work itself goes on, and its outcome is dropped. */
export function createAbortableRequest<T>(run: () => Promise<T>, moduleName = ''): AbortableRequest<T> {
  const waiting: Waiting = {};
  return { promise: waitFor(startPromise(run), waiting, moduleName), abort: () => waiting.abort?.() };
}

/** Empty once the work is done: an `abort` that is kept for long holds no outcome, a whole call say. */
type Waiting = { abort?: () => void };

function waitFor<T>(basePromise: Promise<T>, waiting: Waiting, moduleName: string): Promise<T> {
  return new Promise((resolve, reject) => {
    waiting.abort = () => reject(createCancelError(moduleName, basePromise));
    basePromise.then(
      (result) => {
        waiting.abort = undefined;
        resolve(result);
      },
      (error: unknown) => {
        waiting.abort = undefined;
        reject(error);
      },
    );
  });
}

/** The promise that `run` returns; a failure that it throws at once becomes a rejection. */
export function startPromise<T>(run: () => Promise<T>): Promise<T> {
  try {
    return Promise.resolve(run());
  } catch (error) {
    return Promise.reject(error);
  }
}
