/*
 * Pins the colours of sample texts, so that a change to the calculation can't recolour people
 * unnoticed.
 */
import { expect, test } from 'vitest';

import { getAvatarColor } from './avatarColor';

// 103 times "z" (122) gives 309 digits, still a finite number. 104 times gives Infinity, whose
// remainder is NaN, and no colour has that index.
test.each([
  ['AB', 'green'],
  ['JD', 'gray'],
  ['A', 'orange'],
  ['ИП', 'pink'],
  ['12', 'purple'],
  ['\u{1F600}', 'gray'],
  ['z'.repeat(103), 'green'],
  ['z'.repeat(104), undefined],
  ['', undefined],
])('%s is %s', (text, color) => {
  expect(getAvatarColor(text)).toBe(color);
});
