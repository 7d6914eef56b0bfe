/*
 * Runs vote counts through the calculator and the formatter and compares the joined labels, so
 * that rounding and ties are checked in their displayed form.
 */
import { expect, test } from 'vitest';

import { PollPercentageCalculator, PollPercentageFormatter } from './percentages';

test.each([
  [[3, 2, 2, 1], '37.5% 25% 25% 12.5%'],
  [[2, 0, 1], '66.7% 0% 33.3%'],
  [[1, 4, 7], '8.3% 33.3% 58.4%'],
  [[2, 2, 2, 1], '28.6% 28.6% 28.6% 14.2%'],
  [[1, 1, 1], '33.3% 33.3% 33.3%'],
  [[0, 5], '0% 100%'],
  [[0, 0], ''],
])('the votes %j read "%s"', (votes, labels) => {
  expect(PollPercentageCalculator.calculate(votes).map(PollPercentageFormatter.format).join(' ')).toBe(labels);
});
