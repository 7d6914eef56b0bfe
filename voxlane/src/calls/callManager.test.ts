/*
 * Drives the call manager against a fake user agent, fake calls and fake media, with the clock and
 * `fetch` under the tests' control. A test usually gets a call from `ring` or `connect`, lets it
 * be confirmed, fail or end, and then compares the getters, the state and the order of the events
 * in `told`. The later tests start again after a hang-up, where the answers of `post` decide: 401
 * lets the start go on, 200 keeps it waiting and 500 fails it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { FakeTrack, stubMediaStream } from '../testing/fakeMedia';
import { createRequest } from '../testing/createRequest';
import { createCall } from '../testing/createCall';
import { FakeServerCall } from '../testing/fakeServerCall';

const post = vi.fn<typeof fetch>();

beforeEach(() => {
  vi.useFakeTimers();
  stubMediaStream();
  // By default the first answer is 401, so a start after a hang-up isn't held back unless a test
  // sets other answers.
  post.mockReset().mockImplementation(async () => new Response(null, { status: 401 }));
  vi.stubGlobal('fetch', post);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a call is placed, taken and hung up', async () => {
  const { callManager, userAgent, ring, told } = createCall();
  // `started` comes wrapped in an object, so awaiting `ring` doesn't also wait for the call to be
  // confirmed.
  const { started, call } = await ring();
  expect(userAgent.targets).toEqual(['sip:700@server.test']);
  expect(call.options.rtcOfferConstraints).toEqual({ offerToReceiveAudio: true, offerToReceiveVideo: true });
  expect([callManager.requested, callManager.isCallActive, callManager.number]).toEqual([true, false, '700']);
  // Tells both `accepted` and `confirmed`, but the status changes only once, so a single
  // `call-status-changed` is expected for the two.
  call.confirm();
  expect(await started).toBe(call.connection);
  expect([callManager.requested, callManager.isCallActive]).toEqual([false, true]);

  await callManager.endCall();
  expect([callManager.isCallActive, callManager.connection, callManager.stateMachine.state]).toEqual([
    false,
    undefined,
    'call:idle',
  ]);
  // Who was there first hears first, so what follows from an event can be told before the event itself.
  expect(told).toEqual([
    'start-call',
    'peerconnection',
    'call-status-changed',
    'accepted',
    'confirmed',
    'peerconnection:confirmed',
    'end-call',
    'call-status-changed',
    'ended',
  ]);
});

test('a refused call fails its start with the end, and the server is named as the one who ended it', async () => {
  const { ring, told } = createCall();
  const { started, call } = await ring();
  // The expectation is attached before the call fails, so the rejection already has a handler when
  // it comes.
  const failed = expect(started).rejects.toMatchObject({ originator: 'remote', cause: 'Busy' });
  call.fail('Busy');
  await failed;
  expect(told).toContain('ended:fromserver');
});

test('the reason that the server gives for the end is told with it', async () => {
  const { callManager, connect } = createCall();
  const call = await connect();
  const ended = callManager.wait('ended');
  const message = createRequest({ 'X-PELORA-DISCONNECT-CAUSE': '1003' }, 'BYE');
  call.emit('ended', { originator: 'remote', cause: 'Terminated', message });
  expect((await ended).disconnectCause).toMatchObject({ code: 1003, key: 'DISCONNECTED_BY_MODERATOR' });
});

test('a call that the user agent refuses to place leaves nothing behind', async () => {
  const { callManager, userAgent, start } = createCall();
  vi.spyOn(userAgent, 'call').mockImplementationOnce(() => {
    throw new TypeError('Invalid target');
  });
  // Waited for from before the start, because the event is told by the time the rejection has been
  // awaited.
  const failed = callManager.wait('failed');
  await expect(start('?')).rejects.toThrow('Invalid target');
  expect((await failed).message?.body).toBe('Invalid target');
  expect([callManager.requested, callManager.stateMachine.state]).toEqual([false, 'call:idle']);
});

test('a call that fails on this side is ended for the server too', async () => {
  const { callManager, connect } = createCall();
  const call = await connect();
  const { message } = await failLocally(callManager);
  // The listeners of `failed` forget the session, so `failed` reads it beforehand and hands it to
  // the hang-up; otherwise the call would stay open here. An end from this side carries no
  // message.
  expect([call.isEnded(), callManager.isCallActive, message]).toEqual([true, false, null]);
});

async function failLocally(callManager: ReturnType<typeof createCall>['callManager']) {
  // Has to come before `failed`, which resolves only after the hang-up and so possibly after
  // `ended`.
  const ended = callManager.wait('ended');
  await callManager.failed(createRequest({}) as never, 'Internal Error');
  return ended;
}

test('an incoming call is answered with what the caller of the answer brings', async () => {
  const { callManager, told } = createCall();
  const call = new FakeServerCall();
  // Not awaited yet: everything up to the answer runs synchronously, so the pending state and the
  // answer's options can be read before the call is confirmed.
  const answered = callManager.answerToIncomingCall(() => call.asSession(), { extraHeaders: ['X: 1'] });
  expect([callManager.isPendingAnswer, callManager.number, callManager.isCallInitiator]).toEqual([true, '700', false]);
  expect(call.answerOptions).toMatchObject({
    extraHeaders: ['X: 1'],
    rtcOfferConstraints: { offerToReceiveAudio: undefined, offerToReceiveVideo: undefined },
  });
  call.confirm();
  expect(await answered).toBe(call.connection);
  call.endRemotely();
  expect(told.slice(-3)).toEqual(['ended:fromserver', 'call-status-changed', 'ended']);
  // No listener may stay behind on the session once the call has ended.
  expect(call.eventNames()).toEqual([]);

  // Thrown after `isPendingAnswer` has been set, so this checks that the flag is cleared on
  // failure too.
  const nothing = () => {
    throw new Error('No incomingRTCSession');
  };
  await expect(callManager.answerToIncomingCall(nothing, {})).rejects.toThrow('No incomingRTCSession');
  expect(callManager.requested).toBe(false);
});

test('a call from an address without a user part takes part like any other', async () => {
  const { callManager } = createCall();
  const call = new FakeServerCall();
  call.remote_identity.uri.user = undefined;
  // This call is never confirmed, so awaiting the answer would hang the test.
  void callManager.answerToIncomingCall(() => call.asSession(), {});
  // Without a user part, the host stands in as the number.
  expect([callManager.number, callManager.stateMachine.state]).toEqual(['server.test', 'call:connecting']);
});

test('the received tracks become the room and its presentation', async () => {
  const { apiEvents, callManager, connect, told } = createCall();
  const { peerConnection } = await connect();
  const [video, content] = [new FakeTrack(), new FakeTrack({ label: 'dual 1' })];
  told.length = 0;
  peerConnection.receive(content, 'content');
  peerConnection.receive(new FakeTrack({ kind: 'audio' }));
  peerConnection.receive(video);
  // The repeated track adds nothing: four receptions give two tracks in the main stream and three
  // `remote-tracks-changed`.
  peerConnection.receive(video);
  expect(callManager.getMainRemoteStream()?.getTracks()).toHaveLength(2);
  // The content track is already here, but its stream stays hidden until the server says that it
  // is available.
  expect(callManager.getRemoteStreams().contentedStream).toBeUndefined();
  expect(told.filter((name) => name !== 'peerconnection:ontrack')).toEqual([
    'remote-tracks-changed',
    'remote-streams-changed',
    'remote-tracks-changed',
    'remote-streams-changed',
    'remote-tracks-changed',
  ]);

  apiEvents.trigger('contented-stream:available', { codec: 'VP8' });
  apiEvents.trigger('contented-stream:available', { codec: 'VP8' });
  expect(callManager.getRemoteStreams().contentedStream?.getTracks()).toEqual([content]);
  content.end();
  expect(told.slice(-3)).toEqual(['remote-streams-changed', 'remote-tracks-changed', 'remote-streams-changed']);
});

test('a change of the media that the server could not hear of is told as soon as it can', async () => {
  const { callManager, connect, waitForSignaling } = createCall();
  const call = await connect();
  const connection = { getSenders: () => [], getTransceivers: () => [], addTransceiver: () => ({}) };
  call.connection = connection as unknown as RTCPeerConnection;
  // The server can't be reached, so nothing is renegotiated now, but the need for it is
  // remembered.
  waitForSignaling.mockResolvedValueOnce(false);
  await callManager.replaceMediaStream(new MediaStream([new FakeTrack().asTrack()]));
  expect(call.renegotiations).toBe(0);

  // A renegotiation that gives false leaves the need pending. The next try succeeds and clears it,
  // so the one after finds nothing to do and gives false. The mocked try doesn't reach the fake's
  // counter, hence 1.
  vi.spyOn(call, 'renegotiate').mockResolvedValueOnce(false);
  expect(await callManager.renegotiateIfPending()).toBe(false);
  expect([await callManager.renegotiateIfPending(), await callManager.renegotiateIfPending()]).toEqual([true, false]);
  expect(call.renegotiations).toBe(1);

  // What brings a frozen picture back is asked for only once.
  vi.spyOn(call, 'renegotiate').mockResolvedValueOnce(false);
  expect([await callManager.renegotiate(), await callManager.renegotiateIfPending()]).toEqual([false, true]);
});

test('who calls again waits until the server has let the last participant go', async () => {
  const { callManager, userAgent, connect, start } = createCall();
  const first = await connect();
  await callManager.endCall();
  // Two answers of 200 keep the start waiting. The third request goes out at 2000 ms, and its 401
  // lets the second call be placed; at 1999 ms there are still two requests and one call.
  const answers = [200, 200, 401];
  post.mockImplementation(async () => new Response(null, { status: answers.shift()! }));
  const started = start('800');
  await vi.advanceTimersByTimeAsync(1999);
  expect([post.mock.calls.length, userAgent.calls.length]).toEqual([2, 1]);
  await vi.advanceTimersByTimeAsync(1);
  // The request carries the token of the first call, whose participant is the one to be let go.
  expect(post.mock.calls[2]).toMatchObject([
    'https://server.test/api/v2/participants/self/disconnect',
    { method: 'POST', headers: { Authorization: 'Bearer token of 7' } },
  ]);
  expect([first.isEnded(), userAgent.calls.length]).toEqual([true, 2]);
  userAgent.calls[1]?.confirm();
  await started;
  expect(vi.getTimerCount()).toBe(0);
});

// Each row takes away one condition for the request: that this side hung up, that it was recent,
// or that the server is the same.
test.each([
  { what: 'the server has ended it', minutes: 0, end: 'remote' },
  { what: 'it was long ago', minutes: 2, end: 'local' },
  { what: 'it was on another server', minutes: 0, end: 'local', address: 'other.test' },
])('nobody asks for the last participant when $what', async ({ minutes, end, address = 'server.test/' }) => {
  const { callManager, connect, ring, server } = createCall();
  const first = await connect();
  if (end === 'remote') first.endRemotely();
  else await callManager.endCall();
  // The fake clock moves `Date` along with the timers, so the hang-up really lies that far back.
  vi.advanceTimersByTime(minutes * 60_000);
  server.address = address;
  const { call, started } = await ring();
  call.confirm();
  await started;
  expect(post).not.toHaveBeenCalled();
});

test.each(['the answer to the hang-up', 'patience'])('the wait for the last participant ends by %s', async (how) => {
  const { callManager, userAgent, connect, start } = createCall();
  const first = await connect();
  await callManager.endCall();
  // Every request gets 200, so the answers alone would never end the wait.
  post.mockImplementation(async () => new Response(null, { status: 200 }));
  const started = start();
  await vi.advanceTimersByTimeAsync(500);
  // Together with the 500 ms above this makes 20,000 ms, when the start stops waiting and calls
  // anyway.
  if (how === 'patience') await vi.advanceTimersByTimeAsync(19_500);
  else first.confirmBye?.();
  // Moves no time, but lets the pending promise steps run, so that the second call gets placed.
  await vi.advanceTimersByTimeAsync(0);
  expect(userAgent.calls).toHaveLength(2);
  userAgent.calls[1]?.confirm();
  await started;
  // However the wait ended, neither a next request nor the time limit may still be scheduled.
  expect(vi.getTimerCount()).toBe(0);
});

test('a start that waits can be given up, or give way to another one', async () => {
  const { callManager, userAgent, connect, start, told } = createCall();
  await connect();
  await callManager.endCall();
  post.mockImplementation(async () => new Response(null, { status: 200 }));
  told.length = 0;
  // The second start makes the first one reject at once, so each promise gets its `catch` right
  // where it is created.
  const outcomes = [start('1'), start('2')].map((started) => started.catch((error: unknown) => error));
  expect(await outcomes[0]).toMatchObject({ id: 'ERROR_CANCELED', moduleName: 'CallManager' });
  expect([callManager.number, callManager.requested]).toEqual(['2', true]);
  await callManager.endCall();
  expect(await outcomes[1]).toMatchObject({ id: 'ERROR_CANCELED' });
  // A start that gives way to another tells no `failed`, so two `start-call` follow each other.
  // Only the hang-up tells `end-call` and then `failed`.
  expect(told).toEqual(['start-call', 'start-call', 'end-call', 'failed']);
  // The one call is that of `connect`: neither waiting start got as far as the user agent.
  expect([callManager.requested, callManager.stateMachine.state, userAgent.calls.length]).toEqual([
    false,
    'call:idle',
    1,
  ]);
});

test('a hang-up ends a call at every moment of its start, and the next one can follow at once', async () => {
  for (let moment = 0; moment < 6; moment += 1) {
    const { callManager, userAgent, start } = createCall();
    const first = start('1').catch(() => 'given up');
    // Each round lets one more promise step pass before the hang-up, from none to five, so that it
    // falls between different awaits of the start.
    for (let step = 0; step < moment; step += 1) await Promise.resolve();
    void callManager.endCall();
    const second = start('2');
    await vi.advanceTimersByTimeAsync(0);
    // The first start is still unwinding when the second is pending. It may clear only its own
    // controller, or `requested` would be false here.
    expect([await first, callManager.number, callManager.requested]).toEqual(['given up', '2', true]);
    // Whether or not the first start had already placed its call, only the second one's may still
    // be open.
    expect(userAgent.calls.filter((call) => !call.isEnded())).toHaveLength(1);
    userAgent.calls.at(-1)?.confirm();
    await second;
    expect(callManager.requested).toBe(false);
  }
});

test('a server that refuses to let go fails the call', async () => {
  const { callManager, connect, start } = createCall();
  await connect();
  await callManager.endCall();
  post.mockImplementation(async () => new Response(null, { status: 500 }));
  // `failed` is told before the start rejects, so the wait for it has to begin first.
  const failed = callManager.wait('failed');
  await expect(start()).rejects.toThrow('Stale participant disconnect failed with status 500');
  expect(await failed).toMatchObject({ cause: 'Internal Error', originator: 'local' });
  expect([callManager.requested, callManager.stateMachine.state]).toEqual([false, 'call:idle']);
});
