import type { Message } from './conference';

const NAMES = ['Ada', 'Grüße', 'Ольга', 'Li', 'Marie-Claire', 'José', '山田', 'Tim'];
const WORDS =
  'the quick brown fox jumps over a lazy dog while everybody else is still looking for the mute button'.split(' ');
const BEN = '1002';

/** The message at one place of a long chat: they differ in length, some have a link, and every seventh is Ben's. */
export function inventMessage(id: number, index: number): Message {
  const words = WORDS.slice(index % 9, (index % 9) + 3 + ((index * 7) % 12));
  return {
    id,
    author: index % 7 === 0 ? BEN : '',
    displayName: `${NAMES[index % NAMES.length]} ${index % 40}`,
    message: words.join(' ') + (index % 50 ? '' : ' https://example.org/a?b=c'),
    timestamp: 1_700_000_000 + index,
  };
}
