/*
 * Runs the real store against a scripted server under fake timers. Each list request takes the
 * next entry of `answers`, an error entry makes that request fail, and the notices sent to the
 * core API are collected in order. Time moves only when a test advances it.
 */
import { createAbortableRequest, isCancelError } from '@pelora/async';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { createRemoteBrowserSessionsStore } from './createRemoteBrowserSessionsStore';

beforeEach(() => {
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

/** `answers` are the ids of one list after the other. A participant's session has its number as id. */
async function open(answers: (string[] | Error)[], userNumber?: string) {
  const told: string[] = [];
  const list = async () => {
    // Once the script has run out, further requests get an empty list.
    const answer = answers.shift() ?? [];
    if (answer instanceof Error) throw answer;
    return { state: answer.map((sessionId) => ({ sessionId, initialUrl: '' })) };
  };
  const store = createRemoteBrowserSessionsStore({
    userNumber,
    serverApi: {
      getSessions: () => createAbortableRequest(list),
      getSessionByUserNumber: (number) => createAbortableRequest(async () => ({ dependentData: number })),
      hasAbortedError: isCancelError,
    },
    coreApi: {
      hideAllNotifications: () => {},
      showRemoteBrowserSourceNotAvailable: () => told.push('not available'),
      onClose: () => told.push('closed'),
    },
  });
  onTestFinished(() => store.destroy());
  // Zero milliseconds let the first load's promises settle without reaching the first poll.
  await vi.advanceTimersByTimeAsync(0);
  return { store, told, selected: () => store.state.getSessionField().getValue()?.sessionId };
}

/**
 * Matches the polling interval, so one call covers one poll.
 */
const poll = () => vi.advanceTimersByTimeAsync(10_000);

test('the first session to appear is chosen, a choice outlasts polls, and its loss closes the dialog', async () => {
  // The first load gets the empty list. The four polls then get `a` and `b`, a failure, three ids
  // in another order, and last a list without `b`.
  const { store, told, selected } = await open([[], ['a', 'b'], new Error('Offline'), ['b', 'c', 'a'], ['a', 'c']]);
  expect([store.state.hasSynced(), store.state.hasEmptySessions()]).toEqual([true, true]);
  await poll();
  expect(selected()).toBe('a');
  store.state.getSessionField().setValue('b');
  await poll();
  await poll();
  expect([selected(), store.state.getSessions().length, told]).toEqual(['b', 3, []]);
  await poll();
  expect(told).toEqual(['not available', 'closed']);
  store.destroy();
  expect(vi.getTimerCount()).toBe(0);
});

test.each([
  ['b', 'b', []],
  ['gone', undefined, ['not available', 'closed']],
])('opened for the participant %s', async (number, session, notices) => {
  const { told, selected } = await open([['a', 'b']], number);
  expect([selected(), told]).toEqual([session, notices]);
});

test('a first load that fails is final', async () => {
  // The second answer would succeed if it were asked for, so an error with no timer left shows
  // that neither a retry nor a poll is pending.
  const { store } = await open([new Error('Offline'), ['a']]);
  expect([store.state.hasSyncError(), vi.getTimerCount()]).toEqual([true, 0]);
});
