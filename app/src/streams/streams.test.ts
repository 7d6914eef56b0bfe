/*
 * Checks the store of streams and three behaviours around it: polling the list, reporting what is
 * watched, and moving somebody from a call to a stream. The behaviours get a real store, but
 * server functions that the tests answer themselves. Time is fake, so nothing happens until a test
 * advances it; advancing by 0 lets pending promises and due timers run. Several expectations count
 * requests since the start of the test, so their numbers depend on the steps before them.
 */
import { EventEmitter } from 'node:events';

import type { StreamWithPreview } from '@pelora/vcs-api';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import { defineMoveParticipantToStreamFromConference } from './behaviours/defineMoveParticipantToStreamFromConference';
import { defineRequestWebcastStatus } from './behaviours/defineRequestWebcastStatus';
import { RequestUpdateStreams } from './behaviours/RequestUpdateStreams';
import { StreamsStoreModel } from './store/StreamsStoreModel';

/**
 * Milliseconds of fake time. It is handed to the behaviours as `requestInterval`, so the tests can
 * count in whole polls.
 */
const INTERVAL = 1000;

/**
 * The address repeats the id so that it is not empty, because the store treats a stream without
 * `src` differently.
 */
const toFields = (id: string, online = 0) => ({
  id,
  number: id,
  description: id,
  preview: '',
  src: id,
  time: 0,
  duration: 0,
  online,
});

function createStore(...ids: string[]) {
  const store = StreamsStoreModel.create();
  store.setAvailableAndUpdateStreams(ids.map((id) => toFields(id)));
  return store;
}

beforeEach(() => void vi.useFakeTimers());
// Restoring the mocks also gives back `URL.revokeObjectURL`, which the tests of the list replace.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the store', () => {
  test('previous and next stop at the ends, and a stream that leaves the list is no longer watched', () => {
    const store = createStore('a', 'b');
    // With nothing watched, next has no place to start from and must not pick a stream.
    store.toNext();
    expect(store.isActiveStream).toBe(false);
    store.activateStream('a');
    store.toPrev();
    expect([store.activeStream?.id, store.hasPrevStream, store.hasNextStream]).toEqual(['a', false, true]);
    // The first step goes from "a" to "b"; the second finds no further stream and stays there.
    store.toNext();
    store.toNext();
    expect([store.activeStream?.id, store.hasPrevStream, store.hasNextStream]).toEqual(['b', true, false]);

    // "b" was watched and is missing here, so watching ends. The list goes in as c, a and is read
    // as a, c: the order of the answer is not the order kept.
    store.setAvailableAndUpdateStreams([toFields('c'), toFields('a')]);
    expect([store.isActiveStream, store.allStreams.map(({ id }) => id)]).toEqual([false, ['a', 'c']]);
  });

  test('a stream without an address is not offered, but goes on for whoever watches it', () => {
    const store = createStore('a', 'b');
    store.activateStream('a');
    // All three come without an address. The watched "a" keeps its earlier `src` yet takes the new
    // count of 5, and only two of the three are listed.
    store.setAvailableAndUpdateStreams(['a', 'b', 'c'].map((id) => ({ ...toFields(id, 5), src: '' })));
    expect([store.activeStream, store.allStreams.length]).toMatchObject([{ src: 'a', online: 5 }, 2]);
  });

  test('a pause goes along to the next stream, unless the earlier one had ended, and is over with the visit', () => {
    const store = createStore('a', 'b', 'c');
    store.activateStream('a');
    store.pause();
    store.toNext();
    expect(store.isPlaying).toBe(false);
    // Leaving forgets the pause, so the same stream plays when it is opened again.
    store.deactivateStream();
    store.activateStream('a');
    expect(store.isPlaying).toBe(true);
    // `true` marks a stream that has ended, not one that the user paused, so the next one plays.
    store.pause(true);
    store.toNext();
    expect(store.isPlaying).toBe(true);
  });

  // `index` counts in `heights`, lowest first, while `offered` runs from the highest down: with
  // four heights 720 has index 2 but stands second in the offer, and 480 is left out. A single
  // height leaves nothing to choose, hence the empty offer and -1.
  test.each([
    { heights: [240, 480, 720, 1080], offered: ['1080p', '720p', '240p'], index: 2 },
    { heights: [180, 360, 720], offered: ['720p', '360p'], index: 2 },
    { heights: [720], offered: [], index: -1 },
  ])('of $heights it offers $offered, and 720p stays level $index after a poll', ({ heights, offered, index }) => {
    const store = createStore('a');
    store.allStreams[0]!.setResolutions(heights.map((height) => ({ height })));
    // -1 means that no level has been chosen yet.
    expect(store.allStreams[0]!.currentResolutionIndex).toBe(-1);
    store.allStreams[0]!.setCurrentResolution720();
    // The poll brings the same id again. It must update `online` without dropping the heights or
    // the chosen level.
    store.setAvailableAndUpdateStreams([toFields('a', 5)]);
    const { availableResolutionsReversed, currentResolutionIndex, online } = store.allStreams[0]!;
    expect([availableResolutionsReversed, currentResolutionIndex, online]).toEqual([offered, index, 5]);
  });
});

