import { deferred, type Deferred } from '@pelora/utils';

/** A promise settled from outside whose rejection may go unheard: it isn't reported when nobody waits for it. */
export function createDeferred<T = void>(): Deferred<T> {
  const settled = deferred<T>();
  settled.promise.catch(() => {});
  return settled;
}

/** Throws a single error as it is, and any other number of them as one aggregate error. */
export function throwCollectedErrors(errors: readonly unknown[], message: string): never {
  if (errors.length === 1) throw errors[0];
  throw new AggregateError(errors, message);
}
