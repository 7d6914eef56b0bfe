/*
 * Tests media devices as a whole in a page whose cameras and microphones are invented: plugging,
 * permissions, failures, calls and hidden windows. Each test invents its devices before the client
 * starts, changes something about them, and polls what is open, sent or heard, because the effects
 * arrive through several asynchronous steps. Tests that depend on waiting take over the clock and
 * move it on themselves. `takeMessages` also empties the list of messages, so a bare call to it
 * discards what the setup has caused.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { deferred, noop } from '@pelora/utils';

import { executeAction } from '../../shared';
import { inventDevices, type InventedDevices } from '../testing/inventDevices';
import { listenTo, screenOf } from '../testing/senses';
import { createPreferencesStorage, startMediaDevices, takeClock } from '../testing/startMediaDevices';

/**
 * A listing waits until the changes have settled. Changes 2000 ms apart still end in one listing
 * further down, so the wait is longer than that and is over after 3000.
 */
const afterPlugging = () => vi.advanceTimersByTimeAsync(3000);

test('a new client names its devices without opening them, and the next start says nothing', async () => {
  const devices = await inventDevices();
  const notifyReadyToInteract = vi.fn();
  const systemDevicesPreferences = createPreferencesStorage();
  const first = await startMediaDevices({ systemDevicesPreferences, desktopReadiness: { notifyReadyToInteract } });
  expect(first.takeMessages()).toEqual([
    'currentSelectedVideoSourceIs Front',
    'currentSelectedAudioInputSourceIs Desk',
  ]);
  expect(notifyReadyToInteract).toHaveBeenCalledOnce();
  // Ended before the second client starts, so the storage they share is all that passes between
  // the two.
  first.store.destroy();

  const second = await startMediaDevices({ systemDevicesPreferences });
  // The remembered labels equal those chosen now, and `describeChoice` has nothing to tell of an
  // unchanged device.
  expect(second.takeMessages()).toEqual([]);
  expect(devices.getUserMedia).not.toHaveBeenCalled();
});

test('a browser that hides its devices asks once, and a refusal leaves the avatar to call with', async () => {
  const devices = await inventDevices();
  // Before permission is given, a browser may list a kind with neither id nor label.
  const unnamed = ['videoinput', 'audioinput'].map((kind) => ({ kind, deviceId: '', groupId: '', label: '' }));
  devices.enumerateDevices.mockResolvedValue(unnamed as MediaDeviceInfo[]);
  devices.getUserMedia.mockRejectedValue(new DOMException('Permission denied', 'NotAllowedError'));
  const { call, sentColor, takeMessages } = await startMediaDevices();
  // Entries without an id can't be chosen, and no earlier label is known, so both kinds are told
  // as not available and not as removed. The camera comes first because it is settled first.
  expect(takeMessages()).toEqual(['noAvailableVideoSource', 'noAvailableAudioInputSource']);
  await call();
  await expect.poll(sentColor).toBe('avatar');
  // A single request covers both kinds, and starting the call adds no other after the refusal.
  expect(devices.getUserMedia.mock.calls).toEqual([[{ audio: true, video: true }]]);
});

/** From now on the browser hides these devices until its question is answered. */
function hideDevices({ enumerateDevices, getUserMedia }: InventedDevices, ...kinds: MediaDeviceKind[]) {
  // The earlier implementation is called for each listing, so devices that are unplugged while
  // hidden still drop out of the list.
  const list = enumerateDevices.getMockImplementation()!;
  const hide = (device: MediaDeviceInfo) =>
    kinds.includes(device.kind) ? ({ kind: device.kind, deviceId: '', label: '' } as MediaDeviceInfo) : device;
  enumerateDevices.mockImplementation(async () => (await list()).map(hide));
  // Stays pending like a question nobody has answered. The next `getUserMedia` call gets it, and
  // calls after that reach the usual implementation again.
  const { promise, resolve, reject } = deferred<MediaStream>();
  // Clearing the calls first lets a test count from this question onwards.
  getUserMedia.mockClear().mockReturnValueOnce(promise);
  // Settles the request when the test ends, so that nothing is left waiting. After `close` this
  // has no effect.
  onTestFinished(() => resolve(new MediaStream()));
  return {
    close: () => reject(new DOMException('Permission dismissed', 'NotAllowedError')),
    /** The devices don't open, though. */
    allow: () => void enumerateDevices.mockImplementation(list),
  };
}

