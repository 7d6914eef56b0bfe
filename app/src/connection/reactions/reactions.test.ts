import { observable, runInAction } from 'mobx';
import { describe, expect, test, vi } from 'vitest';

import { deferred } from '@pelora/utils';
import type { CallEnd } from '@pelora/voxlane';
import { createRequest, type FakeServerCall } from '@pelora/voxlane/testing';

import type { ConnectionStateServerApi } from '../ports';
import { answered, createRig, createStream, createTrack, pass, refused } from '../testing/createRig';

const account = { isRegisteredUser: true, user: '1001', password: 'secret' };

/** What the user is told of the end of a call. */
const withEnds: NonNullable<Parameters<typeof createRig>[0]>['ports'] = (port) => ({
  connectionReactions: { callTermination: port('end') },
});

/** Observable values that the test changes through `set`. */
function inputs<Values extends object>(initial: Values) {
  const values = observable(initial, undefined, { deep: false });
  return { values, set: (change: Partial<Values>) => runInAction(() => Object.assign(values, change)) };
}

describe('the connection', () => {
  test('registers when the profile is ready, anew when it changes, and stays for the time of a call', async () => {
    const { values, set } = inputs({ isReady: true, password: ' ', name: 'Ann' });
    const autoConnect = {
      isReadyForRegistration: () => values.isReady,
      getProfileCredentials: () => ({ identityNumber: '1001', registrationPassword: values.password }),
      getMutableConnectionFields: () => ({ name: values.name }),
      loadProfile() {},
    };
    const { server, call } = createRig({
      parameters: account,
      ports: () => ({ connectionReactions: { autoConnect } }),
    });
    const after = async (change: Partial<typeof values>) => {
      set(change);
      await pass(5000);
      return [server.sockets.length, server.openSockets.length];
    };
    expect(await after({})).toEqual([0, 0]);
    expect(await after({ password: 'secret' })).toEqual([1, 1]);
    expect(await after({ name: 'Bo' })).toEqual([2, 1]);
    const session = await call();
    expect(await after({ isReady: false, name: 'Cy' })).toEqual([2, 1]);
    session.endRemotely();
    expect(await after({})).toEqual([2, 0]);
  });

  /** A ready profile with its number and password. */
  function startReady(rig: Parameters<typeof createRig>[0] = {}) {
    const login = observable({ ...account });
    const isReady = observable.box(true);
    const members = {
      isReadyForRegistration: () => isReady.get(),
      getProfileCredentials: () => ({ identityNumber: login.user, registrationPassword: login.password }),
      getMutableConnectionFields: () => ({ ...login }),
    };
    const ports: typeof withEnds = (port) => ({ connectionReactions: { autoConnect: port('profile', members) } });
    const created = createRig({ parameters: login, ports, ...rig });
    const countTries = () => created.server.listMethods().filter((method) => method === 'REGISTER').length;
    return { ...created, login, isReady, countTries };
  }

  test('never sends a refused password by itself, but asks for a new one and registers with that', async () => {
    const { server, login, isReady, countTries, commands, take } = startReady();
    server.answers.REGISTER = '403 Forbidden';
    await pass(30_000);
    expect(take('profile')).toEqual(['loadProfile']);
    await pass(600_000);
    expect([countTries(), take('profile').length]).toEqual([1, expect.toSatisfy((loads: number) => loads > 2)]);
    // As when the profile is refused for a while.
    runInAction(() => isReady.set(false));
    await pass(1000);
    runInAction(() => isReady.set(true));
    await pass(1000);
    expect(countTries()).toBe(1);
    commands.restartAutoConnect.execute();
    await pass(1000);
    expect(countTries()).toBe(2);

    server.answers.REGISTER = '200 OK';
    runInAction(() => (login.password = 'new'));
    await pass(1000);
    expect([server.openSockets.length, take('profile')]).toEqual([1, []]);
    await pass(600_000);
    expect(take('profile')).toEqual([]);
  });

  test('keeps its call when the profile is gone for a moment', async () => {
    const { server, login, call, take } = startReady();
    await pass(1000);
    const session = await call();
    runInAction(() => Object.assign(login, { user: '', password: '' }));
    await pass(30_000);
    runInAction(() => Object.assign(login, account));
    await pass(1000);
    expect([server.sockets.length, session.isEnded(), take('profile')]).toEqual([1, false, []]);
    session.endRemotely();
    await pass(5000);
    expect(server.openSockets).toHaveLength(1);
  });

  test.each([
    ['at once', 0],
    ['after a moment without a profile', 30_000],
  ])('keeps its call when the server renews the password %s, and registers with it afterwards', async (_, ms) => {
    const { server, login, call } = startReady();
    await pass(1000);
    const session = await call();
    if (ms) runInAction(() => Object.assign(login, { user: '', password: '' }));
    await pass(ms);
    runInAction(() => Object.assign(login, { ...account, password: 'new' }));
    await pass(5000);
    expect(server.sockets).toHaveLength(1);
    session.endRemotely();
    await pass(5000);
    expect([server.sockets.length, server.openSockets.length]).toEqual([2, 1]);
  });

  test.each<[string, (rig: ReturnType<typeof createRig>) => Promise<FakeServerCall> | FakeServerCall]>([
    ['waits to be let in', ({ call }) => call('purgatory', {})],
    [
      'is being placed',
      async ({ commands, lastCall }) => {
        commands.callToServer.execute({ conference: '700' });
        await pass();
        return lastCall();
      },
    ],
    ['rings and is answered', ({ ring }) => ring()],
  ])('leaves a call that %s alone, too, when the server renews the password', async (_, begin) => {
    const rig = startReady();
    await pass(1000);
    const session = await begin(rig);
    runInAction(() => (rig.login.password = 'new'));
    await pass(5000);
    // Does nothing for the others.
    rig.commands.answer.execute();
    await pass(5000);
    expect(rig.server.sockets).toHaveLength(1);
    session.fail('Canceled');
    await pass(5000);
    expect([rig.server.sockets.length, rig.server.openSockets.length]).toEqual([2, 1]);
  });

  test('stays for whoever hangs up and calls somebody else at once, though the password is new', async () => {
    const { server, login, call, state } = startReady();
    await pass(1000);
    const session = await call();
    runInAction(() => (login.password = 'new'));
    session.endRemotely();
    await pass(1000);
    await call();
    await pass(5000);
    expect([server.sockets.length, state.hasCallActive()]).toEqual([1, true]);
  });

  test('ends at once with the call of whoever is no longer signed in', async () => {
    const { server, isReady, call } = startReady();
    await pass(1000);
    const session = await call();
    runInAction(() => isReady.set(false));
    session.endRemotely();
    await pass(1000);
    expect(server.openSockets).toHaveLength(0);
  });

  test.each<[string, (rig: ReturnType<typeof startReady>) => Promise<void>]>([
    [
      'the client ends just after a call',
      async ({ login, call, destroy }) => {
        await pass(1000);
        const session = await call();
        runInAction(() => (login.password = 'new'));
        session.endRemotely();
        await pass(1000);
        destroy();
      },
    ],
    [
      'the client ends after a refusal',
      async ({ server, destroy }) => {
        server.answers.REGISTER = '403 Forbidden';
        await pass(1000);
        destroy();
      },
    ],
    [
      'the user signs out after a refusal',
      async ({ server, isReady }) => {
        server.answers.REGISTER = '403 Forbidden';
        await pass(1000);
        runInAction(() => isReady.set(false));
      },
    ],
  ])('stays closed when %s', async (_, end) => {
    const rig = startReady();
    await end(rig);
    await pass(600_000);
    expect([rig.server.sockets.length, rig.take('profile')]).toEqual([1, []]);
  });

  test.each<[string, (rig: ReturnType<typeof startReady>) => void]>([
    ['lost its socket', ({ server }) => server.openSockets[0]!.lose()],
    ['been opened anew', ({ commands }) => commands.restartAutoConnect.execute()],
  ])('that has %s asks for the profile once it is back, though not at once', async (_, interrupt) => {
    const rig = startReady();
    await pass(40_000);
    expect(rig.take('profile')).toEqual([]);
    interrupt(rig);
    await pass(10_000);
    // The first return doesn't count any more.
    interrupt(rig);
    await pass(14_000);
    expect([rig.server.openSockets.length, rig.take('profile')]).toEqual([1, []]);
    await pass(25_000);
    expect(rig.take('profile')).toEqual(['loadProfile']);
    await pass(600_000);
    expect(rig.take('profile')).toEqual([]);
  });

  test('is tried again where the server has refused something else than the login', async () => {
    const requestSipServerIp = vi.fn<ConnectionStateServerApi['requestSipServerIp']>(() => refused(403));
    const { server, take } = startReady({
      serverApi: { requestSipServerIp, hasAuthenticationError: (error) => error === 403 },
    });
    await pass(14_000);
    expect([requestSipServerIp.mock.calls.length, take('profile')]).toEqual([1, []]);
    requestSipServerIp.mockImplementation(() => answered({ ip: '10.0.0.1', iceServers: [] }));
    await pass(16_000);
    expect([server.openSockets.length, take('profile')]).toEqual([1, ['loadProfile']]);
  });

  test('that is not wanted yet is not tried again', async () => {
    const requestSipServerIp = vi.fn<ConnectionStateServerApi['requestSipServerIp']>(() =>
      refused(new Error('Not ready for connection')),
    );
    const { take } = startReady({ serverApi: { requestSipServerIp } });
    await pass(600_000);
    expect([requestSipServerIp.mock.calls.length, take('profile')]).toEqual([1, []]);
  });

  test.each([true, false])(
    'tells after the call of an account that is gone, if its login is refused: %s',
    async (isGone) => {
      const { call, connector, take } = createRig({
        ports: (port) => ({
          connectionReactions: { account: port('account', { hasRefusedLogin: async () => isGone }) },
        }),
      });
      const session = await call();
      take('account');
      connector.apiManager.events.trigger('account:changed');
      connector.apiManager.events.trigger('account:changed');
      connector.apiManager.events.trigger('account:deleted');
      expect(take('account')).toEqual([]);
      session.endRemotely();
      await pass();
      const deletion = ['onAccountDeletedFromServer', 'resetEnteredPassword', 'showAccountDeletedFromServer'];
      expect(take('account').toSorted()).toEqual([...(isGone ? deletion : []), 'showCredentialsChangedFromServer']);
    },
  );
});

