/** Hours and minutes, as typed, shown and listed. */
export const TIME_PATTERN = 'HH:mm';

const SEGMENT_MAX_VALUES: Record<string, number> = { dd: 31, MM: 12, HH: 23, mm: 59 };

/**
 * Puts the digits of `text` into a pattern such as "dd.MM.yyyy": a separator appears with the next digit after it, and
 * what exceeds its range becomes the highest value. Everything else in the text goes.
 */
export function applyDateTimeMask(text: string, pattern: string): string {
  const separators = pattern.match(/[^A-Za-z]+/g) ?? [];
  let rest = text.replaceAll(/\D/g, '');
  let masked = '';
  for (const [index, [segment]] of [...pattern.matchAll(/([A-Za-z])\1*/g)].entries()) {
    if (rest === '') break;
    const piece = rest.slice(0, segment.length);
    rest = rest.slice(segment.length);
    const max = SEGMENT_MAX_VALUES[segment];
    const isTooHigh = max !== undefined && piece.length === segment.length && Number(piece) > max;
    masked += (separators[index - 1] ?? '') + (isTooHigh ? max : piece);
  }
  return masked;
}

/** Gives each digit that a separator leaves alone its zero: "5.6.2031" becomes "05.06.2031". */
export const addZeros = (text: string): string => text.replaceAll(/(?<!\d)\d(?=\D)/g, '0$&');

/** How dates are written by numbers in a language: "dd.MM.yyyy" in Russian. */
export function localeDatePattern(locale?: string): string {
  const letters: Partial<Record<Intl.DateTimeFormatPartTypes, string>> = { day: 'dd', month: 'MM', year: 'yyyy' };
  return new Intl.DateTimeFormat(locale === '' ? 'ru' : locale, { day: '2-digit', month: '2-digit', year: 'numeric' })
    .formatToParts(new Date(2000, 0, 2))
    .map(({ type, value }) => (type === 'literal' ? value : (letters[type] ?? '')))
    .join('');
}
