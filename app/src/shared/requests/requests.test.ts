/*
 * Tests the request helpers without a page: the bound server API, the single-flight runner, the
 * signalizator and the wrapped notification commands. Promises that never settle and hand-made
 * effects let the tests decide when something ends.
 */
import { createAbortableRequest, isCancelError } from '@pelora/async';
import { createDeferred } from '@pelora/framework';
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import { wrapNotificationCommands } from '../actions/notificationCommands';
import { createBoundServerApi } from './createBoundServerApi';
import { createSingleFlightRunner } from './createSingleFlightRunner';
import { PromiseSignalizator } from './PromiseSignalizator';

test('a bound API follows its server, and keeps the last one when the effect has ended', () => {
  const url = observable.box<string | undefined>('one.example');
  let endEffect = () => {};
  // The API is created inside an action on purpose: a reaction started there has its first run put
  // off until the action ends. The check within it passes only because the address is told
  // directly first.
  const api = runInAction(() => {
    const bound = createBoundServerApi({
      serverApi: { where: ({ serverUrl }: { serverUrl: string }) => serverUrl },
      getServerUrl: () => url.get(),
      // Starts the subscription at once and keeps its end, so that the test can finish the effect
      // itself.
      ownEffect: (start) => (endEffect = start()),
    });
    expect(bound.where({})).toBe('one.example');
    return bound;
  });

  runInAction(() => url.set(undefined));
  // Losing the address makes operations throw; they don't go on using 'one.example'.
  expect(() => api.where({})).toThrow('serverUrl is not set');
  runInAction(() => url.set('two.example'));
  // From here on changes are no longer followed, so 'three.example' must not reach the API.
  endEffect();
  runInAction(() => url.set('three.example'));
  expect(api.where({})).toBe('two.example');
});

test('a new run aborts the one before, whose end does not make the runner forget the new one', async () => {
  const runner = createSingleFlightRunner((answer: Promise<string>) => createAbortableRequest(() => answer));
  // Never settles, so only an abort can end the two runs that use it.
  const never = createDeferred<string>().promise;
  const first = runner.run(never);
  // The cleanup of the first run comes after the second has been registered. If it cleared the
  // runner regardless, `stop` would find nothing to abort and the second promise would stay
  // pending.
  const second = runner.run(never);
  await expect(first).rejects.toSatisfy(isCancelError);
  runner.stop();
  await expect(second).rejects.toSatisfy(isCancelError);
  await expect(runner.run(Promise.resolve('answer'))).resolves.toBe('answer');
});

test('a waiter gets the answer of its subscriber, or what that throws', async () => {
  const waiter = new PromiseSignalizator<number, number>();
  const off = waiter.onWaitRequest(({ data, resolve }) => resolve(data * 2));
  await expect(waiter.waitRequest(2)).resolves.toBe(4);
  // Ends the answering subscription, so that the next request reaches only the handler that
  // throws.
  off();
  waiter.onWaitRequest(() => {
    throw new Error('refused');
  });
  await expect(waiter.waitRequest(2)).rejects.toThrow('refused');
});

test('a failed notification command is no unhandled rejection, but reaches whoever awaits it', async () => {
  const { call } = wrapNotificationCommands({ call: { ask: (text: string) => Promise.reject(new Error(text)) } });
  // The test run fails on an unhandled rejection.
  void call.ask('ignored');
  // Handling the ignored rejection must not swallow it: a caller who awaits the promise still sees
  // the error.
  await expect(call.ask('declined')).rejects.toThrow('declined');
});