describe('a call', () => {
  test('mutes a spectator and tells of the way back, but not when a spectator hangs up', async () => {
    const { call, receiveInfo, commands, take } = createRig({
      ports: (port) => ({ connectionReactions: { role: port('role') } }),
    });
    const moveTo = (role: string) => receiveInfo('partstate', { 'x-webrtc-partstate': role });
    for (const hasHungUp of [true, false]) {
      const session = await call();
      moveTo('SPECTATOR');
      moveTo('PARTICIPANT');
      expect(take('role')).toEqual(['muteAudioFromUser', 'muteVideoFromUser', 'onPromotedToParticipant']);
      moveTo('SPECTATOR');
      take('role');
      if (hasHungUp) commands.hangUp.execute();
      else session.endRemotely();
      await pass();
      expect(take('role')).toEqual([]);
    }
  });

  test.each([
    ['is placed again by itself, without a word', 'accept', []],
    ['and can never be placed again, is told of as lost', 'refuse', ['showCallLost']],
  ] as const)('that breaks off with the network %s', async (_outcome, welcome, told) => {
    const { connect, call, server, lastCall, take } = createRig({
      parameters: account,
      ports: withEnds,
    });
    await connect();
    const session = await call();
    server.welcome = welcome;
    server.openSockets[0]!.lose();
    session.fail('RTP Timeout', 'system');
    await pass(10_000);
    if (lastCall() !== session) lastCall().confirm();
    await pass(60_000);
    expect([lastCall() !== session, take('end')]).toEqual([welcome === 'accept', told]);
  });

  test.each([
    ['that breaks off and finds nobody there any more is told of as lost', true, 'showCallLost'],
    ['that never comes up is told of as not available', false, 'showRemotePartyUnavailable'],
  ])('%s, once all attempts are over', async (_case, isUp, told) => {
    const { connect, commands, lastCall, take } = createRig({ parameters: account, ports: withEnds });
    await connect();
    commands.callToServer.execute({ conference: '700' });
    await pass(300);
    let session = lastCall();
    if (isUp) session.confirm();
    session.fail('Address Incomplete', 'remote');
    let attempts = 0;
    for (let seconds = 0; seconds < 120; seconds++) {
      await pass(1000);
      if (lastCall() === session) continue;
      session = lastCall();
      session.fail('Unavailable', 'remote');
      attempts++;
    }
    expect([attempts > 1, take('end')]).toEqual([true, [told]]);
  });

  test("that is placed again and declined is told of as refused, and doesn't ring again", async () => {
    const { connect, call, userAgent, lastCall, take } = createRig({ parameters: account, ports: withEnds });
    await connect();
    (await call()).fail('RTP Timeout', 'system');
    await pass(1000);
    lastCall().decline();
    await pass(60_000);
    expect([userAgent.calls.length, take('end')]).toEqual([2, ['showRemotePartyUnavailable']]);
  });

  const bye = (headers = {}): CallEnd => ({
    originator: 'remote',
    cause: 'Terminated',
    message: createRequest(headers, 'BYE'),
  });
  const failure = (originator: CallEnd['originator'], cause: CallEnd['cause']): CallEnd => ({
    originator,
    cause,
    message: null,
  });
  test.each<[string, CallEnd, string[]]>([
    ['the caller hangs up', bye(), []],
    ['the user hangs up', failure('local', 'Canceled'), []],
    ['the caller hears nothing any more', bye({ Reason: 'SIP ;cause=408; text="RTP Timeout"' }), ['showCallLost']],
    [
      'the server has a reason',
      bye({ Reason: 'SIP;cause=408', 'X-PELORA-DISCONNECT-CAUSE': '1003' }),
      ['showDisconnectCause {"raw":"1003","code":1003,"key":"DISCONNECTED_BY_MODERATOR"}'],
    ],
    ['the user hears nothing any more', failure('local', 'RTP Timeout'), ['showCallLost']],
    ['the connection is gone', failure('system', 'Connection Error'), ['showCallLost']],
    ['the media can not be changed', failure('local', 'WebRTC Error'), ['showCallLost']],
  ])('that the user has answered ends because %s', async (_, end, told) => {
    const { connect, commands, ring, take } = createRig({ parameters: account, ports: withEnds });
    await connect();
    const session = ring();
    commands.answer.execute();
    await pass();
    session.confirm();
    await pass();
    session.emit('ended', end);
    await pass(60_000);
    expect([take('end'), take('error')]).toEqual([told, []]);
  });

  test('whose answer is never acknowledged is told of as lost, and as nothing else', async () => {
    const { connect, commands, ring, take } = createRig({ parameters: account, ports: withEnds });
    await connect();
    const session = ring();
    commands.answer.execute();
    await pass();
    session.emit('accepted', { originator: 'local', response: null });
    session.emit('ended', failure('remote', 'No ACK'));
    await pass();
    expect([take('end'), take('error')]).toEqual([['showCallLost'], []]);
  });

  test('of a guest is told of as lost when it breaks off: nobody places it again', async () => {
    const { call, take } = createRig({ isSession: true, ports: withEnds });
    const session = await call();
    session.emit('ended', failure('local', 'RTP Timeout'));
    await pass(60_000);
    expect(take('end')).toEqual(['showCallLost']);

    (await call()).emit('ended', failure('local', 'Terminated'));
    await pass(60_000);
    expect(take('end')).toEqual([]);
  });

  test.each<[CallEnd['originator'], CallEnd['cause']]>([
    ['system', 'Connection Error'],
    ['system', 'Request Timeout'],
    ['local', 'WebRTC Error'],
  ])('of a guest that never comes up is told of as not available (%s: %s)', async (originator, cause) => {
    const { call, commands, lastCall, take } = createRig({ isSession: true, ports: withEnds });
    (await call()).endRemotely();
    await pass(1000);
    commands.connectAndCallToServer.execute({ conference: '700' });
    await pass();
    lastCall().emit('failed', failure(originator, cause));
    await pass(60_000);
    expect(take('end')).toEqual(['showRemotePartyUnavailable']);
  });

  test('turns the screen, keeps it awake and tells the shell, and undoes that at its end', async () => {
    const { call, take } = createRig({
      ports: (port) => ({
        mediaPlatform: {
          orientation: port('desk'),
          noSleep: port('desk'),
          trayIcon: port('desk'),
          callStatusIpc: port('desk'),
          showWindow: port('desk'),
        },
      }),
    });
    const session = await call();
    expect(take('desk').toSorted()).toEqual([
      'enable',
      'screenLockOrientation landscape',
      'sendCallStatus {"isCallActive":true}',
      'sendChangeTrayIcon {"isCallActive":true,"isShareInProgress":false}',
    ]);
    session.endRemotely();
    expect(take('desk').toSorted()).toEqual([
      'disable',
      'screenLockOrientation portrait',
      'sendCallStatus {"isCallActive":false}',
      'sendChangeTrayIcon {"isCallActive":false,"isShareInProgress":false}',
      'showWindow',
    ]);
  });

  test.each(['camera', 'screen'] as const)(
    'ends when its %s is gone, unless the user is choosing one',
    async (kind) => {
      const { values, set } = inputs({ id: 'a', isChoosing: true });
      const source = { getSourceId: () => values.id, hasSourceType: () => true };
      const members = {
        camera: undefined,
        screen: undefined,
        [kind]: source,
        hasDeviceSettingsStepActive: () => values.isChoosing,
      };
      const { call, state, take } = createRig({
        ports: (port) => ({ mediaPlatform: { sourceRemoval: port('source', members) } }),
      });
      await call();
      set({ id: '' });
      set({ id: 'b', isChoosing: false });
      expect([state.hasCallActive(), take('source')]).toEqual([true, ['hideShareErrors', 'hideShareErrors']]);
      set({ id: '' });
      await pass();
      expect([state.hasConnected(), take('source')]).toEqual([true, ['hideShareErrors', 'showSourceNotAvailable']]);
    },
  );

  test('made for a presentation ends when the server stops that', async () => {
    const { call, connector, receiveInfo, state, take } = createRig({
      ports: (port) => ({
        mediaPlatform: { presentationStop: port('stop', { hasPresentationSecondStreamCall: () => true }) },
      }),
    });
    await call();
    const videoTrack = createTrack('video');
    connector.presentationManager.stateMachine.send({ type: 'SCREEN.STARTING', videoTrack });
    connector.presentationManager.stateMachine.send({ type: 'SCREEN.STARTED', videoTrack });
    receiveInfo('sharedesktop', { 'x-webrtc-share-state': 'YOUMUSTSTOPSENDCONTENT' });
    await pass();
    expect([state.hasCallInProgress(), take('stop')]).toEqual([false, ['showStoppedPresentationFromServer']]);
  });

  test('sends what is shared in place of the camera, and a new camera only when nothing is', async () => {
    const { values, set } = inputs<{ share?: MediaStreamTrack; camera?: MediaStreamTrack }>({
      share: undefined,
      camera: undefined,
    });
    const videoTracks = { getShareVideoTrack: () => values.share, hasScreenShareVideoSource: () => false };
    const { call, connector, userMedia } = createRig({ ports: () => ({ mediaPlatform: { videoTracks } }) });
    userMedia.getVideoTrackForCall = () => values.camera;
    const replace = vi.spyOn(connector, 'replaceMediaStream').mockResolvedValue();
    await call();
    const tracks = [createTrack('video'), createTrack('video'), createTrack('video')];
    for (const change of [{ share: tracks[0] }, { camera: tracks[1] }, { share: undefined }, { camera: tracks[2] }])
      set(change);
    await pass();
    const sent = replace.mock.calls.map(([stream, options]) => [
      tracks.indexOf(stream.getVideoTracks()[0]!),
      options?.contentHint,
    ]);
    expect(sent).toEqual([
      [0, 'detail'],
      [2, undefined],
    ]);
  });

  test('has the sound of what is shared mixed in, as long as the user wants it', async () => {
    const [first, second] = [createTrack('audio'), createTrack('audio')];
    const { values, set } = inputs({ stream: createStream(first), isEnabled: true });
    const shareAudio = { getShareMediaStream: () => values.stream, hasEnabledCaptureAudio: () => values.isEnabled };
    const rig = createRig({
      ports: (port) => ({ mediaPlatform: { shareAudio }, audioProcessor: port('mix', { isExistTrack: () => false }) }),
    });
    const take = () => rig.take('mix').map((note) => note.split(' ')[0]);
    const session = await rig.call();
    expect(take().slice(-2)).toEqual(['addTrack', 'unmuteTrack']);
    set({ isEnabled: false });
    expect(take()).toEqual(['muteTrack']);
    // The first track is still the stream's, so it isn't stopped.
    set({ stream: createStream(second, first) });
    expect(take()).toEqual(['removeTrack', 'addTrack', 'muteTrack']);
    session.endRemotely();
    expect(take()).toEqual(['stopAndRemoveTrack']);
  });

  test('reminds an interpreter without a channel in each room', async () => {
    const members = {
      isInterpreter: () => true,
      hasAvailableChannels: () => true,
      hasPrivateAudioChannel: () => false,
    };
    const { call, enterRoom, take } = createRig({
      ports: (port) => ({ mediaPlatform: { interpreterError: port('say', members) } }),
    });
    await call();
    enterRoom('701');
    const reminder = ['hideCallErrors', 'showInterpreterMustBeParticipant'];
    expect(take('say')).toEqual([...reminder, ...reminder]);
  });

  test('with the whole screen shared has the window out of the way, and back whatever becomes of the notice', async () => {
    const { values, set } = inputs({ isScreen: true });
    const members = {
      hasParticipantOrPresentationMainStreamCall: () => true,
      hasEntireScreenSource: () => values.isScreen,
      notifyScreenShareStarted: async () => {},
      notifyScreenShareStopped: () => Promise.reject('closed'),
    };
    const { call, take } = createRig({
      ports: (port) => ({ mediaPlatform: { screenShareWindow: port('window', members) } }),
    });
    await call();
    expect(take('window')).toEqual(['minimizeWindow']);
    set({ isScreen: false });
    await pass();
    expect(take('window')).toEqual(['onError closed', 'showWindow']);
  });

  test('reports a change of its type and a lost picture, and a port that throws disturbs nobody', async () => {
    const onRemoteStreamsChanged = () => {
      throw new Error('shutting down');
    };
    const { call, connector, receiveInfo, take } = createRig({
      ports: (port) => ({
        effects: port('effect', { callProgress: undefined, onAutoConnectEvent() {}, onRemoteStreamsChanged }),
      }),
    });
    await call();
    expect(take('effect').filter((note) => note.startsWith('onLicense'))).toEqual([]);
    receiveInfo('uselic', { 'x-webrtc-use-license': 'AUDIO' });
    vi.spyOn(connector, 'localPorts', 'get').mockReturnValue([5004]);
    connector.events.trigger('call:remote-streams-changed', { streams: {} });
    connector.events.trigger('main-stream-health:inbound-video-problem-detected', {} as never);
    expect(take('effect')).toEqual([
      expect.stringMatching(/^onLicenseChanged .*"isAudioOnlyType":true/),
      expect.stringMatching(/^onMainStreamHealthChanged .*"isProblem":true.*5004/),
    ]);
  });
});