describe('the list', () => {
  // Starts an updater whose requests stay open until the test settles them. `requests` keeps them
  // in order, so its length is the number of polls so far and an older one can still be answered
  // after a newer one.
  function startUpdater() {
    const streamsStore = StreamsStoreModel.create();
    // Observable, so that the updater can react to a change at once and need not wait for its next
    // poll.
    const page = observable({ isVisible: true, hasCall: false });
    const requests: { resolve(streams: StreamWithPreview[]): void; reject(error: Error): void }[] = [];
    const revoke = vi.spyOn(URL, 'revokeObjectURL').mockReturnValue();
    const updater = new RequestUpdateStreams({
      streamsStore,
      appStateStore: page,
      connectionStateStore: { state: { hasCallActive: () => page.hasCall } },
      serverApi: {
        requestStreamsWithPreview: () => new Promise((resolve, reject) => requests.push({ resolve, reject })),
      },
      requestInterval: INTERVAL,
    });
    updater.start();
    // Runs even when an expectation fails, so no timer of this updater outlives its test.
    onTestFinished(() => updater.stop());
    return {
      streamsStore,
      requests,
      listRevoked: () => revoke.mock.calls.flat(),
      async change(values: Partial<typeof page>) {
        // One action for all values, so that reactions see them together and never a half-made
        // change.
        runInAction(() => Object.assign(page, values));
        await vi.advanceTimersByTimeAsync(0);
      },
      async answer(preview: string, at = -1) {
        // Lets a request that is due be made first; otherwise `at(-1)` could pick the one before
        // it.
        await vi.advanceTimersByTimeAsync(0);
        const stream = { number: '1', description: '', online: true, hls: { src: 'hls' }, time: 0, duration: 0 };
        requests.at(at)!.resolve([{ ...stream, preview }]);
        await vi.advanceTimersByTimeAsync(0);
      },
    };
  }

  test('is polled while it is of use, and every preview that is done with is freed', async () => {
    const { streamsStore, requests, answer, change, listRevoked } = startUpdater();
    expect(streamsStore.isRequested).toBe(true);
    await answer('first');
    expect(streamsStore.allStreams).toMatchObject([{ id: '1', src: 'hls', online: 1, preview: 'first' }]);

    // Watching keeps the poll going in a hidden window, so a second request follows. Its preview
    // replaces "first", which is then freed.
    streamsStore.activateStream('1');
    await change({ isVisible: false });
    await vi.advanceTimersByTimeAsync(INTERVAL);
    await answer('second');
    expect([requests.length, listRevoked()]).toEqual([2, ['first']]);

    // The third request is left open. With the window hidden and nothing watched, the list is
    // emptied and a further interval brings no fourth.
    await vi.advanceTimersByTimeAsync(INTERVAL);
    streamsStore.deactivateStream();
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect([requests.length, streamsStore.isEmptyStreams]).toEqual([3, true]);

    // Showing the window makes request four. The answer to request three, at index 2, comes after
    // that: it must not fill the list, but its preview still has to be freed.
    await change({ isVisible: true });
    await answer('too late', 2);
    expect([requests.length, streamsStore.isEmptyStreams]).toEqual([4, true]);
    expect(listRevoked()).toEqual(['first', 'second', 'too late']);
  });

  test('a stream that is awaited is asked for at once, also from a hidden window, and for one list only', async () => {
    const { streamsStore, requests, answer, change } = startUpdater();
    await answer('first');
    // No interval has passed, so the second request is due to the waiting alone. Its answer lacks
    // "new", and nothing is watched.
    streamsStore.awaitStream('new');
    await answer('without it');
    expect([requests.length, streamsStore.isActiveStream]).toEqual([2, false]);

    await change({ isVisible: false });
    streamsStore.awaitStream('1');
    await answer('with it');
    expect([requests.length, streamsStore.activeStream?.id]).toEqual([3, '1']);

    // Hidden and unwatched, five intervals pass without a request; awaiting then makes the fourth.
    // Its failure ends the waiting too, so the next five intervals add none.
    streamsStore.deactivateStream();
    await vi.advanceTimersByTimeAsync(5 * INTERVAL);
    streamsStore.awaitStream('1');
    await vi.advanceTimersByTimeAsync(0);
    requests.at(-1)!.reject(new Error('away'));
    await vi.advanceTimersByTimeAsync(5 * INTERVAL);
    expect([requests.length, streamsStore.awaitedStreamId]).toEqual([4, undefined]);
  });

  test('failures leave what is watched alone; else the second in a row empties it, and a new reason asks at once', async () => {
    const { streamsStore, requests, answer, change } = startUpdater();
    const fail = async () => {
      requests.at(-1)!.reject(new Error('away'));
      await vi.advanceTimersByTimeAsync(0);
    };
    await answer('first');
    streamsStore.activateStream('1');
    // Three polls fail in a row after the one that succeeded, which makes four requests. The list
    // survives because its stream is being watched.
    for (let failures = 1; failures <= 3; failures += 1) {
      await vi.advanceTimersByTimeAsync(INTERVAL);
      await fail();
    }
    expect([requests.length, streamsStore.isEmptyStreams, streamsStore.isActiveStream]).toEqual([4, false, true]);

    // Leaving the stream is a new reason to ask, so request five comes without an interval. Now
    // that nobody watches, its failure leaves the list empty.
    streamsStore.deactivateStream();
    await fail();
    expect([requests.length, streamsStore.isEmptyStreams]).toEqual([5, true]);

    // Checks the edge of the interval: after 999 ms there are still five requests, and the last
    // millisecond brings the sixth.
    await vi.advanceTimersByTimeAsync(INTERVAL - 1);
    expect([requests.length, streamsStore.isNotAvailable]).toEqual([5, true]);
    await vi.advanceTimersByTimeAsync(1);
    await fail();
    // The call brings request seven at once. Its success starts the count of failures afresh, so
    // the single failure of request eight does not empty the list.
    await change({ hasCall: true });
    await answer('second');
    expect([requests.length, streamsStore.isEmptyStreams]).toEqual([7, false]);
    await vi.advanceTimersByTimeAsync(INTERVAL);
    await fail();
    expect([requests.length, streamsStore.isEmptyStreams]).toEqual([8, false]);
  });
});

