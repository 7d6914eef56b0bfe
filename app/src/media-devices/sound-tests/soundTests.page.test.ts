/*
 * Runs the microphone and speaker tests through their public actions in a real page, with invented
 * devices and real audio elements. `startSoundTests` sets up the devices, the spies and the
 * readers that the tests share, and `record` brings a test to a finished recording. Most outcomes
 * are polled, because devices, recorder and players answer later; a plain `expect` marks what has
 * to hold as soon as the action returns.
 */
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { executeAction } from '../../shared';
import { inventDevices, type InventedDevices } from '../testing/inventDevices';
import { listenTo } from '../testing/senses';
import { startMediaDevices, takeClock } from '../testing/startMediaDevices';

/** A WAV file of eight bits at 8 kHz. */
function createToneUrl(seconds: number): string {
  // Samples swing by 60 around 128, the silent middle of unsigned bytes, so they stay between 68
  // and 188. A step of a third of a radian at 8000 samples a second gives a tone of about 424 Hz.
  const samples = Uint8Array.from({ length: seconds * 8000 }, (_, index) => 128 + 60 * Math.sin(index / 3));
  // Two of these words each pack a pair of 16-bit fields: on a little-endian machine 0x1_0001 is
  // written as 1 and 1, and 0x8_0001 as 1 and 8.
  const format = Uint32Array.of(16, 0x1_0001, 8000, 8000, 0x8_0001);
  // A quarter of a second has 2000 samples, so the sizes written are 2036 and 2000.
  const size = (extra: number) => Uint32Array.of(samples.length + extra);
  const url = URL.createObjectURL(new Blob(['RIFF', size(36), 'WAVEfmt ', format, 'data', size(0), samples]));
  onTestFinished(() => URL.revokeObjectURL(url));
  return url;
}

async function startSoundTests() {
  const devices = await inventDevices();
  // The browser knows nothing of the invented speaker.
  const setSinkId = vi.spyOn(HTMLMediaElement.prototype, 'setSinkId').mockResolvedValue();
  // Only watched, not replaced: the elements really play, and the spy remembers which ones they
  // were.
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  onTestFinished(() => void vi.restoreAllMocks());
  const media = await startMediaDevices();
  const { actions, state } = media;
  const owner = Symbol('settings');
  // Observable, so that the service's reaction notices the closing without being called.
  const isOpen = observable.box(true);
  const microphoneTest = () => state.systemDevices.getAudioInputTest();
  const start = () => actions.startAudioInputTest.execute({ owner, getIsAvailable: () => isOpen.get() });

  return {
    ...media,
    devices,
    setSinkId,
    owner,
    start,
    microphoneTest,
    speakerTest: () => state.systemDevices.getAudioOutputTest().status,
    close: () => runInAction(() => isOpen.set(false)),
    // The elements that were told to play and aren't paused now. Its length shows whether two
    // sounds overlap.
    sounding: () =>
      play.mock.contexts.filter((element) => element instanceof HTMLAudioElement).filter(({ paused }) => !paused),
    async record(atLeastMs: number) {
      start();
      await expect.poll(() => microphoneTest().elapsedMs).toBeGreaterThan(atLeastMs);
      // Waits for more than four levels above 0.2, so a recording of silence wouldn't pass.
      await expect.poll(() => microphoneTest().waveform?.filter((level) => level > 0.2).length).toBeGreaterThan(4);
      actions.stopAudioInputTest.execute(owner);
      await expect.poll(microphoneTest).toMatchObject({ status: 'ready', hasRecording: true, elapsedMs: 0 });
    },
  };
}

type SoundTests = Awaited<ReturnType<typeof startSoundTests>>;

