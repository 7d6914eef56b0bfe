/*
 * Small checks for values of unknown shape, shared by the web code. `ensure` turns a failed check
 * into a storage error with a code, and the others return a boolean that also narrows the type.
 */
import { isPlainObject } from '../preferences/fields';
import { ApplicationSdkStorageError, type StorageErrorCode } from '../storage/storageError';

export { isPlainObject };

/** Fails with `code` unless the condition holds. */
export function ensure(condition: unknown, code: StorageErrorCode): asserts condition {
  if (!condition) throw new ApplicationSdkStorageError(code);
}

/**
 * Blanks alone don't count as text: ' ' is refused.
 */
export const isFilledText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

export const isSafeIntegerFrom = (minimum: number, value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= minimum;

/**
 * Keys may be absent, so a caller that needs them all has to check each value as well.
 */
export const hasOnlyKeys = (value: unknown, keys: readonly string[]): value is Record<string, unknown> =>
  isPlainObject(value) && Object.keys(value).every((key) => keys.includes(key));

/**
 * An empty list passes. ['a', 'a'] fails, as its set has 1 entry and the list 2.
 */
export const isListOfUniqueTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(isFilledText) && new Set(value).size === value.length;

/** Waits for all of the work, and gives what failed. */
export async function collectFailures(work: Iterable<unknown>): Promise<unknown[]> {
  // Never rejects. The failures come in the order of the work, not in the order in which they
  // happened.
  const results = await Promise.allSettled(work);
  return results.flatMap((result) => (result.status === 'rejected' ? [result.reason as unknown] : []));
}
