import { removeDirectionMarks } from '@pelora/utils';

const RIGHT_TO_LEFT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u;

/** Keeps the text's direction to itself: the number behind an Arabic name still reads from left to right. */
export function isolateDirection(text: string): string {
  const plain = removeDirectionMarks(text);
  return RIGHT_TO_LEFT.test(plain) ? `\u2068${plain}\u2069` : plain;
}
