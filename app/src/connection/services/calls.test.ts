/*
 * Drives whole calls through the commands of a test rig and compares what the user agent, the
 * sockets, the camera and the ports have seen at the end. The tests hold a step open with a
 * deferred promise, let something else happen meanwhile, and then resolve it to see whether the
 * outdated work still has an effect. Time moves through pass, so a long wait such as 60,000 is
 * there to show that nothing comes back later. A rig with isSession connects for one call, and the
 * others keep a connection that calls come and go on.
 */
import { runInAction } from 'mobx';
import { describe, expect, test, vi } from 'vitest';

import { deferred } from '@pelora/utils';

import { answered, createRig, createTrack, pass, pending, refused } from '../testing/createRig';

const account = { isRegisteredUser: true, user: '1001', password: 'secret' };
const conference = { conference: '700' };
const STOP_MIC = { 'x-webrtc-mic': 'ADMINSTOPMIC', 'x-webrtc-sync': '1' };

type Call = ReturnType<ReturnType<typeof createRig>['lastCall']>;
/**
 * Gives one string for each media state sent, made of the digits in its headers: the camera first,
 * then the microphone, with 0 for muted. Muted audio reads '10', muted video '01', and both '00'.
 * A media state without digits would make the match null and throw here.
 */
const mediaStatesOf = ({ infos }: Call) =>
  infos
    .filter(({ contentType }) => contentType.endsWith('mediastate'))
    .map(({ headers }) => headers.join().match(/\d/g)!.join(''));

