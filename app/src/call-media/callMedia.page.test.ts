/*
 * Follows picture, sound and device states from the page to other participants and back, over the
 * practice server. Anna usually plays the other side: her client receives the media, and her
 * requests act as a moderator or read which devices the conference believes to be on. The page's
 * own state is compared with that outside view. Since changes travel through signalling and media,
 * most expectations poll or wait for a condition instead of reading once.
 */
import { createCamera, hear, see } from '@pelora/practice-server/visitor';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { actAs, hangUp, placeCall, shownMessages, startCallPage, type CallPage } from '../testing';

const mutesOf = ({ root }: CallPage) => root.mediaDevicesStore.state.systemDevices.getUserMediaSettings();

/** Adds a blue camera to the browser's own green one, and gives all tracks that the page opens. */
function addSecondCamera(): MediaStreamTrack[] {
  const { mediaDevices } = navigator;
  // The originals are kept before the spies replace them, and bound because these browser methods
  // fail without their receiver.
  const [list, open] = [mediaDevices.enumerateDevices.bind(mediaDevices), mediaDevices.getUserMedia.bind(mediaDevices)];
  const blue = { deviceId: 'blue', groupId: 'blue', kind: 'videoinput', label: 'Blue' } as MediaDeviceInfo;
  const openBlue = () => {
    // The generated track gets the answers of a real camera, so that code asking for its device id
    // or size sees the blue one at 640 by 360.
    const track = Object.assign(createCamera('blue', 0).getVideoTracks()[0]!, {
      applyConstraints: async () => {},
      getSettings: () => ({ deviceId: 'blue', width: 640, height: 360 }),
      getCapabilities: () => ({ width: { max: 640 }, height: { max: 360 } }),
    });
    return new MediaStream([track]);
  };
  // Returned while still empty and filled with each later request, so a test can look at the end
  // for tracks that are still live.
  const opened: MediaStreamTrack[] = [];
  vi.spyOn(mediaDevices, 'enumerateDevices').mockImplementation(async () => [...(await list()), blue]);
  vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation(async (wish) => {
    // Searching the request as text finds the id however deeply the constraints nest it. The blue
    // stream has no sound, so audio asked for in the same request would be missing.
    const stream = JSON.stringify(wish).includes('"blue"') ? openBlue() : await open(wish);
    opened.push(...stream.getTracks());
    return stream;
  });
  onTestFinished(() => void vi.restoreAllMocks());
  return opened;
}

/** The brightness beside where a head would be, to be polled. The avatar has a dark ground, but no black one. */
function watchEdge(stream: MediaStream): () => number {
  // Muted, because browsers may refuse to play a video with sound that no user gesture has
  // started.
  const video = Object.assign(document.createElement('video'), { srcObject: stream, muted: true });
  void video.play();
  const pen = new OffscreenCanvas(16, 9).getContext('2d', { willReadFrequently: true })!;
  return () => {
    pen.drawImage(video, 0, 0, 16, 9);
    // Takes the strongest of red, green and blue and leaves out alpha. Before the first frame it
    // gives NaN, which fails every comparison, so polling goes on instead of taking an empty
    // canvas for a dark picture.
    return video.videoWidth ? Math.max(...pen.getImageData(13, 2, 1, 1).data.slice(0, 3)) : Number.NaN;
  };
}

test('a call carries picture and sound both ways, follows the camera, and leaves nothing open', async () => {
  const opened = addSecondCamera();
  const page = await startCallPage();
  const { root, server } = page;
  const media = root.mediaDevicesStore.executableActions;
  const anna = await actAs(server, 'anna');
  const annasClient = await anna.register();
  await annasClient.call('10001', createCamera('red', 1500));
  await placeCall(root, '10001');

  const toAnna = await annasClient.receive('room');
  await when(() => root.remoteMediaStore.mainStream !== undefined);
  const toBen = root.remoteMediaStore.mainStream!;
  // Anna's camera is red with a tone of 1500, which is looked for between 1400 and 1600. For the
  // page's own microphone a wide band is enough.
  await Promise.all([see(toBen, 'red'), hear(toBen, 1400, 1600), hear(toAnna, 100, 8000)]);
  expect(await anna.readDevices('10001', '1002')).toEqual({ camera: true, microphone: true });

  media.selectVideoDevice.execute('blue');
  await see(toAnna, 'blue');
  const brightness = watchEdge(toAnna);
  // Blue fills one channel nearly to 255, so a value above 180 means camera picture. It is the
  // reference for the dark ground expected after muting.
  await expect.poll(brightness).toBeGreaterThan(180);

  root.callMediaCoordinatorStore.executableActions.muteCamera.execute();
  media.muteAudioFromUser.execute();
  // Between 20 and 60 lies the avatar's ground. A black picture would stay below, the blue camera
  // far above.
  await expect.poll(brightness).toSatisfy((value: number) => value > 20 && value < 60);
  await expect.poll(() => anna.readDevices('10001', '1002')).toEqual({ camera: false, microphone: false });

  await executeAction(root.callMediaCoordinatorStore.executableActions.unmuteCamera, undefined);
  // The chosen camera has to return, not the browser's green one, and the microphone stays off
  // because only the camera was turned on.
  await see(toAnna, 'blue');
  await expect.poll(() => anna.readDevices('10001', '1002')).toEqual({ camera: true, microphone: false });

  await hangUp(root);
  // Covers the tracks of the first camera too, which was given up when blue was selected.
  await expect.poll(() => opened.filter(({ readyState }) => readyState === 'live')).toEqual([]);
  // Hanging up ends the call but not the registration, so the user can still be reached.
  expect(root.userConnectionStateStore.state.hasConnected()).toBe(true);
});

