import { expect, test, vi } from 'vitest';

import { isAfterNowPlus } from './futureTimes';
import { applyDateTimeMask, localeDatePattern } from './mask';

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
  expect(applyDateTimeMask(text, pattern)).toBe(masked);
});

test('dates are typed as the language writes them, and as in Russian without one', () => {
  expect(['', 'ru', 'en-US', 'fr'].map((locale) => localeDatePattern(locale))).toEqual([
    'dd.MM.yyyy',
    'dd.MM.yyyy',
    'MM/dd/yyyy',
    'dd/MM/yyyy',
  ]);
});

test('a time counts as future from the first millisecond after the margin', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const isAllowed = isAfterNowPlus(60_000);
  expect([isAllowed(new Date(1_060_000)), isAllowed(new Date(1_060_001))]).toEqual([false, true]);
  vi.useRealTimers();
});
