/*
 * Takes whole clients through calls in rooms: meeting, presenting, being moderated, and losing the
 * network or the server. `moderate` plays the other side, by giving a moderator's orders or
 * cutting a participant's connection. Each test has room numbers that no other one uses. Promises
 * for events are taken before the step that brings the event about and awaited after it; that
 * order has to stay, since an event may come before the step itself has resolved.
 */
import { expect, test } from 'vitest';

import type { NetworkEventsHandlers } from '../autoConnect/networkEventsSubscriber';
import { createClient, hear, moderate, toServer, watch } from '../testing/client';
import { openMedia } from '../testing/conference';

test('a guest and an account meet in a room and show each other something', async () => {
  const conference = '10201';
  const [ann, ben] = [createClient(), createClient()];
  expect(await ann.facade.connectToServer(toServer({ displayName: 'Ann' }))).toMatchObject({ isSuccessful: true });
  await ben.facade.connectToServer(toServer({ register: true, user: 'ben.of.10201', password: 'practice' }));
  // Ann gave no account and is connected all the same, only not registered.
  expect([ann.facade.isRegistered, ben.facade.isRegistered]).toEqual([false, true]);
  for (const { connector, facade } of [ann, ben]) {
    // Taken before the call is placed, since the server may name the room before `callToServer`
    // resolves.
    const entered = connector.wait('api:enter-room');
    await facade.callToServer({ conference, mediaStream: await openMedia() });
    expect(await entered).toMatchObject({ room: conference });
    expect(connector.callManager.stateMachine.state).toBe('call:inRoom');
    await watch(facade.getRemoteStreams().mainStream);
    await hear(connector);
  }

  // A second camera track plays the part of the screen.
  const [screen] = (await openMedia({ video: true })).getVideoTracks();
  // Ben's side is what counts here: Ann's start resolving would not yet prove that the others were
  // told.
  const shown = ben.connector.wait('api:contented-stream:available');
  await ann.facade.startPresentation({ videoTrack: screen! });
  expect(await shown).toEqual({ codec: 'VP8' });
  expect(ben.facade.getRemoteStreams().contentedStream).toBeDefined();
  await watch(ben.facade.getRemoteStreams().contentedStream);
  const isOver = ben.connector.wait('api:contented-stream:not-available');
  // The stop hands back the very track that was started, not a copy.
  expect(await ann.facade.stopPresentation()).toBe(screen);
  await isOver;
  expect(ben.facade.getRemoteStreams().contentedStream).toBeUndefined();

  const ended = ben.connector.wait('call:ended');
  await ben.facade.hangUp();
  // Ben hung up himself, hence "local"; once the event is out, his call no longer counts as
  // active.
  expect([await ended, ben.connector.isCallActive]).toMatchObject([{ originator: 'local' }, false]);
});

test('a moderator sends somebody to the spectators and back, and rules over camera and microphone', async () => {
  const conference = '10202';
  const { connector, facade } = createClient();
  await facade.connectToServer(toServer());
  const entered = connector.wait('api:enter-room');
  // Sound only, so that the camera asked for further down is really a new track in the call.
  const microphone = await openMedia({ audio: true });
  const connection = await facade.callToServer({ conference, mediaStream: microphone });
  await entered;
  // The server knows the participant by this name, and the moderator's requests use it as channel
  // and as participant.
  const number = connector.getConnectionConfiguration()!.authorizationUser;

  const makeSpectator = (makeSpectators: boolean) =>
    moderate('PATCH', `/api/v2/spectators/${conference}`, { channels: [number], makeSpectators });
  const started = connector.wait('call:recv-session-started');
  await makeSpectator(true);
  await started;
  // A spectator receives over a connection of its own. The one from the call is kept meanwhile,
  // which is why the very same object is active again after the way back.
  expect(connector.callManager.getActivePeerConnection()).not.toBe(connection);
  await watch(facade.getRemoteStreams().mainStream);
  const ended = connector.wait('call:recv-session-ended');
  await makeSpectator(false);
  await ended;
  expect(connector.callManager.getActivePeerConnection()).toBe(connection);
  await watch(facade.getRemoteStreams().mainStream);

  const order = (device: string) => moderate('POST', `/api/v1/${device}`, { conference, participants: [number] });
  // The order reaches the client as an event and nothing more; the test itself answers it later by
  // sending its media state.
  const muted = connector.wait('api:admin:stop-mic');
  await order('disable_mic');
  expect(await muted).toEqual({ isSyncForced: true });
  const asked = connector.wait('api:admin:start-main-cam');
  await order('enable_camera');
  await asked;
  // The camera is opened only now, after the moderator has asked for it, and joins the microphone
  // tracks that are in the call already.
  const [camera] = (await openMedia({ video: true })).getVideoTracks();
  await facade.replaceMediaStream(new MediaStream([...microphone.getTracks(), camera!]), {
    waitForOutboundVideoPackets: true,
    // The test's own patience decides.
    waitForOutboundVideoPacketsTimeout: 60_000,
  });
  // Read back from the server, so the check covers the whole way there and not only that the
  // message was sent.
  await facade.sendMediaState({ isEnabledCam: true, isEnabledMic: false });
  expect(await moderate('GET', `/api/v1/participant/${conference}/${number}`)).toMatchObject({
    data: { participant: { params: { camera: true, mic: false } } },
  });
});