describe('an incoming call', () => {
  test('gets a notice after a second of ringing, which brings the window and goes with the call', async () => {
    const click = deferred();
    const sendIncomingCallNotification = vi.fn<(name: string) => Promise<void>>(() => click.promise);
    const { connect, ring, take } = createRig({
      ports: (port) => ({
        mediaPlatform: {
          incomingNotification: port('notice', { getCallerName: () => 'Ann', sendIncomingCallNotification }),
          restoreWindow: port('restore', { hasAutoAnswerAndNotVisible: () => true }),
        },
      }),
    });
    await connect();
    const short = ring();
    expect(take('restore')).toEqual(['showWindow']);
    await pass(999);
    short.fail();
    await pass(1000);
    expect(take('notice')).toEqual(['withdrawIncomingCallNotification']);
    const answered = ring();
    await pass(1000);
    expect([sendIncomingCallNotification.mock.calls, take('notice')]).toEqual([[['Ann']], []]);
    click.resolve();
    await pass();
    expect(take('notice')).toEqual(['showWindow {"isByUser":true}']);

    answered.fail();
    const closing = deferred();
    sendIncomingCallNotification.mockReturnValue(closing.promise);
    const missed = ring();
    await pass(1000);
    take('notice');
    missed.fail();
    closing.reject(new Error('Notification has closed'));
    await pass();
    expect(take('notice')).toEqual(['withdrawIncomingCallNotification']);
  });

  test('that is missed or declined is called back by a click on its notice, not by closing it', async () => {
    const notices = [() => Promise.reject('closed'), () => Promise.reject('closed'), async () => {}];
    const members = {
      getCallerData: () => ({ userName: 'Ann', numberToCall: '700' }),
      sendMissedCallNotification: () => notices.shift()!(),
    };
    const { connect, ring, commands, take } = createRig({
      ports: (port) => ({ mediaPlatform: { missedNotification: port('missed', members) } }),
    });
    await connect();
    ring().fail();
    await pass();
    expect(take('missed')).toEqual(['onError closed']);
    // It has rung for as long as it may.
    ring().fail('Unavailable', 'local');
    await pass();
    expect(take('missed')).toEqual(['onError closed']);
    ring();
    commands.declineIncomingCall.execute();
    await pass();
    expect(take('missed')).toEqual(['callToServerByNumber 700']);
  });
});
