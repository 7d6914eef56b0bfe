/*
 * Checks the fake's three promises: commands are recorded, questions are agreed to by default, and
 * given answers take precedence.
 */
import { expect, test } from 'vitest';

import { createActionCanceledError, createFakeNotificator } from './index';

test('the fake records commands, agrees to questions and answers what a test wants', async () => {
  const { notificator, calls } = createFakeNotificator({
    'confirms.confirmHangUp.show': () => Promise.reject(createActionCanceledError()),
    'micIsMuted.hasActive': () => false,
  });
  await notificator.call.errors.hideAll();
  await notificator.confirms.confirmStartOutgoingCall.show({ data: 'history' });
  await expect(notificator.confirms.confirmHangUp.show()).rejects.toThrow('action canceled');
  expect([notificator.micIsMuted.hasActive(), notificator.call.hasActive()]).toEqual([false, true]);
  // The rejected command is listed because it is recorded before its answer runs. The `hasActive`
  // calls are missing because they return without being recorded.
  expect(calls).toEqual([
    ['call.errors.hideAll'],
    ['confirms.confirmStartOutgoingCall.show', { data: 'history' }],
    ['confirms.confirmHangUp.show'],
  ]);
});
