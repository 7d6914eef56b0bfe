/*
 * Exercises the store reactions and the retry back-off against a fake clock and a server that
 * answers on command. The tests change a model or an observable box, let a stated time pass,
 * settle a request and compare requests, logs or model state with exact values. The helpers that
 * build a reaction with its model and server also start it, so the first request is already
 * waiting when they return. The order of passing time and answering matters, because an answer
 * goes to whichever request is newest at that moment.
 */
import { createCancelError, isCancelError, type AbortableRequest } from '@pelora/async';
import { deferred, type Deferred } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { types } from 'mobx-state-tree';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createPaginatedDataModel, createSyncedDataModel } from '../sync/dataModels';
import { resolveSetter } from '../tree/setters';
import { treeEventFilters } from '../tree/treeEventFilters';
import { PaginationSyncReaction, type Page, type PageRequest } from './PaginationSyncReaction';
import { RetryBackoff } from './RetryBackoff';
import { SelectionReaction, type SelectionResult } from './SelectionReaction';
import { SelectionSyncReaction } from './SelectionSyncReaction';
import { StoreReaction } from './StoreReaction';
import { SyncWithRetryReaction, type SyncedData } from './SyncWithRetryReaction';

// The longest test covers 150 pauses of 2 s, five minutes in all. Date is faked too, which the
// back-off test needs to measure its pauses.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Lets `ms` pass, and with it every promise continuation that is due. */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** A server that answers when the test says so; an aborted request rejects with the cancel error. */
class FakeServer<Parameters, Answer> {
  /**
   * Keeps settled and aborted requests too, in the order they were made, so a test can count them
   * or answer an old one late.
   */
  readonly requests: { parameters: Parameters; answer: Deferred<Answer> }[] = [];

  readonly getData = (parameters: Parameters): AbortableRequest<Answer> => {
    const answer = deferred<Answer>();
    this.requests.push({ parameters, answer });
    // Rejects the same deferred that an answer would resolve, so an answer after an abort changes
    // nothing: a promise settles once.
    return { promise: answer.promise, abort: () => answer.reject(createCancelError()) };
  };

  get asked(): Parameters[] {
    return this.requests.map(({ parameters }) => parameters);
  }

  async answer(answer: Answer): Promise<void> {
    // Takes the newest request and throws when none has been made; the pass afterwards lets the
    // reaction handle the answer before the test goes on.
    this.requests.at(-1)!.answer.resolve(answer);
    await pass();
  }

  async fail(error: unknown = new Error('offline')): Promise<void> {
    this.requests.at(-1)!.answer.reject(error);
    await pass();
  }
}

test('a reaction that is restarted from its own end runs once, and one stopped from its own start not at all', () => {
  const log: string[] = [];
  class Restless extends StoreReaction {
    onStart = () => {};
    protected run() {
      log.push('run');
      this.onStart();
      return () => log.push('end');
    }
  }
  const reaction = new Restless({});
  reaction.start();
  reaction.addDisposer(() => reaction.start());
  // This start runs the disposers, one of which starts the reaction again. The outer start then
  // finds stopGeneration at 3 instead of its own 2 and leaves, so only one new run is logged.
  reaction.start();
  expect(log).toEqual(['run', 'end', 'run']);
  // Now the stop comes from inside run, before its end has been handed over. The start sees
  // isRunning false and calls the end itself, which gives the third 'end'; the final stop finds
  // nothing left to do.
  reaction.onStart = () => reaction.stop();
  reaction.start();
  reaction.stop();
  expect(log).toEqual(['run', 'end', 'run', 'end', 'run', 'end']);
});

class CameraReaction extends SelectionReaction<object, string> {
  readonly camera = observable.box<string | undefined>('built-in');
  readonly log: string[] = [];

