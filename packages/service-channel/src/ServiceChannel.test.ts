/*
 * Drives the service channel over a fake platform, where the test itself opens, breaks and answers
 * the sockets. Time is faked too, so timeouts, reconnect pauses and login delays pass only when a
 * test advances them. Most scenarios begin with a connect under the id "room", whose events are
 * collected by name in the order they arrive. Promises are reduced to strings, so that a success
 * and a failure can be compared alike.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createFakePlatform } from './fakePlatform';
import { createSdkServiceChannel, LIFECYCLE_EVENTS, ServiceChannel } from './index';

const ROOM = { connectionId: 'room', url: 'wss://host/ws' };

// The fake clock also covers `Date`, by which the reconnect test measures its pauses. `void` keeps
// the hooks from returning a value to the test runner.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The resulting promise fulfils in both cases, so a call can be left waiting without an unhandled
 * rejection. An object answer becomes "[object Object]".
 */
const messageOf = (promise: Promise<unknown>) => promise.then(String, ({ message }: Error) => message);

/**
 * Listeners are added before `connect`, which emits "connecting" at once. The connect is not
 * awaited here, because the test still has to decide what becomes of the socket.
 */
function start() {
  const fake = createFakePlatform();
  const channel = new ServiceChannel(['msg_in'], fake.platform);
  const events: string[] = [];
  for (const name of ['msg_in', ...LIFECYCLE_EVENTS]) channel.on('room', name, () => events.push(name));
  return { ...fake, channel, events, connecting: messageOf(channel.connect(ROOM)) };
}

async function startOpen() {
  const started = start();
  started.last().open();
  await started.connecting;
  return started;
}

type Started = ReturnType<typeof start>;

test.each<[string, (started: Started) => unknown]>([
  ['Failed connect to wss://host/ws: timeout exceeded', () => vi.advanceTimersByTime(30_000)],
  ['Failed to connect to wss://host/ws: WebSocket error', ({ last }) => last().break()],
  ['Failed to connect to wss://host/ws: Connection closed before opening', ({ channel }) => channel.disconnect('room')],
])('a connect that fails leaves nothing: %s', async (message, fail) => {
  const started = start();
  await fail(started);
  expect(await started.connecting).toBe(message);
  expect(started.events).toEqual(['connecting', 'connect-error']);
  // The id is free again, the socket is closed, and neither the open timeout nor a reconnect is
  // still waiting.
  expect([started.channel.isConnected('room'), started.last().isClosed, vi.getTimerCount()]).toEqual([false, true, 0]);
});

test('answers find their requests, and nonsense is dropped', async () => {
  const { channel, last, events } = await startOpen();
  const calls = ['first', 'second', 'third'].map((method) => messageOf(channel.call('room', method)));
  // Text that is no JSON, a null, an id nobody waits for, and a server message named like a
  // lifecycle event. The last must not add a second "connected" to the list below.
  for (const nonsense of ['{', 'null', { id: 99 }, { method: 'connected' }]) last().receive(nonsense);
  // Answers come in the reverse order of the calls: id 2 fails "second", id 1 fulfils "first".
  // "third" gets none and runs into its timeout.
  last().receive({ id: 2, error: { code: 1, message: 'No' } });
  last().receive({ id: 1, result: 'yes' });
  last().receive({ method: 'msg_in', params: {} });
  vi.advanceTimersByTime(30_000);
  expect(await Promise.all(calls)).toEqual(['yes', 'No', 'No answer to third']);
  expect(events).toEqual(['connecting', 'connected', 'msg_in']);
});

test('a lost socket is opened again after growing pauses, until the disconnect', async () => {
  const { channel, sockets, last, events } = await startOpen();
  const unanswered = messageOf(channel.call('room', 'ask'));
  // Each round breaks the newest socket and runs the waiting timer, which opens the next one.
  // Since none of these opens, the pause doubles from 500 to 8000 and then stays at 10 000, where
  // doubling would give 16 000.
  const pauses = Array.from({ length: 7 }, () => {
    const before = Date.now();
    last().break();
    vi.runOnlyPendingTimers();
    return Date.now() - before;
  });
  expect(pauses).toEqual([500, 1000, 2000, 4000, 8000, 10_000, 10_000]);
  expect(await unanswered).toBe('The socket has closed');
  last().open();
  // Reopening reports "connected" again, but no second "connecting".
  expect(events).toEqual(['connecting', 'connected', 'connected']);

  last().break();
  // The disconnect arrives while a reconnect is waiting. It gives the code of the lost socket and
  // ends the waiting, so the count stays at the first socket plus seven reopened ones.
  expect(await channel.disconnect('room')).toBe(1006);
  vi.runAllTimers();
  expect(sockets).toHaveLength(8);
});

