/*
 * Drives the runner by hand: a stubbed `document` and stubbed frame functions keep the callbacks
 * in a map, and `draw` hands them a time of the test's choosing. The size of that map tells
 * whether a loop still waits for a native frame. Timers and `performance` are faked too, so the
 * timer frames of a hidden page come only when a test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { AnimationFrameRunner } from './index';

class FakePage extends EventTarget {
  visibilityState = 'visible';
  frames = new Map<number, FrameRequestCallback>();

  hide() {
    this.visibilityState = 'hidden';
    this.dispatchEvent(new Event('visibilitychange'));
  }

  /** Shows one frame to everybody who asked for it. */
  draw(time: number) {
    // Copied and cleared before the calls, because a loop asks for its next frame inside its
    // callback. That request has to wait for the next `draw`.
    const callbacks = [...this.frames.values()];
    this.frames.clear();
    for (const callback of callbacks) callback(time);
  }
}

let page: FakePage;

beforeEach(() => {
  page = new FakePage();
  let lastHandle = 0;
  vi.stubGlobal('document', page);
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => {
    lastHandle += 1;
    page.frames.set(lastHandle, callback);
    return lastHandle;
  });
  vi.stubGlobal('cancelAnimationFrame', (handle: number) => page.frames.delete(handle));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('calls keep to the grid of the rate and end after the greatest number', () => {
  const times: number[] = [];
  new AnimationFrameRunner().run((time) => times.push(time), 1, 3);
  // With an interval of 1000, 5432 is due and sets the grid to 5000. 5990 is only 990 later, 6001
  // is due and moves the grid to 6000, 7100 moves it to 7000. At 8100 the count is 3, so the loop
  // ends without asking again.
  for (const time of [5432, 5449, 5990, 6001, 6900, 7100, 8100]) page.draw(time);
  expect(times).toEqual([5432, 6001, 7100]);
  expect(page.frames.size).toBe(0);
});

test('a new loop takes the place of the old one, and none starts after the end', () => {
  const runner = new AnimationFrameRunner();
  const [first, second] = [vi.fn(), vi.fn()];
  runner.run(first);
  runner.run(second);
  page.draw(100);
  expect([first, second].map((callback) => callback.mock.calls.length)).toEqual([0, 1]);
  runner.deactivate();
  runner.run(second);
  expect(page.frames.size).toBe(0);
  runner.activate();
  runner.run(first);
  page.draw(200);
  expect(first).toHaveBeenCalledTimes(1);
});

test('a slow callback holds the next frame back, and is not followed once the loop is over', async () => {
  const runner = new AnimationFrameRunner();
  let finish = () => {};
  const callback = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  runner.runAsync(callback);
  page.draw(100);
  expect(page.frames.size).toBe(0);
  finish();
  await vi.waitFor(() => expect(page.frames.size).toBe(1));
  page.draw(200);
  runner.run(() => {});
  // The loop id has changed by now, so the late callback asks for no frame; the one left in the
  // map belongs to `run`.
  finish();
  await Promise.resolve();
  await Promise.resolve();
  expect([callback.mock.calls.length, page.frames.size]).toEqual([2, 1]);
});

test('without throttling the loop goes on by timer while the page is hidden', () => {
  const runner = new AnimationFrameRunner({ backgroundThrottling: false });
  const callback = vi.fn();
  runner.run(callback);
  page.draw(performance.now() + 100);
  page.hide();
  expect(page.frames.size).toBe(0);
  vi.advanceTimersByTime(1000);
  expect(callback.mock.calls.length).toBeGreaterThan(50);
  // One call from the drawn frame and at most 60 from a second of timer frames.
  expect(callback.mock.calls.length).toBeLessThanOrEqual(61);

  // No event is sent: the next timer frame finds the page visible and asks for a native one.
  page.visibilityState = 'visible';
  vi.advanceTimersByTime(20);
  expect(page.frames.size).toBe(1);
  runner.cancelRequest();
  expect([page.frames.size, vi.getTimerCount()]).toEqual([0, 0]);
});

test('with throttling a hidden page gets no frames of its own making', () => {
  new AnimationFrameRunner().run(() => {});
  page.hide();
  expect([page.frames.size, vi.getTimerCount()]).toEqual([1, 0]);
});