  choose(name: string | undefined) {
    runInAction(() => this.camera.set(name));
  }
  protected getSelection() {
    return this.camera.get();
  }
  protected apply(name: string) {
    this.log.push(`apply ${name}`);
    if (name === 'cancelled') throw createCancelError();
  }
  protected override onSuccess(_value: void, name: string) {
    // The apply itself went through here; the throw shows that a failing onSuccess also makes the
    // outcome 'failed'.
    if (name === 'unusable') throw new Error(name);
  }
  protected override onError({ selection }: { selection: string }) {
    this.log.push(`error ${selection}`);
  }
  protected override onFinally({ outcome }: SelectionResult<string, void>) {
    this.log.push(outcome);
  }
  protected override onRelease(name: string) {
    this.log.push(`release ${name}`);
  }
}

test('only the last selection of a burst is applied, and it is released when nothing is selected', async () => {
  const reaction = new CameraReaction({}, { delayMs: 500 });
  reaction.start();
  await pass(1000);
  expect(reaction.log).toEqual([]); // the selection found at the start waits for a change

  // Each choice is an action of its own, so there are three changes, but they fall within the 500
  // ms delay and only the last is applied.
  for (const name of ['a', 'b', 'unusable']) reaction.choose(name);
  await pass(500);
  reaction.choose('cancelled');
  await pass(500);
  // No time passes before the log is compared, so the release doesn't wait for the delay. The stop
  // right after it adds no second release.
  reaction.choose(undefined);
  reaction.stop();
  expect(reaction.log).toEqual([
    'apply unusable',
    'error unusable',
    'failed',
    'apply cancelled',
    'cancelled',
    'release cancelled',
  ]);
});

const Names = types.model({ list: types.array(types.string) }).actions((self) => ({
  // Appends, so a page that is written twice would show up twice in the list.
  fill(names: string[]) {
    self.list.push(...names);
  },
  reset() {
    self.list.clear();
  },
}));

function createListReaction(options: ConstructorParameters<typeof PaginationSyncReaction>[1]) {
  const server = new FakeServer<PageRequest, Page<string>>();
  const instance = createPaginatedDataModel(Names).create({});
  const coreApi = { hideAllNotifications: vi.fn(), showFailedNotifications: vi.fn() };
  const dependencies = { serverApi: { getData: server.getData, hasAbortedError: isCancelError }, coreApi };
  const reaction = new PaginationSyncReaction({ instance, dependencies }, options);
  reaction.start();
  return { server, instance, coreApi, reaction };
}

test('a list gathers pages until it has enough, and goes on from there when more is asked for', async () => {
  const { server, instance, coreApi } = createListReaction({ limit: 2, minSize: 3 });
  const offsets = () => server.asked.map(({ offset }) => offset);
  // Two items are fewer than minSize 3, so the list stays empty and loading while the next page is
  // fetched from offset 2; with four items both pages are in the list.
  await server.answer({ data: ['a', 'b'], isNextPageAvailable: true });
  expect([instance.isInitialLoading, instance.data.list.length]).toEqual([true, 0]);
  await server.answer({ data: ['c', 'd'], isNextPageAvailable: true });
  expect([instance.isSynced, instance.data.list.join(''), offsets()]).toEqual([true, 'abcd', [0, 2]]);

  instance.setLoadMoreInProgress();
  // The failure doesn't move the offset: the next setLoadMoreInProgress asks for the same page,
  // hence the 4 twice in the offsets.
  await server.fail();
  expect([instance.isLoadMoreError, coreApi.showFailedNotifications.mock.calls.length]).toEqual([true, 1]);
  instance.setLoadMoreInProgress();
  await server.answer({ data: ['e'], isNextPageAvailable: false });
  expect([instance.data.list.join(''), instance.isLoadMoreAvailable, offsets()]).toEqual([
    'abcde',
    false,
    [0, 2, 4, 4],
  ]);
});

test('a page that the model failed to take comes again with the next one', async () => {
  const { server, instance } = createListReaction({ limit: 2 });
  const refuse = () => {
    // Removes itself first, so that only the first fill fails and the second can go through.
    stopRefusing();
    throw new Error('not now');
  };
  const stopRefusing = treeEventFilters.onMiddleware(instance, refuse, { actionName: 'fill', type: 'action' });
  await server.answer({ data: ['a', 'b'], isNextPageAvailable: true });
  expect(instance.isSyncRetry).toBe(true);
  await pass(2000);
  // The refused 'a' and 'b' aren't lost: the retry brings only 'c', and the list still ends as
  // 'abc'.
  await server.answer({ data: ['c'], isNextPageAvailable: false });
  expect([instance.isSynced, instance.data.list.join('')]).toEqual([true, 'abc']);
});

