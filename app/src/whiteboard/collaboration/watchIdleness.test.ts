/*
 * Takes the idleness watcher through active, idle and away on a fake clock, with a bare
 * EventTarget in place of the document.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import { watchIdleness } from './watchIdleness';

beforeEach(() => {
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

test('whoever leaves the pointer still for a minute is idle until it moves, and away while the page is hidden', () => {
  const page = Object.assign(new EventTarget(), { hidden: false });
  const reports: string[] = [];
  const stop = watchIdleness(page, (state) => reports.push(state));
  // Empties the list and folds repeats: 59 seconds give one report at once and 19 from the
  // three-second interval, which compare as a single 'active'.
  const takeReports = () => [...new Set(reports.splice(0))];
  vi.advanceTimersByTime(59_000);
  expect(takeReports()).toEqual(['active']);
  vi.advanceTimersByTime(120_000);
  expect(takeReports()).toEqual(['idle']);
  page.dispatchEvent(new Event('pointermove'));
  vi.advanceTimersByTime(3000);
  expect(takeReports()).toEqual(['active']);

  page.hidden = true;
  page.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(120_000);
  expect(takeReports()).toEqual(['away']);

  page.hidden = false;
  page.dispatchEvent(new Event('visibilitychange'));
  stop();
  page.dispatchEvent(new Event('pointermove'));
  // A pointer listener that outlived `stop` would have set a new timeout, and this count would
  // show it.
  expect(vi.getTimerCount()).toBe(0);
});
