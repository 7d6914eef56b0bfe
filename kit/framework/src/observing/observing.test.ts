/*
 * Checks the helpers that turn MobX observables into callbacks, promises and cached values.
 * Changes go through `runInAction`, whose reactions have run by the time it returns, so logs and
 * mocks can be read right after it. Fake timers let a wait reach its limit without real delay and
 * show whether a timeout is left pending.
 */
import { isCancelError } from '@pelora/async';
import { computed, observable, observableShallow, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { reactOnTrue, togglePredicateReaction } from './reactOnTrue';
import { createSizeKeyedView } from './sizeKeyedView';
import { watchReaction } from './watchReaction';
import { createWhenWithTimeout } from './whenWithTimeout';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  [false, ['on', 'true', 'off', 'on', 'true']],
  [true, ['off', 'on', 'true', 'off', 'on', 'true']],
])('condition watches act on each change, and at the start only when asked (%s)', (fireImmediately, expected) => {
  const state = observable({ isOn: false });
  const log: string[] = [];
  const isOn = () => state.isOn;
  const stop = [
    togglePredicateReaction(
      isOn,
      () => log.push('on'),
      () => log.push('off'),
      { fireImmediately },
    ),
    reactOnTrue(isOn, () => log.push('true'), { fireImmediately }),
  ];
  // The repeated `true` is no change and logs nothing, so the four values give on, off, on, with
  // `true` logged after each `on`.
  for (const value of [true, true, false, true]) runInAction(() => void (state.isOn = value));
  for (const end of stop) end();
  runInAction(() => void (state.isOn = false));
  expect(log).toEqual(expected);
});

test('a watch tells the new and the old value, and compares as asked', () => {
  const state = observable({ ids: [1] }, { ids: observableShallow });
  const byIdentity = vi.fn();
  const byContent = vi.fn();
  watchReaction(() => [...state.ids], byIdentity);
  watchReaction(() => [...state.ids], byContent, { compare: 'structural' });
  // Spreading builds a new array on each run, so identity sees a change even from `[1]` to `[1]`,
  // while the structural comparison waits for `[2]`.
  runInAction(() => void (state.ids = observable([1])));
  runInAction(() => void (state.ids = observable([2])));
  expect(byIdentity).toHaveBeenCalledTimes(2);
  expect(byContent.mock.calls).toEqual([[[2], [1]]]);
});

test('a wait ends with its condition, its limit or its cancellation', async () => {
  const state = observable({ isReady: false });
  const wait = createWhenWithTimeout(() => state.isReady, 100);
  const replaced = expect(wait.when()).rejects.toSatisfy(isCancelError);
  const late = expect(wait.when()).rejects.toThrow('Time is ended');
  vi.advanceTimersByTime(100);
  // Awaited only after the clock moved, because under fake timers the second wait can't reach its
  // limit earlier.
  await Promise.all([replaced, late]);

  const disposed = expect(wait.when()).rejects.toSatisfy(isCancelError);
  wait.dispose();
  await disposed;

  const fulfilled = wait.when();
  runInAction(() => void (state.isReady = true));
  await fulfilled;
  await wait.when(); // holds already
  // Zero shows that a fulfilled wait clears its timeout too, even when the condition held from the
  // start.
  expect(vi.getTimerCount()).toBe(0);
});

test('a view of a collection is computed once for each content and size', () => {
  const compute = vi.fn((people: Map<string, string>) => [...people.values()].join());
  const view = createSizeKeyedView(compute);
  const people = observable.map([['a', 'Ann']]);
  expect([view(people), view(people)]).toEqual(['Ann', 'Ann']);
  expect(compute).toHaveBeenCalledTimes(1);

  runInAction(() => people.set('b', 'Bo'));
  const inside = computed(() => view(people)); // a model's view reads it like this
  expect(inside.get()).toBe('Ann,Bo');
  // Growing to two entries has already caused further computations, so only those from here on are
  // counted.
  const calls = compute.mock.calls.length;
  // The size stays 2, so the same entry recomputes; an observer left from size 1 would add a
  // second call.
  runInAction(() => people.set('b', 'Bob'));
  expect(view(people)).toBe('Ann,Bob');
  expect(compute).toHaveBeenCalledTimes(calls + 1); // the values of earlier sizes are gone
});