/**
 * A bare event target is enough, since the tests fire "change" on it themselves. Every query gets
 * this same object, whichever permission it names. Both tests that use it call it before the
 * client starts, so the first query already meets it.
 */
function inventPermission(): PermissionStatus {
  const permission = new EventTarget() as PermissionStatus;
  const query = vi.spyOn(navigator.permissions, 'query').mockResolvedValue(permission);
  onTestFinished(() => query.mockRestore());
  return permission;
}

test('whoever opens a list beside the question and then closes that has no second one to close', async () => {
  const devices = await inventDevices();
  const { state, actions, setLifecycle } = await startMediaDevices();
  // Hiding the window and showing it again brings a new listing. The devices lose their names in
  // between, so that listing has to ask.
  setLifecycle({ isVisible: false });
  const { close } = hideDevices(devices, 'audioinput', 'videoinput');
  setLifecycle({ isVisible: true });
  await expect.poll(() => devices.getUserMedia).toHaveBeenCalled();
  // Starts a second update while the first still waits for its answer.
  actions.refreshSystemDevices.execute('audio');
  // Waits for the latest listing, so the second update has had its unnamed devices before the
  // question is closed.
  await devices.enumerateDevices.mock.results.at(-1)!.value;
  close();
  await expect.poll(state.systemDevices.getStatus).toBe('available');
  // The count began anew in `hideDevices`, so the one call is the question that was closed.
  expect(devices.getUserMedia).toHaveBeenCalledOnce();
});

test('devices that hang as they open are listed once the user has allowed them, and asked for again later', async () => {
  const devices = await inventDevices();
  const permission = inventPermission();
  takeClock();
  const { state, setLifecycle } = await startMediaDevices();
  // The second round shows that a request which never settled doesn't keep the client from asking
  // again. `hideDevices` resets the count, so it has to reach one each time.
  for (let round = 0; round < 2; round += 1) {
    setLifecycle({ isVisible: false });
    const { allow } = hideDevices(devices, 'audioinput', 'videoinput');
    setLifecycle({ isVisible: true });
    await expect.poll(() => devices.getUserMedia).toHaveBeenCalledOnce();
    // A minute without an answer neither fails nor ends the update. The status is "requested"
    // because the hidden window had given up "available"; a plain refresh would have kept it.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(state.systemDevices.getStatus()).toBe('requested');
    allow();
    // The stream is still pending here, so it is the change of permission that leads to the new
    // listing, which now has names.
    permission.dispatchEvent(new Event('change'));
    await afterPlugging();
    await expect.poll(state.systemDevices.getStatus).toBe('available');
  }
});

test("in a call the microphone is replaced while the browser's question for the camera is unread", async () => {
  const devices = await inventDevices();
  takeClock();
  const { actions, call } = await startMediaDevices();
  // With the camera muted, the call needs the microphone alone.
  actions.muteVideoFromUser.execute();
  const { microphones } = listenTo((await call()).audio);
  await expect.poll(microphones).toEqual(['Desk']);
  hideDevices(devices, 'videoinput');
  actions.refreshSystemDevices.execute(undefined);
  // The microphones have kept their names, so the question is for the camera only. It remains open
  // until the test ends.
  await expect.poll(() => devices.getUserMedia.mock.lastCall).toEqual([{ audio: false, video: true }]);
  devices.unplug('Desk');
  await afterPlugging();
  // Replacing the microphone must not wait for the camera's pending request.
  await expect.poll(microphones).toEqual(['Headset']);
});

