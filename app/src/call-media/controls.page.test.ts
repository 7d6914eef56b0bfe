/*
 * Runs a call page against a practice server and checks how keys, a headset, the browser's media
 * session and a shutdown act on microphone, camera and calls. Keys are sent as DOM events, while
 * headset and media session commands go through the handlers that the page has registered. The
 * effects are read from the media devices store, the spied headset display and the SIP messages
 * sent. Each test starts a page of its own.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { actAs, hangUp, placeCall, startCallPage, type CallPage } from '../testing';

const mutesOf = ({ root }: CallPage) => root.mediaDevicesStore.state.systemDevices.getUserMediaSettings();
const isMuted = (page: CallPage) => mutesOf(page).isMutedAudio;
const key = (type: 'keydown' | 'keyup', init: KeyboardEventInit) =>
  document.dispatchEvent(new KeyboardEvent(type, init));
const pressAltA = () => {
  key('keydown', { code: 'KeyA', altKey: true });
  key('keyup', { code: 'KeyA', altKey: true });
};
const space = (type: 'keydown' | 'keyup') => key(type, { code: 'Space' });

afterEach(() => void vi.restoreAllMocks());

test('Alt+A toggles the microphone, and Space opens it for as long as it is held in a call', async () => {
  const page = await startCallPage();
  pressAltA();
  // Outside a call Space must not open the microphone, which Alt+A has just muted.
  space('keydown');
  expect(isMuted(page)).toBe(true);
  await placeCall(page.root, '3001');

  // Three ways to let go: the key comes up, the window loses focus, or the call ends. Each has to
  // mute again.
  const releases = [() => space('keyup'), () => window.dispatchEvent(new Event('blur')), () => hangUp(page.root)];
  for (const release of releases) {
    space('keydown');
    // A held key repeats its keydown, and the repetition must not mute the microphone again.
    space('keydown');
    expect(isMuted(page)).toBe(false);
    await release();
    expect(isMuted(page)).toBe(true);
  }
  // Alt+A now unmutes for good. The last round ended by hanging up without a keyup, and the one
  // that follows late must not mute.
  pressAltA();
  space('keyup');
  expect(isMuted(page)).toBe(false);
});

test("an interpreter's call begins unmuted, and her Space mutes", async () => {
  const page = await startCallPage({ signedInAs: 'clara' });
  await when(() => page.root.profileStore.state.data.hasInterpreter());
  // Muted beforehand, so that the unmuted state below has to come from the call.
  page.root.mediaDevicesStore.executableActions.muteAudioFromUser.execute();
  await placeCall(page.root, '3001');
  expect(isMuted(page)).toBe(false);
  // Space is expected to work the other way round for an interpreter with channels, so their
  // settings have to be there before it is pressed.
  await when(() => page.root.profileStore.state.data.channelsSettings.isAvailable);
  space('keydown');
  expect(isMuted(page)).toBe(true);
  space('keyup');
  expect(isMuted(page)).toBe(false);
});

test('an interpreter in a meeting without channels holds Space to talk, like everybody', async () => {
  const page = await startCallPage({ signedInAs: 'clara' });
  await when(() => page.root.profileStore.state.data.hasInterpreter());
  const anna = await actAs(page.server, 'anna');
  // Empty lists take the channels away from the meeting, and with them the interpreter's reversed
  // Space.
  await anna.ask('PATCH', 'v2/conference/3001/audioChannels', { public: [], private: [] });
  await placeCall(page.root, '3001');
  page.root.mediaDevicesStore.executableActions.muteAudioFromUser.execute();
  space('keydown');
  expect(isMuted(page)).toBe(false);
  space('keyup');
  expect(isMuted(page)).toBe(true);
});

test('what an interpreter mutes in the waiting room stays so in the room, and after a break', async () => {
  const page = await startCallPage({ signedInAs: 'clara' });
  const { root, server } = page;
  await when(() => root.profileStore.state.data.hasInterpreter());
  const { muteAudioFromUser } = root.mediaDevicesStore.executableActions;
  const connection = root.userConnectionStateStore;
  muteAudioFromUser.execute();
  await executeAction(root.callMediaCoordinatorStore.executableActions.callToServer, {
    connection,
    conference: '20041',
  });
  await when(connection.state.hasPurgatoryActive);
  // The first mute was set before the call, so entering the waiting room lifts it. The second,
  // made inside, has to last.
  expect(isMuted(page)).toBe(false);

  muteAudioFromUser.execute();
  const anna = await actAs(server, 'anna');
  await anna.ask('POST', 'v2/conferences/20041/connections/1003');
  await when(connection.state.hasCallActive);
  expect(isMuted(page)).toBe(true);

  await server.command('cut/1003', { media: true });
  // Waiting for the redial first matters: the call confirmed before the break could otherwise
  // satisfy the next wait at once.
  await when(connection.state.hasRedial);
  await when(connection.state.hasConfirmedCall);
  expect(isMuted(page)).toBe(true);
}, 120_000);

test('the headset rings, declines, answers and hangs up, also after a restart of the coordinator', async () => {
  const { root, server } = await startCallPage();
  const { bindHardwareCommands, updateHardwareDisplay } = root.mediaDevicesStore.executableActions;
  // The spies are in place before the restart, so that the last bind call recorded comes from the
  // new start.
  const [bind, display] = [vi.spyOn(bindHardwareCommands, 'execute'), vi.spyOn(updateHardwareDisplay, 'execute')];
  const { shutdown, start } = root.callMediaCoordinatorStore.executableActions;
  await Promise.all([executeAction(shutdown, undefined), executeAction(start, undefined)]);
  const [headset] = bind.mock.lastCall!;
  const lights = () => display.mock.lastCall?.[0].state;
  const anna = await (await actAs(server, 'anna')).register();

  const declined = anna.call('1002', createCamera('red', 1500));
  await expect.poll(lights).toMatchObject({ isRingActive: true, isCallActive: false });
  headset.onCommand('decline');
  await expect(declined).rejects.toThrow();
  await expect.poll(lights).toMatchObject({ isRingActive: false });

  const answered = anna.call('1002', createCamera('red', 1500));
  await expect.poll(lights).toMatchObject({ isRingActive: true });
  headset.onCommand('answer');
  await answered;
  await expect.poll(lights).toMatchObject({ isRingActive: false, isCallActive: true });

  // Listens before the button is pressed, so that the event can't be missed.
  const ended = new Promise((resolve) => anna.session.once('ended', resolve));
  headset.onCommand('hangup');
  await ended;
  await expect.poll(lights).toMatchObject({ isCallActive: false });
});

test('the media session mutes and hangs up', async () => {
  const setHandler = vi.spyOn(navigator.mediaSession, 'setActionHandler');
  const page = await startCallPage();
  const press = (name: string) => {
    // The handler set last counts, as setActionHandler replaces an earlier one for the same
    // action.
    const [action, handler] = setHandler.mock.calls.findLast(([each]) => each === name)!;
    handler!({ action });
  };
  await placeCall(page.root, '3001');
  press('togglemicrophone');
  press('togglecamera');
  expect(mutesOf(page)).toMatchObject({ isMutedAudio: true, isMutedVideo: true });
  press('hangup');
  await expect.poll(() => page.sip.sent('BYE')).toHaveLength(1);
});

test.each(['answers', 'is silent'])(
  'a shutdown in a call says goodbye and completes when the server %s',
  async (mood) => {
    const { root, sip } = await startCallPage();
    await placeCall(root, '3001');
    if (mood === 'is silent') {
      // What the page sends is noted, and gets no further. The test runner's own socket has to go on.
      const native = Object.getPrototypeOf(WebSocket.prototype) as WebSocket;
      // Kept before the spy takes its place; calling native.send inside the mock would lead back
      // into the mock.
      const { send } = native;
      vi.spyOn(native, 'send').mockImplementation(function (this: WebSocket, data) {
        if (!sip.sockets.includes(this)) send.call(this, data);
      });
    }
    expect(await root.applicationPage.shutdown()).toMatchObject({ status: 'completed', errors: [] });
    expect(sip.sent('BYE')).not.toEqual([]);
    // In SIP an expiry of zero withdraws a registration, so the last REGISTER has to be the
    // sign-off.
    expect(sip.sent('REGISTER').at(-1)).toMatch(/expires[=:] ?0\b/i);
    expect(sip.countOpenSockets()).toBe(0);
  },
);
