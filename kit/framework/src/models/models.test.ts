/*
 * Checks the timer, counter, queue and model factory through their public members. A fake clock
 * replaces the real one around each test, so timeouts fire only when a test advances time, and
 * those still pending can be counted.
 */
import { destroy, isAlive, types } from 'mobx-state-tree';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createModelFactory } from './createModelFactory';
import { createQueueModel } from './createQueueModel';
import { ModelCounter } from './ModelCounter';
import { Timer } from './Timer';

// The timer takes a `startedAt` of 0 for not started, so the clock begins at a distinguishable
// 5000.
beforeEach(() => void vi.useFakeTimers({ now: 5000 }));
afterEach(() => void vi.useRealTimers());

test('a timer counts from its first start, reads 0 when stopped, and ends with its model', () => {
  const timer = Timer.create({});
  timer.startTimer();
  vi.advanceTimersByTime(1500);
  timer.startTimer();
  vi.advanceTimersByTime(1000);
  // Ticks came at 6000 and 7000 while the clock stands at 7500, so 2000 is shown; a restart at
  // 6500 would have moved `startedAt`.
  expect([timer.startedAt, timer.elapsedMs]).toEqual([5000, 2000]);
  timer.stopTimer();
  expect([timer.isNotStarted, timer.elapsedMs, vi.getTimerCount()]).toEqual([true, 0, 0]);
  timer.startTimer();
  destroy(timer);
  expect(vi.getTimerCount()).toBe(0);
});

test('a counter stays at its limit', () => {
  const counter = ModelCounter.create({ count: 1, initialCount: 1, limit: 2 });
  counter.increment();
  counter.increment();
  expect([counter.count, counter.hasLimitReached()]).toEqual([2, true]);
  counter.reset();
  expect(counter.count).toBe(1);
});

test('a queue gives copies of its items in order', () => {
  const queue = createQueueModel(types.model({ text: '' })).create({ items: [{ text: 'first' }] });
  queue.push({ text: 'second' });
  const first = queue.pop();
  // The copy is created outside the queue's tree, so it stays alive after its original was shifted
  // out.
  expect([first?.text, first && isAlive(first), queue.peek?.text, queue.size]).toEqual(['first', true, 'second', 1]);
  queue.clear();
  expect([queue.pop(), queue.isEmpty]).toEqual([undefined, true]);
});

test('a later state replaces whole keys of an earlier one', () => {
  const Settings = types.model({ volume: 0, size: types.frozen<object>({}) });
  const log: string[] = [];
  const createSettings = createModelFactory({
    Model: Settings,
    initialState: { volume: 1, size: { width: 1 } },
    afterCreate: () => log.push('factory'),
  });
  const settings = createSettings({
    initialState: { size: { height: 2 } },
    savedInitialState: { volume: 3 },
    afterCreate: ({ volume }) => log.push(`call ${volume}`),
  });
  // `size` comes whole from the call, so `width: 1` is gone.
  expect([settings.volume, settings.size, log]).toEqual([3, { height: 2 }, ['factory', 'call 3']]);
});