test('in a call an unplugged device is replaced, the last one is muted, and the preferred one is taken back', async () => {
  const devices = await inventDevices();
  takeClock();
  const { state, call, sentColor, takeMessages } = await startMediaDevices();
  const { microphones } = listenTo((await call()).audio);
  // Front shows as green and Side as red, so the colour tells which camera is being sent.
  const sent = () => [sentColor(), ...microphones()];
  await expect.poll(sent).toEqual(['green', 'Desk']);
  takeMessages();

  devices.unplug('Front');
  devices.unplug('Desk');
  await afterPlugging();
  await expect.poll(sent).toEqual(['red', 'Headset']);
  expect(takeMessages()).toEqual(['currentSelectedVideoSourceIs Side', 'currentSelectedAudioInputSourceIs Headset']);

  devices.plug('Front');
  devices.plug('Desk');
  await afterPlugging();
  await expect.poll(sent).toEqual(['green', 'Desk']);
  expect(devices.inUse()).toEqual(['Desk', 'Front']);
  takeMessages();

  (['Front', 'Side', 'Desk', 'Headset'] as const).forEach(devices.unplug);
  await afterPlugging();
  await expect.poll(sent).toEqual(['avatar']);
  // Nothing is left to choose, but a label from before is known, so each kind is told as removed.
  expect(takeMessages()).toEqual(['selectedVideoSourceWasRemoved Front', 'selectedAudioInputSourceWasRemoved Desk']);
  // Both inputs are muted internally, without the user having asked for it.
  expect(state.systemDevices.getUserMediaSettings()).toMatchObject({ isMutedAudio: true, isMutedVideo: true });

  devices.plug('Side');
  devices.plug('Headset');
  await afterPlugging();
  // With no device in use, any arrival is taken, preferred or not, and the internal mute is
  // lifted.
  await expect.poll(sent).toEqual(['red', 'Headset']);
});

test('devices that drop out and are back at once cost one listing, and are opened again each time', async () => {
  const devices = await inventDevices();
  takeClock();
  const { call, sentColor, takeMessages } = await startMediaDevices();
  const { microphones } = listenTo((await call()).audio);
  await expect.poll(devices.inUse).toEqual(['Desk', 'Front']);
  takeMessages();

  for (let round = 0; round < 2; round += 1) {
    // Reset in each round, so that the single listing expected below is counted per round.
    devices.enumerateDevices.mockClear();
    for (const name of ['Front', 'Desk'] as const) {
      devices.unplug(name);
      // The four changes of a round span 4000 ms, yet they give one listing, because each change
      // starts the wait again.
      vi.advanceTimersByTime(2000);
      devices.plug(name);
    }
    await afterPlugging();
    // The list is the same as before, so it is the ended tracks that cause the reopening. A second
    // round proves that the reopened devices are handled in the same way.
    await expect
      .poll(() => [devices.inUse(), sentColor(), microphones()])
      .toEqual([['Desk', 'Front'], 'green', ['Desk']]);
    expect(devices.enumerateDevices).toHaveBeenCalledOnce();
  }
  // The choice never changed, so there is nothing to tell the user.
  expect(takeMessages()).toEqual([]);
});

test('devices that were forbidden in a call are opened once they are allowed again, though not while they rest', async () => {
  const permission = inventPermission();
  const devices = await inventDevices(['Front', 'Desk']);
  takeClock();
  const { call, hangUp, sentColor, setLifecycle } = await startMediaDevices();
  const { microphones } = listenTo((await call()).audio);
  await expect.poll(devices.inUse).toEqual(['Desk', 'Front']);
  devices.refuse('Front');
  devices.refuse('Desk');
  for (const { track } of devices.opened) {
    track.stop();
    // `stop` doesn't fire "ended" by itself, so the event is sent by hand, as the browser would do
    // when it ends a track.
    track.dispatchEvent(new Event('ended'));
  }
  await afterPlugging();
  // Counts the requests that were turned down. At least two are needed, one for each device, and
  // further attempts are allowed.
  const countRefusals = () => devices.getUserMedia.mock.settledResults.filter(({ type }) => type === 'rejected').length;
  await expect.poll(countRefusals).toBeGreaterThanOrEqual(2);
  await expect.poll(sentColor).toBe('avatar');

  devices.repair('Front');
  devices.repair('Desk');
  permission.dispatchEvent(new Event('change'));
  // The permission event brings a listing, and that finds the failed tracks and requests them
  // again.
  await afterPlugging();
  await expect.poll(() => [sentColor(), microphones()]).toEqual(['green', ['Desk']]);

  await hangUp();
  // At rest means that the call is over and the window hidden.
  setLifecycle({ isVisible: false });
  devices.enumerateDevices.mockClear();
  permission.dispatchEvent(new Event('change'));
  // Gives a listing the time in which it would have come, as otherwise its absence would prove
  // nothing.
  await afterPlugging();
  expect(devices.enumerateDevices).not.toHaveBeenCalled();
});

