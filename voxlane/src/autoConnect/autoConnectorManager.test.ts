/*
 * Drives the real connector, connection manager and queue against a fake server, a fake call and a
 * fake clock. A test sets how the server takes new sockets (`welcome`) and what it replies to a
 * SIP method (`answers`, where null means silence), then moves the clock and compares events,
 * sockets and states. Events pile up in one list that `look` empties, so a test calls it before a
 * step to forget what came earlier. Expected times depend on the connector's own intervals, so a
 * change of an interval or a pause shifts many of the numbers here.
 */
import { isCancelError } from '@pelora/async';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { AUTO_CONNECTOR_EVENT_NAMES } from '../bus/autoConnectorEvents';
import { ConnectionManager } from '../connection/connectionManager';
import type { ConnectionParameters } from '../connection/connectionParameters';
import { ConnectionQueueManager } from '../connection/connectionQueueManager';
import { FakeCall } from '../testing/fakeCall';
import { FakeServer } from '../testing/fakeServer';
import { AutoConnectorManager } from './autoConnectorManager';
import type { AutoConnectorOptions } from './autoConnectorOptions';
import type { NetworkEventsHandlers } from './networkEventsSubscriber';

/**
 * Doesn't register, so its connection shows only OPTIONS at the server. Tests that need a
 * REGISTER, and with it a login that can be refused, take the account instead.
 */
const guest: ConnectionParameters = { sipServerIp: '10.0.0.1', sipServerUrl: 'server.test' };
const account: ConnectionParameters = { ...guest, register: true, user: '2001', password: 'secret' };

// Has to come before createConnector, so that the timers of the connector are fake ones from the
// start. With `void` the hook returns nothing; Vitest would call a returned function as a cleanup.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createConnector(options: AutoConnectorOptions = {}) {
  const server = new FakeServer();
  const call = new FakeCall();
  // The connector gets this very object, so a test makes a call ring or fall silent by setting the
  // flag.
  const incoming = { isAvailableIncomingCall: false };
  const connection = new ConnectionManager({ Telvon: server.telvon });
  let network: NetworkEventsHandlers | undefined;
  const connector = new AutoConnectorManager(
    {
      connectionManager: connection,
      connectionQueueManager: new ConnectionQueueManager(connection),
      callManager: call,
      incomingCallManager: incoming,
    },
    {
      networkEventsSubscriber: {
        // Keeps the handlers so that a test can play the network. After unsubscribe they are
        // undefined, which is how tests see whether the connector still listens.
        subscribe: (handlers) => {
          network = handlers;
        },
        unsubscribe: () => {
          network = undefined;
        },
      },
      ...options,
    },
  );
  const told: [name: string, payload: unknown][] = [];
  // The listener gets the payload first and the name second; the list stores them the other way
  // round.
  connector.onRace(AUTO_CONNECTOR_EVENT_NAMES, (payload, name) => {
    told.push([name, payload]);
  });
  /** Names of the events since the last look. */
  const look = () => told.splice(0).map(([name]) => name);
  // The network is handed out by a function because the handlers come and go after this return,
  // while a plain value would stay undefined.
  return { server, call, incoming, connection, connector, told, look, getNetwork: () => network };
}