test('a camera that is chosen while the call rings is the one that the others get', async () => {
  addSecondCamera();
  const { root, server } = await startCallPage();
  const annasClient = await (await actAs(server, 'anna')).register();
  // Anna's client is caught at the raw session event, so that her phone keeps ringing until the
  // test answers. The listener is in place before the call starts, or the event could be lost.
  const ringing = new Promise<void>((resolve) =>
    annasClient.ua.once('newRTCSession', ({ session }) => {
      annasClient.session = session;
      resolve();
    }),
  );
  const { state, executableActions: media } = root.mediaDevicesStore;
  const order = { connection: root.userConnectionStateStore, conference: '1001' };
  // Not awaited, since Anna answers only further down.
  root.callMediaCoordinatorStore.executableActions.callToServer.execute(order);
  await ringing;

  media.selectVideoDevice.execute('blue');
  // The answer waits until blue has really replaced the first camera. Answering earlier would test
  // a switch during the call instead.
  await when(() => state.mainStream.getSource().videoTrack?.getSettings().deviceId === 'blue');
  annasClient.session.answer({ mediaStream: createCamera('red', 1500) });
  await when(() => root.hasAnyCallActive());
  // Reads the tracks straight from her peer connection, because she didn't take this call through
  // her client's own `call`.
  const tracks = annasClient.session.connection!.getReceivers().map(({ track }) => track);
  await see(new MediaStream(tracks), 'blue');
});

test('a moderator turns the devices off, and on again only as far as the user allows', async () => {
  const page = await startCallPage();
  const { root, server, sip } = page;
  const anna = await actAs(server, 'anna');
  const command = (name: string) => anna.ask('POST', `v1/${name}`, { conference: '3001', participants: ['1002'] });
  // Finds the question only while it is shown, so one that has been removed can't be mistaken for
  // the next.
  const findQuestion = () =>
    root.notificationsStore.notifications.find(
      ({ shown, message }) => shown && message.startsWith('confirmStartMainCam'),
    );
  await placeCall(root, '3001');
  // The commands name participant 1002, so the conference has to know him first.
  await when(() => root.ConferenceParticipantsStore.hasOnline('1002'));

  await command('disable_mic');
  await command('disable_camera');
  await expect.poll(() => anna.readDevices('3001', '1002')).toEqual({ camera: false, microphone: false });
  expect(shownMessages(root)).toEqual(expect.arrayContaining(['micStoppedFromServer', 'mainCamStoppedFromServer']));

  // By default the settings allow it for the microphone only.
  await command('enable_mic');
  await command('enable_camera');
  await when(() => findQuestion() !== undefined);
  // Closing the question without a choice counts as a refusal: one message about it goes out and
  // the camera stays off, while the microphone came on without being asked about.
  findQuestion()!.remove();
  await expect.poll(() => sip.sent('INFO', 'webrtc.refusal')).toHaveLength(1);
  await expect.poll(() => anna.readDevices('3001', '1002')).toEqual({ camera: false, microphone: true });

  await command('enable_camera');
  await when(() => findQuestion() !== undefined);
  // The first action is the consent, after which the camera comes on.
  findQuestion()!.actions[0]!.invoke();
  await expect.poll(() => anna.readDevices('3001', '1002')).toEqual({ camera: true, microphone: true });
});