test('reports follow the watched stream, come seldom from a hidden window, and go on after a failure', async () => {
  const streamsStore = createStore('a', 'b');
  const appStateStore = { isReadyApp: false };
  const requestWebcastStatus = vi.fn<(call: { conference: string }) => Promise<void>>().mockResolvedValue();
  const reporter = defineRequestWebcastStatus({
    streamsStore,
    appStateStore,
    serverApi: { requestWebcastStatus },
    requestInterval: INTERVAL,
  });
  // Returns all reports since the start as one string, which shows both their number and their
  // order: "aab" is two for "a" and then one for "b".
  const readReportsAfter = async (intervals: number) => {
    await vi.advanceTimersByTimeAsync(intervals * INTERVAL);
    return requestWebcastStatus.mock.calls.map(([{ conference }]) => conference).join('');
  };
  reporter.start();
  onTestFinished(() => reporter.stop());

  streamsStore.activateStream('a');
  // While `isReadyApp` is false, three intervals give two reports; below, a single interval gives
  // two once it is true.
  expect(await readReportsAfter(3)).toBe('aa');
  appStateStore.isReadyApp = true;
  streamsStore.toNext();
  expect(await readReportsAfter(1)).toBe('aabb');
  // Rejects only the next report. Two more are still counted, so the failed one did not stop the
  // series.
  requestWebcastStatus.mockRejectedValueOnce(new Error('away'));
  expect(await readReportsAfter(2)).toBe('aabbbb');
  streamsStore.toPrev();
  // Zero intervals: a change of stream is reported at once, without waiting for the next turn.
  expect(await readReportsAfter(0)).toBe('aabbbba');
  streamsStore.deactivateStream();
  expect(await readReportsAfter(5)).toBe('aabbbba');
});

