/*
 * Runs the media store in a real page with invented devices and judges it by what a call gets:
 * colour, loudness, microphones, messages and the devices left open. Where a test invents devices
 * or takes over the clock, it does so before the store starts. Results are mostly polled, because
 * picture and sound follow an action with a delay. Colours tell the sources apart: the Front
 * camera is green, the Side camera is red, and 'avatar' is the drawn picture.
 */
import { reaction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { isCancelError } from '@pelora/async';
import { NoiseSuppressorEffect } from '@pelora/noise-suppression';
import { deferred } from '@pelora/utils';

import type { UserMediaActions } from '../contracts';
import { inventDevices, type DeviceName, type InventedDevices } from '../testing/inventDevices';
import { colorOf, listenTo, screenOf } from '../testing/senses';
import { startMediaDevices, takeClock } from '../testing/startMediaDevices';

test("a call has the picture and the sound of the browser's own devices", async () => {
  const { call } = await startMediaDevices();
  const { video, audio } = await call();
  await expect.poll(() => colorOf(video)).toBe('green');
  await expect.poll(listenTo(audio).level, { interval: 10 }).toBeGreaterThan(0.05);
});

test('microphone, echo cancellation, noise suppression, volume and mute change the sound and never the track', async () => {
  const devices = await inventDevices();
  const { actions, call, hangUp } = await startMediaDevices();
  const { audio } = await call();
  const { level, microphones } = listenTo(audio);
  await expect.poll(microphones).toEqual(['Desk']);

  actions.selectAudioInputDevice.execute(devices.idOf('Headset'));
  await expect.poll(microphones).toEqual(['Headset']);
  actions.setEchoCancellation.execute(false);
  // Echo cancellation is asked of the browser as a constraint, so the change shows in the latest
  // getUserMedia call.
  await expect.poll(() => devices.getUserMedia.mock.lastCall).toMatchObject([{ audio: { echoCancellation: false } }]);

  actions.setAudioInputVolume.execute(400);
  // One digit allows a difference below 0.05, so 0.16 or 0.24 would pass, while the 0.5 that other
  // tests hear at the untouched volume would not.
  await expect.poll(level).toBeCloseTo(0.2, 1);
  actions.muteAudioFromUser.execute();
  await expect.poll(level).toBe(0);
  actions.unmuteAudioFromClient.execute();
  // The volume chosen before the mute still holds after it.
  await expect.poll(level).toBeCloseTo(0.2, 1);

  // A hum is noise: something comes through, and it is not the hum.
  actions.setNoiseSuppression.execute(true);
  await expect.poll(level).toSatisfy((peak: number) => peak > 0 && peak < 0.1);
  // The return to 0.2 shows that the quiet above came from the suppressor and not from a lost
  // volume.
  actions.setNoiseSuppression.execute(false);
  await expect.poll(level).toBeCloseTo(0.2, 1);
  // Desk is missing here because choosing Headset closed it.
  expect(devices.inUse()).toEqual(['Front', 'Headset']);

  await hangUp();
  // toBe compares identity: the next call gets the very same audio track, as the mixed sound
  // outlives a call.
  expect((await call()).audio).toBe(audio);
});

test.each(['loads slowly', 'fails'])('who unmutes while the noise suppressor %s is heard', async (fate) => {
  await inventDevices();
  // Keeps the effect loading until the test resolves it, so the unmute is sure to come first.
  const loading = deferred();
  const startEffect = vi.spyOn(NoiseSuppressorEffect.prototype, 'startEffect').mockImplementation(async (track) => {
    await loading.promise;
    if (fate === 'fails') throw new Error('No worklet');
    return track;
  });
  // The spy sits on the shared prototype and would reach later tests; registered this way, it is
  // removed even when the test fails.
  onTestFinished(() => startEffect.mockRestore());
  const { actions, call } = await startMediaDevices();
  actions.setNoiseSuppression.execute(true);
  actions.muteAudioFromUser.execute();
  const { level } = listenTo((await call()).audio);
  // Without this wait the unmute could come before the effect has begun to load, and the overlap
  // would go untested.
  await expect.poll(() => startEffect).toHaveBeenCalled();

  actions.unmuteAudioFromClient.execute();
  loading.resolve();
  // Both fates end at the full 0.5: the mocked effect returns the track unchanged, and a failed
  // one must leave the plain microphone to be heard.
  await expect.poll(level).toBeCloseTo(0.5, 1);
});

test('resolution and camera change the picture, and only what the camera has is offered', async () => {
  const devices = await inventDevices();
  const { state, actions, call, sentTrack, sentColor } = await startMediaDevices();
  const sentWidth = () => screenOf(sentTrack()!).videoWidth;
  await call();
  actions.selectVideoResolution.execute('1080p');
  await expect.poll(sentColor).toBe('green');

  actions.selectVideoDevice.execute(devices.idOf('Side'));
  await expect.poll(sentColor).toBe('red');
  const { resolutionId, resolutions } = state.systemDevices.getVideoDeviceSettings();
  // The 1080p chosen for the first camera is not among what Side offers, so the selection falls
  // back to 'auto'.
  expect([resolutionId, resolutions.map(({ id }) => id)]).toEqual(['auto', ['auto', 'CIF', '360p']]);
  await expect.poll(devices.inUse).toEqual(['Desk', 'Side']);

  // No polling is needed, since the red picture has already arrived; 640 is the width that Side
  // sends on 'auto'.
  expect(sentWidth()).toBe(640);
  actions.selectVideoResolution.execute('CIF');
  await expect.poll(sentWidth).toBe(352);
});

test('a muted camera gives way to the avatar, and stays open only for a preview', async () => {
  const devices = await inventDevices();
  const { state, actions, call, sentColor } = await startMediaDevices();
  const { video } = await call();
  // The name is the preview's hold on the camera, and the release below has to give the same one.
  actions.acquireVideoPreview.execute('settings');

  actions.muteVideoFromUser.execute();
  await expect.poll(sentColor).toBe('avatar');
  // The preview still has the track that the call began with, so the mute replaced what is sent
  // and left the camera running.
  expect(state.systemDevices.getVideoPreview().previewTrack).toBe(video);
  await expect.poll(() => colorOf(video)).toBe('green');

  actions.releaseVideoPreview.execute('settings');
  // With the video muted and the preview gone nothing needs the camera, and the microphone alone
  // stays open.
  await expect.poll(devices.inUse).toEqual(['Desk']);
  actions.unmuteVideoFromClient.execute();
  await expect.poll(sentColor).toBe('green');
});

/**
 * The remaining names can be executed without an argument, which the loop below relies on.
 * 'unmuteLocally' is a step of the test's own and stands for setLocalMediaMute on both devices.
 */
type Step =
  Exclude<keyof UserMediaActions, 'setLocalMediaMute' | 'setAudioInputVolume' | 'setSelfViewHidden'> | 'unmuteLocally';

// Steps run from left to right. The first two rows show what control changes: muteAudioFromServer
// alone leaves isMutedAudio false, and with setServerControl after it the flag becomes true.
test.each<[string, Step[], { isMutedAudio: boolean; isMutedVideo: boolean }]>([
  [
    "the server's mutes alone",
    ['muteAudioFromServer', 'muteVideoFromServer'],
    { isMutedAudio: false, isMutedVideo: false },
  ],
  ['under its control', ['muteAudioFromServer', 'setServerControl'], { isMutedAudio: true, isMutedVideo: false }],
  [
    'the user takes both back',
    [
      'setServerControl',
      'muteAudioFromServer',
      'muteVideoFromServer',
      'unmuteAudioFromClient',
      'unmuteVideoFromClient',
    ],
    { isMutedAudio: false, isMutedVideo: false },
  ],
  [
    "a local unmute leaves the server's half of the user's mute",
    ['setServerControl', 'muteAudioFromUser', 'muteVideoFromUser', 'unmuteLocally'],
    { isMutedAudio: true, isMutedVideo: true },
  ],
  [
    "the server can't unmute the user",
    ['muteVideoFromUser', 'setServerControl', 'unmuteVideoFromServer'],
    { isMutedAudio: false, isMutedVideo: true },
  ],
  [
    "the user can't lift a block",
    ['blockVideoByServer', 'unmuteVideoFromClient'],
    { isMutedAudio: false, isMutedVideo: true },
  ],
])('mutes combine: %s', async (_name, steps, expected) => {
  const { state, actions } = await startMediaDevices();
  for (const step of steps) {
    if (step !== 'unmuteLocally') actions[step].execute();
    else
      for (const device of ['microphone', 'camera'] as const)
        actions.setLocalMediaMute.execute({ device, isMuted: false });
  }
  // Read without polling, because the flags have to be right as soon as the actions return.
  expect(state.systemDevices.getUserMediaSettings()).toMatchObject(expected);
});

// Without control the settings don't count a server's mute, as the first row of the table above
// shows, yet the sound must be silent here as well. What is sent therefore can't be derived from
// those flags alone.
test.each([true, false])("what the server mutes isn't sent, under its control (%s) or not", async (hasControl) => {
  await inventDevices();
  const { actions, call, sentColor } = await startMediaDevices();
  const { level } = listenTo((await call()).audio);
  await expect.poll(level).toBeCloseTo(0.5, 1);
  if (hasControl) actions.setServerControl.execute();
  actions.muteAudioFromServer.execute();
  actions.muteVideoFromServer.execute();
  await expect.poll(level).toBe(0);
  await expect.poll(sentColor).toBe('avatar');
  // The server lifts its own mutes, and the user has to do nothing to be heard and seen again.
  actions.unmuteAudioFromServer.execute();
  actions.unmuteVideoFromServer.execute();
  await expect.poll(level).toBeCloseTo(0.5, 1);
  await expect.poll(sentColor).toBe('green');
});

test("what the user has muted under the server's control can be turned on after it", async () => {
  await inventDevices();
  const { actions, call, sentColor } = await startMediaDevices();
  const { level } = listenTo((await call()).audio);
  // The order matters: the user mutes while the control is set, and the control is dropped
  // afterwards with the mutes still in place.
  for (const step of ['setServerControl', 'muteAudioFromUser', 'muteVideoFromUser', 'unsetServerControl'] as const)
    actions[step].execute();
  // The end of the control must not unmute anybody.
  await expect.poll(sentColor).toBe('avatar');
  await expect.poll(level).toBe(0);
  actions.unmuteAudioFromClient.execute();
  actions.unmuteVideoFromClient.execute();
  await expect.poll(sentColor).toBe('green');
  await expect.poll(level).toBeCloseTo(0.5, 1);
});

test('fifty calls leave no device open and no audio context running or added', async () => {
  const devices = await inventDevices(['Side', 'Desk']);
  // A spy without an implementation still calls the real method, so the sound works while the
  // contexts are being recorded.
  const contexts = vi.spyOn(AudioContext.prototype, 'createMediaStreamSource');
  onTestFinished(() => contexts.mockRestore());
  takeClock();
  const { state, actions, call, hangUp } = await startMediaDevices();
  // Starting the store connects no source to an audio context; that waits for a call.
  expect(contexts).not.toHaveBeenCalled();

  for (let round = 0; round < 50; round += 1) {
    // Rounds 0, 3, 6 and so on hold a preview during the call, which mixes two users of the camera
    // into the sequence.
    if (round % 3 === 0) actions.acquireVideoPreview.execute('preview');
    await call();
    await vi.advanceTimersByTimeAsync(200);
    actions.releaseVideoPreview.execute('preview');
    await hangUp();
    // Even rounds leave time for the devices to close, while odd ones go straight into the next
    // call and meet a shutdown that may still be under way.
    if (round % 2 === 0) await vi.advanceTimersByTimeAsync(200);
  }
  await expect.poll(devices.inUse).toEqual([]);
  // Each of the 25 even rounds ends in a pause, after which Desk has to be opened again. A lower
  // count would mean that it stayed open through the pauses.
  expect(devices.opened.filter(({ name }) => name === 'Desk').length).toBeGreaterThanOrEqual(25);
  const { audioContext, mixerAudioContext } = state.audioProcessor;
  await expect.poll(() => [audioContext.state, mixerAudioContext.state]).toEqual(['suspended', 'suspended']);
  // mock.contexts holds the object that each call was made on, so a set of one means that all
  // rounds shared a single AudioContext.
  expect(new Set(contexts.mock.contexts).size).toBe(1);
});

test.each(['hang-up', "store's end"])('what the browser grants after the %s is closed at once', async (end) => {
  const devices = await inventDevices();
  const { store, call, hangUp } = await startMediaDevices();
  const grant = devices.holdAnswers();
  // Turning the rejection into a value at once keeps it from counting as unhandled while the test
  // waits.
  const outcome = call().catch((error: unknown) => error);
  // Camera and microphone are asked for separately, hence two calls.
  await expect.poll(() => devices.getUserMedia).toHaveBeenCalledTimes(2);

  if (end === 'hang-up') void hangUp();
  else store.destroy();
  // The answers are still held back here, so the cancelled call ends without waiting for the
  // browser.
  expect(await outcome).toSatisfy(isCancelError);
  grant();
  // Both devices must have opened before the next check means anything; until then nothing is in
  // use simply because nothing was granted.
  await expect.poll(() => devices.opened.length).toBe(2);
  await expect.poll(devices.inUse).toEqual([]);
});

test('a camera that hangs holds up a call for five seconds, and is seen as soon as it opens', async () => {
  const devices = await inventDevices();
  takeClock();
  const { call, sentColor } = await startMediaDevices();
  const open = devices.holdAnswers();
  const calling = call();
  // This is the PICTURE_PATIENCE of MediaStreamRequester, after which the call goes on with the
  // avatar.
  await vi.advanceTimersByTimeAsync(5000);
  const { video } = await calling;
  await expect.poll(() => colorOf(video)).toBe('avatar');
  open();
  // The call was given the avatar's track, so the late camera shows in what is sent now and not in
  // `video`.
  await expect.poll(sentColor).toBe('green');
});

test('whoever still reads the question for the devices is in no call yet', async () => {
  const devices = await inventDevices();
  takeClock();
  const { state, call } = await startMediaDevices({ isVisible: false });
  const { promise: answer, resolve: allow } = deferred();
  const list = devices.enumerateDevices.getMockImplementation()!;
  // Just the first listing waits for the answer; later ones use the usual implementation, which
  // was taken before this override.
  devices.enumerateDevices.mockImplementationOnce(() => answer.then(list));
  const onStream = vi.fn();
  const calling = call().then(onStream);
  // A minute is twelve times the patience for a camera, so the five seconds evidently don't count
  // while the devices are still being requested.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([state.systemDevices.getStatus(), onStream.mock.calls.length]).toEqual(['requested', 0]);
  allow();
  await calling;
});

test("a second request cancels the same owner's first", async () => {
  const devices = await inventDevices();
  const { call, hangUp } = await startMediaDevices();
  const first = call().catch((error: unknown) => error);
  const { video } = await call();
  expect(await first).toSatisfy(isCancelError);
  await expect.poll(() => colorOf(video)).toBe('green');
  await hangUp();
  // One hang-up must be enough: had the cancelled request kept its hold, the camera would still be
  // open.
  await expect.poll(devices.inUse).toEqual([]);
});

test('a screencast beside a presentation sends a placeholder, which ends with the call', async () => {
  const { call, hangUp, sentTrack } = await startMediaDevices();
  const { video } = await call({ isScreencast: true, isPresentationSecondStreamCall: true });
  await expect.poll(() => [colorOf(video), screenOf(video).videoWidth]).toEqual(['avatar', 1280]);
  await hangUp();
  // The placeholder belongs to the call and ends with it, while the track that sentTrack() reports
  // is a different one and lives on.
  await expect.poll(() => [video.readyState, sentTrack()?.readyState]).toEqual(['ended', 'live']);
});

/**
 * Without `has` a row gets the default devices. `trouble` is applied before the store starts, and
 * `heard` and `messages` are what the call must then show.
 */
type Computer = {
  name: string;
  has?: DeviceName[];
  trouble?: (devices: InventedDevices) => void;
  color: string;
  heard: string[];
  messages: string[];
};

test.each<Computer>([
  { name: 'no camera', has: ['Desk'], color: 'avatar', heard: ['Desk'], messages: ['noAvailableVideoSource'] },
  { name: 'no microphone', has: ['Front'], color: 'green', heard: [], messages: ['noAvailableAudioInputSource'] },
  {
    name: 'neither',
    has: [],
    color: 'avatar',
    heard: [],
    messages: ['noAvailableVideoSource', 'noAvailableAudioInputSource'],
  },
  {
    name: 'a refusal',
    // Side and Headset are not refused, yet the call gets neither: a refusal isn't answered by
    // trying another device. The message comes twice, once for the camera and once for the
    // microphone.
    trouble: ({ refuse }) => (['Front', 'Desk'] as const).forEach(refuse),
    color: 'avatar',
    heard: [],
    messages: ['requestedDeviceNotFound NotAllowedError', 'requestedDeviceNotFound NotAllowedError'],
  },
  {
    name: 'busy devices beside free ones',
    // Unlike a refusal, a busy device makes the store move on to the next, so Side gives the red
    // picture and Headset the sound.
    trouble: ({ occupy }) => (['Front', 'Desk'] as const).forEach(occupy),
    color: 'red',
    heard: ['Headset'],
    messages: ['notReadableErrorAudio', 'notReadableErrorVideo'],
  },
  {
    name: 'only busy devices',
    trouble: ({ occupy }) => (['Front', 'Side', 'Desk', 'Headset'] as const).forEach(occupy),
    color: 'avatar',
    heard: [],
    messages: ['notReadableErrorAudio', 'notReadableErrorVideo'],
  },
])('a computer with $name can call', async ({ has, trouble, color, heard, messages }) => {
  const devices = await inventDevices(has);
  trouble?.(devices);
  const { state, call, sentColor, takeMessages } = await startMediaDevices();
  const { video, audio } = await call();
  // Both tracks are live even with no device at all, as the avatar and the mixed sound take their
  // places.
  expect([video.readyState, audio.readyState]).toEqual(['live', 'live']);

  await expect.poll(sentColor).toBe(color);
  await expect.poll(listenTo(audio).microphones).toEqual(heard);
  // The camera counts as muted exactly in the rows where the avatar is sent.
  expect(state.systemDevices.getUserMediaSettings().isMutedVideo).toBe(color === 'avatar');
  const complaints = takeMessages().filter((message) => !message.startsWith('currentSelected'));
  // Sorting both lists makes the order of the camera's and the microphone's complaints irrelevant,
  // but not their number.
  expect(complaints.toSorted()).toEqual(messages.toSorted());
});

test('turning the camera on tries again one that was busy', async () => {
  const devices = await inventDevices(['Front']);
  devices.occupy('Front');
  const { state, actions, call, sentColor } = await startMediaDevices();
  await call();
  // A busy camera is reported as muted, so unmuting is what makes the store try it again.
  await expect.poll(state.systemDevices.getUserMediaSettings).toMatchObject({ isMutedVideo: true });

  devices.repair('Front');
  actions.unmuteVideoFromClient.execute();
  await expect.poll(sentColor).toBe('green');
});

type Started = Awaited<ReturnType<typeof startMediaDevices>>;

// Each action runs twice in the test, first while the microphones are busy and again once they are
// repaired, so it must have an effect both times.
test.each<[string, (started: Started, devices: InventedDevices) => unknown]>([
  [
    'chooses another',
    ({ state, actions }, devices) => {
      const [desk, headset] = [devices.idOf('Desk'), devices.idOf('Headset')];
      // Picking whichever microphone isn't current makes the second run a real change too.
      const isDesk = state.systemDevices.getSelections().audioInput.currentDeviceId === desk;
      actions.selectAudioInputDevice.execute(isDesk ? headset : desk);
    },
  ],
  ['plugs something in', (_started, devices) => devices.plug('Speakers')],
  ['opens the sound settings', ({ actions }) => actions.acquireAudioInputPreview.execute(Symbol('settings'))],
  [
    'records a test',
    ({ actions }) => actions.startAudioInputTest.execute({ owner: 'settings', getIsAvailable: () => true }),
  ],
  ['calls', ({ call }) => call()],
  ['is unmuted by a moderator', ({ actions }) => actions.unmuteAudioFromClient.execute()],
])('busy microphones are tried once more when the user %s, and count as busy until one opens', async (_name, act) => {
  const devices = await inventDevices(['Desk', 'Headset']);
  const names = ['Desk', 'Headset'] as const;
  names.forEach(devices.occupy);
  takeClock();
  const started = await startMediaDevices();
  const { state, actions, takeMessages } = started;
  // A reaction doesn't report the starting value, so the list holds changes alone.
  const changes: boolean[] = [];
  onTestFinished(
    reaction(
      () => state.systemDevices.getUserMediaSettings().isFakeMic,
      (isFake) => changes.push(isFake),
    ),
  );
  actions.acquireAudioInputPreview.execute('settings');
  await expect.poll(() => changes).toEqual([true]);
  // Drops the complaint of the first attempt, so that the next reading shows what the action
  // caused.
  takeMessages();

  await act(started, devices);
  await vi.advanceTimersByTimeAsync(10_000);
  // A single message after ten seconds means that one action leads to one more attempt and not to
  // a series of them.
  expect(takeMessages()).toEqual(['notReadableErrorAudio']);
  names.forEach(devices.repair);
  await act(started, devices);
  await vi.advanceTimersByTimeAsync(3000);
  await expect.poll(devices.inUse).toHaveLength(1);
  // The failed second attempt added no entry, so the flag didn't flicker to false while the
  // microphones were being tried.
  expect(changes).toEqual([true, false]);
});

test.each(['shown', 'hidden'])('after the call no microphone counts as busy in a window that is %s', async (window) => {
  const devices = await inventDevices(['Desk']);
  devices.occupy('Desk');
  const { state, call, hangUp, setLifecycle } = await startMediaDevices();
  const isFake = () => state.systemDevices.getUserMediaSettings().isFakeMic;
  await call();
  await expect.poll(isFake).toBe(true);
  // Set before the hang-up, so that the call ends with the window already in that state.
  setLifecycle({ isVisible: window === 'shown' });
  await hangUp();
  // Desk is still occupied, so the flag falls because the call is over and not because a
  // microphone has opened.
  await expect.poll(isFake).toBe(false);
});
