/*
 * Runs the connection manager against a fake server under fake timers, so that pauses, timeouts
 * and reconnects pass without real waiting. Each test builds its own server and manager, sets how
 * the server welcomes sockets or answers requests, and then compares recorded states, events,
 * sockets and requests. Promises that are expected to fail are given a handler before time moves
 * on, since a rejection could otherwise go unhandled. Advancing by 0 ms only lets pending promise
 * steps and timers that are already due run.
 */
import { isCancelError, isNotActualError, isRepeatCanceledError } from '@pelora/async';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { FakeServer } from '../testing/fakeServer';
import { ConnectionManager } from './connectionManager';
import type { ConnectionParameters } from './connectionParameters';
import { ConnectionQueueManager } from './connectionQueueManager';
import { isNotReadyForConnectionError } from './notReadyError';

const guest: ConnectionParameters = { sipServerIp: '10.0.0.1', sipServerUrl: 'server.test' };
/**
 * The blanks around the user are deliberate: the first account test expects '2001' without them.
 */
const account: ConnectionParameters = { ...guest, register: true, user: ' 2001 ', password: 'secret' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * `states` starts empty and drops the 'connection:' prefix, so the initial idle isn't in it.
 * `events` holds just the three names below, in the order they were sent.
 */
function createManager() {
  const server = new FakeServer();
  const manager = new ConnectionManager({ Telvon: server.telvon });
  const states: string[] = [];
  manager.stateMachine.onStateChange((state) => states.push(state.replace('connection:', '')));
  const events: string[] = [];
  const names = ['disconnecting', 'connect-failed', 'connected-with-configuration'] as const;
  manager.onRace(names, (_, name) => events.push(name));
  return { server, manager, states, events };
}

/** The failure of a promise that is not awaited yet. */
const failureOf = (promise: Promise<unknown>) =>
  promise.then(
    () => undefined,
    (error: unknown) => error,
  );

test('a guest is connected as a number of its own', async () => {
  const { server, manager, states, events } = createManager();
  // Before the first connect there is no server to name, so the number comes back as it is.
  expect(manager.getUri('100')).toBe('100');
  const parameters = { ...guest, user: '2001', displayName: ' Ann B ' };
  const configuration = await manager.connect(() => Promise.resolve(parameters));
  // The machine passes through connected as well, but a guest moves on in the same step and
  // listeners hear of established only.
  expect(states).toEqual(['preparing', 'connecting', 'established']);
  expect(events).toEqual(['connected-with-configuration']);
  // Six to eight digits without a leading zero. The user '2001' from the parameters is not used,
  // since a guest doesn't register.
  expect(configuration.authorizationUser).toMatch(/^[1-9]\d{5,7}$/);
  expect(manager.getUser()).toBe(configuration.authorizationUser);
  expect(manager.getUri('100')).toBe('sip:100@10.0.0.1');
  expect(manager.getUa()?.configuration.display_name).toBe('Ann_B');
  // The empty list shows that a guest sends no REGISTER.
  expect([server.sockets[0]?.url, server.requests]).toEqual(['wss://server.test/webrtc/wss/', []]);
});

test('an account is ready when it is registered, and only the registration tells where it comes from', async () => {
  const { server, manager, states } = createManager();
  await manager.connect({ ...account, remoteAddress: '10.0.0.5', extraHeaders: ['X-Device: desk'] });
  // Here connected is seen, because the machine waits in it for the registration. It is registered
  // that passes unseen.
  expect(states).toEqual(['preparing', 'connecting', 'connected', 'established']);
  expect([manager.isRegistered, manager.getUser()]).toEqual([true, '2001']);
  expect(server.requests[0]).toMatch(/X-Pelora-Remote: 10\.0\.0\.5\r\nX-Device: desk\r\n/);
  await manager.ping();
  expect(server.requests[1]).toMatch(/^OPTIONS sip:2001@10\.0\.0\.1 /);
  // The extra headers belong to REGISTER alone and must not leak into other requests.
  expect(server.requests[1]).not.toMatch(/X-Pelora-Remote|X-Device/);
  await manager.tryRegister();
  // The first REGISTER comes from the connect, and the last two from the single `tryRegister`.
  expect(server.listMethods()).toEqual(['REGISTER', 'OPTIONS', 'REGISTER', 'REGISTER']);
});

test('a registration that waits for its answer is cancelled with the connection', async () => {
  const { server, manager } = createManager();
  await manager.connect(account);
  // With null the server leaves the request unanswered, so only the disconnect can end the wait.
  server.answers.REGISTER = null;
  const failure = failureOf(manager.register());
  const disconnected = manager.disconnect();
  // Awaited before any timer runs, which proves that the cancelling itself ends the registration
  // and no timeout does.
  expect(isCancelError(await failure)).toBe(true);
  await vi.runAllTimersAsync();
  await disconnected;
});

test('a refused registration fails the connect with the answer of the server', async () => {
  const { server, manager, events } = createManager();
  server.answers.REGISTER = '403 Forbidden';
  await expect(manager.connect(account)).rejects.toMatchObject({ response: { status_code: 403 } });
  // The socket was up before the server refused, so the configuration is announced first. The
  // failed connect then takes the connection down itself.
  expect(events).toEqual(['connected-with-configuration', 'connect-failed', 'disconnecting']);
  expect([manager.connectionState, manager.isConfigured(), server.openSockets]).toEqual(['connection:idle', false, []]);
  await expect(manager.ping()).rejects.toThrow('UA not initialized');
});

test.each([
  ['sipServerIp is required', { ...account, sipServerIp: '' }],
  ['sipServerUrl is required', { ...account, sipServerUrl: '' }],
  ['password is required for authorized connection', { ...account, password: '' }],
  ['user is required for authorized connection', { ...account, user: undefined }],
])('incomplete parameters: %s', async (message, parameters) => {
  const { server, manager } = createManager();
  await expect(manager.connect(parameters)).rejects.toThrow(message);
  // The parameters are checked before a socket is opened.
  expect(server.sockets).toEqual([]);
});

test('only a connection that breaks off is tried again, three times in all', async () => {
  const { server, manager } = createManager();
  server.welcome = 'break';
  const failure = failureOf(manager.connect(guest));
  // Attempts begin at 0, 300 and 600 ms, and the pause follows the third one too. So at 899 ms
  // there are three sockets and no result yet, and at 900 ms the connect fails.
  await vi.advanceTimersByTimeAsync(899);
  expect([server.sockets.length, manager.isConfigured()]).toEqual([3, true]);
  await vi.advanceTimersByTimeAsync(1);
  expect(await failure).toMatchObject({ message: 'call limit (3) is reached', lastResult: { code: 1006 } });
  expect(manager.connectionState).toBe('connection:idle');

  server.welcome = 'refuse';
  // A refused socket has no code 1006, so there is one attempt only: three sockets from before and
  // this one make four, even a minute later.
  expect(await failureOf(manager.connect(guest))).toMatchObject({ error: true, code: undefined });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server.sockets.length).toBe(4);
});

