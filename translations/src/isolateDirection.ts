/** They turn the direction of all that follows, and no name needs them. */
const DIRECTION_MARKS = /[\u202A-\u202E\u2066-\u2069]/g;
const RIGHT_TO_LEFT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u;

/** Keeps the text's direction to itself: the number behind an Arabic name still reads from left to right. */
export function isolateDirection(text: string): string {
  const plain = text.replaceAll(DIRECTION_MARKS, '');
  return RIGHT_TO_LEFT.test(plain) ? `\u2068${plain}\u2069` : plain;
}
