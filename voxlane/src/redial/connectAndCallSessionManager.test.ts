/*
 * Plays whole connect-and-call sessions on fake timers: a real connection manager talks to a fake
 * server, while the test confirms, fails or ends the calls by hand. `createSession` wires the
 * managers together, `run` starts a session and `connect` goes on until its call is up. The tests
 * then look at the phase, the close reason and the sockets left open. Since nothing moves without
 * the fake clock, a promise that depends on a timer is kept aside, the clock is moved, and only
 * then is the promise awaited.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { AutoConnectorManager } from '../autoConnect/autoConnectorManager';
import { ConnectionManager } from '../connection/connectionManager';
import { ConnectionQueueManager } from '../connection/connectionQueueManager';
import { createCall } from '../testing/createCall';
import { FakeServer } from '../testing/fakeServer';
import { CallReconnectManager } from './callReconnectManager';
import { ConnectAndCallSessionManager } from './connectAndCallSessionManager';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Also lets waiting promises run between timers, so `pass(0)` is enough for work that needs no
 * time.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const guest = { sipServerIp: '10.0.0.1', sipServerUrl: 'server.test' };

function createSession() {
  const { callManager, start, told, userAgent } = createCall();
  const server = new FakeServer();
  const connectionManager = new ConnectionManager({ Telvon: server.telvon });
  // The connection is real, and its calls are played.
  connectionManager.getUaProtected = () => userAgent.asUserAgent();
  const connectionQueueManager = new ConnectionQueueManager(connectionManager);
  const autoConnectorManager = new AutoConnectorManager({
    connectionManager,
    connectionQueueManager,
    callManager,
    incomingCallManager: { isAvailableIncomingCall: false },
  });
  const callReconnectManager = new CallReconnectManager({ callManager, connectionManager }, { maxAttempts: 2 });
  const session = new ConnectAndCallSessionManager({
    autoConnectorManager,
    callReconnectManager,
    connectionManager,
    teardown: {
      endCall: () => callManager.endCall(),
      isCallOngoing: () => callManager.requested || callManager.isCallActive,
    },
  });
  // Arming belongs to the caller's `startCall`: the session disarms the redial when it ends, but
  // doesn't arm it itself.
  const startCall = vi.fn(() => {
    callReconnectManager.arm({ getCallParameters: () => ({ number: '700' }) });
    return start();
  });
  // The extra parameters are laid over the guest's, so a test can turn the guest into a registered
  // user.
  const run = (parameters: object = {}) =>
    session.start({ connection: { parameters: { ...guest, ...parameters } }, startCall });
  /** Runs until the call is up. */
  const connect = async () => {
    const outcome = run();
    // The call has to be placed by then, because the next line confirms the first one there is.
    await pass(100);
    userAgent.calls[0]!.confirm();
    return outcome;
  };
  return { autoConnectorManager, callManager, connect, run, server, session, startCall, told, userAgent };
}

test('the connection lives as long as the call', async () => {
  const { autoConnectorManager, connect, server, session, told, userAgent } = createSession();
  const { isSuccessful, configuration } = await connect();
  expect([isSuccessful, configuration?.sipServerUrl, session.phase]).toEqual([true, 'server.test', 'active']);
  expect(server.openSockets).toHaveLength(1);
  userAgent.calls[0]!.endRemotely();
  // The phase changes within the event itself; taking the connection down needs the clock to move.
  expect(session.phase).toBe('finalizing');
  await pass(3000);
  expect([await session.waitUntilClosed(), session.phase]).toEqual(['completed', 'closed']);
  // The other side has ended the call, so the cleanup runs with `shouldEndCall: false` and
  // 'end-call' is not told.
  expect([autoConnectorManager.isActive, server.openSockets.length, told.includes('end-call')]).toEqual([
    false,
    0,
    false,
  ]);
});

test('a broken call that comes back goes on, and one that never does ends the session', async () => {
  const { connect, server, session, userAgent } = createSession();
  await connect();
  /** A guest's connection has to report anew before a call is placed over it. */
  const breakAndReconnect = async () => {
    // Call and socket break together, so the redial has to wait for a new connection before it can
    // place the next call.
    userAgent.calls.at(-1)!.fail('RTP Timeout', 'local');
    server.openSockets[0]!.lose();
    await pass(5000);
  };
  await breakAndReconnect();
  expect(session.phase).toBe('reconnecting');
  userAgent.calls[1]!.confirm();
  // The success reaches the session through promises, not within `confirm`.
  await pass(0);
  expect(session.phase).toBe('active');

  await breakAndReconnect();
  await breakAndReconnect();
  userAgent.calls.at(-1)!.fail('RTP Timeout', 'local');
  await pass(3000);
  // Four calls are the first one, a redial that came up, and two more that didn't. With
  // `maxAttempts: 2` this works out only because the redial that came up gave the attempts back.
  expect([userAgent.calls.length, await session.waitUntilClosed()]).toEqual([4, 'redial-exhausted']);
});

test('a hang-up while it connects ends the start without a call', async () => {
  const { run, server, session, startCall } = createSession();
  // Keeps the connect waiting, so that the hang-up comes in the middle of it.
  server.welcome = 'ignore';
  const outcome = run();
  await pass(100);
  // Two ends at once share one cleanup, and both promises settle with it.
  const ends = Promise.all([session.hangUp(), session.disconnect()]);
  await pass(3000);
  expect(await outcome).toMatchObject({ isSuccessful: false, reason: 'cancelled' });
  await ends;
  // The same end has two names: the start answers 'cancelled', while the session closes as
  // 'manual'.
  expect([await session.waitUntilClosed(), startCall.mock.calls.length]).toEqual(['manual', 0]);
});

test('a hang-up ends a call that runs', async () => {
  const { callManager, connect, session } = createSession();
  await connect();
  const ended = session.hangUp();
  await pass(3000);
  await ended;
  expect([await session.waitUntilClosed(), callManager.isCallActive]).toEqual(['manual', false]);
});

test('a call that cannot be placed takes the connection with it', async () => {
  const { run, server, session, startCall } = createSession();
  // Replaces the whole of `startCall` once, so neither the redial is armed nor a call placed.
  startCall.mockRejectedValueOnce(new Error('no camera'));
  // Caught right away, since the rejection comes while the clock is being moved and would
  // otherwise count as unhandled.
  const outcome = run().catch((error: unknown) => error);
  await pass(3000);
  expect(await outcome).toEqual(new Error('no camera'));
  expect([await session.waitUntilClosed(), server.openSockets.length]).toEqual(['initial-call-failed', 0]);
});

test('wrong credentials and a connection kept up by somebody else are told as they are', async () => {
  const { run, server, session } = createSession();
  server.answers.REGISTER = '403 Forbidden';
  const outcome = run({ register: true, user: '2001', password: 'wrong' });
  await pass(3000);
  expect(await outcome).toMatchObject({ reason: 'auto-connect-failed', error: { cause: 'Rejected' } });
  expect(await session.waitUntilClosed()).toBe('auto-connect-failed');

  const second = createSession();
  // Not awaited: the connector has to count as active as soon as it is started, because the
  // session checks that in the same turn.
  void second.autoConnectorManager.start({ getParameters: guest });
  expect(await second.run()).toEqual({ isSuccessful: false, reason: 'auto-connector-active' });
  expect([await second.session.waitUntilClosed(), second.session.phase]).toEqual(['auto-connector-active', 'closed']);
  // A session that is turned away must leave alone the connection it didn't start.
  expect(second.autoConnectorManager.isActive).toBe(true);
});