test('a later attempt that succeeds counts like the first', async () => {
  const { server, manager, events } = createManager();
  server.welcome = 'break';
  const connected = manager.connect(guest);
  // The first attempt broke at 0 ms and the second is due at 300 ms, so the server changes its
  // mind in the pause between them.
  await vi.advanceTimersByTimeAsync(200);
  server.welcome = 'accept';
  await vi.advanceTimersByTimeAsync(100);
  expect(manager.getConnectionConfiguration()).toEqual(await connected);
  expect([manager.connectionState, events.at(-1)]).toEqual(['connection:established', 'connected-with-configuration']);
});

test('a lost connection comes back under the same configuration', async () => {
  const { server, manager, states, events } = createManager();
  await manager.connect(guest);
  server.sockets[0]?.lose();
  // The configuration is cleared on entering idle only, so it is still there while the connection
  // is lost.
  expect([manager.isDisconnected, manager.getConnectionConfiguration()?.sipServerIp]).toEqual([true, '10.0.0.1']);
  // Long enough for the user agent to reconnect by itself. The second comeback is asked for with
  // `reopenTransport`.
  await vi.advanceTimersByTimeAsync(6000);
  manager.reopenTransport();
  await vi.advanceTimersByTimeAsync(0);
  const comeback = ['disconnected', 'connecting', 'established'];
  // The first three states belong to the connect. Each comeback skips preparing, since the user
  // agent is kept.
  expect(states.slice(3)).toEqual([...comeback, ...comeback]);
  expect(events).toEqual(Array(3).fill('connected-with-configuration'));
});

