import { narrowText } from './text';

export function formatDigitsOnly(text: string): string;
export function formatDigitsOnly(text: string | undefined): string | undefined;
export function formatDigitsOnly(text: string | undefined): string | undefined {
  return text && narrowText(text).replaceAll(/\D/g, '');
}

/** For what is typed: keeps its digits, and cuts a greater number down to `maxValue`. */
export const parseMaxNumber =
  ({ maxValue }: { maxValue: number }) =>
  (text: string): string => {
    const digits = formatDigitsOnly(text);
    return Number(digits) > maxValue ? String(maxValue) : digits;
  };

/** For what is typed: keeps its digits, and nothing of a number below `minValue`. */
export const parseMinNumber =
  ({ minValue }: { minValue: number }) =>
  (text: string): string => {
    const digits = formatDigitsOnly(text);
    return Number(digits) < minValue ? '' : digits;
  };

/** A number of exactly that many digits, fit for a PIN. */
export function randomDigits(numberLength: number): string {
  if (numberLength <= 0) throw new Error('numberLength must be greater than 0');
  let digits = '';
  while (digits.length < numberLength) {
    // Half a byte is a digit or is thrown away: a remainder would favour the low digits.
    const digit = crypto.getRandomValues(new Uint8Array(1))[0]! % 16;
    if (digit < 10 && (digit > 0 || digits !== '')) digits += digit;
  }
  return digits;
}