test('subscriptions are counted whatever the order of their params, and anew on a new socket', async () => {
  const { channel, last } = await startOpen();
  // Counts the messages that one call sends. `splice` empties the list, so the next count starts
  // from zero.
  const send = (method: 'subscribe' | 'unsubscribe', params?: object) => {
    void messageOf(channel[method]('room', 'msg_in', params));
    return last().sent.splice(0).length;
  };
  const [one, same] = [
    { a: 1, b: 2 },
    { b: 2, a: 1 },
  ];
  // Leaving what was not subscribed sends nothing. The same params in another order join the first
  // subscription, while no params make one of their own.
  expect([send('unsubscribe'), send('subscribe', one), send('subscribe', same), send('subscribe')]).toEqual([
    0, 1, 0, 1,
  ]);
  // Two subscribers share these params, so only the second departure is sent.
  expect([send('unsubscribe', one), send('unsubscribe', one)]).toEqual([0, 1]);
  last().break();
  vi.runOnlyPendingTimers();
  last().open();
  // The subscription without params was still counted when the socket broke. On the new socket it
  // is gone: leaving sends nothing and subscribing sends again.
  expect([send('unsubscribe'), send('subscribe')]).toEqual([0, 1]);
});

const FORBIDDEN = { result: { code: 403 } };

// Each row holds the server's answers, the outcome and the event. A 403 leads to another try
// whether it comes as a result or as an error. A 401 result counts as success, a 500 error ends
// the login at once, and five refusals use up the default limit.
test.each([
  [[FORBIDDEN, { error: { code: 403 } }, { result: 'in' }], 'in', 'login-success'],
  [[{ result: { code: 401 } }], '[object Object]', 'login-success'],
  [[{ error: { code: 500, message: 'Broken' } }], 'Broken', 'login-error'],
  [Array.from({ length: 5 }, () => FORBIDDEN), 'call limit (5) is reached', 'login-error'],
])('a login is repeated only while it is forbidden: %j', async (answers, outcome, event) => {
  const { channel, last, events } = await startOpen();
  const login = messageOf(channel.login('room', { uid: 'ben', delay: 200 }));
  for (const answer of answers) {
    last().answer(answer);
    await vi.advanceTimersByTimeAsync(200);
  }
  expect([await login, events.slice(2)]).toEqual([outcome, [event]]);
  // One request per answer, and `delay` has stayed out of the params sent.
  expect(last().sent.map(({ params }) => params)).toEqual(answers.map(() => ({ uid: 'ben' })));
});

test('a disposed channel has closed its sockets, ended its logins and refuses work', async () => {
  const { channel, last } = await startOpen();
  expect(await messageOf(channel.connect(ROOM))).toBe('Connection already exists for the given connection id: room');
  expect(await messageOf(channel.call('hall', 'ask'))).toBe('Connection not found for the given connection id: hall');
  void messageOf(channel.login('room', {}));
  last().answer(FORBIDDEN);
  // Lets the refusal be handled without passing the delay, so the login is waiting for its next
  // try when the channel is disposed. The timer count of 0 below shows that this wait was ended.
  await vi.advanceTimersByTimeAsync(0);
  await channel.dispose();
  expect([last().isClosed, vi.getTimerCount()]).toEqual([true, 0]);
  expect(await messageOf(channel.connect(ROOM))).toBe('Service channel is disposed');
});

test("the SDK's channel works and reports only while the SDK is active, and ends with it", async () => {
  const { platform, last } = createFakePlatform();
  let isActive = false;
  const starters: (() => unknown)[] = [];
  const disposers: (() => unknown)[] = [];
  // Collects the callbacks that the channel hands to the SDK, so the test can start and dispose it
  // by hand.
  const addTo = (list: (() => unknown)[]) => (item: () => unknown) => {
    list.push(item);
    return () => {};
  };
  const sdk = { isActive: () => isActive, addDisposer: addTo(disposers), onStart: addTo(starters) };
  const channel = createSdkServiceChannel(sdk, ['msg_in'], platform);
  const [kept, removed] = [vi.fn(), vi.fn()];
  channel.on('room', 'msg_in', kept);
  channel.on('room', 'msg_in', removed);
  channel.off('room', 'msg_in', removed);
  // Listeners were accepted before the start, but connecting is refused until the SDK is active.
  expect(await messageOf(channel.connect(ROOM))).toBe('Application SDK is not running');

  isActive = true;
  for (const starter of starters) starter();
  const connecting = channel.connect(ROOM);
  last().open();
  await connecting;
  last().receive({ method: 'msg_in', params: 'heard' });
  isActive = false;
  last().receive({ method: 'msg_in', params: 'while suspended' });
  expect([kept.mock.calls, removed.mock.calls]).toEqual([[['heard']], []]);

  await Promise.all(disposers.map((dispose) => dispose()));
  expect(last().isClosed).toBe(true);
  expect(await messageOf(channel.connect(ROOM))).toBe('Application SDK service channel is disposed');
});