test('who turns the camera off while the server holds it back is seen to have it off', async () => {
  const { root, server, sip } = await startCallPage();
  const anna = await actAs(server, 'anna');
  await placeCall(root, '3001');
  const countStates = () => sip.sent('INFO', 'webrtc.mediastate').length;
  // Joining has already sent states, so only a rise above this count shows that the page has
  // reacted to the command.
  const before = countStates();
  const headers = { 'x-webrtc-maincam': 'ADMINSTOPMAINCAM', 'x-webrtc-sync': '0' };
  await server.command('info/1002', { kind: 'maincam', headers });
  await expect.poll(countStates).toBeGreaterThan(before);
  // Although the server holds the camera back, the others are still told that it is on, since the
  // user hasn't turned it off. Only his own mute below changes that.
  expect(await anna.readDevices('3001', '1002')).toMatchObject({ camera: true });
  root.callMediaCoordinatorStore.executableActions.muteCamera.execute();
  await expect.poll(() => anna.readDevices('3001', '1002')).toMatchObject({ camera: false });
});

test('whoever calls turns no microphone on, not even in the name of a conference', async () => {
  const page = await startCallPage();
  const { root, server } = page;
  // Starts from a muted microphone, since otherwise the wait in `tryToTurnOn` would be over at
  // once without a question.
  root.mediaDevicesStore.executableActions.muteAudioFromUser.execute();
  const anna = await (await actAs(server, 'anna')).register();
  const send = (kind: string, ...extraHeaders: string[]) =>
    anna.session.sendInfo(`application/pelora.webrtc.${kind}`, undefined, { extraHeaders });
  const tryToTurnOn = async () => {
    await send('mic', 'x-webrtc-mic: ADMINSTARTMIC', 'x-webrtc-sync: 1');
    const isAsked = () => shownMessages(root).includes('confirmStartMicFromServer');
    // Waits for either outcome, so a microphone that opens unasked gives false at once instead of
    // a timeout.
    await when(() => isAsked() || !mutesOf(page).isMutedAudio);
    return isAsked();
  };
  const isTaken = anna.call('1002', createCamera('red', 1500));
  await when(() => root.userConnectionStateStore.state.hasIncomingAvailable());
  await Promise.all([root.answerIncomingCall(), isTaken]);
  await when(() => root.hasAnyCallActive());
  expect(await tryToTurnOn()).toBe(true);

  // The caller claims over the direct call that it has moved into conference 3001. The page takes
  // up the room, but the request for the microphone still has to be put to the user.
  await send('roomname', 'x-webrtc-enter-room: 3001', 'x-webrtc-participant-name: 1002', 'x-webrtc-is-direct-p2p: 0');
  await when(() => root.ConferenceParticipantsStore.isActive);
  // The first question has to be gone by now, or the second attempt would find it and pass without
  // asking again.
  expect(shownMessages(root)).not.toContain('confirmStartMicFromServer');
  expect(await tryToTurnOn()).toBe(true);
});

test('a move to the spectators mutes, and the way back is announced', async () => {
  const page = await startCallPage();
  const anna = await actAs(page.server, 'anna');
  const move = (makeSpectators: boolean) =>
    anna.ask('PATCH', 'v2/spectators/3001', { channels: ['1002'], makeSpectators });
  await placeCall(page.root, '3001');
  await move(true);
  // The move mutes both devices in the page itself. For the way back only the message is checked,
  // not whether they come on again.
  await expect.poll(() => mutesOf(page)).toMatchObject({ isMutedAudio: true, isMutedVideo: true });
  await move(false);
  await expect.poll(() => shownMessages(page.root)).toContain('youHaveBeenPromotedToParticipant');
});

// Room 10001 grants the camera and room 60001 refuses it; the rest of the course is the same for
// both.
test.each([
  { room: '10001', isAllowed: true },
  { room: '60001', isAllowed: false },
])(
  'in an audio call the camera needs the permission of room $room, and no block outlives the call',
  async ({ room, isAllowed }) => {
    const page = await startCallPage();
    const { root, server } = page;
    await placeCall(root, room);
    await server.command('info/1002', { kind: 'uselic', headers: { 'x-webrtc-use-license': 'AUDIO' } });
    // The block arrives by signalling, and unmuting before it would need no permission.
    await when(() => mutesOf(page).isBlockedVideoByServer);

    const { unmuteCamera } = root.callMediaCoordinatorStore.executableActions;
    // Kept as a promise, because the next line has to see the state while the request is still
    // open: permission asked for, camera still off.
    const outcome = executeAction(unmuteCamera, { connection: root.userConnectionStateStore }).then(
      () => true,
      () => false,
    );
    expect(mutesOf(page)).toMatchObject({ isRequestedStatusPermission: true, isMutedVideo: true });
    expect(await outcome).toBe(isAllowed);
    expect(mutesOf(page)).toMatchObject({ isRequestedStatusPermission: false, isMutedVideo: !isAllowed });
    expect(shownMessages(root).includes('unmuteVideoNotAvailable')).toBe(!isAllowed);

    await hangUp(root);
    // Both the block and the mute that came with it end with the call, also in the room that
    // refused.
    expect(mutesOf(page)).toMatchObject({ isBlockedVideoByServer: false, isMutedVideo: false });
  },
);
