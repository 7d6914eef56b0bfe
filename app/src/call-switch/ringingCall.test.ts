import { deferred } from '@pelora/utils';
import { expect, onTestFinished, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { startCallSwitch } from './testing/startCallSwitch';

test.each([
  ['1001', ['hang up', 'answer']],
  ['1003', ['hang up']],
])('1001 is accepted and %s is reported during the hang-up: %j', async (incomingNumber, expected) => {
  const { store, done, ring } = startCallSwitch('inCall');
  ring({ incomingNumber: '1001' });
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
  if (!isRinging) stopRinging();
  questions[0]!.reject(new Error('action canceled'));
  await expect(outcome).rejects.toMatchObject({ code: 'SOURCE_TRANSITION_CANCELED' });
  expect(store.state.getModalSource()?.type).toBe(expected);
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
  ring({ isAvailableAnswerIncomingCall: false }, true);
  ring({}, true);
  expect([store.state.getAcceptedWayOut(), switchCall.canExecute('none')]).toEqual(['none', false]);
  await vi.advanceTimersByTimeAsync(9000);
  expect([answerIncomingCall.mock.calls.length, done]).toEqual([1, []]);

  answering.reject(new Error('no camera'));
  await vi.advanceTimersByTimeAsync(0);
  expect([store.state.getAcceptedWayOut(), switchCall.canExecute('none')]).toEqual([undefined, true]);
});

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
