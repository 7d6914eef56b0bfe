/*
 * Drives the bindings through the `sdk` of a recording application, mostly with mocks or lists
 * that record the order of calls. Most tests go through the same life: start, create a binding,
 * change an observable or pause the application, then shut down and look at the report. The
 * report's `errors` and `status` show what a binding failed at when no caller was there to hear of
 * it.
 */
import { createDeferred } from '@pelora/framework';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import { createRecordingApplication } from '../fakes';

const nothing = () => {};

async function start() {
  const application = createRecordingApplication();
  await application.sdk.start();
  return application;
}

/**
 * The change is made in an action, and MobX runs the reactions it causes before the action
 * returns. Tests can therefore look at the recorded calls on the next line.
 */
const set = <Value>(box: { set(value: Value): void }, value: Value) => runInAction(() => box.set(value));

describe('effects', () => {
  test('run while the application does', async () => {
    const { sdk } = await start();
    const off = vi.fn<() => void>();
    const on = vi.fn<() => () => void>(() => off);
    const end = sdk.bindings.effect(on);
    // Starts come first and cleanups second, so [2, 1] means begun twice and ended once: the
    // effect is running.
    const calls = () => [on.mock.calls.length, off.mock.calls.length];
    expect(calls()).toEqual([1, 0]);
    const handle = sdk.lifecycle.suspend();
    // Suspending takes time: the cleanup is expected to have run only once `prepared` resolves.
    await handle.prepared;
    expect(calls()).toEqual([1, 1]);
    await handle.resume();
    expect(calls()).toEqual([2, 1]);
    // The caller's end runs the second cleanup. The shutdown after it must not run it a third
    // time, hence [2, 2].
    await end();
    await sdk.shutdown();
    expect(calls()).toEqual([2, 2]);
  });

  test('must tell how they end', async () => {
    const { sdk } = await start();
    // The cast gets a body past the compiler that returns a number where a cleanup belongs.
    const body = (() => 5) as unknown as () => () => void;
    expect(() => sdk.bindings.effect(body)).toThrow(new TypeError('Application effect must return its cleanup'));
    // Nobody knows what it began, so the application can't be called clean.
    expect(await sdk.shutdown()).toMatchObject({ status: 'failed' });
  });

  test('show their first later failure in the last report', async () => {
    const { sdk } = await start();
    // Takes the effect's report function out of the body, so that the test can fail the effect
    // after it has begun.
    let fail: (error: unknown) => void = nothing;
    sdk.bindings.effect((report) => {
      fail = report;
      return nothing;
    });
    fail(new Error('Lost the network'));
    // Only the first failure counts; this one must not appear in the report.
    fail(new Error('Again'));
    expect((await sdk.shutdown()).errors).toEqual([new Error('Lost the network')]);
  });

  test('that could not stop are stopped again by the next shutdown', async () => {
    const { sdk } = await start();
    // Rejects on the first call and resolves on later ones, so the first shutdown fails and the
    // second one completes by calling the same cleanup again.
    const off = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error('Busy')).mockResolvedValue();
    sdk.bindings.effect(() => off);
    const failure = new AggregateError([new Error('Busy')], 'Application effects have not stopped');
    expect((await sdk.shutdown()).errors).toEqual([failure]);
    expect(await sdk.shutdown()).toMatchObject({ status: 'completed' });
  });
});