test('devices that fail in a call, though they stay plugged in, are opened again', async () => {
  const devices = await inventDevices();
  takeClock();
  const { call, sentColor } = await startMediaDevices();
  const { microphones } = listenTo((await call()).audio);
  await expect.poll(devices.inUse).toEqual(['Desk', 'Front']);
  for (const { track } of devices.opened) {
    track.stop();
    // Nothing is unplugged here, so the state of the tracks is the one sign that they must be
    // replaced.
    track.dispatchEvent(new Event('ended'));
  }
  await afterPlugging();
  await expect
    .poll(() => [devices.inUse(), sentColor(), microphones()])
    .toEqual([['Desk', 'Front'], 'green', ['Desk']]);
});

test.each(['heard', 'muted'])(
  'a default microphone that has become another one is opened anew for who is %s',
  async (mute) => {
    const devices = await inventDevices(['Desk']);
    takeClock();
    const { actions, call } = await startMediaDevices();
    await call();
    if (mute === 'muted') {
      actions.muteAudioFromUser.execute();
      actions.subscribeMicrophoneLevel.execute({ showNotification: noop, hideNotification: noop });
    }
    // Who is muted but watches the level has Desk open twice, and both tracks have to be replaced.
    const inUse = mute === 'muted' ? ['Desk', 'Desk'] : ['Desk'];
    await expect.poll(devices.inUse).toEqual(inUse);
    const before = devices.opened.map(({ track }) => track);

    // The same id under another label is how a changed default device looks, and the updater
    // compares just these two values.
    const renamed = { kind: 'audioinput', deviceId: devices.idOf('Desk'), groupId: '', label: 'Headset' };
    devices.enumerateDevices.mockResolvedValue([renamed as MediaDeviceInfo]);
    const open = devices.getUserMedia.getMockImplementation()!;
    // Notes what is open at the very moment of the next request and then lets the usual
    // implementation answer. A check made afterwards would miss an old track that was closed too
    // late.
    const stillInUse = new Promise((resolve) => {
      devices.getUserMedia.mockImplementationOnce((constraints) => {
        resolve(devices.inUse());
        return open(constraints);
      });
    });
    // Sent by hand, because no invented device is plugged or unplugged.
    navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
    await afterPlugging();
    // What is open of the old one would lead back to it.
    expect(await stillInUse).toEqual([]);
    await expect.poll(devices.inUse).toEqual(inUse);
    // The names in use are the same before and after, so the ended state of the old tracks is what
    // proves that they were replaced.
    expect(before.map(({ readyState }) => readyState)).toEqual(inUse.map(() => 'ended'));
  },
);

test('devices that are away just when a call opens them are opened once they are back', async () => {
  const devices = await inventDevices();
  takeClock();
  const { state, call, sentColor } = await startMediaDevices();
  const { getAudioInputPreview, getVideoPreview } = state.systemDevices;
  const names = ['Front', 'Desk'] as const;
  // The clock stands still, so no new listing has come, and the call tries to open devices that
  // are gone.
  names.forEach(devices.unplug);
  const { microphones } = listenTo((await call()).audio);
  await expect.poll(() => [getVideoPreview().isFailed, getAudioInputPreview().isFailed]).toEqual([true, true]);

  names.forEach(devices.plug);
  // The devices are back where they were in the list. What gets them requested again is that their
  // tracks had failed.
  await afterPlugging();
  await expect.poll(() => [sentColor(), microphones()]).toEqual(['green', ['Desk']]);
});

test('a headset that was switched off without a word is replaced as the call begins, and no failure is told', async () => {
  const devices = await inventDevices(['Desk', 'Headset']);
  const { actions, call, takeMessages } = await startMediaDevices();
  actions.selectAudioInputDevice.execute(devices.idOf('Headset'));
  takeMessages();
  const listed = await devices.enumerateDevices();
  // The list changes without a "devicechange" event, so the client learns of it only when the call
  // fails to open Headset.
  devices.enumerateDevices.mockResolvedValue(listed.filter(({ label }) => label === 'Desk'));
  // Turns down one request; the next one, for the replacement, is answered as usual.
  devices.getUserMedia.mockRejectedValueOnce(new OverconstrainedError('deviceId'));
  const { microphones } = listenTo((await call()).audio);
  await expect.poll(microphones).toEqual(['Desk']);
  // The change of microphone is told, while the failed first attempt isn't.
  expect(takeMessages()).toEqual(['currentSelectedAudioInputSourceIs Desk']);
});