test('a search that changes during a load drops the load, once the typing has stopped', async () => {
  const { server, instance, reaction } = createListReaction({ searchDebounceMs: 300 });
  const searches = () => server.asked.map(({ search }) => search);
  // Each text follows 299 ms after the one before, 1 ms short of the debounce, so it restarts the
  // wait. The request goes out 300 ms after the last text, without its trailing space.
  for (const text of ['a', 'an', 'ann ']) {
    instance.setSearchQuery(text);
    await pass(299);
  }
  expect(searches()).toEqual(['']);
  await pass(1);
  expect(searches()).toEqual(['', 'ann']);
  // Answers the first request late on purpose: 'everybody' must not reach the list, which belongs
  // to the search 'ann' by now.
  server.requests[0]!.answer.resolve({ data: ['everybody'], isNextPageAvailable: true });
  await server.answer({ data: ['Ann'], isNextPageAvailable: false });
  expect([instance.data.list.join(), instance.appliedSearch]).toEqual(['Ann', 'ann']);

  // When the wait ends, the query is back at the applied search, so no third request is made.
  instance.setSearchQuery('anna');
  instance.setSearchQuery('ann');
  await pass(300);
  expect(searches()).toHaveLength(2);

  instance.setSearchQuery('bo');
  await pass(300);
  // Stopped while the request for 'bo' is open: its answer isn't written, and the result of 'ann'
  // is already gone.
  reaction.stop();
  await server.answer({ data: ['Bo'], isNextPageAvailable: false });
  expect(instance.data.list.length).toBe(0);
});

test('a list that never loads is tried 151 times, 2 s apart', async () => {
  const { server, instance } = createListReaction({});
  await server.fail();
  expect(instance.isSyncRetry).toBe(true);
  for (let retry = 1; retry <= 150; retry += 1) {
    // In round 1 there is still one request at 1999 ms, and the second comes at 2000 ms. The first
    // request and 150 retries make 151.
    await pass(1999);
    expect(server.requests).toHaveLength(retry);
    await pass(1);
    await server.fail(new Error(`failure ${retry}`));
  }
  await pass(10_000);
  expect([server.requests.length, instance.isSyncError, String(instance.error)]).toEqual([
    151,
    true,
    'Error: failure 150',
  ]);
});

function createProfileReaction(maxRetryCount: number) {
  const Profile = types.model({ name: '' }).actions((self) => ({
    fill(name: string) {
      if (name === 'unreadable') throw new Error(name);
      self.name = name;
    },
  }));
  const server = new FakeServer<void, SyncedData<string>>();
  // The reaction reads isSaveInProgress from the instance before it writes pushed data, so the
  // synced model gets that field added.
  const Model = types.compose(
    createSyncedDataModel(Profile),
    types
      .model({ isSaveInProgress: false })
      .actions((self) => ({ setSaveInProgress: resolveSetter(self)('isSaveInProgress') })),
  );
  const instance = Model.create({});
  const endOfPushes = vi.fn();
  const subscribeData = vi.fn((_push: (data: SyncedData<string>) => void) => endOfPushes);
  const dependencies = { serverApi: { getData: () => server.getData() } };
  const reaction = new SyncWithRetryReaction({ instance, dependencies }, { maxRetryCount, subscribeData });
  reaction.start();
  return { server, instance, reaction, subscribeData, endOfPushes };
}