test('a camera that is turned on during a presentation leaves that alone', async () => {
  const { facade } = createClient();
  await facade.connectToServer(toServer());
  const microphone = await openMedia({ audio: true });
  // The call starts without a camera, so no sender for camera video exists when the presentation
  // begins.
  const connection = await facade.callToServer({ conference: '10204', mediaStream: microphone });
  const [screen] = (await openMedia({ video: true })).getVideoTracks();
  const [camera] = (await openMedia({ video: true })).getVideoTracks();
  await facade.startPresentation({ videoTrack: screen! });
  await facade.replaceMediaStream(new MediaStream([...microphone.getTracks(), camera!]));
  // The senders come in the order in which they were added. The screen keeps the second place and
  // the camera gets a third; if the camera had taken over the presentation's sender, there would
  // be two, and the screen would be gone.
  const sent = connection.getSenders().map(({ track }) => track?.id);
  expect(sent).toEqual([microphone.getTracks()[0]!.id, screen!.id, camera!.id]);
  await facade.stopPresentation();
  // Stopping ends the track of the screen but must not touch the camera, which is still in use.
  expect([screen!.readyState, camera!.readyState]).toEqual(['ended', 'live']);
});

test('a presentation that is stopped while the server is away is over for the others once it is back', async () => {
  const conference = '10208';
  const [ann, ben] = [createClient(), createClient()];
  for (const { connector, facade } of [ann, ben]) {
    await facade.connectToServer(toServer());
    const entered = connector.wait('api:enter-room');
    await facade.callToServer({ conference, mediaStream: await openMedia() });
    await entered;
  }
  const shown = ben.connector.wait('api:contented-stream:available');
  const [screen] = (await openMedia({ video: true })).getVideoTracks();
  await ann.facade.startPresentation({ videoTrack: screen! });
  await shown;

  const number = ann.connector.getConnectionConfiguration()!.authorizationUser;
  // Without waiting for this, the stop below could still reach the server over the old connection,
  // and nothing would be tested.
  const isCut = ann.connector.wait('connection:disconnected');
  // The cut is asked for far longer than the test takes, and lifted by the second request with 0
  // seconds. So the moment of return is in the hands of the test.
  await moderate('POST', `/practice/cut/${number}`, { seconds: 600 });
  await isCut;
  // Not awaited here, because it may not settle before the server is back. Whether it then
  // succeeds or fails is left open: `catch(String)` turns a failure into a plain value, and only
  // Ben's event decides.
  const stopped = ann.facade.stopPresentation().catch(String);
  const isOver = ben.connector.wait('api:contented-stream:not-available');
  await moderate('POST', `/practice/cut/${number}`, { seconds: 0 });
  await Promise.all([isOver, stopped]);
});

test('a presentation that fails on its way is over for the others, who have seen its beginning', async () => {
  const conference = '10209';
  const [ann, ben] = [createClient(), createClient()];
  for (const { connector, facade } of [ann, ben]) {
    const entered = connector.wait('api:enter-room');
    await facade.connectToServer(toServer());
    await facade.callToServer({ conference, mediaStream: await openMedia() });
    await entered;
  }
  // Opens a new track for each presentation, as the stop ends the one before.
  const share = async () => {
    const [videoTrack] = (await openMedia({ video: true })).getVideoTracks();
    return ann.facade.startPresentation({ videoTrack: videoTrack! });
  };
  const shown = ben.connector.wait('api:contented-stream:available');
  await share();
  await shown;
  // The first presentation has to be over for Ben before the next waits are set up, or its end
  // could be taken for that of the second.
  const isFirstOver = ben.connector.wait('api:contented-stream:not-available');
  await ann.facade.stopPresentation();
  await isFirstOver;

  // The next one is sent at once, over what was agreed for the first.
  const shownAgain = ben.connector.wait('api:contented-stream:available');
  const isOver = ben.connector.wait('api:contented-stream:not-available');
  // Stands in for the renegotiation: it holds until Ben has been told of the second presentation
  // and then reports a failure. That puts the failure at the one point where the others have
  // something to be rid of.
  ann.connector.callManager.renegotiateMcuSession = () => shownAgain.then(() => false);
  await expect(share()).rejects.toBeDefined();
  // Nobody calls `stopPresentation` here; the failed start has to take its announcement back by
  // itself.
  await isOver;
});