test('a disconnect ends a connect at any moment, and nothing of it comes back', async () => {
  const { server, manager, events } = createManager();
  // With nothing to end, the manager sends no 'disconnecting'.
  await manager.disconnect();
  expect(events).toEqual([]);

  // The getter never settles, so the connect hangs at its parameters. Being cancelled there is no
  // failure, and no 'connect-failed' is sent.
  const awaitingParameters = failureOf(manager.connect(() => new Promise(() => {})));
  await vi.advanceTimersByTimeAsync(0);
  await manager.disconnect();
  expect(isCancelError(await awaitingParameters)).toBe(true);
  expect([manager.connectionState, ...events]).toEqual(['connection:idle', 'disconnecting']);

  // The disconnect comes while the socket waits for a welcome, in the pause after the first
  // attempt, and when the second attempt is due.
  for (const [welcome, elapsed] of [
    ['ignore', 0],
    ['break', 100],
    ['break', 300],
  ] as const) {
    server.welcome = welcome;
    const connecting = failureOf(manager.connect(guest));
    await vi.advanceTimersByTimeAsync(elapsed);
    // From here on any leftover attempt would succeed, so it would show up as an open socket in
    // the last check.
    server.welcome = 'accept';
    await manager.disconnect();
    // Cancelled attempts reject with an error of their own kind, which unlike a cancelled
    // parameters request is reported as 'connect-failed'.
    expect([isRepeatCanceledError(await connecting), events.at(-1)]).toEqual([true, 'connect-failed']);
    await vi.advanceTimersByTimeAsync(60_000);
    expect([manager.connectionState, manager.isConfigured(), server.openSockets]).toEqual([
      'connection:idle',
      false,
      [],
    ]);
  }
});

test('whoever hears that the connection is gone may ask for a new one at once', async () => {
  const { server, manager } = createManager();
  await manager.connect(guest);
  // Both listeners act while the first disconnect is still finishing. The inner disconnect joins
  // it, and the new connect must survive both, with one socket open in the end.
  const again = manager.wait('disconnected').then(() => manager.connect(guest));
  const atOnce = new Promise((resolve) => {
    manager.once('disconnected', () => resolve(manager.disconnect()));
  });
  await manager.disconnect();
  await atOnce;
  await again;
  expect([manager.connectionState, server.openSockets.length]).toEqual(['connection:established', 1]);
});

test('a broken listener keeps no connection from ending', async () => {
  const { server, manager } = createManager();
  await manager.connect(guest);
  // It throws while the event is being sent, that is, in the middle of the disconnect. That one
  // must still resolve, and the next connect must find nothing left over.
  manager.once('disconnected', () => {
    throw new Error('broken listener');
  });
  await manager.disconnect();
  await manager.connect(guest);
  expect([manager.connectionState, server.openSockets.length]).toEqual(['connection:established', 1]);
});

