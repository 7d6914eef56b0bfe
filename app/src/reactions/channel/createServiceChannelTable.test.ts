/*
 * Tests the channel table through `getOrAdd`, with the real `ServiceChannel` on a fake platform
 * whose sockets are opened, answered and broken by hand. `start` gives each test its own table
 * with one entry held by 'first', and `logIn` brings the newest socket through a login. Time is
 * faked, so pauses between tries pass at once, and `settle` lets pending promises run before a
 * check.
 */
import { ServiceChannel } from '@pelora/service-channel';
import { createFakePlatform } from '@pelora/service-channel/fake';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { createServiceChannelTable } from './createServiceChannelTable';

/**
 * The token has characters with a meaning elsewhere: `/` and `~` in a patch path, the quote in
 * JSON text and `$&` in a replacement string. The id contains it, so these tests cover the
 * escaping too.
 */
const AUTH = { serverUrl: 'host:8443', uid: '1002', token: 'to/ken~1"$&', room: '3001' };
const KEYS = { sid: 'session-secret', wb_key: 'board-secret' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Moves the clock by nothing, but runs the timers that are due and the promises that are waiting.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

function start() {
  const fake = createFakePlatform();
  const serviceChannel = new ServiceChannel(['msg_in'], fake.platform);
  const table = createServiceChannelTable({ coreApi: { serviceChannel } });
  onTestFinished(() => table.destroy());
  const logIn = async (result: unknown = KEYS) => {
    // The connector opens its socket asynchronously, so `last()` gives the wanted one only after
    // this.
    await settle();
    fake.last().open();
    fake.last().answer({ result });
    await settle();
  };
  const { getOrAdd } = table.state;
  return { ...fake, serviceChannel, getOrAdd, logIn, entry: getOrAdd(AUTH, 'first').serviceChannel };
}

test('views of one room share a socket, which closes after the last; a new token has its own', async () => {
  const { getOrAdd, entry, logIn, sockets } = start();
  // A copy of the auth finds the same entry, because the lookup goes by the id built from its
  // fields. Without a listener id a random one is made.
  const second = getOrAdd({ ...AUTH });
  expect(second.serviceChannel).toBe(entry);
  await logIn();
  expect(entry.accessKeys).toEqual({ sessionId: KEYS.sid, whiteBoardKey: KEYS.wb_key });
  expect(sockets).toMatchObject([{ url: 'wss://host:8443/mservice/ws' }]);
  expect(sockets[0]?.sent[0]?.params).toEqual({ room: '3001', uid: '1002', token: AUTH.token, host: 'host:8443' });

  // The token is part of the id, so this is another entry with a socket of its own.
  getOrAdd({ ...AUTH, token: 'renewed' });
  entry.removeListener('first');
  await settle();
  // The first socket stays open, because the second view still listens.
  expect(sockets.map(({ isClosed }) => isClosed)).toEqual([false, false]);
  entry.removeListener(second.listenerId);
  await settle();
  expect(sockets.map(({ isClosed }) => isClosed)).toEqual([true, false]);
});

test('a room that is left and entered again while it connects gets a new socket after the old one', async () => {
  const { getOrAdd, entry, logIn, sockets, last } = start();
  entry.removeListener('first');
  const again = getOrAdd(AUTH).serviceChannel;
  // The old socket opens only after its entry was removed, and must not be used for a login.
  last().open();
  await logIn();
  // The old socket is closed with nothing sent. The new one has sent its login and its
  // subscription.
  expect(sockets.map(({ isClosed, sent }) => [isClosed, sent.length])).toEqual([
    [true, 0],
    [false, 2],
  ]);
  expect(again.isAvailable).toBe(true);
});

test('messages leave in order, also after a broken socket', async () => {
  const { entry, logIn, last } = start();
  await logIn();
  last().break();
  await vi.advanceTimersByTimeAsync(500);
  last().open();
  // The keys of the last login stay readable while the channel is loading again.
  expect([entry.isLoading, entry.accessKeys?.sessionId]).toEqual([true, KEYS.sid]);
  last().answer({ result: KEYS });
  await settle();

  const [heart, hand, unknown] = ['HEART', 'WAVING_HAND', 'CAT'].map((type) =>
    entry.pushOutputReaction({ authorId: 'ben', type }),
  );
  entry.pushToOutputDeleteReaction(hand!);
  await settle();
  expect(unknown).toBeUndefined();
  // 'CAT' is no reaction and sends nothing, so two reactions and one withdrawal follow the login
  // and the subscription.
  expect(last().sent.map(({ method }) => method)).toEqual(['login', 'subscribe', 'msg_out', 'msg_out', 'msg_out']);
  expect(
    last()
      .sent.slice(2)
      .map(({ params }) => params),
  ).toMatchObject([
    {
      room: '3001',
      data: { id: heart, type: 'reaction', payload: { authorId: 'ben', type: 'HEART', referenceId: heart } },
    },
    { data: { id: hand, type: 'reaction_v2', payload: { type: 'WAVING_HAND', referenceId: hand } } },
    { data: { type: 'delete_reaction', payload: { referenceId: hand } } },
  ]);
});

test('a socket that breaks during the login costs the room nothing', async () => {
  const { entry, logIn, last } = start();
  await settle();
  last().open();
  // The login request is still unanswered here. The reopened socket has to send a new one.
  last().break();
  await vi.advanceTimersByTimeAsync(500);
  await logIn();
  expect(entry.isAvailable).toBe(true);
});

// The refused ones differ from a valid message in one point each: a missing `referenceId`, a hand
// sent as a plain 'reaction', an author that is a number, a blank reference, no payload, and no
// data at all.
test.each([
  [{ type: 'reaction', payload: { authorId: 'a', type: 'FIRE' } }, 1],
  [{ type: 'reaction_v2', payload: { authorId: 'a', type: 'WAVING_HAND', referenceId: 'r' } }, 1],
  [{ type: 'delete_reaction', payload: { referenceId: 'r' } }, 1],
  [{ type: 'reaction_v2', payload: { authorId: 'a', type: 'WAVING_HAND' } }, 0],
  [{ type: 'reaction', payload: { authorId: 'a', type: 'WAVING_HAND' } }, 0],
  [{ type: 'reaction', payload: { authorId: 7, type: 'FIRE' } }, 0],
  [{ type: 'delete_reaction', payload: { referenceId: ' ' } }, 0],
  [{ type: 'reaction', payload: null }, 0],
  [undefined, 0],
])('of the message %j, %i is taken', async (data, count) => {
  const { entry, logIn, last } = start();
  await logIn();
  last().receive({ method: 'msg_in', params: { data } });
  expect(entry.inputReactions.size).toBe(count);
});

/** The first pause lasts no longer. */
const FIRST_PAUSE_MS = 10_000;

// Three answers that arrive as results and still don't count: keys together with a `code`, only
// one of the two keys, and nothing.
test.each([[{ ...KEYS, code: 401 }], [{ sid: 'only' }], [null]])(
  'after the login answer %j the room is not available until a later login succeeds',
  async (answer) => {
    const { entry, logIn, last } = start();
    await logIn(answer);
    await vi.advanceTimersByTimeAsync(FIRST_PAUSE_MS);
    // Two requests on one socket are the refused login and its repetition. There is no
    // subscription, as that follows a successful login only.
    expect([entry.isNotAvailable, last().sent.length]).toEqual([true, 2]);
    last().answer({ result: KEYS });
    await settle();
    expect(entry.isAvailable).toBe(true);
  },
);

test('a connection that fails is tried again, and one that comes back needs no second login', async () => {
  const { entry, logIn, last, sockets } = start();
  await settle();
  // The socket breaks before it has opened, so the connection itself has failed and a second
  // socket is needed.
  last().break();
  await vi.advanceTimersByTimeAsync(FIRST_PAUSE_MS);
  expect([entry.isNotAvailable, sockets.length]).toEqual([true, 2]);
  // This refusal plans another login. The socket then breaks and comes back by itself before that
  // is due.
  await logIn(null);
  last().break();
  await vi.advanceTimersByTimeAsync(500);
  await logIn();
  await vi.advanceTimersByTimeAsync(10 * FIRST_PAUSE_MS);
  // After 100 seconds there is still one login on the last socket: the planned one was cancelled
  // when the connection came back.
  expect([entry.isAvailable, last().sent.map(({ method }) => method)]).toEqual([true, ['login', 'subscribe']]);
});

test('what listened to the connections that failed is given back', async () => {
  const { serviceChannel, sockets, last } = start();
  // Bound before the spy is set, so that the replacement calls the real method and not itself.
  const listen = serviceChannel.on.bind(serviceChannel);
  let listening = 0;
  vi.spyOn(serviceChannel, 'on').mockImplementation((...wanted) => {
    const off = listen(...wanted);
    listening += 1;
    return () => {
      listening -= 1;
      off();
    };
  });
  const counts: number[] = [];
  for (let tries = 1; tries <= 3; tries += 1) {
    await settle();
    last().break();
    // Waits 20, 40 and then 80 seconds, enough for the growing pause before each new try.
    await vi.advanceTimersByTimeAsync(2 ** tries * FIRST_PAUSE_MS);
    counts.push(listening);
  }
  // The first socket and one for each of the three tries.
  expect(sockets).toHaveLength(4);
  // The same number after each failure means that each try gave back the listeners of the one
  // before.
  expect(new Set(counts).size).toBe(1);
});

test('a room that is left is not tried again', async () => {
  const { entry, sockets, last } = start();
  await settle();
  last().break();
  await settle();
  // Leaves during the pause after a failure, when the next try is already planned.
  entry.removeListener('first');
  await vi.advanceTimersByTimeAsync(FIRST_PAUSE_MS);
  expect(sockets).toHaveLength(1);
});

test('no secret reaches the log, not even inside the id that an error quotes', async () => {
  const lines: string[] = [];
  vi.stubGlobal('shellApi', { sendLogToFile: ({ appData }: { appData: string }) => lines.push(appData) });
  const { entry, logIn, last, serviceChannel } = start();
  await logIn();
  // The keys are no valid message, so they are logged as skipped, under the very field names that
  // have to be masked.
  last().receive({ method: 'msg_in', params: { data: KEYS } });
  // Disconnects behind the entry's back. It still counts as available, so the next push is sent,
  // fails, and the error quotes the id with the token.
  await serviceChannel.disconnect(entry.id);
  entry.pushOutputReaction({ authorId: 'ben', type: 'FIRE' });
  await settle();
  expect(lines.join()).toMatch(/skip invalid message.*connection id: host:8443-1002-\*\*\*-3001/);
  expect(lines.join()).not.toMatch(/secret|to\/ken/);
});
