/*
 * Checks which day a picked time of day ends up on, with the clock fixed at 22:00 on 10 March.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { toNextOccurrence } from './toNextOccurrence';

afterEach(() => void vi.useRealTimers());

// In the third row the day before gives exactly 22:00, not over a minute ahead, so the pick stays
// tomorrow's.
test.each([
  ['an earlier end, before midnight', '2026-03-11T00:30', '2026-03-11T23:30', '2026-03-10T23:30'],
  ['a later end', '2026-03-11T00:30', '2026-03-11T01:00', '2026-03-11T01:00'],
  ['a time that has just passed', '2026-03-11T00:30', '2026-03-11T22:00', '2026-03-11T22:00'],
  ['an end on the same evening', '2026-03-10T23:00', '2026-03-10T23:30', '2026-03-10T23:30'],
  ['an end in some days', '2026-03-13T12:00', '2026-03-13T18:00', '2026-03-13T18:00'],
])('%s', (_, before, chosen, meant) => {
  vi.useFakeTimers({ now: new Date('2026-03-10T22:00') });
  expect(toNextOccurrence(new Date(chosen), Date.parse(before))).toEqual(new Date(meant));
});
