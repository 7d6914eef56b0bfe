/*
 * The tests ask resolveRequestVideoTrack for cameras, which come from getUserMedia, and for
 * screens, which come from the ScreenCapture passed in. Each result is handed back as `track` with
 * the next request, and the flags, open tracks and call counts show whether it was kept, resized
 * or replaced. The later tests hold the browser's answer back in a promise and let a cancellation
 * or a newer request come at each of 20 moments after it.
 */
import { isCancelError } from '@pelora/async';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

import { FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID, resolveRequestVideoTrack, type ScreenCapture } from './index';
import { createResolution, createScreenCapture, findDeviceIds, watchUserMedia } from './testing/browserMedia';

/**
 * `large` and `auto` have the same size and differ in their first argument only, so a different
 * outcome in the test of refused sizes cannot come from the size.
 */
const [small, large, auto] = [
  createResolution('360p', 640, 360),
  createResolution('720p', 1280, 720),
  createResolution('auto', 1280, 720),
];

let videoDeviceId: string;
beforeAll(async () => {
  [videoDeviceId] = (await findDeviceIds('videoinput')) as [string];
});

test('another resolution changes the running camera', async () => {
  const { getUserMedia } = watchUserMedia();
  const { nativeRequestVideoTrack } = resolveRequestVideoTrack(createScreenCapture());
  const { resultVideoTrack: track } = await nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: small });
  const request = { videoDeviceId, resolutionVideo: large, track };
  expect(await nativeRequestVideoTrack(request)).toEqual({
    resultVideoTrack: track,
    isChangedVideoTrack: false,
    isChangedAny: true,
  });
  // The same request a second time finds the size already applied, so `isChangedAny` turns false.
  // In both cases the track stays the same and the camera is opened once.
  expect(await nativeRequestVideoTrack(request)).toMatchObject({ resultVideoTrack: track, isChangedAny: false });
  expect(track.getConstraints()).toMatchObject({ width: 1280, height: 720 });
  expect(getUserMedia).toHaveBeenCalledTimes(1);
});

test('a mobile Safari opens the camera anew for another resolution', async () => {
  const { getUserMedia, liveTracks } = watchUserMedia();
  const userAgent =
    'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Mobile/15E148 Safari/604.1';
  // Replaced before resolveRequestVideoTrack is called, so the function meets this browser name
  // whenever it reads it.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent);
  onTestFinished(() => void vi.restoreAllMocks());
  const { nativeRequestVideoTrack } = resolveRequestVideoTrack(createScreenCapture());
  const { resultVideoTrack: track } = await nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: small });
  const { resultVideoTrack } = await nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: large, track });
  // Two openings, but only the second track is live: the first camera must not stay on beside it.
  expect([getUserMedia.mock.calls.length, liveTracks()]).toEqual([2, [resultVideoTrack]]);
});

test('a size whose change was cancelled is not taken for granted', async () => {
  watchUserMedia();
  const { nativeRequestVideoTrack } = resolveRequestVideoTrack(createScreenCapture());
  const { resultVideoTrack: track } = await nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: small });
  // Not awaited, so the next request replaces it while the change of size is still under way.
  const cancelled = nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: large, track });
  const back = nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: small, track });
  await expect(cancelled).rejects.toSatisfy(isCancelError);
  expect(await back).toMatchObject({ resultVideoTrack: track, isChangedVideoTrack: false });
  // The last finished request was for the small size too, but the cancelled one may have touched
  // the track. The small size therefore has to be in force on the track and not merely remembered.
  expect(track.getConstraints()).toMatchObject({ width: 640, height: 360 });
});

test('the way from camera to screen and from window to window leaves one track open', async () => {
  const { liveTracks } = watchUserMedia();
  const screen = createScreenCapture();
  const { nativeRequestVideoTrack } = resolveRequestVideoTrack(screen);
  const shareOf = (screenShareSourceId: string, resolutionVideo: typeof small, track: MediaStreamTrack) =>
    nativeRequestVideoTrack({
      videoDeviceId: FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID,
      screenShareSourceId,
      resolutionVideo,
      track,
    });

  const { resultVideoTrack: camera } = await nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: small });
  const { resultVideoTrack: first } = await shareOf('window:1', small, camera);
  // The shared screen does not come from getUserMedia and isn't counted here, so an empty list
  // means that the camera has been stopped.
  expect(liveTracks()).toEqual([]);
  // The same source in another size keeps its track, while another source below ends it and opens
  // a new one. Hence two shares and a single update of constraints.
  const resized = await shareOf('window:1', large, first);
  expect(resized).toEqual({ resultVideoTrack: first, isChangedVideoTrack: false, isChangedAny: true });
  const { resultVideoTrack: second } = await shareOf('window:2', small, first);
  expect([first.readyState, second.readyState]).toEqual(['ended', 'live']);
  expect(screen.requestShare.mock.calls.map(([{ sourceId }]) => sourceId)).toEqual(['window:1', 'window:2']);
  expect(screen.updateConstraintsVideoTrack).toHaveBeenCalledExactlyOnceWith(first, large);
  // The last shared track is still live, and nobody but the test is left to stop it.
  second.stop();
});

