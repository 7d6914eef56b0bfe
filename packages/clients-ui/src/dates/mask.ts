import { narrowText } from '@pelora/utils';

/** Hours and minutes, as typed, shown and listed. */
export const TIME_PATTERN = 'HH:mm';

const SEGMENT_MAX_VALUES: Record<string, number> = { dd: 31, MM: 12, HH: 23, mm: 59 };

const splitPattern = (pattern: string) => ({
  segments: pattern.match(/([A-Za-z])\1*/g) ?? [],
  separators: pattern.match(/[^A-Za-z]+/g) ?? [],
});

/** Takes a masked text apart again. A piece is empty where its digits have been deleted. */
function splitText(text: string, separators: readonly string[]): string[] {
  const pieces: string[] = [];
  let rest = text;
  for (const separator of separators) {
    const end = rest.indexOf(separator);
    if (end < 0) break;
    pieces.push(rest.slice(0, end));
    rest = rest.slice(end + separator.length);
  }
  return [...pieces, rest];
}

const joinPieces = (pieces: readonly string[], separators: readonly string[]) =>
  pieces.map((piece, index) => (index > 0 ? (separators[index - 1] ?? '') : '') + piece).join('');

/** "5" is the 5th, and "31" the year 2031. Of the minutes a digit may be missing at either end. */
function completePiece(piece: string, segment: string): string {
  if (segment === 'yyyy') return piece.length === 2 ? `20${piece}` : piece;
  return segment === 'mm' ? piece : piece.padStart(2, '0');
}

/** The date or time that a masked text is short for: "05.06.2031" of "5.6.31". Without one the text stays. */
export function completeMaskedText(text: string, pattern: string): string {
  const { segments, separators } = splitPattern(pattern);
  const pieces = splitText(text, separators);
  if (pieces.length < segments.length || pieces.includes('')) return text;
  return joinPieces(
    pieces.map((piece, index) => completePiece(piece, segments[index]!)),
    separators,
  );
}

/** No piece has more than its digits. */
export function isMasked(text: string, pattern: string): boolean {
  const { segments, separators } = splitPattern(pattern);
  return splitText(text, separators).every(
    (piece, index) => /^\d*$/.test(piece) && piece.length <= segments[index]!.length,
  );
}

function countEqual(length: number, isEqual: (index: number) => boolean): number {
  let count = 0;
  while (count < length && isEqual(count)) count += 1;
  return count;
}

/**
 * Brings a text that has just been edited into a pattern such as "dd.MM.yyyy". `before` is the masked text that it was made
 * of, and `cursor` the place where the edit ended. Digits that are typed go on from piece to piece, and replace those behind
 * the cursor where a piece is full; all others stay in their pieces, also beside one that has been emptied. Any other
 * character ends a piece. What exceeds its range becomes the highest value.
 */
export function applyDateTimeMask(text: string, pattern: string, before = '', cursor = text.length) {
  const { segments, separators } = splitPattern(pattern);
  const kept = countEqual(Math.min(before.length, text.length - cursor), (i) => before.at(-1 - i) === text.at(-1 - i));
  const end = before.length - kept;
  const start = countEqual(Math.min(end, text.length - kept), (i) => before[i] === text[i]);

  /** Before the cursor, which stands in the last of them. */
  const ahead = splitText(before.slice(0, start), separators);
  const endIndex = splitText(before.slice(0, end), separators).length - 1;
  const untouched = splitText(before.slice(end), separators.slice(endIndex));
  /** Behind the cursor. */
  const behind = segments.map((_segment, index) => untouched[index - endIndex] ?? '');

  for (const character of narrowText(text.slice(start, text.length - kept))) {
    let index = ahead.length - 1;
    const isLast = index === segments.length - 1;
    if (/\D/.test(character)) {
      if (isLast || ahead[index] === '') continue;
      ahead[index] = completePiece(ahead[index]!, segments[index]!);
      behind[index] = '';
      ahead.push('');
      continue;
    }
    if (ahead[index]!.length === segments[index]!.length) {
      if (isLast) break;
      index = ahead.push('') - 1;
    }
    const segment = segments[index]!;
    const max = SEGMENT_MAX_VALUES[segment] ?? Infinity;
    const typed = ahead[index]! + character;
    // A year begins anew with its first digit: "31" in front of "2027" would make 3127 of 2031.
    const room = segment === 'yyyy' && typed.length === 1 ? 0 : segment.length - typed.length;
    const rest = behind[index]!.slice(Math.max(0, behind[index]!.length - room));
    const isTooHigh = typed.length + rest.length === segment.length && Number(typed + rest) > max;
    // What is typed counts for more than the digits that it hasn't replaced yet.
    ahead[index] = isTooHigh && rest === '' ? String(max) : typed;
    behind[index] = isTooHigh ? '' : rest;
  }

  const pieces = segments.map((_segment, index) => (ahead[index] ?? '') + (behind[index] ?? ''));
  while (pieces.at(-1) === '') pieces.pop();
  const masked = joinPieces(pieces, separators);
  return { text: masked, cursor: Math.min(joinPieces(ahead, separators).length, masked.length) };
}

/** How dates are written by numbers in a language: "dd.MM.yyyy" in Russian. */
export function localeDatePattern(locale?: string): string {
  const letters: Partial<Record<Intl.DateTimeFormatPartTypes, string>> = { day: 'dd', month: 'MM', year: 'yyyy' };
  return new Intl.DateTimeFormat(locale === '' ? 'ru' : locale, { day: '2-digit', month: '2-digit', year: 'numeric' })
    .formatToParts(new Date(2000, 0, 2))
    .map(({ type, value }) => (type === 'literal' ? value : (letters[type] ?? '')))
    .join('');
}
