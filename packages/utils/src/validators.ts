/**
 * Type guards that narrow an unknown value by looking at it alone, without changing or converting
 * it.
 */
export const isValidArray = (value: unknown): value is unknown[] => Array.isArray(value);

export const isValidBoolean = (value: unknown): value is boolean => typeof value === 'boolean';

export const isValidFunction = (value: unknown): value is (...parameters: unknown[]) => unknown =>
  typeof value === 'function';

/** Infinite numbers pass, NaN doesn't. */
export const isValidNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

/**
 * `typeof` gives "object" for null and arrays too, so both are excluded by hand. Dates, maps and
 * other instances still pass.
 */
export const isValidObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Text with something to read in it. */
export const isValidString = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