test('loaded data is followed by pushed data, except while a save runs', async () => {
  const { server, instance, reaction, subscribeData, endOfPushes } = createProfileReaction(2);
  await server.fail();
  await pass(2000);
  await server.answer({ state: 'unreadable' }); // what the model can't take counts as a failure
  expect(instance.isSyncRetry).toBe(true);
  await pass(2000);
  await server.answer({ state: 'Ann' });
  expect([instance.isSynced, instance.data.name]).toEqual([true, 'Ann']);

  const push = subscribeData.mock.calls[0]![0];
  push({ state: 'Anna' });
  instance.setSaveInProgress(true);
  // A push during a save is dropped and not queued, so this name won't appear after the save
  // either.
  push({ state: 'Joanna' });
  expect(instance.data.name).toBe('Anna');
  reaction.stop();
  // One subscription despite three requests: the refused write threw before the reaction got as
  // far as subscribing.
  expect([subscribeData.mock.calls.length, endOfPushes.mock.calls.length]).toEqual([1, 1]);
});

test('without retries the first failure is final, and a restart drops the answer of the run before it', async () => {
  const { server, instance, reaction } = createProfileReaction(0);
  const [first] = server.requests;
  reaction.start();
  // The restart has already aborted this request, so the answer changes nothing, and the cancel
  // rejection is ignored because its operation id is no longer current.
  first!.answer.resolve({ state: 'stale' });
  await pass();
  expect([instance.isSyncInProgress, instance.data.name]).toEqual([true, '']);
  // The model's error stays undefined because SyncWithRetryReaction calls setSyncError without the
  // error it got.
  await server.fail();
  expect([instance.isSyncError, instance.error]).toEqual([true, undefined]);
});

test('the pauses of a back-off grow up to their limit, and a reset starts them over', async () => {
  const backoff = new RetryBackoff();
  const measure = async () => {
    const start = Date.now();
    let end = start;
    backoff.schedule(() => (end = Date.now()));
    await vi.runAllTimersAsync();
    return end - start;
  };
  const waits: number[] = [];
  for (let index = 0; index < 9; index += 1) waits.push(await measure());
  // From the third on, each pause is the sum of the two before it (2000 + 4000 = 6000), until
  // 16,000 + 26,000 = 42,000 is cut to the limit of 30,000.
  expect(waits).toEqual([2000, 2000, 4000, 6000, 10_000, 16_000, 26_000, 30_000, 30_000]);
  backoff.reset();
  expect(await measure()).toBe(2000);
});

// The last value is one more than a timer's largest delay, a signed 32-bit number; a longer delay
// would not be waited for.
test.each([0, -1, Infinity, Number.NaN, 2_147_483_648])(
  'a back-off refuses a pause of %s ms',
  (initialRetryDelayMs) => {
    expect(() => new RetryBackoff({ initialRetryDelayMs })).toThrow(
      new RangeError('Retry delays must be finite positive numbers not exceeding 2147483647 ms'),
    );
  },
);

test('the data of a selection is requested until it comes, and a new selection starts over', async () => {
  const server = new FakeServer<string, string>();
  const room = observable.box<string | undefined>('1');
  const log: string[] = [];
  class RoomReaction extends SelectionSyncReaction<object, string, string> {
    protected getSelection() {
      return room.get();
    }
    protected request(selection: string) {
      return server.getData(selection);
    }
    protected onSuccess(value: string, selection: string) {
      log.push(`${selection}: ${value}`);
    }
    protected override onRetry(_error: unknown, selection: string) {
      log.push(`${selection} fails`);
    }
    protected override onReset() {
      log.push('reset');
    }
  }
  const reaction = new RoomReaction({});
  const choose = (id: string | undefined) => runInAction(() => room.set(id));
  reaction.start();
  await pass();
  await server.fail();
  await pass(2000);
  await server.fail();
  // Both changes are noticed, each with a reset, but a request starts a moment after its change,
  // so '2' is replaced before it is asked for.
  choose('2');
  choose('3');
  await pass(60_000);
  expect(server.asked).toEqual(['1', '1', '3']); // neither a retry of the old one nor a request for the passing one
  await server.answer('hello');
  choose(undefined);
  choose('4');
  await pass();
  reaction.stop();
  await server.answer('too late');
  // The resets belong to '1', '2', '3', the empty selection, '4' and the stop, in that order; the
  // late answer to '4' leaves no entry.
  expect(log).toEqual(['reset', '1 fails', '1 fails', 'reset', 'reset', '3: hello', 'reset', 'reset', 'reset']);
});
