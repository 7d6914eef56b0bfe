/*
 * Checks the switch between calls with fake timers and no real connection. `startCallSwitch` sets
 * up a situation such as `inCall`; `wishes` makes requests, `questions` holds the open
 * confirmations to resolve or reject, and `done` records the steps in order. Comparing the whole
 * record also shows that nothing else happened.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { startCallSwitch } from './testing/startCallSwitch';

const CANCELED = { code: 'SOURCE_TRANSITION_CANCELED' };
/**
 * Even with 0 ms this lets pending promise callbacks run, so steps that follow an awaited one are
 * recorded too.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['outside', 'close', 'close'],
  ['outside', 'quit', 'quit'],
  ['outside', 'dial', 'call 3001'],
  ['outside', 'history', 'ask Board, call 3002'],
  ['outside', 'stream', 'watch 7'],
  ['outside', 'group', 'call 1001+1003'],
  ['inCall', 'hangUp', 'hang up'],
  ['inCall', 'close', 'ask leave, hang up'],
  ['inCall', 'quit', 'ask leave, hang up, quit'],
  ['inCall', 'dial', 'ask end, hang up, call 3001'],
  ['inCall', 'link', 'ask end, unexpectedly, hang up, call 3001'],
  ['inCall', 'history', 'ask end, hang up, call 3002'],
  ['inCall', 'stream', 'ask end, hang up, watch 7'],
  ['inCall', 'group', 'ask leave, hang up, call 1001+1003'],
] as const)('%s, with yes to every question, %s leads to: %s', async (situation, wish, expected) => {
  const { done, questions, wishes } = startCallSwitch(situation);
  const outcome = wishes[wish]();
  // Some rows ask nothing, such as dialing outside a call, hence the optional access.
  questions[0]?.resolve();
  await outcome;
  await pass();
  expect(done.join(', ')).toBe(expected);
});

test.each([
  ['quit', true],
  ['close', true],
  ['ring', false],
] as const)('the window that comes to ask after "%s" is its user\'s wish: %s', (wish, isByUser) => {
  const focusApp = vi.fn();
  const { wishes } = startCallSwitch('inCall', { focusApp });
  // Not awaited, since the question is left unanswered and the request stays open.
  void wishes[wish]();
  // Comparing the full list of calls also proves that the window was asked for exactly once.
  expect(focusApp.mock.calls).toEqual([[{ isByUser }]]);
});

test('a newer request withdraws the question, a late yes does nothing, and no cancels', async () => {
  const { done, questions, wishes } = startCallSwitch('inCall');
  const first = wishes.dial();
  const second = wishes.history();
  await expect(first).rejects.toMatchObject(CANCELED);
  // This question was withdrawn when the second request came, so the yes must not lead to a
  // hang-up or a call.
  questions[0]!.resolve();
  // Rejecting the open question is the user's no.
  questions[1]!.reject(new Error('action canceled'));
  await expect(second).rejects.toMatchObject(CANCELED);
  expect(done).toEqual(['ask end', 'withdraw end', 'ask end']);
});

test('a question outlasts a report without a call and becomes a modal for the last moderator, but not the call', async () => {
  const { store, done, wishes, become, stopRinging } = startCallSwitch('inCall');
  const outcome = wishes.dial();
  // The report that ringing has stopped must leave the open question alone: no `withdraw end` yet.
  stopRinging();
  expect(done).toEqual(['ask end']);
  become('lastModerator');
  // The request survives the change of situation: the modal still carries the number first dialed.
  expect(store.state.getModalSource()).toMatchObject({ data: { numberToCall: '3001' } });
  become('outside');
  await expect(outcome).rejects.toMatchObject(CANCELED);
  expect(done).toEqual(['ask end', 'withdraw end']);
});

test('after a failed hang-up nobody is called, and the requester hears why', async () => {
  const failure = new Error('no answer');
  const { done, questions, wishes } = startCallSwitch('inCall', { hangUp: () => Promise.reject(failure) });
  const outcome = wishes.dial();
  questions[0]!.resolve();
  // `toBe` demands the very same error object, not a wrapped or translated one.
  await expect(outcome).rejects.toBe(failure);
  await expect(wishes.hangUp()).rejects.toBe(failure);
  expect(done).toEqual(['ask end']);
});

test('the automatic answer counts only outside a call, begins anew with each report, and needs no camera', async () => {
  const { store, done, become, ring } = startCallSwitch('inCall');
  ring({}, true);
  // Nine seconds are well past the 5000 ms countdown, yet nothing may be answered during a call.
  await pass(9000);
  become('outside');
  await pass(3000);
  // The count began on leaving the call, not with the ring: 5000 - 3000 leaves 2000.
  expect(store.state.getCountdownAutoAnswerIncomingCall()).toBe(2000);
  // A report without automatic answer ends the count; otherwise the remaining 2000 ms would run
  // out in the next 9000.
  ring({}, false);
  await pass(9000);
  ring({ isAvailableAnswerIncomingCall: false }, true);
  // The new report starts from 5000 again, so after 4999 ms nothing is answered yet.
  await pass(4999);
  expect(done).toEqual([]);
  await pass(9000);
  // One entry after 9000 ms more: the answer comes once and isn't repeated.
  expect(done).toEqual(['answer by itself']);
});