describe('a call', () => {
  test('pressed twice is placed once, and only the newer caller hears of it', async () => {
    const { connect, start, commands, userAgent, lastCall } = createRig();
    await connect();
    const first = start(commands.callToServer, conference);
    await pass(100);
    const second = start(commands.callToServer, conference);
    await pass();
    lastCall().confirm();
    await pass();
    // The first caller is told 'canceled' instead of being left waiting, and the count of 1 rules
    // out a second call beside the first.
    expect([userAgent.calls.length, first.outcome, second.outcome]).toEqual([1, 'canceled', 'succeeded']);
  });

  test('given up while the camera opens is never placed, and the next one is', async () => {
    const { connect, commands, camera, userAgent, take } = createRig();
    await connect();
    const opening = deferred();
    camera.opening = opening.promise;
    commands.callToServer.execute(conference);
    commands.hangUp.execute();
    // The camera opens after the hang-up, so a start that did not look again after its wait would
    // place the call here.
    opening.resolve();
    await pass();
    expect([userAgent.calls.length, camera.isHeld, take('error')]).toEqual([0, false, []]);
    // The same command has to work again at once: the earlier hang-up must not linger and cancel
    // this start.
    commands.callToServer.execute(conference);
    await pass();
    expect(userAgent.calls).toHaveLength(1);
  });

  test.each(['cancelled', 'replaced', 'cancelled and replaced'])('%s while it rings does not ring on', async (how) => {
    const { connect, commands, userAgent, lastCall, state, camera } = createRig();
    await connect();
    commands.callToServer.execute(conference);
    await pass(300);
    // The third case does both in a row, so the new call starts while the cancelled one is still
    // being cleaned up.
    if (how.includes('cancelled')) commands.callToServer.cancel();
    const isReplaced = how.includes('replaced');
    if (isReplaced) commands.callToServer.execute({ conference: '701' });
    await pass(1000);
    // A replacement gives two calls, the first ended and the second alive. A plain cancel leaves
    // the one ended call and, below, no camera held.
    expect(userAgent.calls.map((call) => call.isEnded())).toEqual(isReplaced ? [true, false] : [true]);
    if (isReplaced) lastCall().confirm();
    await pass();
    expect([state.hasCallInProgress(), camera.isHeld]).toEqual([isReplaced, isReplaced]);
  });

  test.each(['hangs up', 'is replaced'])('is not answered when its caller %s while the camera opens', async (how) => {
    const { connect, commands, ring, camera, take } = createRig();
    await connect();
    const calls = [ring('700')];
    const opening = deferred();
    camera.opening = opening.promise;
    commands.answer.execute();
    if (how === 'hangs up') calls[0]!.fail();
    else calls.push(ring('666'));
    opening.resolve();
    await pass();
    expect([calls.filter((call) => call.answerOptions), camera.isHeld, take('error')]).toEqual([[], false, []]);
  });

  test('is no failure when its caller gives up just after it was answered', async () => {
    const { connect, commands, ring, camera, take } = createRig({
      // Sends the termination reports to the same 'error' record, so the empty list at the end
      // covers them as well as command failures.
      ports: (port) => ({ connectionReactions: { callTermination: port('error') } }),
    });
    await connect();
    const call = ring();
    commands.answer.execute();
    await pass();
    expect(call.answerOptions).toBeDefined();
    call.fail('Canceled');
    await pass();
    expect([camera.isHeld, take('error')]).toEqual([false, []]);
  });

  test('that is refused lets go of the camera and is no failure of the command', async () => {
    const { connect, start, commands, camera, lastCall, take } = createRig();
    await connect();
    const onFailProgressCall = vi.fn<() => void>();
    const run = start(commands.callToServer, { ...conference, onFailProgressCall });
    await pass();
    lastCall().fail('Busy');
    await pass();
    // The command counts as succeeded with no value, because a refusal is an outcome of the call.
    // The caller learns of it through onFailProgressCall.
    expect([run, camera.isHeld, take('error')]).toEqual([{ outcome: 'succeeded', value: undefined }, false, []]);
    expect(onFailProgressCall).toHaveBeenCalledOnce();
  });

  test('without a camera to be had fails with one message, also when it had to connect first', async () => {
    const { start, commands, camera, take } = createRig();
    camera.opening = Promise.reject(new Error('no camera'));
    // Marks the rejection as handled, since the promise rejects before the command has got round
    // to waiting for it. Those who await it later still see the error.
    camera.opening.catch(() => {});
    const run = start(commands.connectAndCallToServer, conference);
    await pass();
    // The list has exactly one entry, so a second report of the same failure, from the call on top
    // of the connect, would break the match.
    expect([run.outcome, take('error')]).toEqual([
      'failed',
      [expect.stringMatching(/^onConnectServerFailed .*no camera/)],
    ]);
  });

  test('that is up keeps its camera when its start is cancelled late', async () => {
    const { call, commands, camera, state } = createRig({ isSession: true });
    await call();
    // The start has already settled here. In startCall the id is gone by then, so its abort would
    // find no running attempt and leave the call up.
    commands.connectAndCallToServer.cancel();
    await pass();
    expect([state.hasCallActive(), camera.isHeld]).toEqual([true, true]);
  });

  test('is answered with the mutes of that moment; without a caller there is nothing to answer', async () => {
    const { connect, start, commands, ring, media, take } = createRig();
    await connect();
    // Nobody is ringing yet, so the answer has to end by itself with an error, reported once,
    // instead of waiting for a later caller.
    const early = start(commands.answer, undefined);
    await pass(300);
    expect([early.value, take('error').length]).toEqual([new Error('Invalid conference'), 1]);

    const call = ring();
    // The change falls between the ring and the answer, so the header below is right only if the
    // state is read when answering.
    runInAction(() => (media.isFakeMic = true));
    commands.answer.execute();
    await pass();
    expect(call.answerOptions?.extraHeaders).toContain('X-Pelora-Mic-State: 0');
  });

  test('tells the server of a mute made in the waiting room once it is let in', async () => {
    const { call, media, enterRoom } = createRig();
    const session = await call('purgatory', {});
    runInAction(() => (media.isMutedAudio = true));
    // While in the waiting room the mute stays unsent; entering the room is what brings the '10'.
    expect(mediaStatesOf(session)).toEqual([]);
    enterRoom('700');
    expect(mediaStatesOf(session)).toEqual(['10']);
  });

  test.each([
    { isMutedVideo: true, before: ['01'] },
    { isMutedVideo: false, before: [] },
  ])(
    'with the camera off $isMutedVideo has told $before before the new picture is taken',
    async ({ isMutedVideo, before }) => {
      const { call, media, commands, connector } = createRig();
      const session = await call();
      // Holds the track replacement open, which separates what is told before the new picture from
      // what is told after it.
      const replacement = deferred();
      vi.spyOn(connector, 'replaceMediaStream').mockReturnValue(replacement.promise);
      runInAction(() => (media.isMutedVideo = isMutedVideo));
      commands.sendVideoTrack.execute({ videoTrack: createTrack('video') });
      await pass();
      expect(mediaStatesOf(session)).toEqual(before);
      replacement.resolve();
      await pass();
      // The total is one in both cases: a muted camera was told beforehand and is not told again,
      // and a camera that is on is told after the replacement.
      expect(mediaStatesOf(session)).toHaveLength(1);
    },
  );
});

