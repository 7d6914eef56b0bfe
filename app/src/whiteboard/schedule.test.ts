/*
 * Sends the same three calls through each pace under fake timers and compares which ran, and when.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { schedule } from './schedule';

test.each([
  ['throttle', ['0 at 0', '60 at 100', '120 at 200']],
  ['batch', ['60 at 100', '120 at 220']],
  ['debounce', ['120 at 220']],
] as const)('%s of calls at 0, 60 and 120 ms', (pace, expected) => {
  vi.useFakeTimers({ now: 0 });
  onTestFinished(() => void vi.useRealTimers());
  const runs: string[] = [];
  const call = schedule(pace, 100, (asked: number) => runs.push(`${asked} at ${Date.now()}`));
  for (const time of [0, 60, 120]) {
    call(time);
    vi.advanceTimersByTime(60);
  }
  // The clock stands at 180 here. What still waits runs at 200 with "throttle", and at 220 with
  // the others.
  vi.runAllTimers();
  expect(runs).toEqual(expected);
});
