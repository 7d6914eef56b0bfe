/*
 * Drives a test page against a test server through calls on the user connection, over broken
 * networks, sleep, server commands and a renewed or refused login. Each test begins with
 * `startIn`, which signs a user in and joins a room, and then acts through connection commands,
 * shell events or commands to the server. The outcome is read from the observable state, from the
 * watched SIP messages and sockets, and from the errors of the page. Observable state is mostly
 * awaited with `when`; what MobX can't observe is polled.
 */
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { startTestPage, type TestPage, watchSip } from '../testing';
import { join, listedErrors, shownErrors } from './testing/pageTools';

/**
 * The SIP watch begins before the page starts, so that the first socket is recorded too; later
 * tests rely on finding it as `sockets[0]`.
 */
async function startIn(signedInAs: 'anna' | 'ben', room = '3001') {
  const sip = watchSip();
  const page = await startTestPage({ signedInAs });
  await join(page, 'user', room);
  const { state, executableActions: commands } = page.root.userConnectionStateStore;
  return { ...page, page, sip, state, commands, media: page.root.mediaDevicesStore };
}

test('a call that the network has broken comes back whole', async () => {
  const { page, root, server, sip, state, media } = await startIn('ben');
  // The spy still runs the real method. It is there for `mock.contexts`, which keeps the `this` of
  // each call: the last entry is the peer connection that set a local description most recently,
  // so after the redial it is the new call's.
  const offers = vi.spyOn(RTCPeerConnection.prototype, 'setLocalDescription');
  onTestFinished(() => offers.mockRestore());
  const sentTracks = () => (offers.mock.contexts.at(-1) as RTCPeerConnection).getSenders().map(({ track }) => track);
  // Asks the server what it holds of ben, not the page. While he is missing from the list both
  // fields are undefined, which doesn't equal false, so the poll goes on waiting.
  const findBen = async () => {
    const { participants } = await root.userServerApi.participantsAPI.requestParticipants({ conference: '3001' })
      .promise;
    const ben = participants.find(({ number }) => number === '1002');
    return { isCameraOff: ben?.isMutedCameraFromClient, isMicrophoneOff: ben?.isMutedMicFromClient };
  };
  await expect.poll(findBen).toEqual({ isCameraOff: false, isMicrophoneOff: false });

  // Ten minutes outlast this test's limit of two, so the break ends only through the later `cut`
  // with zero seconds.
  await server.command('cut/1002', { media: true, seconds: 600 });
  await expect.poll(() => shownErrors(page)).toContain('unstableConnection');
  await when(state.hasRedial);
  // The camera is muted after the break and before the new call, so the old call can't report it.
  // The INVITE of the redial has to carry the state, and the server must then show the camera off
  // but the microphone still on.
  media.executableActions.muteVideoFromUser.execute();
  await server.command('cut/1002', { seconds: 0 });

  await when(state.hasCallActive);
  expect(sip.sent('INVITE', 'X-Pelora-MainCam-State: 0')).not.toEqual([]);
  await expect.poll(findBen).toEqual({ isCameraOff: true, isMicrophoneOff: false });
  await expect.poll(() => shownErrors(page)).toEqual([]);
  // Compares by identity: the new call must send the track that the media store has now, not one
  // left over from before the break.
  await expect.poll(() => sentTracks().includes(media.state.mainStream.getSource().videoTrack!)).toBe(true);
  // Exactly two senders are expected. One without a track would give undefined here, so a muted
  // camera must still have a live track on its sender.
  expect(sentTracks().map((track) => track?.readyState)).toEqual(['live', 'live']);

  // The call that was placed again must obey the server as the first one did: only the microphone
  // changes, and the camera stays as the user left it.
  await server.command('info/1002', { kind: 'mic', headers: { 'x-webrtc-mic': 'ADMINSTOPMIC', 'x-webrtc-sync': '1' } });
  await expect.poll(findBen).toEqual({ isCameraOff: true, isMicrophoneOff: true });
}, 120_000);

