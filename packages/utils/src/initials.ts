/** The one or two letters that stand for a person where there is no picture. */
export function getInitialsFromName(name: string): string {
  const words = name.replaceAll(/[^\p{L}\p{Nd}+\s]/gu, ' ').replaceAll(/\s+/g, ' ');
  // By code point: half a character would show as a broken one.
  const firstCharacters = (text: string, count: number) => Array.from(text).slice(0, count).join('');
  const initials = words.includes(' ')
    ? words
        .split(' ')
        .slice(0, 2)
        .map((word) => firstCharacters(word, 1))
        .join('')
    : firstCharacters(words, 2);
  return initials.toUpperCase();
}
