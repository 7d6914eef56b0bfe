/*
 * Drives the worker class directly on fake timers, where Date.now moves along with the timers, so
 * each reply is recorded with its exact millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { TimerReply, TimerRequest } from './messages';
import { TimerWorker } from './timerWorker';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('a newer request takes the place of one with the same id and kind', () => {
  const replies: string[] = [];
  const start = Date.now();
  const worker = new TimerWorker((reply: TimerReply) => replies.push(`${Date.now() - start} ${reply.type}`));
  worker.handleMessage({ type: 'ready' });
  worker.handleMessage({ type: 'timeout', id: 'frame', ms: 20 });
  worker.handleMessage({ type: 'throttle', id: 'frame' });
  vi.advanceTimersByTime(10);
  worker.handleMessage({ type: 'timeout', id: 'frame', ms: 20 });
  worker.handleMessage({ type: 'later version' } as unknown as TimerRequest);
  vi.advanceTimersByTime(100);
  // The first timeout, due at 20, is replaced at 10 by one due at 30; the throttle under the same
  // id runs on and comes at the default 5.
  expect(replies).toEqual(['0 ready', '0 ready', '5 throttle', '10 error', '30 timeout']);
});
