/*
 * Runs `Transport` on fake sockets and checks how it connects, recovers, delivers messages and
 * keeps secrets out of its log. `create` wires the callbacks to a list of events, and the tests
 * then play the server by opening, losing or feeding the socket. Waits are measured by advancing
 * fake time until the socket is opened again, with `Math.random` pinned so that they come out
 * exact. A test has to end connected or with `disconnect()`, because pending timers fail it
 * afterwards.
 */
import createDebug from 'debug';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { FakeSocket } from '../testing/fakeSocket';
import { maskSecrets } from './maskSecrets';
import { Transport, type TransportCallbacks } from './transport';

beforeEach(() => {
  vi.useFakeTimers();
});
// Connecting and recovering both hold a timer. An open connection and a closed transport hold
// none, so the count shows whether all were cleared.
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * 0.999 draws the longest wait for each attempt: floor(0.999 * 2) + 1 = 2 s for the first,
 * floor(0.999 * 4) + 1 = 4 s for the second.
 */
function create(random = 0.999) {
  vi.spyOn(Math, 'random').mockReturnValue(random);
  const socket = new FakeSocket();
  const transport = new Transport(socket);
  const events: unknown[] = [];
  const callbacks: TransportCallbacks = {
    onconnecting: ({ attempts }) => events.push(`connecting ${attempts}`),
    onconnect: () => events.push('connected'),
    ondisconnect: ({ error, code }) => events.push(`disconnected ${error} ${code}`),
    ondata: ({ message }) => events.push(message),
  };
  Object.assign(transport, callbacks);
  return { socket, transport, events };
}

/** Seconds until the socket is opened again. */
function waitForConnect(socket: FakeSocket): number {
  const { connects } = socket;
  let seconds = 0;
  // Ends only when the socket is opened again, so a recovery must be pending on entry.
  while (socket.connects === connects) {
    vi.advanceTimersByTime(1000);
    seconds += 1;
  }
  return seconds;
}

test('a lost connection comes back after waits that grow, and begins afresh after a success', () => {
  const { socket, transport, events } = create();
  transport.connect();
  // None of these connections opens, so the attempts add up. The fifth draw is floor(0.999 * 32) +
  // 1 = 32, cut to the maximum of 30. Only a successful opening sets the count back to 0 and the
  // wait to 2 s.
  const waits = Array.from({ length: 6 }, () => {
    socket.lose();
    return waitForConnect(socket);
  });
  expect(waits).toEqual([2, 4, 8, 16, 30, 30]);
  socket.open();
  socket.lose();
  expect(waitForConnect(socket)).toBe(2);
  expect(events.slice(0, 3)).toEqual(['connecting 0', 'disconnected true 1006', 'connecting 1']);
  transport.disconnect();
});

test('a refused socket says so twice, and each time counts', () => {
  const { socket, transport, events } = create();
  transport.connect();
  // The error and the loss each go through the disconnect handling. The second replaces the timer
  // of the first and raises the count to 2, hence a wait of 4 s rather than 2.
  socket.onerror();
  socket.lose();
  expect(waitForConnect(socket)).toBe(4);
  expect(events).toEqual(['connecting 0', 'disconnected true undefined', 'disconnected true 1006', 'connecting 2']);
  transport.disconnect();
});

test('a server that takes the connection and says nothing is given up after ten seconds', () => {
  const { socket, transport, events } = create();
  transport.connect();
  vi.advanceTimersByTime(9999);
  expect([transport.isConnecting(), events]).toEqual([true, ['connecting 0']]);
  vi.advanceTimersByTime(1);
  // Giving up has replaced the socket's callbacks with ones that do nothing, so a late opening
  // can't mark the transport as connected.
  socket.open(); // too late
  expect([transport.isConnected(), events.at(-1)]).toEqual([false, 'disconnected true undefined']);
  expect(waitForConnect(socket)).toBe(2);
  socket.open();
  // Longer than the ten seconds allowed for connecting: the timer must have been cleared on
  // opening, or it would close a working connection.
  vi.advanceTimersByTime(60_000);
  expect(transport.isConnected()).toBe(true);
});

test('a listener that fails keeps no connection from coming back', () => {
  const { socket, transport } = create();
  transport.ondisconnect = () => {
    throw new Error('broken listener');
  };
  transport.connect();
  // The error still reaches the caller, but recovery is scheduled in a `finally` and so goes
  // ahead.
  expect(() => socket.lose()).toThrow('broken listener');
  expect(waitForConnect(socket)).toBe(2);
  // Ends with an open connection, which clears the connect timer. `disconnect()` would call the
  // broken listener again and throw.
  socket.open();
});

test('after disconnect nothing is heard, sent or opened again', () => {
  const { socket, transport, events } = create();
  transport.connect();
  expect(transport.send('early')).toBe(false);
  socket.lose();
  transport.disconnect();
  // The loss had scheduled a recovery. A minute exceeds the longest wait, so a count of one
  // connect shows that it was called off.
  vi.advanceTimersByTime(60_000);
  socket.open();
  expect([socket.connects, transport.isConnected(), transport.send('late'), socket.sent]).toEqual([
    1,
    false,
    false,
    [],
  ]);
  expect(events.at(-1)).toBe('disconnected false undefined');
});