/**
 * The async variant lets promises settle between timers. `pass(0)` moves no time and only lets
 * work finish that is already due.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test('a started connector connects, keeps asking the server, and can be started only once', async () => {
  const { server, connector, connection, look } = createConnector();
  // Not awaited, so that the second start meets a connector that is still busy with the first one.
  const started = connector.start({ getParameters: () => guest });
  expect(await connector.start({ getParameters: guest })).toEqual({ isSuccess: false, reason: 'coalesced' });
  expect(await started).toEqual({ isSuccess: true, reason: 'started' });
  expect(look()).toEqual(['before-attempt', 'changed-attempt-status', 'success']);
  await pass(31);
  expect(server.listMethods()).toEqual(['OPTIONS', 'OPTIONS', 'OPTIONS']);

  await connector.stop();
  // The status event here is the flag going back to false. It was set once when the attempt began,
  // and the success left it as it was, so stopping is what flips it.
  expect([connector.isActive, connection.isIdle, look()]).toEqual([false, true, ['changed-attempt-status']]);
  expect(await connector.start({ getParameters: guest })).toEqual({ isSuccess: true, reason: 'started' });
});

test('a server that is lost is looked for thirty times, and then asked now and then whether it is back', async () => {
  const { server, connector, connection, told, look } = createConnector();
  await connector.start({ getParameters: guest });
  await pass(1);
  server.welcome = 'refuse';
  server.sockets[0]?.lose();
  await pass(28);
  look();
  const before = server.sockets.length;
  await pass(1); // the second failed ping
  expect(look()).toEqual(['changed-attempt-status', 'before-attempt', 'changed-attempt-status']);
  // The attempts are 3 s apart. One was made in the second before, and 87 s bring 29 more, which
  // makes 30 sockets in all but only 29 'before-attempt' events since the last look.
  await pass(29 * 3);
  expect([server.sockets.length - before, look().filter((name) => name === 'before-attempt').length]).toEqual([30, 29]);

  // The server now leaves sockets hanging, so the check that follows the limit stays open until
  // the test ends it below. The 31st round is announced, but then meets the limit instead of
  // connecting.
  server.welcome = 'ignore';
  await pass(3);
  expect(look()).toEqual(['before-attempt', 'changed-attempt-status', 'limit-reached-attempts']);
  expect(connector.stateMachine.state).toBe('telephonyChecking');

  // The first failed check may begin a whole new series.
  server.welcome = 'accept';
  // The last socket belongs to the telephony check, and losing it makes the check fail. The server
  // has to accept again before that, since the new series begins at once and `pass(0)` leaves it
  // no second try.
  server.sockets.at(-1)?.lose();
  await pass(0);
  expect(told[0]).toMatchObject([
    'telephony-check-failure',
    { failCount: 1, escalationLevel: 'none', shouldRequestReconnect: true, nextRetryDelayMs: 1000 },
  ]);
  expect([look().at(-1), connection.connectionState]).toEqual(['success', 'connection:established']);
});

test.each([
  ['a wrong password', account, {}],
  ['an error that the caller gives up on', guest, { canRetryOnError: () => false }],
])('%s ends the attempts at once', async (_, parameters, options) => {
  const { server, connector, look } = createConnector(options);
  server.answers.REGISTER = '403 Forbidden';
  // Compares by identity, which works because test.each passes the same object on. The account
  // needs an accepting server, or its REGISTER would not get as far as the 403.
  if (parameters === guest) server.welcome = 'refuse';
  expect(await connector.start({ getParameters: parameters })).toMatchObject({
    isSuccess: false,
    reason: 'stop-attempts-by-error',
  });
  // With a pause of 3 s this would be room for some twenty more attempts, yet the server must have
  // seen one socket.
  await pass(60);
  expect([server.sockets.length, look().at(-1)]).toEqual([1, 'stop-attempts-by-error']);
  expect(connector.stateMachine.state).toBe('errorTerminal');
});

test('a refused password is sent again only for the user, the network or when it has changed', async () => {
  const { server, connector, getNetwork } = createConnector();
  const countTries = () => server.listMethods().filter((method) => method === 'REGISTER').length;
  server.answers.REGISTER = '403 Forbidden';
  const parameters = { ...account };
  // Hands out a new copy for each request, so an unchanged password has to be recognised by its
  // value and not by the identity of the object.
  const start = () => connector.start({ getParameters: () => ({ ...parameters }) });
  const refused = { isSuccess: false, reason: 'stop-attempts-by-error', error: { response: { status_code: 403 } } };
  for (let round = 0; round < 3; round++) {
    expect(await start()).toMatchObject(refused);
    // The last round is left running: stop() would also end the network subscription, and the
    // handlers are needed below.
    if (round < 2) await connector.stop();
  }
  expect(countTries()).toBe(1);

  connector.restart();
  await pass(1);
  getNetwork()?.onOnline();
  await pass(1);
  // One REGISTER from the first start, one from restart() and one from the network. The two starts
  // in between got the stored refusal without asking the server.
  expect(countTries()).toBe(3);
  await connector.stop();
  parameters.password = 'new';
  server.answers.REGISTER = '200 OK';
  expect(await start()).toMatchObject({ isSuccess: true });
});

test('who stops it is told the end of a start, and a later success is none of the old one', async () => {
  const { server, connector } = createConnector();
  server.welcome = 'refuse';
  const first = connector.start({ getParameters: guest });
  await pass(1);
  // The second call finds a stop in progress and gets the same promise, so both settle together.
  const stops = [connector.stop(), connector.stop()];
  await Promise.all(stops);
  const second = connector.start({ getParameters: guest });
  await pass(1);
  // After 1 s the second start sits in its pause of 3 s. Cancelling there ends it through the
  // terminal state, while the first start was ended by the machine going idle; callers get the
  // same result for both.
  connector.cancelPendingRetry();
  for (const outcome of [await first, await second]) {
    expect(outcome).toMatchObject({ isSuccess: false, reason: 'cancelled-attempts' });
    expect(!outcome.isSuccess && isCancelError(outcome.error)).toBe(true);
  }
  await pass(60);
  expect(server.sockets.length).toBe(2);
});

test('a restart during a stop wins, and the next stop still works', async () => {
  const { connector, connection } = createConnector();
  await connector.start({ getParameters: guest });
  const stopped = connector.stop();
  // Reaches the machine while it disconnects, which only changes what comes next. The promise of
  // the stop settles all the same, once the machine leaves that state.
  connector.restart();
  await stopped;
  await pass(1);
  expect([connector.stateMachine.state, connection.connectionState]).toEqual([
    'connectedMonitoring',
    'connection:established',
  ]);
  await connector.stop();
  expect([connector.isActive, connection.isIdle]).toEqual([false, true]);
});

test.each([false, true])('who stops it as an attempt begins is told its end (again: %s)', async (isAgain) => {
  const { connector, connection } = createConnector();
  await connector.start({ getParameters: guest });
  const stopped = new Promise<string>((resolve) => {
    // Registered after the first connection, so it hears the attempt of the restart below. The
    // stop then comes from within the entry of attemptingGate, and its promise must not settle
    // before the machine is idle.
    connector.once('before-attempt', () => {
      void connector.stop().then(() => resolve(connector.stateMachine.state));
    });
  });
  await pass(1);
  if (isAgain) void connector.stop();
  connector.restart();
  await pass(1);
  expect([await stopped, connection.isIdle]).toEqual(['idle', true]);
});

test('the last of several orders in a row counts', async () => {
  const { connector, getNetwork } = createConnector();
  // Nothing is running yet. The stop must be over at once, or the start after it would take it for
  // one in progress and leave the network unwatched.
  void connector.stop();
  const started = connector.start({ getParameters: guest });
  await connector.stop();
  expect([connector.isActive, await started]).toMatchObject([false, { reason: 'cancelled-attempts' }]);
  void connector.stop();
  expect(await connector.start({ getParameters: guest })).toMatchObject({ isSuccess: true });
  expect(getNetwork()).toBeDefined();

  // The restart turns the running stop into a new attempt, so the last stop may not be skipped as
  // already in progress.
  void connector.stop();
  connector.restart();
  await connector.stop();
  expect(connector.isActive).toBe(false);
  expect(await connector.start({ getParameters: guest })).toMatchObject({ isSuccess: true });
});

test('who stops it as it starts hears no more of the network', async () => {
  const { connector, getNetwork } = createConnector();
  // Runs inside start(), before the network is subscribed. start() therefore looks for a stop in
  // progress first; without that, the handlers would outlive the stop.
  connector.once('before-attempt', () => void connector.stop());
  expect(await connector.start({ getParameters: guest })).toMatchObject({ reason: 'cancelled-attempts' });
  expect([connector.isActive, getNetwork()]).toEqual([false, undefined]);
});

test('a broken test of errors leaves the connector running', async () => {
  const canRetryOnError = () => {
    throw new Error('broken test');
  };
  const { server, connector } = createConnector({ canRetryOnError });
  server.welcome = 'refuse';
  const started = connector.start({ getParameters: guest });
  await pass(1);
  server.welcome = 'accept';
  // 1 s and 2 s make up the pause of 3 s, so the second attempt falls due here. It shows that an
  // error in the caller's test counts as leave to retry.
  await pass(2);
  expect(await started).toEqual({ isSuccess: true, reason: 'started' });
});

test('a broken listener leaves the connector running', async () => {
  const { connector } = createConnector();
  // Throws while the machine enters the gate. The manager catches and logs it, since an error that
  // reached the machine would end it.
  connector.on('before-attempt', () => {
    throw new Error('broken listener');
  });
  expect(await connector.start({ getParameters: guest })).toEqual({ isSuccess: true, reason: 'started' });
});

test('a call outlives a dead connection under it, and sends again as soon as the server answers', async () => {
  const { server, call, connector, look } = createConnector();
  await connector.start({ getParameters: guest });
  expect(await connector.waitForSignaling()).toBe(true);
  call.begin();
  server.answers.OPTIONS = null;
  look();
  // Two waits at the same time must both get the answer. They give up after 15 s, of which the
  // first 10 s already bring the event.
  const waits = [connector.waitForSignaling(), connector.waitForSignaling()];
  await pass(10);
  expect([look(), server.sockets.length]).toEqual([['signaling-unstable'], 1]);
  expect(server.openSockets).toHaveLength(1);
  await pass(5);
  expect(await Promise.all(waits)).toEqual([false, false]);

  // Taken as a base, because the fake call may have counted some before. Only the one that follows
  // the restored signalling is of interest.
  const renegotiations = call.renegotiations;
  server.answers.OPTIONS = '200 OK';
  expect(await connector.waitForSignaling()).toBe(true);
  expect([look(), call.renegotiations - renegotiations]).toEqual([['signaling-restored'], 1]);
});

test('signalling counts as lost with the call', async () => {
  const { server, call, connector } = createConnector();
  await connector.start({ getParameters: guest });
  call.begin();
  server.answers.OPTIONS = null;
  const wait = connector.waitForSignaling();
  call.end();
  // The clock stands still from the start of the wait, so no time limit can have ended it: the
  // false has to come from the end of the call.
  expect(await wait).toBe(false);
});

test('a dead connection is opened anew only once a failure, and not for a server that says no', async () => {
  const { server, call, connector, connection, look } = createConnector();
  await connector.start({ getParameters: guest });
  // The spy still calls the real method, so the socket is in fact reopened and the later steps run
  // on the result.
  const reopened = vi.spyOn(connection, 'reopenTransport');
  call.begin();
  server.answers.OPTIONS = '500 Server Error';
  // A 500 is still an answer: the connection carries messages both ways, and a new one would
  // change nothing.
  await pass(15);
  expect(reopened).not.toHaveBeenCalled();
  server.answers.OPTIONS = null;
  await pass(15 + 10); // reopened, and asked at once
  await pass(10); // the same trouble: no use in opening it again
  expect(reopened).toHaveBeenCalledTimes(1);
  await pass(15 + 10);
  expect(reopened).toHaveBeenCalledTimes(2);

  // After all these failures, the first one without a call is enough.
  call.end();
  look();
  await pass(10);
  expect(look()).toContain('before-attempt');
});

test('a connection that somebody ends for a failed ping is not opened again', async () => {
  const { server, call, connector, connection } = createConnector();
  await connector.start({ getParameters: account });
  call.begin();
  server.answers.OPTIONS = null;
  server.answers.REGISTER = null; // the end takes a while
  // Stops from within the very event that reports the failed ping, so the code that goes on after
  // the event has to notice that the connection is being ended.
  connector.once('signaling-unstable', () => void connector.stop());
  await pass(60);
  expect([connection.isIdle, server.openSockets, server.sockets.length]).toEqual([true, [], 1]);
});

test('a registration that fails during a call is made good after it', async () => {
  const { server, call, connector, connection, look } = createConnector();
  await connector.start({ getParameters: account });
  call.begin();
  server.answers.REGISTER = '500 Server Error';
  look();
  await expect(connection.tryRegister()).rejects.toMatchObject({ response: { status_code: 500 } });
  server.answers.REGISTER = '200 OK';
  await pass(1);
  // During the call the failed registration leads to no attempt, though the server would accept it
  // by now. The end of the call is what sets the reconnection going.
  expect([connection.isRegistered, look()]).toEqual([false, []]);
  call.end();
  await pass(1);
  expect([connection.isRegistered, look().at(-1)]).toEqual([true, 'success']);
});

test.each([
  ['503 Service Unavailable', true],
  ['403 Forbidden', false],
])('a registration that was answered with %s is repeated in the call: %s', async (answer, isRepeated) => {
  const { server, call, connector, connection, look } = createConnector();
  await connector.start({ getParameters: account });
  call.begin();
  server.answers.REGISTER = answer;
  await expect(connection.tryRegister()).rejects.toBeDefined();
  // The failed registration alone gives this state. The socket is still there, which is why the
  // repeated REGISTER needs no new one.
  expect(connection.connectionState).toBe('connection:disconnected');
  await pass(15);
  server.answers.REGISTER = '200 OK';
  look();
  await pass(15);
  expect(connection.isRegistered).toBe(isRepeated);
  if (!isRepeated) return;
  expect(connection.connectionState).toBe('connection:established');
  call.end();
  await pass(60);
  // A registration repaired during the call leaves nothing to make good afterwards, so a whole
  // minute brings neither an event nor a second socket.
  expect([look(), server.sockets.length]).toEqual([[], 1]);
});

test.each(['here', 'elsewhere'])(
  'a call rings on %s while the registration fails, and a refused login is told once it is over',
  async (place) => {
    const { server, call, incoming, connector, connection, look } = createConnector();
    // The connector learns of a ringing call from two sources, the incoming call manager and the
    // call manager. Either must be enough to keep the socket.
    const setRinging = (isRinging: boolean) => {
      if (place === 'here') incoming.isAvailableIncomingCall = isRinging;
      else call.requested = isRinging;
    };
    await connector.start({ getParameters: account });
    setRinging(true);
    server.answers.REGISTER = '503 Service Unavailable';
    await expect(connection.tryRegister()).rejects.toBeDefined();
    server.answers.REGISTER = '200 OK';
    await pass(15);
    expect([connection.isRegistered, server.sockets.length]).toEqual([true, 1]);

    server.answers.REGISTER = '403 Forbidden';
    await expect(connection.tryRegister()).rejects.toBeDefined();
    await pass(15);
    // A 403 would end the attempts, but that has to wait while the call rings. It is told in the
    // first round after the ringing stops.
    expect(server.sockets.length).toBe(1);
    setRinging(false);
    await pass(15);
    expect(look().at(-1)).toBe('stop-attempts-by-error');
  },
);

test('a server that refuses pings gets a new connection, but not while a call rings on the old one', async () => {
  const { server, incoming, connector, look, getNetwork } = createConnector();
  await connector.start({ getParameters: guest });
  server.answers.OPTIONS = '503 Service Unavailable';
  // Ends shortly before a round of 15 s is over, so the call rings before the refused pings can
  // lead to a new connection.
  await pass(14);
  incoming.isAvailableIncomingCall = true;
  getNetwork()?.onChange();
  await pass(60);
  expect(server.sockets.length).toBe(1);
  incoming.isAvailableIncomingCall = false;
  look();
  // One round is enough once nothing rings, since the refusals went on all the while.
  await pass(15);
  expect([look().at(-1), server.sockets.length]).toEqual(['success', 2]);
});

test('a client that nobody talks to is registered again when its registration was refused', async () => {
  const { server, connector, connection } = createConnector();
  await connector.start({ getParameters: account });
  // The server starts anew: its door is open before it knows any account.
  server.answers.REGISTER = '503 Service Unavailable';
  server.sockets[0]?.lose();
  await pass(30);
  expect(connection.isRegistered).toBe(false);
  server.answers.REGISTER = '200 OK';
  await pass(5);
  expect([connection.isRegistered, connection.connectionState]).toEqual([true, 'connection:established']);
});

test('pings that were lost with the old socket leave the new one alone', async () => {
  const { server, connector, connection, look, getNetwork } = createConnector();
  await connector.start({ getParameters: account });
  server.answers.OPTIONS = null;
  await pass(42); // one ping has failed, and the next is on its way
  getNetwork()?.onOnline(); // sends one more
  server.answers.OPTIONS = '200 OK';
  server.sockets[0]?.lose();
  await pass(5);
  expect(connection.isRegistered).toBe(true);
  look();
  await pass(15);
  // The list is empty and there is no second socket: the late failures of the old pings count for
  // nothing, because the client has registered anew since they were sent.
  expect([look(), server.sockets.length]).toEqual([[], 1]);
});

test('a server that takes the connection and says nothing is soon tried again', async () => {
  const { server, connector } = createConnector();
  server.welcome = 'ignore';
  const started = connector.start({ getParameters: guest });
  await pass(12);
  server.welcome = 'accept';
  // Success is due within 13 s of the start, so the silent attempt must have been given up and the
  // pause after it be over by then.
  await pass(1);
  expect(await started).toEqual({ isSuccess: true, reason: 'started' });
});

test('the connection goes with the network after two seconds, and comes back with it', async () => {
  const { connector, connection, getNetwork } = createConnector();
  await connector.start({ getParameters: guest });
  getNetwork()?.onOffline();
  await pass(1.5);
  // Back after 1.5 s of the 2 s allowed, so the planned end is called off. The 2 s that follow
  // would show it if it still came.
  getNetwork()?.onOnline();
  await pass(2);
  expect(connection.connectionState).toBe('connection:established');

  getNetwork()?.onOffline();
  await pass(1);
  // Comes halfway through the 2 s and must not start them again, or the connection would still be
  // up after the next second.
  getNetwork()?.onChange(); // to no network at all
  await pass(1);
  // Inactive, but still subscribed: the network only stops the machine and not the connector, so
  // onOnline can bring the connection back. The real stop() at the end removes the handlers.
  expect([connection.isIdle, connector.isActive]).toEqual([true, false]);
  getNetwork()?.onOnline();
  await pass(0);
  expect(connection.connectionState).toBe('connection:established');
  await connector.stop();
  expect(getNetwork()).toBeUndefined();
});

test('a network that is back cuts short the pause before the next attempt', async () => {
  const { server, connector, getNetwork } = createConnector();
  server.welcome = 'refuse';
  const started = connector.start({ getParameters: guest });
  await pass(1);
  getNetwork()?.onOnline(); // the server still doesn't answer
  await pass(0.5);
  // The probe failed, so the pause goes on; 1.5 s of its 3 s are over. The next probe finds the
  // server, and the attempt follows without the rest of the pause.
  expect(connector.stateMachine.state).toBe('waitingBeforeRetry');
  server.welcome = 'accept';
  getNetwork()?.onOnline();
  await pass(0);
  expect(await started).toEqual({ isSuccess: true, reason: 'started' });
});
