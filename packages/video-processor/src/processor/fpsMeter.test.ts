/*
 * Drives the meter with a clock set by hand, so the rates are exact.
 */
import { expect, test } from 'vitest';

import { FpsMeter } from './fpsMeter';

test('frames are counted for at least a second from the beginning, and then anew', () => {
  let now = 0;
  const meter = new FpsMeter(() => now);
  const rates: number[] = [];
  now = 60_000;
  meter.begin();
  for (let frame = 0; frame < 35; frame += 1) {
    now += 100;
    meter.end((fps) => rates.push(fps));
  }
  expect(rates).toEqual([10, 10, 10]);
  // Five frames and 500 ms are left over; this makes six in 1250 ms.
  now += 750;
  meter.end((fps) => rates.push(fps));
  expect(rates.at(-1)).toBe(6000 / 1250);
});