test('a screen that comes after the request was cancelled is let go', async () => {
  const late = Promise.withResolvers<MediaStream>();
  // The share is answered only when the test resolves `late`, so the cancellation surely comes
  // first.
  const screen: ScreenCapture = { ...createScreenCapture(), requestShare: () => late.promise };
  const { nativeRequestVideoTrack, cancelNativeRequestVideoTrack } = resolveRequestVideoTrack(screen);
  const cancelled = nativeRequestVideoTrack({
    videoDeviceId: FAKE_SCREEN_SHARE_VIDEO_DEVICE_ID,
    screenShareSourceId: '',
    resolutionVideo: small,
  });
  cancelNativeRequestVideoTrack();
  // The rejection is awaited before the screen has answered, so a cancelled request must not wait
  // for it.
  await expect(cancelled).rejects.toSatisfy(isCancelError);
  const stream = document.createElement('canvas').captureStream();
  late.resolve(stream);
  // The caller has long been told of the cancellation and never sees this track, so the function
  // has to stop it by itself.
  await expect.poll(() => stream.getTracks()[0]!.readyState).toBe('ended');
});

// Nine refusals are more than are ever used up. `calls` includes the first attempt, so three
// retries make four calls.
test.each([
  { case: 'opens on the third retry', resolution: auto, refusals: 3, calls: 4, isOpen: true },
  { case: 'gives up after three retries', resolution: auto, refusals: 9, calls: 4, isOpen: false },
  { case: 'asks once for a chosen resolution', resolution: large, refusals: 9, calls: 1, isOpen: false },
])('a camera that refuses its size $case', async ({ resolution, refusals, calls, isOpen }) => {
  const { getUserMedia, liveTracks } = watchUserMedia();
  for (let refusal = 1; refusal <= refusals; refusal += 1)
    getUserMedia.mockRejectedValueOnce(new DOMException(`refusal ${refusal}`, 'OverconstrainedError'));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  const { nativeRequestVideoTrack } = resolveRequestVideoTrack(createScreenCapture());
  // Both outcomes are turned into a plain value before time moves on, so a rejection during the
  // advance is already handled.
  const outcome = nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: resolution }).then(
    ({ resultVideoTrack }) => resultVideoTrack.readyState,
    (error: Error) => error.message,
  );
  await vi.advanceTimersByTimeAsync(1000);
  // The refusals are numbered, so the message tells which one reached the caller. It is the last:
  // "refusal 4" after three retries and "refusal 1" when there is none.
  expect([await outcome, getUserMedia.mock.calls.length]).toEqual([isOpen ? 'live' : `refusal ${calls}`, calls]);
  expect(liveTracks()).toHaveLength(isOpen ? 1 : 0);
  // The last attempt no longer names a width or height, only the shape of the picture, here 1280 /
  // 720 = 16 / 9. A camera that refused the size can still accept that.
  if (calls > 1)
    expect(getUserMedia).toHaveBeenLastCalledWith({
      audio: false,
      video: { deviceId: { exact: videoDeviceId }, aspectRatio: { ideal: 16 / 9 } },
    });
});

/** The browser's answer takes many turns of the promise queue to its caller, and something else may come at each. */
const waitTurns = async (turns: number) => {
  // Each await gives way to the promise callbacks already queued, which is one turn.
  for (let turn = 0; turn < turns; turn += 1) await Promise.resolve();
};
const momentsOfAnAnswer = Array.from({ length: 20 }, (_, turns) => turns);

test('a request that ends just as the second try opens the camera leaves it off', async () => {
  const { getUserMedia } = watchUserMedia();
  const { nativeRequestVideoTrack, cancelNativeRequestVideoTrack } = resolveRequestVideoTrack(createScreenCapture());
  for (const turns of momentsOfAnAnswer) {
    const { promise: secondTry, resolve: open } = Promise.withResolvers<MediaStream>();
    // Fulfils when getUserMedia is called the second time, so the test opens the camera only once
    // the retry is really waiting for it.
    const asked = new Promise<void>((resolve) => {
      getUserMedia.mockRejectedValueOnce(new DOMException('', 'OverconstrainedError')).mockImplementationOnce(() => {
        resolve();
        return secondTry;
      });
    });
    const request = nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: auto });
    // If the request succeeds before the cancellation, the track belongs to the caller, and the
    // test stops it as a caller would. If it is rejected, the function itself has to stop the
    // track. The stream must end either way.
    const ended = request.then(
      ({ resultVideoTrack }) => resultVideoTrack.stop(),
      () => {},
    );
    await asked;
    const stream = document.createElement('canvas').captureStream();
    open(stream);
    await waitTurns(turns);
    cancelNativeRequestVideoTrack();
    await ended;
    await expect.poll(() => stream.getTracks()[0]!.readyState, { message: `after ${turns} turns` }).toBe('ended');
  }
});

test('a camera that refuses its size just as another is wanted does not get in the way', async () => {
  const { getUserMedia } = watchUserMedia();
  const { nativeRequestVideoTrack } = resolveRequestVideoTrack(createScreenCapture());
  for (const turns of momentsOfAnAnswer) {
    const { promise: refusal, reject: refuse } = Promise.withResolvers<MediaStream>();
    const stream = document.createElement('canvas').captureStream();
    // The first call gets the refusal. Any later one gets the stream, whether it is a retry of the
    // replaced request or the wanted request itself.
    getUserMedia.mockReturnValueOnce(refusal).mockResolvedValue(stream);
    const replaced = nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: auto }).catch(() => {});
    // The first request gets a few turns to go ahead before the refusal arrives.
    await waitTurns(5);
    refuse(new DOMException('', 'OverconstrainedError'));
    await waitTurns(turns);
    // A failure becomes an ordinary value here, so the comparison below shows the error together
    // with the moment at which it came.
    const wanted = nativeRequestVideoTrack({ videoDeviceId, resolutionVideo: small }).catch((error: unknown) => error);
    expect([turns, await wanted]).toMatchObject([turns, { isChangedAny: true }]);
    // Awaited so that nothing of this round runs on into the next, which sets new answers for the
    // camera.
    await replaced;
  }
});