test('a newer connect takes the place of a running one', async () => {
  const { server, manager } = createManager();
  server.welcome = 'ignore';
  const older = failureOf(manager.connect(guest));
  await vi.advanceTimersByTimeAsync(0);
  server.welcome = 'accept';
  await manager.connect({ ...guest, sipServerIp: '10.0.0.2' });
  expect(isRepeatCanceledError(await older)).toBe(true);
  // Gives the older connect time to interfere, were any of its attempts still alive.
  await vi.advanceTimersByTimeAsync(1000);
  expect([manager.connectionState, server.openSockets.length]).toEqual(['connection:established', 1]);
  expect(manager.getConnectionConfiguration()?.sipServerIp).toBe('10.0.0.2');
});

test('a caller who is not ready has lost the old connection and gets no new one', async () => {
  const { server, manager } = createManager();
  await manager.connect(guest);
  // Readiness is asked after the old connection has been given up, so the refusal leaves the
  // manager idle and without a socket.
  const failure = await failureOf(manager.connect(guest, { hasReadyForConnection: () => false }));
  expect(isNotReadyForConnectionError(failure)).toBe(true);
  expect([manager.connectionState, server.openSockets]).toEqual(['connection:idle', []]);
});

test('an unanswered ping fails after ten seconds', async () => {
  const { server, manager } = createManager();
  await manager.connect(guest);
  server.answers.OPTIONS = null;
  const onFail = vi.fn();
  manager.ping().catch(onFail);
  // One millisecond short of the limit, so that the next step pins the timeout to exactly 10,000
  // ms.
  await vi.advanceTimersByTimeAsync(9999);
  expect(onFail).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(onFail.mock.calls).toMatchObject([[{ originator: 'system', cause: 'Request Timeout' }]]);
});

test('a telephony check leaves nothing behind', async () => {
  const { server, manager, states } = createManager();
  await manager.checkTelephony(guest);
  server.welcome = 'refuse';
  await expect(manager.checkTelephony(guest)).rejects.toThrow('Telephony is not available');
  server.welcome = 'accept';
  await vi.advanceTimersByTimeAsync(60_000);
  // Each check opened one socket, the refused one included, and nothing reconnected within the
  // minute. The manager's own state machine never moved.
  expect([server.sockets.length, server.openSockets, states]).toEqual([2, [], []]);
});

test('queued connects run one by one, and one that was overtaken while it waited never runs', async () => {
  const { manager } = createManager();
  const queue = new ConnectionQueueManager(manager);
  const asked: string[] = [];
  const connect = (sipServerIp: string) =>
    queue.connect(() => {
      asked.push(sipServerIp);
      return { ...guest, sipServerIp };
    });
  const older = [failureOf(connect('first')), failureOf(connect('second'))];
  expect((await connect('third')).sipServerIp).toBe('third');
  expect((await Promise.all(older)).map(isNotActualError)).toEqual([true, true]);
  // The first had already begun when the others arrived, so its getter was called although it was
  // overtaken too. The second was dropped while waiting.
  expect(asked).toEqual(['first', 'third']);

  const running = failureOf(connect('fourth'));
  // Disconnecting through the queue also ends the connect that is running, and its rejection
  // counts as no actual error.
  await queue.disconnect();
  expect([isNotActualError(await running), manager.connectionState]).toEqual([true, 'connection:idle']);
});

test('the log never holds the password, nor that of a relay server', async () => {
  const sendLogToFile = vi.fn();
  // The log lines go to this global, so stubbing it catches them.
  vi.stubGlobal('shellApi', { sendLogToFile });
  const { manager } = createManager();
  await manager.connect({ ...account, iceServers: [{ urls: 'turn:relay.test', credential: 'secret too' }] });
  vi.unstubAllGlobals();
  const lines = JSON.stringify(sendLogToFile.mock.calls);
  // Proves that something was logged at all, without which the next check would pass on an empty
  // log. Both the password and the relay credential contain 'secret', so one check covers them.
  expect(lines).toContain('10.0.0.1');
  expect(lines).not.toContain('secret');
});
