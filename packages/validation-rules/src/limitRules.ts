/*
 * Builds rules from a limit and an error text. Each rule returns that text on failure and
 * `undefined` when the value passes.
 */
import { isBlankString } from './valuePredicates';

type Text = string | null | undefined;

export function createMaxLengthRule({ maxLength, errorText }: { maxLength: number; errorText: string }) {
  return (value: Text): string | undefined => ((value ?? '').length > maxLength ? errorText : undefined);
}

/** A missing value counts as an empty text. */
export function createMinLengthRule({ minLength, errorText }: { minLength: number; errorText: string }) {
  return (value: Text): string | undefined => ((value ?? '').length < minLength ? errorText : undefined);
}

/** Also fails for what is no number. */
export function createMinValueRule({ minValue, errorText }: { minValue: number; errorText: string }) {
  return (value: Text | number): string | undefined => {
    // `Number` makes 0 of null and of blank text, which would pass a minimum of 0, so they are
    // sorted out first.
    const isGiven = value != null && !isBlankString(value);
    // "abc" becomes NaN, and no comparison with NaN holds, so it fails too.
    return isGiven && Number(value) >= minValue ? undefined : errorText;
  };
}