describe('a broken call', () => {
  test('comes back as a whole call: the picture and the mutes of that moment, and the server obeyed', async () => {
    const rig = createRig({ parameters: account });
    const first = await rig.call();
    first.fail('RTP Timeout', 'local');
    // The camera is let go at the break itself, before any redial, so the new call has to open it
    // afresh.
    expect(rig.camera.isHeld).toBe(false);
    runInAction(() => (rig.media.isMutedVideo = true));

    await pass(1000);
    const second = rig.lastCall();
    expect(second.options.extraHeaders).toContain('X-Pelora-MainCam-State: 0');
    // Index 1 is the second track the camera handed out; index 0 belonged to the broken call.
    expect(second.options.mediaStream?.getVideoTracks()[0]).toBe(rig.camera.tracks[1]);
    // The room arrives before the attempt is known to have succeeded.
    second.confirm();
    rig.enterRoom();
    // Taken and dropped, so that the expectation below is about what the stop command brings.
    rig.take('media');
    rig.receiveInfo('mic', STOP_MIC);
    expect(rig.take('media')).toContain('muteAudioFromUser');
    await pass();
    runInAction(() => (rig.media.isMutedAudio = true));
    // The muted camera already went out in the headers of the new call, so the one message is that
    // of the microphone, and it carries both states.
    expect(mediaStatesOf(second)).toEqual(['00']);

    second.endRemotely();
    expect([rig.camera.isHeld, rig.take('media')]).toEqual([false, expect.arrayContaining(['unsetServerControl'])]);
  });

  test('comes back as that of its account, which is still being registered', async () => {
    const { call, server, lastCall, connector } = createRig({ parameters: account });
    const first = await call();
    // Keeps the registration from completing, as the isRegistered expectation below confirms, so
    // the redial has to go by the account and not by the finished registration.
    server.answers.REGISTER = null;
    server.openSockets[0]!.lose();
    first.fail('RTP Timeout', 'local');
    await pass(5000);
    expect([lastCall() === first, connector.isRegistered]).toEqual([false, false]);
    expect(lastCall().options.extraHeaders).not.toContain('X-Pelora-Purgatory-Call: yes');
  });

  test('is not placed again under another account', async () => {
    // A copy, because the user is changed below and the shared account would carry that into other
    // tests.
    const parameters = { ...account };
    const { call, commands, userAgent, camera, state } = createRig({ parameters });
    (await call()).fail('RTP Timeout', 'local');
    parameters.user = '1002';
    commands.restartAutoConnect.execute();
    await pass(60_000);
    // A single call after a minute means that no redial followed the switch, although the
    // connection itself came back under the new user.
    expect([userAgent.calls.length, camera.isHeld]).toEqual([1, false]);
    expect([state.getUser(), state.hasConnected()]).toEqual(['1002', true]);
  });

  test('gives way to a new call whose camera is still opening', async () => {
    const { call, commands, camera, lastCall, state } = createRig({ parameters: account });
    (await call()).fail('RTP Timeout', 'local');
    const opening = deferred();
    camera.opening = opening.promise;
    await pass(300);
    commands.callToServer.execute({ conference: '701' });
    // Five seconds with the camera still shut give the redial time to get in the way of the new
    // call before either can have a picture.
    await pass(5000);
    opening.resolve();
    await pass();
    lastCall().confirm();
    expect(state.getNumber()).toBe('701');
  });

  test('whose attempt is given up before it is placed lets go of the camera', async () => {
    const { call, camera, commands, userAgent } = createRig({ parameters: account });
    const first = await call();
    const opening = deferred();
    camera.opening = opening.promise;
    first.fail('RTP Timeout', 'local');
    await pass(1000);
    // Proves that the redial has begun and is waiting for the camera; without it the end of the
    // test would also pass if no attempt had been made.
    expect(camera.isHeld).toBe(true);
    commands.disconnectFromServer.execute();
    opening.resolve();
    await pass(60_000);
    expect([camera.isHeld, userAgent.calls.length]).toEqual([false, 1]);
  });
});

