/*
 * Drives a confirmation through its question and its request, each settled by hand through a
 * deferred. The helper starts the execution at once, so a test only decides when the user answers,
 * when the request answers and when the abort comes.
 */
import { createCancelError, isCancelError } from '@pelora/async';
import { deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import { ConfirmationRequest } from './ConfirmationRequest';

function ask() {
  const question = deferred();
  const answer = deferred<string>();
  const hideConfirmation = vi.fn();
  const request = vi.fn(() => ({ promise: answer.promise, abort: () => answer.reject(createCancelError()) }));
  const { promise, abort } = new ConfirmationRequest({
    showConfirmation: () => question.promise,
    hideConfirmation,
    request,
  }).execute();
  return { question, answer, hideConfirmation, request, promise, abort };
}

test('a confirmed request is made, and a declined one is not', async () => {
  const confirmed = ask();
  confirmed.question.resolve();
  confirmed.answer.resolve('done');
  expect(await confirmed.promise).toBe('done');
  confirmed.abort(); // nothing is left to abort
  expect(confirmed.hideConfirmation).not.toHaveBeenCalled();

  const declined = ask();
  declined.question.reject('UNCONFIRMED');
  await expect(declined.promise).rejects.toBe('UNCONFIRMED');
  expect(declined.request).not.toHaveBeenCalled();
});

test('an abort takes the question away, or aborts the request', async () => {
  const asking = ask();
  asking.abort();
  // Hiding the question doesn't settle it here; this lets perform go on, find the abort and reject
  // with the cancel error.
  asking.question.resolve(); // answered all the same
  await expect(asking.promise).rejects.toSatisfy(isCancelError);
  expect([asking.hideConfirmation.mock.calls.length, asking.request.mock.calls.length]).toEqual([1, 0]);

  const running = ask();
  running.question.resolve();
  // The request starts only after the awaited question has settled; an abort before that would
  // hide the question instead.
  await vi.waitFor(() => expect(running.request).toHaveBeenCalled());
  running.abort();
  await expect(running.promise).rejects.toSatisfy(isCancelError);
  expect(running.hideConfirmation).not.toHaveBeenCalled();
});
