/*
 * Checks which five-minute mark is proposed on both sides of the margin's edge.
 */
import { expect, test } from 'vitest';

import { getNextStepTick } from './stepTick';

const at = (time: string) => new Date(`2026-03-10T${time}`).getTime();

// At 10:49:00 the mark is 1 minute away, which isn't more than the margin, so 5 minutes are added.
test.each([
  ['10:47:00', 1, '10:50:00'],
  ['10:48:59', 1, '10:50:00'],
  ['10:49:00', 1, '10:55:00'],
  ['10:59:30', 1, '11:05:00'],
  ['10:00:59', 4, '10:05:00'],
  ['10:01:00', 4, '10:10:00'],
])('at %s with a margin of %i minutes the next start is %s', (now, delta, start) => {
  expect(getNextStepTick({ currentTime: at(now), delta }).freshDate).toBe(at(start));
});