test('a listener of "connecting" can still call it off', () => {
  const { socket, transport } = create();
  // `connect` looks again after this listener returns and stops before it starts a timer or
  // touches the socket.
  transport.onconnecting = () => transport.disconnect();
  transport.connect();
  expect(socket.connects).toBe(0);
});

test('the heaviest socket that works is taken; when all have failed, all get another chance', () => {
  const light = new FakeSocket();
  const heavy = new FakeSocket();
  const transport = new Transport([{ socket: light }, { socket: heavy, weight: 5 }]);
  transport.connect();
  // Randomness isn't pinned here, so the loop waits until either socket opens. The heavy one
  // fails, then the light one. With both marked as failed the marks are wiped and the heavy one is
  // chosen again. Its third loss opens the light one a second time, which makes two each.
  const used = ['', '', ''].map(() => {
    const current = heavy.connects > light.connects ? heavy : light;
    current.lose();
    const opened = heavy.connects + light.connects;
    while (heavy.connects + light.connects === opened) vi.advanceTimersByTime(1000);
    return current === heavy ? 'heavy' : 'light';
  });
  expect([used, heavy.connects, light.connects]).toEqual([['heavy', 'light', 'heavy'], 2, 2]);
  transport.disconnect();
});

test('keep-alives are answered here, and binary frames are UTF-8', () => {
  const { socket, transport, events } = create();
  transport.connect();
  socket.open();
  // Emptied in place, since the callbacks hold on to this very array.
  events.length = 0;
  socket.ondata('\r\n\r\n');
  socket.ondata('\r\n');
  socket.ondata(new TextEncoder().encode('Привет').buffer);
  // These bytes are not valid UTF-8. The decoder throws, the frame is dropped, and the text after
  // it still arrives.
  socket.ondata(new Uint8Array([0xff, 0xfe]).buffer);
  socket.ondata('text');
  expect([socket.sent, events]).toEqual([['\r\n'], ['Привет', 'text']]);
  transport.disconnect();
});

test('messages that arrive all at once let the page go on in between, and keep their order up to the end', async () => {
  const { socket, transport, events } = create();
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  transport.connect();
  socket.open();
  events.length = 0;
  await new Promise<void>((resolve) => {
    transport.ondata = ({ message }) => {
      events.push(message);
      // Each message costs 20 ms on the mocked clock. After a, b and c, 60 ms in all, the rest is
      // put off and the page's own code runs.
      now += 20;
      // Records when promise callbacks get their turn: those of a, b and c wait until the first
      // run is over, while "after d" comes before e.
      void Promise.resolve().then(() => events.push(`after ${message}`));
    };
    transport.ondisconnect = () => {
      events.push('disconnected');
      resolve();
    };
    for (const message of 'abcde') socket.ondata(message);
    // Lost while d and e are still waiting. The disconnect queues behind them, so it is reported
    // last.
    socket.lose();
    events.push('the page');
  });
  expect(events.join()).toBe('a,b,c,the page,after a,after b,after c,d,after d,e,after e,disconnected');
  // Calls off the recovery that the loss scheduled. It reports another disconnect, so it has to
  // follow the check of the events.
  transport.disconnect();
});

test.each([
  [undefined, "Invalid argument. undefined 'sockets' argument"],
  [[{ socket: { url: 'x' } }], "Invalid argument. invalid 'Telvon.Socket' instance"],
  [[{ socket: new FakeSocket(), weight: 'much' }], "Invalid argument. 'weight' attribute is not a number"],
])('%j is refused', (sockets, message) => {
  expect(() => new Transport(sockets as never)).toThrow(new TypeError(message));
});

test('secrets stay out of the log of messages', () => {
  // Covers a value continued on a line that begins with a blank, a space before the colon, mixed
  // case, and a token in JSON with plain and with escaped quotes. The conference number and the To
  // header must survive.
  const secrets = [
    'Authorization: Digest username="ann",',
    ' response="SECRET"',
    'proxy-authorization :SECRET',
    'x-Bearer-Token: SECRET',
    'x-pelora-notify: {"cmd":"A","body":{"jwt": "SECRET","conference":"5"}}',
    'x-quoted: "{\\"jwt\\":\\"SECRET\\"}"',
    'To: <sip:ann@server.test>',
  ];
  const masked = maskSecrets(secrets.join('\r\n'));
  expect(masked).not.toContain('SECRET');
  expect(masked).toContain('"conference":"5"');
  expect(masked).toContain('To: <sip:ann@server.test>');

  const written: string[] = [];
  vi.spyOn(console, 'info').mockImplementation((...line: unknown[]) => written.push(line.join(' ')));
  // Messages are masked and logged only while this logger is enabled.
  createDebug.enable('Telvon:Transport');
  const { socket, transport } = create();
  transport.connect();
  socket.open();
  transport.send(`INFO\r\n${secrets.join('\r\n')}`);
  socket.ondata(secrets.join('\r\n'));
  transport.disconnect();
  createDebug.disable();
  // One line for the message sent and one for the message received. Without this count the next
  // check would also pass if nothing had been logged.
  expect(written.filter((line) => line.includes('x-pelora-notify'))).toHaveLength(2);
  expect(written.join()).not.toContain('SECRET');
});