test('the microphone is recorded, closed, and heard again on the chosen speaker from any position', async () => {
  const { actions, devices, owner, record, microphoneTest, setSinkId, sounding } = await startSoundTests();
  await record(4000);
  // The microphone has to be released when the recording is ready, not only when the test is
  // cancelled.
  await expect.poll(devices.inUse).toEqual([]);

  // Far beyond the end, so the position has to land exactly on the duration.
  actions.seekAudioInputTest.execute({ owner, positionMs: 1e6 });
  expect(microphoneTest().elapsedMs).toBe(microphoneTest().durationMs);
  actions.seekAudioInputTest.execute({ owner, positionMs: 1500 });
  actions.playAudioInputTest.execute({ owner, volume: 0.5 });
  await expect.poll(() => sounding()[0]?.played.length).toBe(1);
  const element = sounding()[0]!;
  // One played range that begins near 1.5 s shows that the seek was done before the sound started.
  expect(element.played.start(0)).toBeCloseTo(1.5, 1);
  expect([element.volume, setSinkId.mock.calls]).toEqual([0.5, [[devices.idOf('Speakers')]]]);
  await expect.poll(() => microphoneTest().elapsedMs).toBeGreaterThan(1500);

  // Both wishes are out of range and have to reach the sounding element at once, as position 0 and
  // volume 1.
  actions.seekAudioInputTest.execute({ owner, positionMs: -5000 });
  actions.setAudioInputTestVolume.execute({ owner, volume: 3 });
  expect([element.currentTime, element.volume]).toEqual([0, 1]);
  // The cast adds a method that the element's type doesn't declare. Taken off the element, it
  // needs `call` to get its `this` back.
  const { captureStream } = element as HTMLAudioElement & { captureStream: () => MediaStream };
  // Listens to what the element plays, which proves that the recording holds the sound of the
  // chosen microphone.
  await expect.poll(listenTo(captureStream.call(element).getAudioTracks()[0]!).microphones).toEqual(['Desk']);
  await expect.poll(microphoneTest).toMatchObject({ status: 'ready', elapsedMs: 0, error: undefined });
});

test('a recording stops by itself after a minute', async () => {
  const { start, microphoneTest } = await startSoundTests();
  takeClock();
  start();
  await expect.poll(() => microphoneTest().waveform?.filter((level) => level > 0.2).length).toBeGreaterThan(4);
  // Half of the limit has passed, so the recording must still be running.
  vi.advanceTimersByTime(30_000);
  expect(microphoneTest().status).toBe('recording');
  // Puts the clock past the limit before the timer fires. The duration must still come out as
  // 60000, which tests the cap on the measured time as well as the timer.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000);
  vi.advanceTimersByTime(30_000);
  await expect.poll(microphoneTest).toMatchObject({ status: 'ready', durationMs: 60_000 });
});

test('the speaker test and the playback end each other', async () => {
  const { actions, owner, start, record, microphoneTest, speakerTest, sounding } = await startSoundTests();
  const soundUrl = createToneUrl(60);
  // Both statuses, then one entry for each sounding element, true if it plays the speaker test's
  // tone. An overlap would show as an additional entry.
  const heard = () => [microphoneTest().status, speakerTest(), ...sounding().map(({ src }) => src === soundUrl)];
  await record(2000);

  actions.startAudioOutputTest.execute({ soundUrl, volume: 1 });
  await expect.poll(heard).toEqual(['ready', 'playing', true]);
  actions.playAudioInputTest.execute({ owner, volume: 1 });
  await expect.poll(heard).toEqual(['playing', 'idle', false]);
  actions.startAudioOutputTest.execute({ soundUrl, volume: 1 });
  // Not polled: the playback is settled as soon as the speaker test starts, before its player has
  // finished stopping.
  expect(microphoneTest().status).toBe('ready');
  await expect.poll(heard).toEqual(['ready', 'playing', true]);
  start();
  // No third entry: a new microphone test silences the speaker before it records.
  await expect.poll(heard).toEqual(['recording', 'idle']);
});

