/*
 * The tests run RequesterVideoTrack against a small MobX model of its owner. createVideoUser
 * closes the loop: the hooks read `user`, and onSuccess and onNotAvailable write the track back to
 * it, which wakes the requester's reactions again. A test changes `user` inside runInAction, moves
 * the faked setTimeout forward past the requester's delays, and then looks at the live tracks or
 * the calls of getUserMedia and the hooks. Where the browser itself has to answer, a test awaits a
 * promise or a MobX condition, since faked time does not hurry the browser.
 */
import { observable, runInAction, when } from 'mobx';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import { RequesterVideoTrack, type RequesterVideoTrackHooks, type VideoStart } from './index';
import { createResolution, createScreenCapture, findDeviceIds, watchUserMedia } from './testing/browserMedia';

let videoDeviceId: string;
beforeAll(async () => {
  [videoDeviceId] = (await findDeviceIds('videoinput')) as [string];
});

/** Somebody with one camera, who keeps its track as the client does. */
function createVideoUser() {
  const media = watchUserMedia();
  // With `deep: false` the track and the resolution are kept by reference and only their
  // replacement is observed. A new size therefore has to be a new object, as in the burst test.
  const user = observable(
    {
      track: undefined as MediaStreamTrack | undefined,
      isMuted: false,
      hasDevices: true,
      hasProcessedTrack: false,
      resolution: createResolution('360p', 640, 360),
    },
    undefined,
    { deep: false },
  );
  const hooks = {
    screenShareApiFacade: createScreenCapture(),
    // Muting takes the data away, unless the question itself says that muting is to be ignored.
    // The answer depends on both `isMuted` and `resolution`, so a change of either wakes the
    // requester.
    getDataForRequest: ({ isIgnoreMutedVideo }) =>
      isIgnoreMutedVideo || !user.isMuted ? { videoDeviceId, resolutionVideo: user.resolution } : undefined,
    getVideoTrack: () => user.track,
    hasAvailableDevices: () => user.hasDevices,
    hasRequestedDevices: () => false,
    // This and the next hook exclude each other, since one needs `hasDevices` to be false and the
    // other needs it to be true.
    hasAvailableToReset: () => !user.hasDevices && user.track !== undefined,
    hasNotAvailableVideoTrack: () => user.hasDevices && user.track === undefined,
    hasStoppedProcessVideoTrack: () => !user.hasProcessedTrack,
    onBeforeRequest: vi.fn(),
    onSuccess: ({ resultVideoTrack }) => runInAction(() => (user.track = resultVideoTrack)),
    onFailed: vi.fn<RequesterVideoTrackHooks['onFailed']>(),
    onNotAvailable: vi.fn(() => {
      // The hook may also be called while no track is held, hence the optional call. The track is
      // stopped before it is forgotten, as nothing else here would turn it off.
      user.track?.stop();
      runInAction(() => (user.track = undefined));
    }),
  } satisfies RequesterVideoTrackHooks;
  return { ...media, user, hooks, requester: new RequesterVideoTrack(hooks) };
}

/** Every order in which these owners can start and stop; "a" starts before "b" and "b" before "c". */
function findOrders(owners: string[], running: string[] = []): string[][] {
  const [next, ...later] = owners;
  // A finished order is one empty list, not no list: the callers put their step in front of each
  // result, and an empty result would drop the whole branch.
  if (!next && running.length === 0) return [[]];
  const starts = next ? findOrders(later, [...running, next]).map((rest) => [`start ${next}`, ...rest]) : [];
  const stops = running.flatMap((owner) =>
    findOrders(
      owners,
      running.filter((other) => other !== owner),
    ).map((rest) => [`stop ${owner}`, ...rest]),
  );
  return [...starts, ...stops];
}

const orders = findOrders(['a', 'b', 'c']);

