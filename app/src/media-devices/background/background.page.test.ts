/*
 * Checks what a call sends while backgrounds are chosen, changed, broken and switched off. The
 * first test runs the real processor on a painted picture and a recorded film. The others put in a
 * false one through `callWithBlur`, whose start they hold back, fail or end by hand. Colours tell
 * the sources apart: blue is the false processor's picture, green the bare camera and `avatar` the
 * still picture that hides the room.
 */
import { autorun } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { deferred } from '@pelora/utils';
import type { VideoProcessor, VideoProcessorStartOptions } from '@pelora/video-processor';

import { readFileAsDataUrl } from '../images/readFileAsDataUrl';
import { inventDevices } from '../testing/inventDevices';
import { paint } from '../testing/senses';
import { startMediaDevices } from '../testing/startMediaDevices';

/** Without a graphics card a frame takes long. */
const SLOW = { timeout: 60_000 };

const blueImage = () => {
  const size = { width: 320, height: 180 };
  return { ...size, name: 'sea.png', type: 'image/png', dataURL: paint(320, 180, '#0000ff').toDataURL() };
};

/** A short film that is yellow all over. */
async function recordVideoSource() {
  const canvas = paint(160, 90, '#ffff00');
  // A canvas that nobody draws on gives no new frames, so it is drawn onto itself to keep the
  // recorder fed.
  const painter = setInterval(() => canvas.getContext('2d')!.drawImage(canvas, 0, 0), 20);
  const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' });
  const parts: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => {
    // `push` returns the new length, so the eighth part of about 100 ms ends the recording. What
    // the stop itself still delivers is a ninth and does not stop again.
    if (data.size > 0 && parts.push(data) === 8) recorder.stop();
  });
  recorder.start(100);
  // The last data comes before the `stop` event, so the parts are complete here.
  await new Promise((resolve) => recorder.addEventListener('stop', resolve));
  clearInterval(painter);
  const url = await readFileAsDataUrl(new Blob(parts, { type: 'video/webm' }));
  // Every quality is the same film, so it does not matter which one is picked.
  return { id: 'sun', previewSrc: '', CIF: url, '360p': url, '720p': url, '1080p': url };
}

test(
  'picture, video and blur each change what is sent, and the bare camera never is',
  { timeout: 240_000 },
  async () => {
    const devices = await inventDevices();
    const initialState = { videoBackgroundSources: [await recordVideoSource()] };
    const { state, actions, call, hangUp, sentTrack, sentColor } = await startMediaDevices({ initialState });
    // Collects each track from before the call on, since polling could miss a camera that is sent
    // only for a moment.
    const everSent = new Set<MediaStreamTrack | undefined>();
    onTestFinished(autorun(() => everSent.add(sentTrack())));
    actions.selectVideoResolution.execute('CIF');
    actions.setVideoBackgroundImage.execute(blueImage());
    actions.setVideoBackgroundMode.execute('image');

    await call();
    await expect.poll(sentColor, SLOW).toBe('blue');
    // Changes without waiting in between: only the last one, the video, has to win.
    for (const mode of ['blur', 'image', 'blur', 'video'] as const) actions.setVideoBackgroundMode.execute(mode);
    await expect.poll(sentColor, SLOW).toBe('yellow');

    actions.selectVideoDevice.execute(devices.idOf('Side'));
    await expect.poll(devices.inUse, SLOW).toEqual(['Desk', 'Side']);
    await expect.poll(sentColor, SLOW).toBe('yellow');
    actions.setVideoBackgroundMode.execute('blur');
    // Blur shows the camera's own picture, and red is that of the camera just chosen.
    await expect.poll(sentColor, SLOW).toBe('red');
    expect(devices.opened.filter(({ track }) => everSent.has(track))).toEqual([]);

    // Kept from before the end of the call, to see afterwards that this very track was stopped.
    const processed = sentTrack();
    await hangUp();
    await expect.poll(() => [devices.inUse(), processed?.readyState]).toEqual([[], 'ended']);
    expect(state.videoBackground.getState()).toMatchObject({ mode: 'blur' });
  },
);

/** A call with blur, whose processors deliver a blue picture once `loading` has ended. */
async function callWithBlur({ isChosenBefore = false } = {}) {
  await inventDevices();
  const loading = deferred();
  // An object around the promise, so that a test can swap the promise for later starts.
  const starting = { promise: loading.promise };
  const starts: VideoProcessorStartOptions[] = [];
  const setBackgroundSource = vi.fn(async () => {});
  // Each call paints a picture and a track of its own, as a stopped processor's track cannot be
  // used again.
  const createVideoProcessor = async (): Promise<VideoProcessor> => {
    const canvas = paint(160, 90, '#0000ff');
    const track = canvas.captureStream().getVideoTracks()[0]!;
    const painter = setInterval(() => canvas.getContext('2d')!.drawImage(canvas, 0, 0), 33);
    return {
      setBackgroundSource,
      start: (options) => (starts.push(options), starting.promise.then(() => track)),
      stop: async () => (clearInterval(painter), track.stop()),
    };
  };
  const media = await startMediaDevices({ createVideoProcessor });
  const choose = () => media.actions.setVideoBackgroundMode.execute('blur');
  if (isChosenBefore) choose();
  // Not awaited when blur was chosen before, because the processor's start is still held back;
  // such a test awaits `calling` itself after it has let the start end.
  const calling = media.call();
  if (!isChosenBefore) await calling.then(choose);
  await expect.poll(() => starts).toHaveLength(1);
  const getState = () => ({ ...media.state.videoBackground.getState(), color: media.sentColor() });
  return { ...media, calling, loading, starting, starts, setBackgroundSource, getState };
}

