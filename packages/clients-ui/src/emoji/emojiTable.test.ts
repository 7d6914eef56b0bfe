/*
 * Checks the size of the emoji table and what a lookup by name finds.
 */
import { expect, test } from 'vitest';

import { EMOJI_TABLE, getEmojiRecord } from './emojiTable';

test('the table holds every emoji, and a picture for each reaction', () => {
  const records = Object.values(EMOJI_TABLE);
  expect(records).toHaveLength(625);
  expect(records.filter(({ dynamicPath }) => dynamicPath.endsWith('.webp'))).toHaveLength(11);
  expect(getEmojiRecord('HEART')?.staticSource).toBe('\u2764\uFE0F');
});

// Plain objects inherit 'constructor' and '__proto__', so a lookup that doesn't ask for own
// properties would find something.
test.each(['heart', '', 'constructor', '__proto__'])('%o is no emoji', (name) => {
  expect(getEmojiRecord(name)).toBeUndefined();
});