test('a call that does not outlast a night asleep is lost, and not placed again in the morning', async () => {
  const { page, state } = await startIn('ben');
  page.shell.raise('onSuspendedToSleepMode');
  // The clock moves after the sleep event and before the resume event, so the two lie 8 ×
  // 3,600,000 = 28,800,000 ms apart. Only `Date.now` is replaced; timers go on in real time.
  const morning = Date.now() + 8 * 3_600_000;
  const clock = vi.spyOn(Date, 'now').mockReturnValue(morning);
  onTestFinished(() => clock.mockRestore());
  page.shell.raise('onResumedFromSleepMode');
  page.shell.raise('onChangeNetworkOnlineStatus', false);
  await when(() => !state.hasCallInProgress());
  // Idle means that no redial is waiting, which a call merely between two attempts would not show.
  expect(state.getCallReconnectSnapshot().state).toBe('idle');
  await expect.poll(() => listedErrors(page).filter((error) => error === 'theCallWasLost')).toHaveLength(1);
});

test('the channels that the user chooses reach the server, and its own choice is not sent back', async () => {
  const { root, server, sip, commands } = await startIn('ben');
  const { state: profile, executableActions: choose } = root.profileStore;
  const outputs = () => profile.data.channelsSettings.outputChannels.map(({ id }) => id);
  await expect.poll(outputs).toEqual(['1']);
  await when(() => profile.data.channelsSettings.isAvailable);

  // This choice comes from the server. The check on the sent INFO messages below expects a list of
  // exactly one, the user's, so an echo of this choice would fail it.
  await server.command('notify/1002', { cmd: 'channels', input: '1', output: '2' });
  await expect.poll(outputs).toEqual(['2']);
  choose.setOutputChannels.execute([{ id: '3' }, { id: '1', isQuieter: true }]);
  // The choice was 3 and a quieter 1, and the message reads `101,3`: the quieter channel goes out
  // as 101 and comes before 3, whatever the order of choosing.
  await expect
    .poll(() => sip.sent('INFO', 'webrtc.channels'))
    .toEqual([expect.stringContaining('output-channels: 101,3')]);

  await executeAction(commands.hangUp, undefined);
  await when(() => profile.data.channelsSettings.isNotAvailable);
});

test('a presentation is shown, changed and stopped, and the server may stop it too', async () => {
  const { server, state, commands, sip } = await startIn('ben');
  // A camera track serves as the screen. Each call opens a new one, so the identity check after
  // the update can tell the new track from the first.
  const captureScreen = async () => {
    const [videoTrack] = (await navigator.mediaDevices.getUserMedia({ video: true })).getVideoTracks();
    onTestFinished(() => videoTrack!.stop());
    return { videoTrack: videoTrack! };
  };
  await executeAction(commands.startPresentation, await captureScreen());
  expect(state.hasActiveShare()).toBe(true);
  const next = await captureScreen();
  await executeAction(commands.updatePresentation, next);
  expect(state.getPresentationSnapshot().context.videoTrack).toBe(next.videoTrack);
  await executeAction(commands.stopPresentation, undefined);
  expect([state.hasNotAvailableShare(), sip.sent('INFO', 'STOPPRESENTATION').length]).toEqual([true, 1]);

  const last = await captureScreen();
  await executeAction(commands.startPresentation, last);
  const heard: string[] = [];
  // The track's state is read inside the listener, because afterwards it could no longer be told
  // whether the track was still live at that moment. The single entry also shows that the listener
  // ran once.
  commands.subscribePresentationStoppedByServerCommand.subscribe(() => heard.push(last.videoTrack.readyState));
  await server.command('info/1002', {
    kind: 'sharedesktop',
    headers: { 'x-webrtc-share-state': 'YOUMUSTSTOPSENDCONTENT' },
  });
  await when(state.hasNotAvailableShare);
  expect(heard).toEqual(['live']);
});

test('a spectator chooses the quality that she receives', async () => {
  const { root, commands } = await startIn('anna');
  // Both subscriptions write to one list and begin before the role changes. The list must then be
  // `[true]` alone, so neither of them may report anything for a participant beforehand.
  const heard: unknown[] = [];
  commands.subscribeRecvQualityAvailability.subscribe((isAvailable) => heard.push(isAvailable));
  commands.subscribeRecvQualityChanged.subscribe(({ quality }) => heard.push(quality));
  await root.userServerApi.participantsAPI.requestUpdateSpectatorList({
    conference: '3001',
    spectatorsList: ['1001'],
    makeSpectators: true,
  });
  await expect.poll(() => heard).toEqual([true]);
  expect(await executeAction(commands.setRecvQuality, 'low')).toBe(true);
  expect(await executeAction(commands.getRecvQuality, undefined)).toEqual({ quality: 'low', effectiveQuality: 'low' });
  expect(heard.at(-1)).toBe('low');
});

