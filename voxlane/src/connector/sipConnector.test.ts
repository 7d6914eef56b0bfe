/*
 * Runs the connector without network or browser media: calls, sockets and the server are made by
 * `createConnector`, and the tests confirm or fail them by hand. Time is faked as well, so nothing
 * that waits for a timer goes on until `pass` moves the clock. A call therefore takes three steps:
 * start it without awaiting, let it get as far as the library, then confirm it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { createConnector } from '../testing/createConnector';
import { FakeStream, FakeTrack, stubMediaStream } from '../testing/fakeMedia';
import { createUaParser } from '../tools/browserFacts';
import { resolveBrowserDefaults } from './connectorOptions';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Even with 0 it lets pending promises and timers that are due run, which is what most steps here
 * need.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const guest = { sipServerIp: '10.0.0.1', sipServerUrl: 'server.test' };

test('who hears of a command of the server finds the call changed by it, but not yet the client', async () => {
  const { call, connector, receiveInfo } = createConnector();
  await call();
  // Filled by listeners while the messages are handled, so it holds what a listener finds at that
  // very moment and not the state afterwards. Of the two listeners for spectators the first still
  // finds "participant", the second the new role.
  const seen: unknown[] = [];
  connector.on('api:enter-room', () => seen.push(connector.callManager.stateMachine.state));
  connector.on('api:participant:move-request-to-spectators', () =>
    seen.push(connector.callSessionState.getSnapshot().role.type),
  );
  connector.on('api:participant:move-request-to-spectators-synthetic', () =>
    seen.push(connector.callSessionState.getSnapshot().role.type),
  );
  receiveInfo('roomname', { 'x-webrtc-enter-room': '7', 'x-webrtc-participant-name': 'Ann', 'x-bearer-token': 'T' });
  receiveInfo('partstate', { 'x-webrtc-partstate': 'SPECTATOR', 'x-webrtc-spectator-mode': '0' });
  expect(seen).toEqual(['call:inRoom', 'participant', 'spectator_synthetic']);
  receiveInfo('partstate', { 'x-webrtc-partstate': 'PARTICIPANT' });
  expect(connector.callSessionState.getSnapshot().role.type).toBe('participant');
});

test('the connection has news of its own only while nobody talks over it', async () => {
  const { call, connector, server, told } = createConnector();
  await connector.connect(guest);
  const own = () => told.filter((name) => name.includes('out-of-call'));
  expect(own()).toEqual(['connected-with-configuration-from-out-of-call']);
  // The general event goes first; the one for a connection without a call follows it.
  expect(told.indexOf('connection:connected-with-configuration')).toBeLessThan(told.indexOf(own()[0]!));
  await call();
  // The socket is lost and replaced during the call. The connection recovers, but the list does
  // not grow, because a call was active all the while.
  server.sockets[0]!.lose();
  await pass(3000);
  expect(connector.connectionState).toBe('connection:established');
  expect(own()).toHaveLength(1);

  // The call is ended before the connection is closed, so this disconnect does count as one
  // without a call.
  await connector.disconnect();
  expect([connector.isCallActive, connector.isConfigured(), own()[1]]).toEqual([
    false,
    false,
    'disconnected-from-out-of-call',
  ]);
});

test('a call is placed again only where that is wanted', async () => {
  const { call, connector, userAgent } = createConnector();
  const reasons: string[] = [];
  connector.on('call-reconnect:cancelled', ({ reason }) => reasons.push(reason));
  // No redial was asked for: a whole minute passes and no second call is made.
  (await call()).fail('RTP Timeout', 'local');
  await pass(60_000);
  expect(userAgent.calls).toHaveLength(1);

  const first = await call({ autoRedial: true });
  first.fail('RTP Timeout', 'local');
  connector.connectionManager.events.trigger('connected', { socket: {} as never });
  await pass(1000);
  // Number 0 is the call without redial, 1 the one that failed just now, 2 the one placed again.
  userAgent.calls[2]!.confirm();
  await pass();
  expect(userAgent.targets.slice(1)).toEqual(['700', '700']);
  await connector.hangUp();
  // Only the hang-up is told. Calls disarm the redial as well before they start, but with nothing
  // armed that gives no event.
  expect([connector.isCallActive, reasons]).toEqual([false, ['local-hangup']]);
});

test('one connects and calls at a time, and a hang-up takes both down', async () => {
  const { connector, server, userAgent } = createConnector();
  const reasons: string[] = [];
  connector.on('call-reconnect:cancelled', ({ reason }) => reasons.push(reason));
  const parameters = {
    connection: { parameters: guest },
    startCall: () => connector.call({ number: '700' }, { autoRedial: true }),
  };
  // Not awaited, since it resolves only after the call is confirmed two lines below.
  const outcome = connector.connectAndCallToServer(parameters);
  await pass(100);
  userAgent.calls[0]!.confirm();
  const { isSuccessful, session } = await outcome;
  expect([isSuccessful, session?.phase]).toEqual([true, 'active']);
  // The refusal comes at once and leaves the running session as it is.
  expect(await connector.connectAndCallToServer(parameters)).toEqual({ isSuccessful: false, reason: 'session-active' });
  // Ending waits for timers, so the clock has to move before the promise can be awaited.
  const ended = connector.hangUp();
  await pass(3000);
  await ended;
  expect([reasons, session?.phase, server.openSockets.length]).toEqual([['manual'], 'closed', 0]);

  server.welcome = 'ignore';
  // With a server that does not answer this one stays pending. The check below comes without any
  // wait, so the automatic connection has to be active by the time the method first yields.
  void connector.connectAndCallToServer(parameters);
  expect(connector.autoConnectorManager.isActive).toBe(true);
});

test('a call whose room the server does not learn ends', async () => {
  const { connector, userAgent } = createConnector();
  await connector.connect(guest);
  const failed = connector.wait('call:failed');
  const started = connector.call({ number: '700' });
  await pass();
  // Makes the message about the room fail that goes out once the call is confirmed.
  userAgent.calls[0]!.infoError = new Error('Not Acceptable');
  userAgent.calls[0]!.confirm();
  await started;
  // The error of the failed message arrives as the body of the response, which is how a listener
  // learns the reason.
  expect(await failed).toMatchObject({
    originator: 'local',
    cause: 'Internal Error',
    message: { body: 'Not Acceptable' },
  });
  await pass();
  expect(connector.isCallActive).toBe(false);
});

test('a call that is hung up at once takes the next one not with it', async () => {
  const { connector, userAgent } = createConnector();
  await connector.connect(guest);
  const first = connector.call({ number: '700' });
  await pass();
  // Keeps the message of the first call hanging until the test lets it fail.
  let loseInfo = () => {};
  userAgent.calls[0]!.sendInfo = () =>
    new Promise((_resolve, reject) => (loseInfo = () => reject(new Error('Dialog error'))));
  userAgent.calls[0]!.confirm();
  await first;
  await connector.hangUp();
  const second = connector.call({ number: '800' });
  // Fails while the second call is placed but not yet active. That is the moment in which a late
  // failure could hit the wrong call.
  loseInfo();
  await pass();
  userAgent.calls[1]!.confirm();
  await second;
  expect(connector.isCallActive).toBe(true);
});

// The two Yandex rows lie on either side of the limit: 25.2.1 gets VP8, 25.8.0 no longer does.
// Opera leaves H264 alone on Windows only, and its Linux row also shows that "Safari" in the user
// agent of a Chromium browser does not make it Safari.
test.each([
  ['Windows NT 10.0) AppleWebKit/537.36 Chrome/134.0 YaBrowser/25.2.1 Safari/537.36', 'video/VP8', undefined],
  ['Windows NT 10.0) AppleWebKit/537.36 Chrome/134.0 YaBrowser/25.8.0 Safari/537.36', undefined, undefined],
  ['Windows NT 10.0) AppleWebKit/537.36 Chrome/134.0 Safari/537.36 OPR/119.0', undefined, 'h264'],
  ['X11; Linux x86_64) AppleWebKit/537.36 Chrome/134.0 Safari/537.36 OPR/119.0', undefined, undefined],
  ['Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.0 Safari/605.1.15', undefined, 'h264'],
])('%s prefers %s and balances no %s', (browser, codec, ignoreForCodec) => {
  const defaults = resolveBrowserDefaults(createUaParser(`Mozilla/5.0 (${browser}`));
  expect(defaults.preferredMimeTypesVideoCodecs?.[0]).toBe(codec);
  expect(defaults.videoBalancerOptions?.ignoreForCodec).toBe(ignoreForCodec);
});

test('what is given anew for a redial is fitted to the server like the first call', async () => {
  stubMediaStream();
  // Registered before anything can fail, so that the stub does not leak into other tests.
  onTestFinished(() => void vi.unstubAllGlobals());
  const { connector, userAgent } = createConnector();
  const maxAvailableResolution = { width: 640, height: 360 };
  await connector.connect({ ...guest, register: true, user: '1001', password: 'secret', maxAvailableResolution });
  const mediaStream = new FakeStream([new FakeTrack({ width: 1280, height: 720 })]).asStream();
  // The first call has no stream at all; the scaling can only come from what the redial is given.
  const started = connector.call(
    { number: '700' },
    { autoRedial: true, getCallParameters: () => ({ number: '700', mediaStream }) },
  );
  await pass();
  userAgent.calls[0]!.confirm();
  await started;
  await pass();

  userAgent.calls[0]!.fail('RTP Timeout', 'local');
  await pass(1000);
  // 1280 by 720 has to fit into 640 by 360, so each side is halved.
  expect(userAgent.calls[1]!.options.sendEncodings).toMatchObject([{ scaleResolutionDownBy: 2 }]);
});
