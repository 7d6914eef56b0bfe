/*
 * Checks which gaps `SleepWatch` takes for a long sleep. `wake` moves the fake clock along with
 * its timers, while `moveClock` changes only the time of day, so that the marks come late as they
 * do after a sleep.
 */
import { noop } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { SleepWatch, type SleepNews } from './sleepWatch';

const MINUTE = 60_000;

beforeEach(() => void vi.useFakeTimers());
// The spy sits on the faked `performance`, so it is taken off before the real one returns.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const wake = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * MINUTE);
/** The timers stand still. */
const moveClock = (minutes: number) => void vi.setSystemTime(Date.now() + minutes * MINUTE);

function startWatch(news?: SleepNews) {
  const watch = new SleepWatch(news);
  watch.start();
  return watch;
}

/** Minutes awake and asleep, in turn. */
test.each([
  { name: 'a night', minutes: [30, 600], isLong: true },
  { name: 'a night that began with the call', minutes: [0, 600], isLong: true },
  { name: 'the way to another room', minutes: [30, 4], isLong: false },
  { name: 'a coffee', minutes: [0.1, 5.8, 0.95], isLong: true },
  { name: 'several naps in a row', minutes: [30, 3, 0.2, 3, 0.2, 3], isLong: true },
  { name: 'naps that the call has survived', minutes: [30, 4, 10, 4, 10, 4], isLong: false },
  { name: 'a night, and a minute to find the network', minutes: [30, 600, 1], isLong: true },
  { name: 'a night long ago', minutes: [30, 600, 10], isLong: false },
])('$name: long is $isLong', async ({ minutes, isLong }) => {
  const watch = startWatch();
  // Even places are awake, odd ones asleep. For 30 and 4 the last mark is at minute 30 and the
  // reading at 34: less the minute due, that is 3 late, within the limit of 5. For 30 and 600 it
  // is 599.
  for (const [index, length] of minutes.entries()) await (index % 2 ? moveClock(length) : wake(length));
  expect(watch.hasSleptLong()).toBe(isLong);
  watch.stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('a clock that is set is no sleep, where there would be news of one', async () => {
  let tell = noop;
  const watch = startWatch((listener) => {
    tell = listener;
    return noop;
  });
  await wake(2);
  moveClock(600);
  expect(watch.hasSleptLong()).toBe(false);
  // Pushes the marks around the jump out of the three that are kept.
  await wake(10);
  moveClock(-600);
  // There is news now, but a clock set back counts as zero, not as sleep.
  tell();
  expect(watch.hasSleptLong()).toBe(false);
  await wake(10);
  tell();
  moveClock(600);
  expect(watch.hasSleptLong()).toBe(true);
});

test('timers that come hours late have slept, whatever the clock and the news say', () => {
  // The listener is never told and the time of day stays, so the uptime alone has to decide.
  const watch = startWatch(() => noop);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 600 * MINUTE);
  expect(watch.hasSleptLong()).toBe(true);
});
