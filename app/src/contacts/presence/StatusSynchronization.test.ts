/*
 * Checks presence synchronization from outside, with a fake clock and a fake server that records
 * what it is asked. Each test subscribes through `watch`, moves the time and compares the requests
 * with what the subscribers were told. The times in the tests rest on an answer that holds for 60
 * s, a cleanup 40 s later and a pause of 20 s after unusable answers.
 */
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { ContactStatus } from '../records/values';
import { createStatusSynchronization } from './StatusSynchronization';

/**
 * The async form also lets promises settle, so even a pass of 0 ms delivers an answer.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The argument is how long the server says its answers hold, or 'throws' for a request that fails
 * before it returns a promise.
 */
function start(timeToLeave: number | 'throws' = 60_000) {
  const server = { status: 'registered' as ContactStatus, asked: [] as string[], url: observable.box('a') };
  const presence = createStatusSynchronization({
    getServerUrl: () => server.url.get(),
    serverApi: {
      getStatusesContacts({ numbers }) {
        server.asked.push(numbers.join());
        if (timeToLeave === 'throws') throw new Error('serverUrl is not set');
        const list = numbers.map((number) => ({ number, status: server.status }));
        return { promise: Promise.resolve({ list, timeToLeave }), abort() {} };
      },
    },
  });
  onTestFinished(() => presence.destroy());
  const told: string[] = [];
  const watch = (...numbers: string[]) =>
    presence.onChangeStatuses(numbers, (list) => told.push(list.map(({ id, status }) => `${id} ${status}`).join()));
  return { presence, server, told, watch };
}

test('numbers are asked for together when their answer has run out, and only changes are told', async () => {
  const { server, told, watch } = start();
  watch('1', '1', '2');
  await pass(10);
  // Joins while the timer for 1 and 2 is running, so it waits with them until 60,000 ms.
  watch('3');
  await pass(59_989);
  expect(server.asked).toEqual(['1,2']);
  await pass(1);
  server.status = 'dnd';
  await pass(60_000);
  expect(server.asked).toEqual(['1,2', '1,2,3', '1,2,3']);
  expect(told).toEqual(['1 registered,2 registered', '3 registered', '1 dnd,2 dnd', '3 dnd']);
});

test.each([
  [99_999, 2],
  [100_000, 1],
])('%i ms after its last answer, a number that nobody watched has been told %i times', async (ms, count) => {
  const { server, told, watch } = start();
  const leave = watch('1');
  await pass();
  leave();
  // A second end must change nothing.
  leave();
  await pass(ms);
  expect(server.asked).toHaveLength(1);
  // The entry goes at 60,000 + 40,000 ms. One ms earlier the old status is still told at once,
  // which makes two times.
  watch('1');
  expect(told).toHaveLength(count);
});

test.each([0, Number.NaN, Infinity, 'throws' as const])('with the answer %s it pauses for 20 s', async (answer) => {
  const { server, watch } = start(answer);
  watch('1');
  await pass(59_999);
  // Asked at 0, 20,000 and 40,000 ms; the next request would come at 60,000.
  expect(server.asked).toHaveLength(3);
});

test('another server ends every subscription, and the end leaves no timer', async () => {
  const { presence, server, told, watch } = start();
  watch('1');
  await pass();
  runInAction(() => server.url.set('b'));
  await pass(200_000);
  expect([server.asked, told]).toEqual([['1'], ['1 registered']]);
  // Sets the pollers going again, so that destroy has timers to clear.
  watch('1');
  await pass();
  presence.destroy();
  expect(vi.getTimerCount()).toBe(0);
  expect(() => watch('1')).toThrow('StatusSynchronization has been destroyed');
});
