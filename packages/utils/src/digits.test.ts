/*
 * Samples `randomDigits` and feeds full-width input to `formatDigitsOnly`.
 */
import { expect, test } from 'vitest';

import { formatDigitsOnly, randomDigits } from './digits';

test('a random number has its length, no leading zero, and any digit after that', () => {
  const numbers = Array.from({ length: 1000 }, () => randomDigits(2));
  expect(numbers.filter((number) => !/^[1-9]\d$/.test(number))).toEqual([]);
  // A given digit stays out of 1000 draws with a chance of 0.9^1000, so this doesn't fail by bad
  // luck.
  expect(new Set(numbers.map((number) => number[1])).size).toBe(10);
  expect(() => randomDigits(0)).toThrow('greater than 0');
});

test('digits count however wide an input method writes them', () => {
  expect(formatDigitsOnly('４７ 1-１')).toBe('4711');
});
