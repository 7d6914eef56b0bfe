export function capitalize(text: string): string {
  const trimmed = text.trim();
  return trimmed.charAt(0).toUpperCase() + trimmed.slice(1);
}

/** Makes "４７１１＃" plain: input methods, above all Japanese ones, write digits and signs as wide as their own letters. */
export const narrowText = (text: string): string =>
  text
    .replaceAll(/[\uFF01-\uFF5E]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replaceAll('\u3000', ' ');

const COPIED_ALONG = /[\p{Cc}\p{Cf}\u00A0\u2007\u2028\u2029\u202F]/gu;

/**
 * For a number, a PIN or an address: without what a copy brings along unseen, such as line ends, no-break spaces and marks
 * without a width, and in plain characters. Names may need such marks and characters.
 */
export const cleanCopied = (text: string): string => narrowText(text).replaceAll(COPIED_ALONG, '').trim();

/** Takes the address of a server as people paste or type it, and keeps host and port. */
export function cleanServerAddress(text: string): string {
  return (
    cleanCopied(text)
      .replaceAll(/\s/g, '')
      .replace(/^https?:\/\//i, '')
      .replace(/^www\./i, '')
      // A slash ends what a browser copies. That of a scheme has to stay, or nobody could type one.
      .replace(/(?<!^https?:)\/$/i, '')
  );
}

export function getErrorMessage(error: unknown): string {
  if (error instanceof Error && error.message) return error.message;
  // `undefined` has no JSON text, whatever the function's type says.
  return JSON.stringify(error) ?? 'undefined';
}

/** The text in the first pair of brackets that holds any. */
export function getSubstringInsideSquareBrackets(text: string): string | undefined {
  return /\[([^\]]+)\]/.exec(text)?.[1];
}

/** The user is at a control that takes keys itself. */
export function hasInteractiveActiveElement(): boolean {
  return /input|button|select|textarea/i.test(document.activeElement?.tagName ?? '');
}

export function isNumericString(value: unknown): value is string {
  return typeof value === 'string' && /^\d+$/.test(value);
}

/** The text without any of the characters in `symbols`. */
export function removeDeprecatedSymbols(text: string, symbols: string | readonly string[]): string {
  return Array.from(text)
    .filter((character) => !symbols.includes(character))
    .join('');
}

/** Without the marks that turn the direction of what follows: in a stranger's text they can disguise a link or a name. */
export function removeDirectionMarks(text: string): string {
  return text.replaceAll(/[\u202A-\u202E\u2066-\u2069]/g, '');
}

export function replaceUnderscoresWithSpaces(text: string): string {
  return text.replaceAll('_', ' ');
}

export function trimTextWhenStartsWithSpace(text: string): string {
  return text.startsWith(' ') ? text.trim() : text;
}

export function splitArray<Item>(
  list: readonly Item[],
  predicate: (item: Item) => boolean,
): { included: Item[]; excluded: Item[] } {
  const included: Item[] = [];
  const excluded: Item[] = [];
  for (const item of list) (predicate(item) ? included : excluded).push(item);
  return { included, excluded };
}