test('the speaker test sounds once however often it is started, and ends with its sound or another speaker', async () => {
  const { actions, state, devices, speakerTest, sounding } = await startSoundTests();
  const sound = { soundUrl: createToneUrl(60), volume: 1 };
  // None of the starts is awaited, so the later ones arrive while the first is still under way.
  // The volume is set just as early, and a single element at 0.25 shows that one sound is left and
  // that it got the new volume.
  for (let click = 0; click < 3; click += 1) actions.startAudioOutputTest.execute(sound);
  actions.setAudioOutputTestVolume.execute(0.25);
  await expect.poll(() => sounding().map(({ volume }) => volume)).toEqual([0.25]);

  // No device has this id, so nothing ends up selected, yet the running sound has to stop all the
  // same.
  await executeAction(actions.selectAudioOutputDevice, 'unplugged');
  expect([speakerTest(), sounding()]).toEqual(['idle', []]);
  expect(state.systemDevices.getSelections().audioOutput.currentDeviceId).toBeUndefined();
  await executeAction(actions.selectAudioOutputDevice, devices.idOf('Speakers'));
  expect(state.systemDevices.getSelections().audioOutput.currentDeviceId).toBe(devices.idOf('Speakers'));

  // The action fulfils although the sound can't be played; the failure shows only in the status.
  await executeAction(actions.startAudioOutputTest, { soundUrl: 'data:audio/wav,broken', volume: 1 });
  expect(speakerTest()).toBe('failed');
  // Awaiting the action lasts until the quarter of a second has been played, so the status is
  // already back to `idle`.
  await executeAction(actions.startAudioOutputTest, { soundUrl: createToneUrl(0.25), volume: 1 });
  expect(speakerTest()).toBe('idle');
});

test('a recording that the chosen speaker refuses is played nowhere else, and can be tried again', async () => {
  const { actions, owner, record, microphoneTest, speakerTest, setSinkId, sounding } = await startSoundTests();
  await record(2000);
  // Refuses only the next call, so that the second attempt can succeed.
  setSinkId.mockRejectedValueOnce(new DOMException('No such speaker', 'NotFoundError'));
  actions.playAudioInputTest.execute({ owner, volume: 1 });
  await expect.poll(microphoneTest).toMatchObject({ status: 'failed', error: 'playback-failed', hasRecording: true });
  // The speaker test's status stays `idle`, because a failed sound with an owner isn't its
  // concern.
  expect([speakerTest(), sounding()]).toEqual(['idle', []]);

  actions.playAudioInputTest.execute({ owner, volume: 1 });
  await expect.poll(sounding).toHaveLength(1);
  actions.stopAudioInputTest.execute(owner);
  // Checked right after the stop: the recording is still there, the earlier error is gone and
  // nothing sounds.
  expect([microphoneTest().status, microphoneTest().error, sounding()]).toEqual(['ready', undefined, []]);
});

test.each<[string, (tests: SoundTests) => void]>([
  ['its screen closes', ({ close }) => close()],
  [
    'another microphone is chosen',
    ({ actions, devices }) => actions.selectAudioInputDevice.execute(devices.idOf('Headset')),
  ],
  ['its owner cancels', ({ actions, owner }) => actions.cancelAudioInputTest.execute(owner)],
])('a recording is dropped and the microphone closed when %s', async (_, interrupt) => {
  const tests = await startSoundTests();
  tests.start();
  // Makes sure that the recording is really running, so that the interruption doesn't merely hit
  // the preparation.
  await expect.poll(() => tests.microphoneTest().elapsedMs).toBeGreaterThan(0);
  // A cancel by anyone but the owner must have no effect.
  tests.actions.cancelAudioInputTest.execute('somebody else');
  expect(tests.microphoneTest().status).toBe('recording');
  interrupt(tests);
  // The state is cleared at once, while the microphone may take a moment longer to close.
  expect(tests.microphoneTest()).toMatchObject({ status: 'idle', elapsedMs: 0, waveform: undefined });
  await expect.poll(tests.devices.inUse).toEqual([]);
});

// Each row names the expected error and breaks a different step: opening the microphone, finding a
// format, and starting the recorder.
test.each<[string, (devices: InventedDevices) => unknown]>([
  ['device-unavailable', (devices) => devices.refuse('Desk')],
  ['unsupported', () => vi.spyOn(MediaRecorder, 'isTypeSupported').mockReturnValue(false)],
  [
    'recording-failed',
    () =>
      vi.spyOn(MediaRecorder.prototype, 'start').mockImplementation(() => {
        // Thrown when the model is already in `recording`, so the clone and the preview are held
        // by then and have to be released.
        throw new DOMException('No encoder', 'NotSupportedError');
      }),
  ],
])('a test that fails with "%s" leaves the microphone closed', async (error, breakIt) => {
  const { devices, start, microphoneTest } = await startSoundTests();
  // Done after the setup and before the start, so that only the test itself meets the fault.
  breakIt(devices);
  start();
  await expect.poll(microphoneTest).toMatchObject({ status: 'failed', error, hasRecording: false });
  await expect.poll(devices.inUse).toEqual([]);
});
