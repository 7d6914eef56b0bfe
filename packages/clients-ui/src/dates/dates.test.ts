/*
 * Pins down the rules for typed dates and times, the pattern of each language and the margin for
 * future times. The mask is tested first on whole texts, then key by key with selection and
 * cursor.
 */
import { expect, test, vi } from 'vitest';

import { isAfterNowPlus } from './futureTimes';
import { applyDateTimeMask, completeMaskedText, localeDatePattern } from './mask';

// Each part is capped on its own: "2460" becomes 23:59, and "1399" becomes 13.12. There is no
// lower limit, so "0000" stays 00.00. Digits beyond the pattern are dropped, as the ninth one in
// "020120245".
test.each([
  ['dd.MM.yyyy', '0', '0'],
  ['dd.MM.yyyy', '02', '02'],
  ['dd.MM.yyyy', '020', '02.0'],
  ['dd.MM.yyyy', '45', '31'],
  ['dd.MM.yyyy', '4', '4'],
  ['dd.MM.yyyy', '1399', '13.12'],
  ['dd.MM.yyyy', '0000', '00.00'],
  ['dd.MM.yyyy', '020120245', '02.01.2024'],
  ['dd.MM.yyyy', 'ab', ''],
  ['dd.MM.yyyy', '02.01.', '02.01'],
  ['dd.MM.yyyy', '2024-01-02', '20.12.0102'],
  ['HH:mm', '2460', '23:59'],
  ['HH:mm', '123', '12:3'],
  ['HH:mm', '1275', '12:59'],
])('with the mask %s, %s becomes %s', (pattern, text, masked) => {
  expect(applyDateTimeMask(text, pattern).text).toBe(masked);
});

/** Brackets stand around what is selected, and the bar where the cursor is in the end. */
test.each([
  ['HH:mm', '[13]:30', '15', '15|:30'],
  ['HH:mm', '[13]:30', '15:45', '15:45|'],
  ['HH:mm', '[13]:30', '1545', '15:45|'],
  ['HH:mm', '[13]:30', '9.45', '09:45|'],
  ['HH:mm', '[]13:30', '2', '2|3:30'],
  ['HH:mm', '[]19:30', '2', '2|:30'],
  ['HH:mm', '13:[]30', '1５', '13:15|'],
  ['HH:mm', '[13]:30', '', '|:30'],
  ['HH:mm', '[13:]30', '', '|:30'],
  ['HH:mm', '1[3:3]0', '', '1|:0'],
  ['HH:mm', '13[:]30', '', '13|:30'],
  ['HH:mm', '13[:30]', '', '13|'],
  ['dd.MM.yyyy', '31.[12].2030', '1', '31.1|.2030'],
  ['dd.MM.yyyy', '31..[]2030', '7', '31..7|'],
  ['dd.MM.yyyy', '[]31.12.2030', '5.1.31', '05.01.31|'],
  ['MM/dd/yyyy', '12/31/20[30]', '31', '12/31/2031|'],
  ['yyyy/MM/dd', '[2030/]12/31', '31/5', '2031/5|/31'],
])('with the mask %s, %s and "%s" make %s', (pattern, marked, typed, expected) => {
  let text = marked.replaceAll(/[[\]]/g, '');
  // The opening bracket shifts the closing one by a place, hence the minus 1: "[13]:30" has its
  // brackets at 0 and 3, which selects 0 to 2 of "13:30".
  let [start, end] = [marked.indexOf('['), marked.indexOf(']') - 1];
  // An empty string still needs one round, with an empty key: that is how deleting the selection
  // is tested.
  for (const key of typed || ['']) {
    // Replaces the selection by one key, as a browser would, and passes the old text and the
    // cursor behind the key. For "1" typed over "[13]:30" that is "1:30", "13:30" and 1.
    const edited = applyDateTimeMask(text.slice(0, start) + key + text.slice(end), pattern, text, start + key.length);
    text = edited.text;
    // After the first key nothing is selected any more, and the next key goes where the mask left
    // the cursor.
    start = end = edited.cursor;
  }
  expect(`${text.slice(0, start)}|${text.slice(start)}`).toBe(expected);
});

// Completing adds leading zeros and the century, so "5.1.31" becomes 05.01.2031. A text that lacks
// a part, such as "5.1", or has only one digit of the minutes, stays as typed.
test.each([
  ['HH:mm', '9:30', '09:30'],
  ['HH:mm', '13:3', '13:3'],
  ['HH:mm', ':30', ':30'],
  ['dd.MM.yyyy', '5.1.31', '05.01.2031'],
  ['dd.MM.yyyy', '5.1', '5.1'],
  ['yyyy/MM/dd', '31/12/1', '2031/12/01'],
])('with the mask %s, %s is left as %s', (pattern, text, left) => {
  expect(completeMaskedText(text, pattern)).toBe(left);
});

test('dates are typed as the language writes them, and as in Russian without one', () => {
  // The arrow function keeps the index that `map` passes from reaching `localeDatePattern`.
  expect(['', 'ru', 'en-US', 'fr'].map((locale) => localeDatePattern(locale))).toEqual([
    'dd.MM.yyyy',
    'dd.MM.yyyy',
    'MM/dd/yyyy',
    'dd/MM/yyyy',
  ]);
});

test('a time counts as future from the first millisecond after the margin', () => {
  // With the clock held at 1,000,000 and a margin of 60,000, the limit is 1,060,000. That moment
  // itself is refused, and the next millisecond is allowed.
  vi.useFakeTimers({ now: 1_000_000 });
  const isAllowed = isAfterNowPlus(60_000);
  expect([isAllowed(new Date(1_060_000)), isAllowed(new Date(1_060_001))]).toEqual([false, true]);
  vi.useRealTimers();
});