// `room` is where the call is, and `conference` is what the event names, the same as `room` if
// left out. `watched` is the id expected in the end, in the spelling of the list: both "Hall" and
// "HALL" lead to "Hall". An event for "a" during a call in "b" changes nothing.
test.each([
  { when: 'from its call', room: 'a', watched: 'a' },
  { when: 'from a call whose broadcast has just begun', room: 'new', watched: 'new' },
  { when: 'whose name has lost its letter case in the call', room: 'hall', conference: 'Hall', watched: 'Hall' },
  { when: 'whose name is written in another way', room: 'hall', conference: 'HALL', watched: 'Hall' },
  { when: 'from a call whose broadcast has no address yet', room: 'starting', watched: undefined },
  { when: 'from a call that nobody broadcasts', room: 'private', watched: undefined },
  { when: 'of another room', room: 'b', conference: 'a', watched: undefined },
  { when: 'without a call', room: undefined, conference: 'a', watched: undefined },
  { when: 'and disposed meanwhile', room: 'a', isDisposed: true, watched: undefined },
])('moved to the stream $when, one watches $watched after the hang-up', async ({ room, watched, ...options }) => {
  // Knows only "a" at first, so "new" and "Hall" can be found only by asking the server.
  const streamsStore = createStore('a');
  const connector = new EventEmitter();
  // Takes one interval, which leaves time to look, or to dispose, while the hang-up is still under
  // way.
  const hangUp = vi.fn(() => new Promise((resolve) => setTimeout(resolve, INTERVAL)));
  const hasCall = () => room !== undefined;
  const requestStreams = vi.fn(async () =>
    ['a', 'new', 'Hall', 'starting'].map((number) => ({ number, hls: { src: number === 'starting' ? '' : 'hls' } })),
  );
  const dispose = defineMoveParticipantToStreamFromConference({
    streamsStore,
    getConnection: () => ({
      state: { getRoom: () => room, hasCallActive: hasCall, hasOutgoingOrConfirmedCall: hasCall },
    }),
    hangUp,
    serverApi: { requestStreams },
    sipConnectorFacade: {
      on(name, listener) {
        connector.on(name, listener);
        return () => void connector.off(name, listener);
      },
    },
  });
  // The event may be repeated many times for one move; a thousand of them must lead to at most one
  // request for the streams.
  for (let count = 0; count < 1000; count += 1) {
    connector.emit('api:participant:move-request-to-stream', { conference: options.conference ?? room });
  }
  await vi.advanceTimersByTimeAsync(0);
  expect(requestStreams.mock.calls.length).toBeLessThanOrEqual(1);
  // The hang-up has begun but not ended, so nothing is watched yet. The disposed case hangs up as
  // well, because it is disposed only after this point.
  expect([streamsStore.isActiveStream, hangUp.mock.calls.length > 0]).toEqual([
    false,
    Boolean(watched || options.isDisposed),
  ]);
  // Disposing does not take back the hang-up, but it must keep the stream from being opened
  // afterwards.
  if (options.isDisposed) dispose();
  await vi.advanceTimersByTimeAsync(INTERVAL);
  // The list arrives after the hang-up, and a stream that the store did not know until now must be
  // the watched one.
  streamsStore.setAvailableAndUpdateStreams(['a', 'new', 'Hall'].map((id) => toFields(id)));
  expect(streamsStore.activeStream?.id).toBe(watched);
});
