/*
 * Checks how work is superseded, cancelled, refused or ended, and what the caller gets in each
 * case. Promises settled by hand decide when an answer arrives, and log arrays record which
 * callbacks ran and in what order.
 */
import { isCancelError } from '@pelora/async';
import { deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import { GuardRejectedError, StoreGuard, type GuardResult } from '../guards/StoreGuard';
import { ReactionDisposers } from '../store/ReactionDisposers';
import { throwCollectedErrors } from './deferred';
import { OfferRequestEmitter } from './OfferRequestEmitter';
import { createOperationCanceledError } from './operationCanceledError';
import { OperationRelevance } from './OperationRelevance';
import { RelevantRequester } from './RelevantRequester';
import { createRequestNotActualError, isRequestNotActualError } from './requestNotActualError';

test('newer operations supersede, cancelled ones are neither current nor active', () => {
  const relevance = new OperationRelevance();
  const first = relevance.startOperation();
  const second = relevance.startOperation();
  const tell = (id: number) => [relevance.hasCurrent(id), relevance.hasActive(id)];
  // The ids are 1 and 2 and nothing has been cancelled, so the older one is no longer current but
  // still active.
  expect([tell(first), tell(second)]).toEqual([
    [false, true],
    [true, true],
  ]);
  // Marks ids up to 2 as cancelled and moves the current id to 3, which no work holds; the next
  // start gets 4 and counts again.
  relevance.cancelOperations();
  expect(tell(second)).toEqual([false, false]);
  expect(() => relevance.checkCancellation(second)).toThrow('Promise is canceled');
  expect(tell(relevance.startOperation())).toEqual([true, true]);
});

test('the cancel error is a real error that the shared test knows', () => {
  const cause = new Error('socket closed');
  const error = createOperationCanceledError(cause);
  expect([isCancelError(error), error instanceof Error, error.name, error.message, error.cause]).toEqual([
    true,
    true,
    'AbortError',
    'Promise is canceled',
    cause,
  ]);
  // `in` tells a missing property from one set to undefined, so the option has to be left out when
  // there is no cause.
  expect('cause' in createOperationCanceledError()).toBe(false);
});

test('the answer of a superseded request is dropped, even when it arrives', async () => {
  const answers = [deferred<string>(), deferred<string>()];
  const [first, second] = answers;
  // `shift` empties the array as requests start, which is why both answers were taken out of it
  // beforehand.
  const requester = new RelevantRequester(() => ({ promise: answers.shift()!.promise, abort: vi.fn() }));
  // Both requests start before either answer comes, so when `old` arrives, its id 1 is compared
  // with the current 2.
  const outcomes = Promise.allSettled([requester.request(), requester.request()]);
  first!.resolve('old');
  second!.resolve('new');
  expect(await outcomes).toMatchObject([
    { reason: createRequestNotActualError() },
    { status: 'fulfilled', value: 'new' },
  ]);
  // The right message isn't enough: a plain object fails the `instanceof` test.
  expect(isRequestNotActualError({ message: 'Request is not actual' })).toBe(false);
});

test('ends run once, in the order in which they were added', () => {
  const log: string[] = [];
  const disposers = new ReactionDisposers();
  const disposeFirst = disposers.addDisposer(() => log.push('first'));
  disposers.addDisposer(() => log.push('second'));
  disposers.addDisposer(() => log.push('third'));
  // Ends one early, so the calls below have to skip it and run the other two once.
  disposeFirst();
  disposers.unsubscribe();
  disposers.disposeReaction();
  disposeFirst();
  expect(log).toEqual(['first', 'second', 'third']);
});

test('a guard refuses with its reason', () => {
  class AdultsOnly extends StoreGuard<object, { age: number }> {
    check({ age }: { age: number }): GuardResult {
      return age >= 18 ? { allowed: true } : { allowed: false, reason: 'TOO_YOUNG' };
    }
  }
  const guard = new AdultsOnly({});
  expect(() => guard.assert({ age: 18 })).not.toThrow();
  expect(() => guard.assert({ age: 17 })).toThrow(new GuardRejectedError('TOO_YOUNG'));
});

test('an offered request reaches those who listen now, and none whose subscription an earlier one ended', () => {
  const heard: string[] = [];
  const emitter = new OfferRequestEmitter<string>();
  emitter.offerRequest('nobody hears');
  const stops: (() => void)[] = [];
  stops.push(
    emitter.onOfferRequest((request) => {
      heard.push(request);
      // Runs while the emitter walks its copy of the listeners; the copy still holds the second
      // one, and only the check against the live set keeps it from being called.
      stops[1]?.();
    }),
  );
  stops.push(emitter.onOfferRequest(() => heard.push('never')));
  emitter.offerRequest('reload');
  stops[0]!();
  emitter.offerRequest('too late');
  expect(heard).toEqual(['reload']);
});

test('one error is thrown as it is, several together', () => {
  const errors = [new Error('a'), new Error('b')];
  // A slice of one gives the single-error case, in which the message passed along goes unused.
  expect(() => throwCollectedErrors(errors.slice(0, 1), 'Clean-up failed')).toThrow(errors[0]);
  expect(() => throwCollectedErrors(errors, 'Clean-up failed')).toThrow(new AggregateError(errors, 'Clean-up failed'));
});