describe('the server API', () => {
  // One mock serves both the top level and `chat`, so its list of calls shows the order across
  // both. `isRefusal` takes no record of parameters, and `version` is no function: both have to
  // come through unchanged.
  function createApi() {
    const request = vi.fn<(parameters: { serverUrl: string; id: number }, more?: string) => string>(() => 'answer');
    return { request, chat: { request }, isRefusal: (error: unknown) => error instanceof TypeError, version: 4 };
  }

  test('is called at the current server', async () => {
    const { sdk } = createRecordingApplication();
    const serverUrl = observable.box('');
    const serverApi = createApi();
    const api = sdk.bindings.bindServerApi({ serverApi, getServerUrl: () => serverUrl.get() });
    // A binding may be created before the start, but its guarded calls throw until the application
    // is active.
    expect(() => api.getServerUrl()).toThrow('Application SDK binding is closed');
    await sdk.start();
    const missing = 'serverUrl is not set. Call setServerUrl(serverUrl) before request.';
    expect(() => api.getServerUrl()).toThrow(new Error(missing));
    // The message names only the last property, `request`, and not the path through `chat`.
    expect(() => api.chat.request({ id: 1 })).toThrow(new Error(`${missing} Property: request.`));
    // An error is not a plain record, so it is passed on as it is and no address is asked for,
    // although none is set yet.
    expect(api.isRefusal(new TypeError('No server'))).toBe(true);

    set(serverUrl, 'a.example');
    // The address is spread in after the caller's parameters and so wins over the `serverUrl`
    // given here. Further arguments are passed on untouched.
    expect(api.request({ id: 2, serverUrl: 'ignored.example' }, 'more')).toBe('answer');
    api.atServerUrl('b.example').chat.request({ id: 3 });
    expect(serverApi.request.mock.calls).toEqual([
      [{ id: 2, serverUrl: 'a.example' }, 'more'],
      [{ id: 3, serverUrl: 'b.example' }],
    ]);
    expect(api.atServerUrl('b.example').getServerUrl()).toBe('b.example');
    // The binding's additions, such as `atServerUrl`, can be read but are not listed: the keys are
    // those of the API itself.
    expect(Object.keys(api)).toEqual(['request', 'chat', 'isRefusal', 'version']);
    // Nested views are cached for each object, so reading `chat` twice gives the same one.
    expect([api.version, api.chat === api.chat]).toEqual([4, true]);

    await sdk.shutdown();
    expect(() => api.request({ id: 4 })).toThrow('Application SDK binding is closed');
  });

  test('keeps its classes and its own receivers', async () => {
    const { sdk } = await start();
    class Authorizer {
      constructor(readonly name: string) {}
    }
    class Api {
      Authorizer = Authorizer;
      private readonly answer = 'own state';
      ask(_parameters: { serverUrl: string }) {
        return this.answer;
      }
    }
    const api = sdk.bindings.bindServerApi({ serverApi: new Api(), getServerUrl: () => 'a.example' });
    // The proxy around a function changes only plain calls, so `new` reaches the class itself.
    expect(new api.Authorizer('Ann')).toEqual(new Authorizer('Ann'));
    // An empty record is enough, as the address is added to it. The method then runs with the
    // original object as `this`.
    expect(api.ask({})).toBe('own state');
  });
});

describe('a bound store', () => {
  test('is destroyed once and leaves its reference', async () => {
    const { sdk } = await start();
    const reference = sdk.bindings.createStoreReference<{ destroy(): string }>('Contacts');
    expect(() => reference.require()).toThrow('Contacts has not been created or its context is closed');
    const destroy = vi.fn<() => string>(() => 'gone');
    const store = sdk.bindings.bindStore(reference, { destroy });
    expect(reference.require()).toBe(store);
    // The second call returns the kept result of the first without reaching the mock again.
    expect([store.destroy(), store.destroy()]).toEqual(['gone', 'gone']);
    expect(reference.get()).toBeUndefined();
    await sdk.shutdown();
    expect(destroy).toHaveBeenCalledOnce();
    expect(() => sdk.bindings.bindStore(reference, { destroy })).toThrow('Application SDK binding is not active');
  });

  test('has to allow it', async () => {
    const { sdk } = await start();
    const reference = sdk.bindings.createStoreReference<{ destroy(): void }>('Contacts');
    // Freezing makes the own `destroy` neither writable nor configurable, which leaves no way to
    // replace it.
    expect(() => sdk.bindings.bindStore(reference, Object.freeze({ destroy: nothing }))).toThrow(
      'Store destroy cannot be bound: its descriptor does not allow replacement',
    );
  });
});

test('whenAlways hears of each change to something', async () => {
  const { sdk } = await start();
  const room = observable.box<string | undefined>('first');
  const effect = vi.fn<(room: string | undefined) => void>();
  const end = sdk.bindings.whenAlways(() => room.get(), effect);
  for (const name of ['second', undefined, 'third']) set(room, name);
  end();
  set(room, 'fourth');
  // The value present at creation is not reported, `undefined` is skipped, and nothing arrives
  // after the end.
  expect(effect.mock.calls).toEqual([['second'], ['third']]);
});

test('a reaction that fails later ends and shows in the last report', async () => {
  const { sdk } = await start();
  const count = observable.box(0);
  const effect = vi.fn<() => void>(() => {
    throw new Error('No room');
  });
  sdk.bindings.whenAlways(() => count.get(), effect);
  set(count, 1);
  // The change to 1 made the effect throw and ended the reaction, so the change to 2 finds nobody
  // listening.
  set(count, 2);
  expect(effect).toHaveBeenCalledOnce();
  expect((await sdk.shutdown()).errors).toEqual([new Error('No room')]);
});

