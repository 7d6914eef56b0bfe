/*
 * Checks how durations and moments become text. Each present moment is passed in as a number, so
 * the results don't depend on when the tests run.
 */
import { describe, expect, test } from 'vitest';

import { getRemainingTime, getTimer, msPerDay, relativeTime, toLocaleDateString } from './index';

// 90,000,000 ms are 25 hours, which the limit, on by default, shows as 24:00:00. Without
// `maxPeriod` the text stays at 60:00 from 3,600,000 ms on, while one ms less is rounded down to
// 59:59.
test.each([
  [{ durationMS: 3_661_000, maxPeriod: 'hours' }, '01:01:01'],
  [{ durationMS: 90_000_000, maxPeriod: 'hours' }, '24:00:00'],
  [{ durationMS: 90_000_000, maxPeriod: 'hours', isHoursLimited: false }, '25:00:00'],
  [{ durationMS: 0, maxPeriod: 'hours' }, undefined],
  [{ durationMS: 3_599_999 }, '59:59'],
  [{ durationMS: 3_600_000 }, '60:00'],
  [{ durationMS: -1 }, undefined],
] as const)('the timer of %j shows %s', (options, text) => expect(getTimer(options)).toBe(text));

describe('remaining time', () => {
  const minute = 60_000;
  // The sign of the distance doesn't show in the text. "1m" is a minute in the first row, but a
  // month in the fifth, where days follow it.
  test.each([
    [90_000, '1m'],
    [2 * 60 * minute, '2h'],
    [-(2 * 60 + 5) * minute, '2h, 5m'],
    [msPerDay + 60 * minute, '1d, 1h'],
    [(31 + 2) * msPerDay + 3 * 60 * minute, '1m, 2d, 3h'],
    [400 * msPerDay, undefined],
  ])('%i ms from now is %s', (distance, text) => expect(getRemainingTime(distance, 'en', { now: 0 })).toBe(text));

  test('what is over has no time left, where only the future counts', () =>
    expect(getRemainingTime(0, 'en', { now: 5000, isOnlyInFuture: true })).toBe('0s'));
});

// The timestamp is 0, so the age is the present moment itself, and a negative age puts the
// timestamp in the future.
test.each([
  [0, 'now'],
  [45_000, '45 seconds ago'],
  [msPerDay, 'yesterday'],
  [10 * msPerDay, 'last week'],
  [60 * msPerDay, '2 months ago'],
  [800 * msPerDay, '2 years ago'],
  [-2 * msPerDay, 'in 2 days'],
])('%i ms ago is "%s"', (age, text) => expect(relativeTime({ timestamp: 0, current: age, locale: 'en' })).toBe(text));

test('a date keeps midnight at 0 hours, and what is no date stays', () => {
  // Built from local parts, since the formatter shows local time; month 1 is February.
  const midnight = new Date(2024, 1, 3, 0, 5).getTime();
  expect(toLocaleDateString(String(midnight), 'en-US')).toBe('2/3/2024, 00:05');
  expect(toLocaleDateString('soon')).toBe('soon');
});