test.each(orders.map((order) => ({ order: order.join(', ') })))('one camera for three: $order', async ({ order }) => {
  const { requester, getUserMedia, liveTracks } = createVideoUser();
  const starts = new Map<string, VideoStart>();
  // The steps are called one after another without waiting, so a stop can come while its start is
  // still under way. It finds its entry all the same, since a start is stored in the map
  // synchronously and stands earlier in every order.
  const run = (step: string) => {
    const [action, owner] = step.split(' ') as [string, string];
    if (action === 'stop') return starts.get(owner)!.stop();
    starts.set(owner, requester.start());
    return starts.get(owner)!.promise;
  };
  const steps = order.split(', ');
  // An order ends when nobody is running, so its last step is a stop and exactly one owner is left
  // before it. That is why one live track is expected here and none afterwards.
  const lastStop = steps.pop()!;
  await Promise.all(steps.map(run));
  expect([liveTracks().length, getUserMedia.mock.calls.length]).toEqual([1, countLonelyStarts(steps)]);
  await run(lastStop);
  expect(liveTracks()).toEqual([]);
});

/** How often somebody starts while nobody else wants the camera. */
function countLonelyStarts(steps: string[]): number {
  // For "start a, stop a, start b, start c, stop b" the count of owners goes 1, 0, 1, 2, 1. Two
  // starts found it at 0, so the camera has to be opened twice.
  let [owners, lonely] = [0, 0];
  for (const step of steps) {
    const isStart = step.startsWith('start');
    if (isStart && owners === 0) lonely += 1;
    owners += isStart ? 1 : -1;
  }
  return lonely;
}

test('stopping twice takes the camera from nobody else', async () => {
  const { requester, liveTracks } = createVideoUser();
  const [first, second] = [requester.start(), requester.start()];
  await Promise.all([first.promise, second.promise]);
  // The two simultaneous calls share one stop, and the third comes after the id has been removed.
  // Neither may count against the second start.
  await Promise.all([first.stop(), first.stop()]);
  await first.stop();
  expect(liveTracks()).toHaveLength(1);
  await second.stop();
  expect(liveTracks()).toEqual([]);
});

function useFakeTimers() {
  // Only these two functions are faked; promises and the browser's media calls go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
}

test('muting closes the camera, unless a preview wants it all the same', async () => {
  const { requester, user, liveTracks } = createVideoUser();
  await requester.start().promise;
  useFakeTimers();
  // The hook now returns undefined, which changes the request conditions. The debounced request
  // 200 ms later finds no data and calls onNotAvailable, and that stops the track.
  runInAction(() => (user.isMuted = true));
  await vi.advanceTimersByTimeAsync(200);
  expect(liveTracks()).toEqual([]);

  const preview = requester.start({ isIgnoreMutedVideo: true });
  await preview.promise;
  await vi.advanceTimersByTimeAsync(200);
  // Advancing the timers only sends the request off. The camera opens in real time, so the test
  // waits until onSuccess has stored the track.
  await when(() => user.track !== undefined);
  expect(liveTracks()).toEqual([user.track]);

  // The first start is still there, but it doesn't ignore muting. Once the preview is gone there
  // is no data again, and the camera closes.
  await preview.stop();
  await vi.advanceTimersByTimeAsync(200);
  expect(liveTracks()).toEqual([]);
});

test('a burst of changes is one change', async () => {
  const { requester, user, hooks } = createVideoUser();
  await requester.start().promise;
  const applyConstraints = vi.spyOn(user.track!, 'applyConstraints');
  useFakeTimers();
  // The changes come at 0, 199 and 398 ms, and each begins the 200 ms anew. The request is thus
  // due at 598 ms, one millisecond after the loop ends at 597, and only the height 240 reaches the
  // track.
  for (const height of [180, 720, 240]) {
    runInAction(() => (user.resolution = createResolution(`${height}p`, (height * 16) / 9, height)));
    await vi.advanceTimersByTimeAsync(199);
  }
  await vi.advanceTimersByTimeAsync(1);
  expect(applyConstraints.mock.calls).toMatchObject([[{ height: { ideal: 240 } }]]);
  // One call belongs to the first start and one to the whole burst.
  expect(hooks.onBeforeRequest).toHaveBeenCalledTimes(2);
});