test('a call that goes with its network is found again when that is back', async () => {
  const conference = '10203';
  // Filled as soon as the automatic connection subscribes, which lets the test switch the network
  // off and on by hand.
  let network: NetworkEventsHandlers | undefined;
  // Grace and backoff of one millisecond keep the test from sitting through the usual waits.
  const { connector, facade } = createClient({
    autoConnectorOptions: {
      networkEventsSubscriber: { subscribe: (handlers) => (network = handlers), unsubscribe: () => {} },
      offlineGraceMs: 1,
    },
    callReconnectOptions: { baseBackoffMs: 1 },
  });
  await facade.startAutoConnect({ getParameters: toServer() });
  const first = await facade.callToServer({ conference, mediaStream: await openMedia() });
  const lost = connector.wait('call:ended');
  // Taken before the network goes, because with such short times the redial may report at once.
  const reported = connector.wait('call-reconnect:waiting-signaling');
  network?.onOffline();
  expect(await lost).toMatchObject({ cause: 'Connection Error' });
  // The redial has to be waiting for the connection before the network returns; otherwise the test
  // would not show that it picks up from there.
  await reported;
  const isBack = connector.wait('call-reconnect:attempt-succeeded');
  const entered = connector.wait('api:enter-room');
  network?.onOnline();
  await isBack;
  expect(await entered).toMatchObject({ room: conference });
  // The call comes back as a new one with its own peer connection, into the same room.
  expect(connector.connection).not.toBe(first);
  await watch(facade.getRemoteStreams().mainStream);

  // First the call, then the automatic connection: in the other order the call would lose its
  // connection under way.
  await facade.hangUp();
  await facade.stopAutoConnect();
  expect([connector.isCallActive, connector.isConfigured()]).toEqual([false, false]);
});

test('a call that the server has given up meanwhile is placed again', async () => {
  const { connector, facade } = createClient({ callReconnectOptions: { baseBackoffMs: 1 } });
  const account = { register: true, user: 'ben.of.10207', password: 'practice' };
  await facade.startAutoConnect({ getParameters: toServer(account) });
  await facade.callToServer({ conference: '10207', mediaStream: await openMedia() });
  const lost = connector.wait('call:ended');
  // Both waits are taken before the cut, as the redial follows the end of the call almost at once.
  const isBack = connector.wait('call-reconnect:attempt-succeeded');
  const number = connector.getConnectionConfiguration()!.authorizationUser;
  await moderate('POST', `/practice/cut/${number}`, { media: true });
  // The end comes from neither party but from the system, and with a cause after which the redial
  // places the call again.
  expect(await lost).toMatchObject({ originator: 'system', cause: 'Connection Error' });
  await isBack;
  await watch(facade.getRemoteStreams().mainStream);
});

test.each([
  ['a participant', '10205', false],
  ['a spectator', '10206', true],
])('%s whose socket was replaced is reached in the call again', async (_role, conference, isSpectator) => {
  const { connector, facade } = createClient();
  await facade.connectToServer(toServer());
  const entered = connector.wait('api:enter-room');
  await facade.callToServer({ conference, mediaStream: await openMedia() });
  await entered;
  const number = connector.getConnectionConfiguration()!.authorizationUser;
  if (isSpectator) {
    // The spectator case is there because a spectator has a second session, which must be
    // reachable after the change of socket as well.
    const started = connector.wait('call:recv-session-started');
    await moderate('PATCH', `/api/v2/spectators/${conference}`, { channels: [number], makeSpectators: true });
    await started;
  }

  const isBack = connector.wait('connection:connected');
  await moderate('POST', `/practice/cut/${number}`);
  await isBack;
  // Has the server send a message into the call and report how it was answered. One status of 200
  // means that one session was reached and took it.
  const tell = () => moderate('POST', `/practice/info/${number}`, { kind: 'test', headers: {} });
  // Asked repeatedly, since the call may learn of the new socket a little later than the
  // connection does.
  await expect.poll(tell).toEqual({ statuses: [200] });
});