test('a reaction guard starts, restarts and stops what it controls', async () => {
  const { sdk } = await start();
  const [isAllowed, key] = [observable.box(false), observable.box('Ann')];
  const calls: string[] = [];
  const guard = sdk.bindings.reactionGuard(() => isAllowed.get(), { getKey: () => key.get() })({
    start: () => calls.push('start'),
    stop: () => calls.push('stop'),
  });
  // The first verdict is a refusal, and it calls `stop` although nothing was started.
  expect(calls.splice(0)).toEqual(['stop']);
  set(key, 'Bo');
  set(isAllowed, true);
  set(key, 'Cy');
  // The key 'Bo' came during a refusal and caused nothing. Allowing then starts with 'Bo', and
  // 'Cy' differs from it; without a `restart` of its own, the controlled object gets a stop and a
  // start.
  expect(calls.splice(0)).toEqual(['start', 'stop', 'start']);
  guard.stop();
  guard.start();
  expect(calls.splice(0)).toEqual(['stop', 'start']);

  const handle = sdk.lifecycle.suspend();
  await handle.prepared;
  expect(calls.splice(0)).toEqual(['stop']);
  await handle.resume();
  expect(calls.splice(0)).toEqual(['start']);
  guard.dispose();
  set(key, 'Di');
  // The one stop comes from `dispose`, as the controlled object has no `dispose` of its own. The
  // new key comes too late to cause a restart.
  expect(calls).toEqual(['stop']);
  expect(() => guard.start()).toThrow('Application SDK reaction guard is not active');
});

describe('waiting for a condition', () => {
  // With fake timers, a wait that ends on the next turn stays open until the test runs the timers.
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(() => {
    vi.useRealTimers();
  });
  const canceled = expect.objectContaining({
    id: 'ERROR_CANCELED',
    message: 'Application SDK condition wait canceled',
  });

  test('ends one turn after the condition holds, or at once', async () => {
    const { sdk } = await start();
    const isReady = observable.box(false);
    const done: string[] = [];
    void sdk.bindings.waitFor(() => isReady.get()).promise.then(() => done.push('next turn'));
    void sdk.bindings.waitFor(() => isReady.get(), { nextTick: false }).promise.then(() => done.push('at once'));
    set(isReady, true);
    // Lets promise callbacks run, but no timers: only the wait without `nextTick` can be done by
    // now.
    await Promise.resolve();
    expect(done).toEqual(['at once']);
    await vi.runAllTimersAsync();
    expect(done).toEqual(['at once', 'next turn']);
  });

  test('is given up by the caller, by a pause and with the application', async () => {
    const { sdk } = await start();
    const wait = () => sdk.bindings.waitFor(() => false);
    const own = wait();
    own.abort();
    await expect(own.promise).rejects.toEqual(canceled);
    const paused = wait();
    const handle = sdk.lifecycle.suspend();
    // The pause itself rejects the wait; no resume is needed for it.
    await expect(paused.promise).rejects.toEqual(canceled);
    await handle.prepared;
    await handle.resume();
    const last = wait();
    await sdk.shutdown();
    await expect(last.promise).rejects.toEqual(canceled);
  });

  test('fails with the condition', async () => {
    const { sdk } = await start();
    // The condition throws when it is first read, and the error reaches the caller through the
    // promise instead of being thrown here.
    const wait = sdk.bindings.waitFor(() => {
      throw new Error('No store');
    });
    await expect(wait.promise).rejects.toThrow('No store');
  });
});

test('what is created during a shutdown stops at once', async () => {
  const { sdk } = await start();
  const isSaved = createDeferred();
  // Keeps the shutdown open until the test resolves it, which leaves time to try a new effect in
  // the middle. Without the resolve below, awaiting the shutdown would never end.
  sdk.lifecycle.onShutdown(() => isSaved.promise);
  const shutdown = sdk.shutdown();
  const on = vi.fn<() => () => void>(() => nothing);
  expect(() => sdk.bindings.effect(on)).toThrow('Application SDK is closed or suspended');
  isSaved.resolve();
  expect(await shutdown).toMatchObject({ status: 'completed' });
  expect(on).not.toHaveBeenCalled();
});
