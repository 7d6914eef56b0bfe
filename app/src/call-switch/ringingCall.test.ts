/*
 * Tests the store without a page: what happens to a ringing call when other wishes, failures or
 * further reports cross it. Stubs note the commands in `done`, and the confirmations that were
 * asked wait in `questions` until a test settles them. A common thread is that an accepted call
 * belongs to its number, and that a call the user hasn't accepted comes back to the screen once
 * nothing stands before it.
 */
import { deferred, noop } from '@pelora/utils';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { startCallSwitch } from './testing/startCallSwitch';

// A repeated report of 1001 leaves the acceptance in force. If 1003 rings by the time the hang-up
// is done, nobody is answered, because the user accepted somebody else.
test.each([
  ['1001', ['hang up', 'answer']],
  ['1003', ['hang up']],
])('1001 is accepted and %s is reported during the hang-up: %j', async (incomingNumber, expected) => {
  const { store, done, ring } = startCallSwitch('inCall');
  ring({ incomingNumber: '1001' });
  // Not awaited yet: the next report has to arrive while the hang-up is running.
  const accepted = executeAction(store.executableActions.switchCall, 'hangUp');
  ring({ incomingNumber });
  await accepted;
  expect(done).toEqual(expected);
});

test.each([
  [true, 'INCOMING_CALL'],
  [false, undefined],
])('after no to a question that displaced a call (still ringing: %s) the modal is %s', async (isRinging, expected) => {
  const { store, questions, wishes, ring, stopRinging } = startCallSwitch('inCall');
  ring();
  const outcome = wishes.dial();
  // The caller gives up while the question still covers the call, so there is nothing to come back
  // to after the no.
  if (!isRinging) stopRinging();
  questions[0]!.reject(new Error('action canceled'));
  await expect(outcome).rejects.toMatchObject({ code: 'SOURCE_TRANSITION_CANCELED' });
  expect(store.state.getModalSource()?.type).toBe(expected);
});

// The wish is either carried out or confirmed here, and the call is offered again without a new
// report of it.
test.each([
  ['outside', 'link'],
  ['outside', 'stream'],
  ['outside', 'hangUp'],
  ['inCall', 'link'],
  ['inCall', 'close'],
] as const)('%s, a call that still rings is offered again after: %s', async (situation, wish) => {
  const { store, questions, wishes, ring } = startCallSwitch(situation);
  ring();
  const outcome = wishes[wish]().catch(noop);
  // Optional, because a user outside a call may be asked nothing, which leaves the list empty.
  questions[0]?.resolve();
  await outcome;
  await when(() => store.state.getModalSource()?.type === 'INCOMING_CALL');
});

// Closing or quitting must also stop the automatic answer; otherwise a call would be taken behind
// a window that the user has just dismissed.
test.each([
  ['outside', 'close', ['close']],
  ['outside', 'quit', ['quit']],
  ['inCall', 'quit', ['ask leave', 'hang up', 'quit']],
] as const)('%s, a call is not taken by itself after: %s', async (situation, wish, expected) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { store, done, questions, wishes, setVisible, ring } = startCallSwitch(situation);
  ring({}, true);
  // This returns before the question is answered, as the third row shows: its answer is given on
  // the next line.
  await wishes[wish]();
  questions[0]?.resolve();
  // Longer than the 5000 ms that the port sets for an automatic answer.
  await vi.advanceTimersByTimeAsync(9000);
  expect([done, store.state.getModalSource()]).toEqual([expected, undefined]);
  // Hiding and showing the window tells the two wishes apart: after closing, the call is offered
  // again, after quitting it is not.
  setVisible(false);
  setVisible(true);
  expect(store.state.getModalSource()?.type).toBe(wish === 'close' ? 'INCOMING_CALL' : undefined);
});

test('a call is not taken by itself in the place of the one that the user has chosen, and is offered beside that', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Never settles, so the call that the user has chosen stays on its way for the whole test.
  const callToServerByNumber = () => new Promise(noop);
  const { store, done, questions, wishes, become, ring } = startCallSwitch('inCall', { callToServerByNumber });
  ring({}, true);
  void wishes.link();
  questions[0]!.resolve();
  await vi.advanceTimersByTimeAsync(9000);
  // 'hang up' is still the last command after 9000 ms: the ringing call has neither been answered
  // nor put before the user.
  expect([done.at(-1), store.state.getModalSource()]).toEqual(['hang up', undefined]);
  // Stands for the chosen call being up. From then on the ringing one may be offered beside it.
  become('inCall');
  expect(store.state.getModalSource()?.type).toBe('INCOMING_CALL');
});

test('what was accepted is answered once, whatever the camera reports meanwhile, and can be tried again after a failure', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const answering = deferred();
  const answerIncomingCall = vi.fn(() => answering.promise);
  const { store, done, ring } = startCallSwitch('outside', { answerIncomingCall });
  const { switchCall } = store.executableActions;
  ring({}, true);
  switchCall.execute('none');
  // The camera goes and comes back, which makes two new reports of the same call. Neither may
  // release the accepted answer or start a second one.
  ring({ isAvailableAnswerIncomingCall: false }, true);
  ring({}, true);
  expect([store.state.getAcceptedWayOut(), switchCall.canExecute('none')]).toEqual(['none', false]);
  await vi.advanceTimersByTimeAsync(9000);
  // `done` stays empty because the mock replaces the stub that would write to it, so the calls are
  // counted on the mock.
  expect([answerIncomingCall.mock.calls.length, done]).toEqual([1, []]);

  answering.reject(new Error('no camera'));
  // Moves no time, but lets the handlers of the rejected promise run before the state is read.
  await vi.advanceTimersByTimeAsync(0);
  expect([store.state.getAcceptedWayOut(), switchCall.canExecute('none')]).toEqual([undefined, true]);
});

// The first answer never settles, so the end of the ringing must itself clear the acceptance. If
// it waited for the answer, the same number ringing again could not be accepted.
test('who gives up while the answer hangs, and rings again, can be answered', async () => {
  const answerIncomingCall = vi.fn(() => new Promise(() => {}));
  const { store, ring, stopRinging } = startCallSwitch('outside', { answerIncomingCall });
  const { switchCall } = store.executableActions;
  ring();
  switchCall.execute('none');
  stopRinging();
  ring();
  expect(store.state.getAcceptedWayOut()).toBeUndefined();
  switchCall.execute('none');
  expect(answerIncomingCall).toHaveBeenCalledTimes(2);
});