describe('a connection for one call', () => {
  test('given up after any number of steps says nothing, and leaves nothing open or ringing', async () => {
    const { commands, server, userAgent, camera, take, state } = createRig({ isSession: true });
    for (const giveUp of [() => commands.hangUp.execute(), () => commands.connectAndCallToServer.cancel()]) {
      const { length: callsBefore } = userAgent.calls;
      // Moves the moment of giving up one microtask further in each round: at once, after one
      // turn, after two and so on. The loop stops after the first round in which a call got as far
      // as the user agent, so that last round covers giving up on a placed call. Comparing with
      // callsBefore is needed because the list keeps growing across both ways of giving up.
      for (let steps = 0; userAgent.calls.length === callsBefore; steps += 1) {
        commands.connectAndCallToServer.execute(conference);
        for (let step = 0; step < steps; step += 1) await Promise.resolve();
        giveUp();
        await pass(10_000);
        const ringing = userAgent.calls.filter((call) => !call.isEnded());
        // The step count is part of the comparison so that a failure names the round it happened
        // in.
        expect([steps, server.openSockets, ringing, camera.isHeld, take('error')]).toEqual([steps, [], [], false, []]);
        expect(state.hasDisconnected()).toBe(true);
      }
    }
  });

  test('whose call cannot even be placed says so and disconnects', async () => {
    const { commands, connector, server, state, take } = createRig({ isSession: true });
    // Makes placing the call throw, so the failure comes from the call and the disconnect has to
    // follow from it.
    connector.connectionManager.getUaProtected = () => {
      throw new Error('UA not initialized');
    };
    commands.connectAndCallToServer.execute(conference);
    await pass(5000);
    expect([server.openSockets, state.hasDisconnected(), take('error').length]).toEqual([[], true, 1]);
  });

  test('refuses a second start, and waits for the last disconnect before it connects again', async () => {
    const { call, start, commands, lastCall, server, state } = createRig({ isSession: true });
    (await call()).endRemotely();
    const next = start(commands.connectAndCallToServer, conference);
    // The first start is still waiting for the old disconnect, and that already counts as in
    // progress, so the second is turned down on the spot.
    expect(start(commands.connectAndCallToServer, conference).outcome).toBe('refused');
    await pass(5000);
    lastCall().confirm();
    await pass();
    expect([next.outcome, server.openSockets.length, state.getNumberToCallLater()]).toEqual(['succeeded', 1, '700']);
  });

  test.each([
    ['is refused', [expect.stringMatching(/^showUnconfirmedServerError/)], false],
    ['is hung up on', [], true],
  ])('whose question of trust %s never connects', async (_, told, isHungUp) => {
    const question = pending();
    const { commands, server, take } = createRig({
      isSession: true,
      ports: (port) => ({ serverTrust: port('trust', { confirmServer: () => question }) }),
    });
    commands.connectAndCallToServer.execute(conference);
    if (isHungUp) commands.hangUp.execute();
    // In the hung-up case the question was aborted before this, so the late 'no' must not be
    // shown. In the refused case it is the answer, and it is shown once.
    question.reject(new Error('no'));
    await pass();
    expect([take('trust'), question.isAborted, server.sockets]).toEqual([told, isHungUp, []]);
  });

  test.each([
    ['prepareCall', ['onCallStart']],
    ['waitCallReadiness', ['onCallStart', 'onPreparationError late', 'releaseCallPreparation']],
  ])('whose %s fails tells %s', async (step, told) => {
    const steps = {
      prepareCall: () => answered(0),
      waitCallReadiness: () => answered(0),
      // Comes last so that it overrides the succeeding step of the same name.
      [step]: () => refused('late'),
    };
    const { start, commands, take } = createRig({
      isSession: true,
      ports: (port) => ({ callPreparation: port('prepare', steps) }),
    });
    const run = start(commands.connectAndCallToServer, conference);
    await pass();
    expect([run.outcome, take('prepare')]).toEqual(['failed', told]);
  });

  // Pairs a port with the kind of rig that does not take it; creating the rig must throw an error
  // that names the port.
  test.each<[string, boolean, (port: never) => object]>([
    ['callLifecycle', true, (callLifecycle) => ({ connectionReactions: { callLifecycle } })],
    ['callPreparation', false, (callPreparation) => ({ callPreparation })],
    ['serverTrust', false, (serverTrust) => ({ serverTrust })],
  ])('and the other kind do not take each other’s port %s', (name, isSession, toPorts) => {
    expect(() => createRig({ isSession, ports: (port) => toPorts(port(name)) })).toThrow(name);
  });
});

test.each(['up', 'ringing'])('a shutdown ends a call that is %s before the connection goes', async (stage) => {
  const { connect, call, commands, lastCall, server } = createRig({ parameters: account });
  await connect();
  if (stage === 'up') await call();
  else commands.callToServer.execute({ conference: '700' });
  await pass(300);
  const socketsAtTheEnd: number[] = [];
  // Notes how many sockets are open at the moment the call ends. The expected [1] means that it
  // ended once, with the connection still there to carry the goodbye.
  lastCall().on(stage === 'up' ? 'ended' : 'failed', () => socketsAtTheEnd.push(server.openSockets.length));
  commands.shutdown.execute();
  await pass(5000);
  expect([socketsAtTheEnd, server.openSockets]).toEqual([[1], []]);
});

test('a store that ends without a shutdown disconnects by itself, and one that was shut down stays down', async () => {
  const { connect, commands, server, destroy } = createRig({ parameters: account });
  await connect();
  commands.shutdown.execute();
  await pass(5000);
  // An automatic reconnect must not undo the shutdown, while the explicit connect below is still
  // allowed to.
  commands.restartAutoConnect.execute();
  await pass(5000);
  expect(server.openSockets.length).toBe(0);

  await connect();
  expect(server.openSockets).toHaveLength(1);
  destroy();
  // Waits a minute after the store is gone, so a reconnect left on a timer would show up as an
  // open socket.
  await pass(60_000);
  expect(server.openSockets.length).toBe(0);
});