test('a moderator ends the conference for everyone; a refusal is shown, unless the server knows no such request', async () => {
  const { page, server, state, commands } = await startIn('anna');
  const stop = () => executeAction(commands.stopGroupCallConference, { conference: '3001' });
  const path = '/api/v1/stop_conference';
  // The silent case comes first, while the list of errors is still empty; after the 403 an error
  // is listed, and an empty list could not be expected any more.
  for (const [status, errors] of [
    [501, []],
    [403, ['groupCallError']],
  ] as const) {
    await server.command('fail', { path, status });
    await stop();
    // The path has to work again before the last `stop` below, which must really end the
    // conference.
    await server.command('lift', { path });
    await expect.poll(() => listedErrors(page)).toEqual(errors);
  }
  await stop();
  await when(state.hasConnected);
  await expect.poll(() => listedErrors(page)).toContain('theConferenceHasEnded');
});

/** The server no longer takes anna's token, nor her login. */
async function refuseLogin({ command }: TestPage['server']) {
  for (const path of ['/api/v1/profile', '/api/v1/auth/refresh', '/api/v1/auth/jwt'])
    await command('fail', { path, status: 401 });
}

test.each([
  ['has renewed the password', ({ command }: TestPage['server']) => command('renew/1001')],
  ['refuses the login', refuseLogin],
])('hanging up when the server %s is no lost call, though the connection goes with it', async (_, change) => {
  const { page, root, server, sip, commands } = await startIn('anna');
  const { data } = root.profileStore.state;
  // Kept as a plain value because `data` is live. Afterwards the field holds a new password in the
  // first case and undefined in the second; both differ from this one.
  const { registrationPassword } = data;
  await change(server);
  await server.command('notify/1001', { cmd: 'accountChanged' });
  await when(() => data.registrationPassword !== registrationPassword);
  const isConnected = () => sip.sockets[0]!.readyState === WebSocket.OPEN;
  // The changed profile alone must not close the socket, since the call still runs over it. Only
  // hanging up may do that.
  expect(isConnected()).toBe(true);

  await executeAction(commands.hangUp, undefined);
  await expect.poll(isConnected).toBe(false);
  expect(listedErrors(page)).toEqual([]);
});

test('hanging up while the network is gone, and the profile with it, is no lost call', async () => {
  const { page, root, server, state, commands } = await startIn('anna');
  await refuseLogin(server);
  await server.command('notify/1001', { cmd: 'accountChanged' });
  await when(() => root.profileStore.state.data.registrationPassword === undefined);
  await server.command('cut/1001', { seconds: 600 });
  // State names carry a prefix, as in `connection:established`, so only the ending is compared.
  await when(() => !state.getConnectionSnapshot().state.endsWith('established'));

  await executeAction(commands.hangUp, undefined);
  await when(state.hasDisconnected);
  expect(listedErrors(page)).not.toContain('theCallWasLost');
});

test('a call whose connection breaks off gets it back, although the server has renewed the password', async () => {
  const { page, root, server, sip, state } = await startIn('anna');
  const { data } = root.profileStore.state;
  const { registrationPassword } = data;
  await server.command('renew/1001');
  await server.command('notify/1001', { cmd: 'accountChanged' });
  await when(() => data.registrationPassword !== registrationPassword);
  await server.command('cut/1001');
  const isEstablished = () => state.getConnectionSnapshot().state === 'connection:established';
  // The loss has to be seen first. Without this wait the poll below could pass on the connection
  // that has not broken yet.
  await when(() => !isEstablished());
  await expect.poll(isEstablished).toBe(true);
  await expect.poll(() => shownErrors(page)).toEqual([]);
  // Two sockets are the first one and a single replacement, so the connection came back without a
  // further attempt.
  expect([state.hasCallActive(), sip.sockets.length]).toEqual([true, 2]);
});