test('a microphone that is listed though the browser finds none is told as a failure, not tried for ever', async () => {
  const devices = await inventDevices(['Desk']);
  const { call, takeMessages } = await startMediaDevices();
  takeMessages();
  // Every request fails while Desk stays listed, so choosing again leads to the same device and
  // the client has to stop trying.
  devices.getUserMedia.mockRejectedValue(new OverconstrainedError('deviceId'));
  await call();
  // The message carries the name of the browser's error. Each poll empties the list, so it must
  // arrive alone to match.
  await expect.poll(takeMessages).toEqual(['requestedDeviceNotFound OverconstrainedError']);
});

test('a listing that fails is repeated at the next change', async () => {
  const devices = await inventDevices();
  takeClock();
  // Fails the first listing only, so that the one after the unplugging succeeds.
  devices.enumerateDevices.mockRejectedValueOnce(new Error('No access'));
  const { state, actions } = await startMediaDevices();
  expect(state.systemDevices.getStatus()).toBe('failed');
  devices.unplug('Side');
  await afterPlugging();
  await expect.poll(state.systemDevices.getStatus).toBe('available');

  // Two updates that overlap: the later one takes over, and the earlier one ends as cancelled, not
  // as failed.
  const updates = [1, 2].map(() => executeAction(actions.refreshSystemDevices, undefined));
  expect(await Promise.all(updates)).toEqual([{ kind: 'cancelled' }, { kind: 'updated' }]);
});

test('a hidden window lets go of its previews and stops mixing, until it is shown', async () => {
  const devices = await inventDevices();
  const { state, actions, setLifecycle } = await startMediaDevices();
  actions.acquireVideoPreview.execute('settings');
  actions.acquireAudioInputPreview.execute('settings');
  // Open devices and the state of the mixer in one list, so that both are checked at the same
  // moment.
  const running = () => [...devices.inUse(), state.audioProcessor.mixerAudioContext.state];
  await expect.poll(running).toEqual(['Desk', 'Front', 'running']);
  setLifecycle({ isVisible: false });
  // The hidden window holds no device, which leaves only the suspended mixer in the list.
  await expect.poll(running).toEqual(['suspended']);
  setLifecycle({ isVisible: true });
  await expect.poll(running).toEqual(['Desk', 'Front', 'running']);
});

test('a call begun in a hidden window has camera and microphone, and its avatar keeps sending frames', async () => {
  const devices = await inventDevices();
  // As in the tray: the window draws no frames, and its page isn't told.
  const drawing = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  onTestFinished(() => drawing.mockRestore());
  const { actions, call, hangUp, sentColor, sentTrack, setLifecycle } = await startMediaDevices({ isVisible: false });
  const calling = call();
  // The window is reported as hidden once more while the call is still being set up, which must
  // not take the devices from it.
  setLifecycle({ isVisible: false });
  const { microphones } = listenTo((await calling).audio);
  await expect.poll(() => [sentColor(), microphones()]).toEqual(['green', ['Desk']]);

  actions.muteVideoFromUser.execute();
  // Counts the frames that arrive at the receiving end, which shows that the avatar is sent
  // repeatedly and not just once.
  await expect.poll(() => screenOf(sentTrack()!).getVideoPlaybackQuality().totalVideoFrames).toBeGreaterThan(24);
  // Muting the video closes the camera and doesn't merely stop sending it.
  expect(devices.inUse()).toEqual(['Desk']);
  await hangUp();
  await expect.poll(devices.inUse).toEqual([]);
});

test('after sleep the devices are read eight seconds later', async () => {
  const devices = await inventDevices();
  const { state, setLifecycle } = await startMediaDevices();
  // Faked after the start, so the start itself runs in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  setLifecycle({ isSuspended: true });
  // Cleared while suspended, so the count covers only what happens after waking.
  devices.enumerateDevices.mockClear();
  setLifecycle({ isSuspended: false });
  // One millisecond short of eight seconds, and then the last one, pins the delay to exactly 8000.
  await vi.advanceTimersByTimeAsync(7999);
  expect(devices.enumerateDevices).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await expect.poll(state.systemDevices.getStatus).toBe('available');
});
