import { isValidObject } from '@pelora/utils';

const told = new WeakSet<object>();

const isTold = (error: unknown): boolean => isValidObject(error) && (told.has(error) || isTold(error.cause));

/**
 * Runs `tell` unless the user has been told of this failure already, by whoever was closer to it and knew more. Other
 * layers may have wrapped it since. A `tell` that finds nothing to say returns false, and leaves it to them.
 */
export function tellOnce<Result>(error: unknown, tell: () => Result): Result | undefined {
  if (isTold(error)) return undefined;
  const result = tell();
  if (result !== false && isValidObject(error)) told.add(error);
  return result;
}