test('without devices the track is dropped, unless they come back in time', async () => {
  const { requester, user, liveTracks } = createVideoUser();
  await requester.start().promise;
  useFakeTimers();
  runInAction(() => (user.hasDevices = false));
  // One millisecond is left of the 2000 ms delay. The return of the devices cancels the reset for
  // good, which the next 2000 ms prove.
  await vi.advanceTimersByTimeAsync(1999);
  runInAction(() => (user.hasDevices = true));
  await vi.advanceTimersByTimeAsync(2000);
  expect(liveTracks()).toHaveLength(1);
  runInAction(() => (user.hasDevices = false));
  await vi.advanceTimersByTimeAsync(2000);
  expect(liveTracks()).toEqual([]);
});

test('the camera waits for the end of the processed track, but not for ever', async () => {
  const { requester, user, hooks, getUserMedia } = createVideoUser();
  user.hasProcessedTrack = true;
  useFakeTimers();
  const start = requester.start();
  await vi.advanceTimersByTimeAsync(2000);
  await start.promise;
  // The camera was never asked, and giving up the wait is not told as a failure: only errors of
  // the native request reach onFailed.
  expect([getUserMedia.mock.calls.length, hooks.onFailed.mock.calls.length]).toEqual([0, 0]);

  // The request that follows, since there is still no track, is given up with the start.
  await vi.advanceTimersByTimeAsync(200);
  expect(hooks.onBeforeRequest).toHaveBeenCalledTimes(2);
  await start.stop();
  // The stop has disposed the reactions, so the end of the processed track must no longer lead to
  // a request.
  runInAction(() => (user.hasProcessedTrack = false));
  await vi.advanceTimersByTimeAsync(2000);
  expect(getUserMedia).not.toHaveBeenCalled();
});

test('a camera that was not waited for is opened once the processed track has ended', async () => {
  const { requester, user, hooks, liveTracks } = createVideoUser();
  // The client shows a camera that is being requested, and doesn't ask for it a second time.
  Object.assign(hooks, { hasNotAvailableVideoTrack: () => false });
  user.hasProcessedTrack = true;
  useFakeTimers();
  const start = requester.start();
  await vi.advanceTimersByTimeAsync(2000);
  await start.promise;
  // With the missing-track hook switched off, the only way to a new request is the reaction that
  // remembers the overdue one. It too goes through the 200 ms delay.
  runInAction(() => (user.hasProcessedTrack = false));
  await vi.advanceTimersByTimeAsync(200);
  await when(() => user.track !== undefined);
  expect(liveTracks()).toEqual([user.track]);
  await start.stop();
});

test('a stop in the moment in which the camera opens turns it off again', async () => {
  const { requester, user, getUserMedia } = createVideoUser();
  useFakeTimers();
  // The browser's answer takes many turns of the promise queue to its caller, and the stop may come at each.
  for (let turns = 0; turns < 20; turns += 1) {
    const camera = Promise.withResolvers<MediaStream>();
    // The first refusal lets the start fulfil without a track. The missing track then causes a
    // second request after 200 ms, and its answer is held back until the test resolves it.
    getUserMedia.mockRejectedValueOnce(new Error('busy')).mockReturnValueOnce(camera.promise);
    const start = requester.start();
    await start.promise;
    await vi.advanceTimersByTimeAsync(200);
    const stream = document.createElement('canvas').captureStream();
    camera.resolve(stream);
    for (let turn = 0; turn < turns; turn += 1) await Promise.resolve();
    await start.stop();
    await vi.advanceTimersByTimeAsync(0);
    // Whether the track had already been handed over or was still on its way, it must end up
    // stopped and not held. `turns` stands on both sides so that a failing comparison names the
    // moment.
    expect([turns, stream.getTracks()[0]!.readyState, user.track]).toEqual([turns, 'ended', undefined]);
  }
});

test('a failure is told once, with its reason', async () => {
  const { requester, hooks, getUserMedia } = createVideoUser();
  const error = new DOMException('Could not start video source', 'NotReadableError');
  getUserMedia.mockRejectedValueOnce(error);
  const start = requester.start();
  await start.promise;
  // The stop comes before the 200 ms of the follow-up request are over and cancels it, so no
  // second attempt is made.
  await start.stop();
  expect(hooks.onFailed).toHaveBeenCalledExactlyOnceWith({
    error,
    isNotReadableErrorVideoSource: true,
    isPermissionDeniedError: false,
    isPermissionDeniedBySystemError: false,
  });
});
