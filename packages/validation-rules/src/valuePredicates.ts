/**
 * Sorts unknown values into blank, filled or absent ones. The string checks trim first, so two
 * spaces are blank; null and numbers are neither blank nor filled.
 */
export function isBlankString(value: unknown): boolean {
  return typeof value === 'string' && value.trim() === '';
}

export function isNonEmptyString(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

/**
 * Absence passes, but a blank string still fails.
 */
export function isOptionalNonEmptyString(value: unknown): value is string | null | undefined {
  return value == null || isNonEmptyString(value);
}

/** Spaces are no empty value. */
export function isEmptyValue(value: unknown): value is '' | null | undefined {
  return value == null || value === '';
}

/** Lists are objects too. */
export function isObjectValue(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}