test('the avatar is sent while the processor starts and after it has stopped by itself', async () => {
  const { actions, loading, starts, getState } = await callWithBlur();
  await expect.poll(getState).toMatchObject({ color: 'avatar', isProcessing: true });
  loading.resolve();
  await expect.poll(getState).toMatchObject({ color: 'blue', isProcessing: false });

  // The run was far shorter than 30 seconds, so the processor is not started again by itself and
  // the avatar stays until the next choice.
  starts[0]!.onStopped?.(new Error('The worker died'));
  await expect.poll(getState).toMatchObject({ color: 'avatar', mode: 'blur' });
  actions.setVideoBackgroundMode.execute('image');
  await expect.poll(getState).toMatchObject({ color: 'blue', mode: 'image', isProcessing: false });
});

test('after a long run the processor is started again by itself, and if that fails the room stays hidden', async () => {
  const { loading, starting, starts, getState } = await callWithBlur();
  loading.resolve();
  await expect.poll(getState).toMatchObject({ color: 'blue' });
  // Only the date is false: the length of a run is measured with it, while timers go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const breakAfterAnHour = () => {
    // An hour is 3,600,000 ms, well over the 30,000 that make a run long.
    vi.setSystemTime(Date.now() + 3_600_000);
    // Only the latest start is listened to, so the callback has to be the last one's.
    starts.at(-1)!.onStopped?.(new Error('The graphics context is lost'));
  };
  breakAfterAnHour();
  await expect.poll(() => [starts.length, getState().color]).toEqual([2, 'blue']);

  const failure = deferred();
  // Set before the break, so that the third start meets this promise and not the one already
  // resolved.
  starting.promise = failure.promise;
  breakAfterAnHour();
  await expect.poll(() => starts).toHaveLength(3);
  failure.reject(new Error('No graphics card'));
  await expect.poll(getState).toMatchObject({ color: 'avatar', mode: 'blur', isProcessing: false });
});

// A failed start rejects while blur is loading. A failed change needs a running effect first, and
// then the switch to the picture rejects. Both follow the user's own choice, so the mode falls
// back to `none` and the camera is sent.
test.each(['start', 'change'])('an effect whose %s fails is switched off', async (step) => {
  const { actions, loading, setBackgroundSource, getState } = await callWithBlur();
  if (step === 'start') loading.reject(new Error('Unsupported'));
  else {
    loading.resolve();
    await expect.poll(getState).toMatchObject({ color: 'blue' });
    setBackgroundSource.mockRejectedValue(new Error('Video load failed'));
    actions.setVideoBackgroundMode.execute('image');
  }
  await expect.poll(getState).toMatchObject({ color: 'green', mode: 'none', isProcessing: false });
});

test('an effect of earlier that cannot start keeps the room hidden, and its place', async () => {
  const { calling, loading, getState } = await callWithBlur({ isChosenBefore: true });
  loading.reject(new Error('No graphics card'));
  // The failure comes long after the microtask in which the choice was noted, so it counts as an
  // earlier one and the mode stays.
  await calling;
  await expect.poll(getState).toMatchObject({ color: 'avatar', mode: 'blur', isProcessing: false });
});

test('switching off does not wait for a start, whose picture is then never sent', async () => {
  const { actions, loading, starts, getState } = await callWithBlur();
  actions.setVideoBackgroundMode.execute('none');
  await expect.poll(getState).toMatchObject({ color: 'green', isProcessing: false });
  actions.setVideoBackgroundMode.execute('blur');
  await expect.poll(() => starts).toHaveLength(2);
  // Releases both starts at once; the first is outdated by then, and only the second may deliver
  // its track.
  loading.resolve();
  await expect.poll(getState).toMatchObject({ color: 'blue', mode: 'blur', isProcessing: false });
});

test('a frame rate that stays low raises the warning, whose "Yes" turns the effect off', async () => {
  const { loading, starts, getState, notifications } = await callWithBlur();
  loading.resolve();
  await expect.poll(getState).toMatchObject({ color: 'blue' });
  // With false timers the waits of 15 and 10 seconds pass at once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Reports one rate each second and returns what was notified during that time only. The waits
  // carry over from one run to the next.
  const run = (fps: number, seconds: number) => {
    notifications.length = 0;
    for (let second = 0; second < seconds; second += 1) {
      starts[0]!.onChangeFps(fps);
      vi.advanceTimersByTime(1000);
    }
    return notifications.map(([path]) => path.replace('background.notifications.warningLowFpsBlurMode.', ''));
  };

  // A rate of 14 is no longer low, so after 14 seconds it cancels the wait. The next 14 low
  // seconds begin anew, and the fifteenth, at 7.6, brings the warning.
  expect([run(5, 14), run(14, 1), run(5, 14), run(7.6, 1)]).toEqual([[], [], [], ['show']]);
  const warning = notifications[0]![1] as { fps: string; onClickYes(): void };
  // The warning names the latest rate, 7.6 without its fraction, and not the 5 it began with.
  expect(warning.fps).toBe('7');
  // Nine good seconds are not enough to take the warning back, the tenth is; after that it takes
  // 15 low ones again.
  expect([run(20, 9), run(20, 1), run(5, 15)]).toEqual([[], ['hide'], ['show']]);

  vi.useRealTimers();
  warning.onClickYes();
  // Not polled: switching off takes the warning back at once, before the processor has stopped.
  expect(notifications.at(-1)).toEqual(['background.notifications.warningLowFpsBlurMode.hide']);
  await expect.poll(getState).toMatchObject({ color: 'green', mode: 'none' });
});
