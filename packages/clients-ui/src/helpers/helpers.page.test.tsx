/*
 * Runs the hooks inside a bare component and checks what they return from one render to the next.
 * renderHook keeps the result of the latest render, the tests call the functions found in it, and
 * flushSync makes React render before the next line reads it again. Time passes only when a test
 * advances the fake timers.
 */
import { flushSync } from 'react-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { mount } from '../testing';
import { useDoneFlag, useSearchableList, useTimedActive } from './index';

// Only these two are faked, so whatever else the page and React schedule goes on by itself.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

/** Runs a hook in a component and gives its latest result. */
function renderHook<Result>(useHook: () => Result) {
  // Filled anew by each render: a test has to read latest.current again after a change, as an
  // earlier result stays as it was.
  const latest = {} as { current: Result };
  function Host() {
    latest.current = useHook();
    return null;
  }
  return { latest, ...mount(<Host />) };
}

test('a searchable list grows by pages and begins anew without a filter', () => {
  // Odd numbers from 1 to 23 are on the floor "First", which makes 12 of 25; the others have an
  // empty one.
  const items = Array.from({ length: 25 }, (_, index) => ({ name: `Room ${index}`, floor: index % 2 ? 'First' : '' }));
  const { latest } = renderHook(() =>
    useSearchableList({ items, props: ['floor', ({ name }) => name], baseLimit: 10, incrementValue: 10 }),
  );
  const summary = () => {
    const [, , , , shown, isAllShown, total] = latest.current;
    return [shown.length, isAllShown, total];
  };
  expect(summary()).toEqual([10, false, 25]);
  flushSync(() => latest.current[3]());
  expect(summary()).toEqual([20, false, 25]);
  flushSync(() => latest.current[3]());
  expect(summary()).toEqual([25, true, 25]);
  // Case and outer spaces don't count. All 12 are shown, more than the base limit of 10, so a new
  // filter keeps the limit that has grown before.
  flushSync(() => latest.current[1](' FIRST '));
  expect(summary()).toEqual([12, true, 12]);
  flushSync(() => latest.current[2]());
  expect(summary()).toEqual([10, false, 25]);
});

test('a done flag rises after a failure too, and falls by itself', async () => {
  const failure = new Error('refused');
  const { latest } = renderHook(() => useDoneFlag(() => Promise.reject(failure), 500));
  // The caller still gets the very same error; the flag is raised beside it and doesn't swallow
  // it.
  await expect(latest.current[1]()).rejects.toBe(failure);
  await expect.poll(() => latest.current[0]).toBe(true);
  vi.advanceTimersByTime(500);
  await expect.poll(() => latest.current[0]).toBe(false);
});

test('a timed deactivation survives an activation, but neither a deactivation nor the end', () => {
  const onDeactivated = vi.fn();
  const { latest, unmount } = renderHook(() => useTimedActive(500));
  latest.current.deactivateByTimeout(onDeactivated);
  flushSync(() => latest.current.activate());
  expect(latest.current.isActive).toBe(true);
  flushSync(() => void vi.advanceTimersByTime(500));
  expect(latest.current.isActive).toBe(false);
  expect(onDeactivated).toHaveBeenCalledOnce();

  // This one is cancelled by the deactivation and the next one by the unmounting, so the count
  // stays at the one call from above.
  latest.current.deactivateByTimeout(onDeactivated);
  latest.current.deactivate();
  latest.current.deactivateByTimeout(onDeactivated);
  unmount();
  vi.advanceTimersByTime(500);
  expect(onDeactivated).toHaveBeenCalledOnce();
});
