/*
 * Runs a whole user agent over a fake socket and checks what it sends and which events it emits.
 * create() builds the agent and records its events, receive() plays a peer that sends a request,
 * and the answer() of the socket plays the server. Time stands still unless a test advances it,
 * and randomness is fixed, so delays can be given exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { CallSession, RegisteredDialog } from '../callSession';
import type { IncomingRequest } from '../messages/incomingMessage';
import { OutgoingRequest } from '../messages/outgoingRequest';
import { parseMessage } from '../messages/parseMessage';
import { RequestSender } from '../requests/requestSender';
import { FakeSocket } from '../testing/fakeSocket';
import type { UserAgentOptions, UserAgentServices } from '../userAgentServices';
import { refreshDelay } from './registrator';
import { UserAgent } from './userAgent';

beforeEach(() => {
  vi.useFakeTimers();
  // With 0, refreshDelay gives its shortest result, half of the granted time.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const EVENTS = [
  'connecting',
  'connected',
  'disconnected',
  'registered',
  'unregistered',
  'registrationFailed',
  'newRTCSession',
  'newMessage',
  'sipEvent',
] as const;

function create(options: Partial<UserAgentOptions> = {}) {
  const socket = new FakeSocket();
  const calls: ReturnType<typeof createCall>[] = [];
  // Keeps each call that the user agent asks for, so that a test can look into it or change its
  // behaviour.
  const ua = new UserAgent({ uri: 'sip:2001@server.test', sockets: socket, ...options }, (services) => {
    calls.push(createCall(services));
    return calls.at(-1)!;
  });
  const events: string[] = [];
  for (const name of EVENTS) {
    ua.on(name, (event: object) => {
      const { cause, originator } = event as { cause?: string; originator?: string };
      // Missing parts are left out, so an entry reads "registered", "newRTCSession remote" or
      // "unregistered Connection Error".
      events.push([name, originator, cause].filter(Boolean).join(' '));
    });
  }
  // Parses everything sent so far anew at each use. The cast holds only where nothing but requests
  // has been sent.
  const requests = () => socket.sent.map((text) => parseMessage(text, ua) as IncomingRequest);
  const start = () => {
    ua.start();
    socket.open();
    return ua;
  };
  return { ua, socket, calls, events, requests, start };
}

/** A call that does nothing but keep what it gets. */
function createCall(ua: UserAgentServices) {
  const received: (string | null)[] = [];
  const call = {
    received,
    id: null as string | null,
    isEnded: () => false,
    connect: vi.fn(),
    handleUserAgentStop: vi.fn(),
    receiveRequest: (request: IncomingRequest) => received.push(request.method),
    init_incoming: (request: IncomingRequest) => {
      received.push(request.method);
      // With the headers of receive() this is "onea": the Call-ID "one" and the From tag "a". A
      // CANCEL from receive() carries the same two.
      call.id = `${request.call_id}${request.from_tag}`;
      ua.newRTCSession(call, { originator: 'remote', session: call, request });
    },
  } satisfies CallSession & Record<string, unknown>;
  return call;
}

/**
 * Without a tag in `to` the request belongs to no dialog. A further request of the same method
 * needs a branch of its own, or it would look like a repetition of the first; a CANCEL shares the
 * branch of its INVITE on purpose.
 */
function receive(
  socket: FakeSocket,
  method: string,
  { to = '', branch = 'z9hG4bK1', lines = [] as readonly string[] } = {},
) {
  socket.receive(
    `${method} sip:device@me.invalid SIP/2.0`,
    `Via: SIP/2.0/WSS server.test;branch=${branch}`,
    'From: <sip:ann@server.test>;tag=a',
    `To: <sip:2001@server.test>${to}`,
    'Call-ID: one',
    `CSeq: 7 ${method}`,
    ...lines,
  );
  // The first line of whatever was sent last, which is the answer only if the request got one.
  // Undefined when nothing has been sent at all.
  return socket.sent.at(-1)?.split('\r\n', 1)[0];
}

test('a registering user agent registers, refreshes in silence and starts over after a lost connection', () => {
  const { ua, socket, events, requests, start } = create({ register: true, password: 'secret' });
  ua.registrator().setExtraHeaders(['X-Pelora-Remote: 10.0.0.1']);
  start();
  // The challenge makes the sender repeat the request with credentials, which uses up number 2.
  // The refresh below therefore has number 3.
  socket.answer('401 Who?', ['WWW-Authenticate: Digest realm="r", nonce="n"']);
  socket.answer('200 OK', [`Contact: ${ua.contact.toString()};expires=100`]);
  expect(ua.isRegistered()).toBe(true);
  // 100 s were granted, and half of that is 50,000 ms.
  vi.advanceTimersByTime(50_000);
  socket.answer('200 OK');
  expect(requests().map(({ cseq }) => cseq)).toEqual([1, 2, 3]);
  // One entry in the set means that all three requests share the Call-ID and carry the extra
  // header.
  expect(
    new Set(requests().map((request) => [request.call_id, request.getHeader('x-pelora-remote')].join())).size,
  ).toBe(1);
  expect(requests()[0]?.getHeader('expires')).toBe('300');

  socket.lose();
  expect(ua.isRegistered()).toBe(false);
  vi.advanceTimersByTime(2000);
  socket.open();
  socket.answer('200 OK');
  // "registered" stands only once before the loss, as a refresh isn't reported. "unregistered"
  // comes before "disconnected".
  expect(events.join()).toBe(
    'connecting,connected,registered,unregistered Connection Error,disconnected,connecting,connected,registered',
  );
});

// The 401 brings no challenge, so there is nothing to answer it with and it counts as a failure.
test.each([
  ['403 Forbidden', 'Rejected'],
  ['401 Who?', 'Authentication Error'],
  ['500 Broken', 'SIP Failure Code'],
  ['408 Slow', 'Request Timeout'],
])('a REGISTER answered %s fails with "%s"', (status, cause) => {
  const { socket, events, start } = create({ register: true });
  start();
  socket.answer(status);
  expect(events.at(-1)).toBe(`registrationFailed ${cause}`);
});

test('a server that wants longer registrations gets them', () => {
  const { socket, events, requests, start } = create({ register: true, register_expires: 60 });
  start();
  socket.answer('423 Too Brief', ['Min-Expires: 600']);
  socket.answer('200 OK');
  expect([requests()[1]?.getHeader('expires'), events.at(-1)]).toEqual(['600', 'registered']);
});

test('a server that wants ever longer registrations is not asked without end', () => {
  const { socket, events, requests, start } = create({ register: true, register_expires: 60 });
  start();
  // 601 is again more than the 600 just asked for, but the request is prolonged only once, so this
  // refusal is final.
  socket.answer('423 Too Brief', ['Min-Expires: 600']);
  socket.answer('423 Too Brief', ['Min-Expires: 601']);
  expect([requests().length, events.at(-1)]).toEqual([2, 'registrationFailed SIP Failure Code']);
});

test('a listener of "connected" that fails leaves no user agent unregistered', () => {
  const { ua, socket, requests } = create({ register: true });
  ua.on('connected', () => {
    throw new Error('broken listener');
  });
  ua.start();
  // The exception of the listener comes out of open(), yet the REGISTER must have been sent.
  expect(() => socket.open()).toThrow('broken listener');
  expect(requests()[0]?.method).toBe('REGISTER');
});

// 300 s give 150 s at random 0 and 225 s at random 1. Half of 0.1 s is raised to the minimum of 1
// s, and the largest value is cut to the longest delay that setTimeout can take.
test.each([
  [300, 0, 150_000],
  [300, 1, 225_000],
  [0.1, 0, 1000],
  [4_294_967_295, 0, 2_147_483_647],
])('a registration of %d s is refreshed in time', (expires, random, delay) => {
  expect(refreshDelay(expires, random)).toBe(delay);
});

test('"unregistered" follows every unregister', () => {
  const { ua, socket, events, start } = create();
  // Nothing is registered or under way, so the event comes at once, even before the start.
  ua.unregister();
  expect(events).toEqual(['unregistered']);
  start().register();
  socket.answer('200 OK');
  ua.unregister();
  // The first unregister is still waiting for its answer, so this one adds neither a request nor
  // an event.
  ua.unregister();
  expect(socket.sent.at(-1)).toContain('\r\nExpires: 0\r\n');
  socket.answer('200 OK');
  ua.register();
  socket.answer('200 OK');
  ua.unregister();
  // Without waiting for the answer.
  ua.register();
  // The new REGISTER has already ended the wait for the old one, so "unregistered" came before
  // this answer.
  socket.answer('200 OK');
  // The first three events are the early "unregistered", "connecting" and "connected".
  expect(events.slice(3)).toEqual(['registered', ...Array(2).fill(['unregistered', 'registered']).flat()]);
});

test('"disconnected" follows every stop, and a stop from its listener is harmless', () => {
  const idle = create();
  idle.ua.on('disconnected', () => idle.ua.stop());
  idle.ua.stop();
  expect(idle.events).toEqual(['disconnected']);

  const lost = create();
  lost.ua.on('disconnected', () => lost.ua.stop());
  lost.start();
  lost.socket.lose();
  // Long enough for a reconnection to show; the count of 1 is the connection made by the start.
  vi.advanceTimersByTime(60_000);
  expect(lost.socket.connects).toBe(1);
});

test('a listener of "connected" can take over and stop', () => {
  const { ua, start } = create({ register: true });
  const onEnd = vi.fn();
  ua.on('connected', () => {
    // This removes the recorders of create() as well, hence the listener of its own for the end.
    ua.removeAllListeners();
    ua.once('disconnected', onEnd);
    ua.stop();
  });
  start();
  expect([onEnd.mock.calls.length, ua.isConnected()]).toEqual([1, false]);
});

test('a stop waits for its last requests, but not for a dead connection', () => {
  const { ua, socket, calls, events, start } = create({ register: true });
  start();
  socket.answer('200 OK');
  receive(socket, 'INVITE');
  ua.sendOptions('sip:bo@server.test', null, { eventHandlers: { failed: ({ cause }) => events.push(cause) } });
  // A call that fails while it is being ended must keep neither the requests nor the connection
  // from being wound up.
  calls[0]?.handleUserAgentStop.mockImplementation(() => {
    throw new Error('a listener failed');
  });
  events.length = 0;
  ua.stop();
  // No event yet: the last REGISTER and the OPTIONS are both still without an answer.
  expect([calls[0]?.handleUserAgentStop.mock.calls.length, events]).toEqual([1, []]);
  // Kept because the 480 to the INVITE below becomes the last text sent, while the 200 has to
  // answer this REGISTER.
  const farewell = socket.sent.at(-1);
  expect(receive(socket, 'INVITE', { branch: 'z9hG4bK2', lines: ['Call-ID: late'] })).toContain('480');
  socket.answer('200 OK', [], farewell);
  vi.advanceTimersByTime(0);
  // The middle entry is the cause given to the OPTIONS, which was never answered and fails with
  // the connection.
  expect(events).toEqual(['unregistered', 'Connection Error', 'disconnected']);
  expect(Object.values(ua._transactions).every(({ size }) => size === 0)).toBe(true);

  const dead = create({ register: true });
  dead.start();
  dead.socket.answer('200 OK');
  dead.ua.stop();
  // The farewell gets no answer here. The stop gives up within this time, and the open unregister
  // is then reported with a connection error.
  vi.advanceTimersByTime(2000);
  expect(dead.events.slice(-2)).toEqual(['unregistered Connection Error', 'disconnected']);
  expect(vi.getTimerCount()).toBe(0);
});

test('who hears a call end by the stop may stop once more and place the next call', () => {
  const { ua, socket, calls, events, start } = create();
  start();
  receive(socket, 'INVITE');
  events.length = 0;
  const next = createCall(ua);
  // Does from inside the stop what a listener might do: the call removes itself, stops the agent
  // again and starts another call.
  calls[0]!.handleUserAgentStop.mockImplementation(() => {
    ua.destroyRTCSession(calls[0]!);
    ua.stop();
    const request = new OutgoingRequest('INVITE', ua.normalizeTarget('bo')!, ua);
    ua.newRTCSession(next, { originator: 'local', session: next, request });
  });
  ua.stop();
  // Ended here as well, each call would bring the next for ever.
  expect(next.handleUserAgentStop).not.toHaveBeenCalled();
  // Two stops, but one "disconnected".
  expect(events).toEqual(['newRTCSession local', 'disconnected']);
});

test('requests under way outlive a change of the connection', () => {
  const { ua, socket, events, start } = create();
  start();
  const eventHandlers = {
    succeeded: () => events.push('alive'),
    failed: ({ originator, cause }: { originator: string; cause: string }) => events.push(`${originator} ${cause}`),
  };
  const ping = (timeout?: number) => ua.sendOptions(ua.configuration.uri, null, { timeout, eventHandlers });
  ping();
  // The connection changes while the OPTIONS is open; the answer then arrives over the new one and
  // must still find its transaction.
  ua.transport.disconnect();
  ua.transport.connect();
  socket.open();
  socket.answer('200 OK');
  expect(events.at(-1)).toBe('alive');
  ping();
  socket.answer('404 Nobody');
  expect(events.at(-1)).toBe('remote Not Found');
  ping(10_000);
  vi.advanceTimersByTime(10_000);
  // "system" marks a failure found on this side, "remote" one that the peer has answered.
  expect(events.at(-1)).toBe('system Request Timeout');
});

// An ACK is never answered, hence undefined. Of the two required extensions only 100rel is
// unknown, which is enough for a 420. A Replaces that names no known dialog gets the same 481 as a
// request with an unknown tag.
test.each([
  ['OPTIONS', {}, 'SIP/2.0 200 OK', []],
  ['NOTIFY', { lines: ['Event: conference'] }, 'SIP/2.0 200 OK', ['sipEvent']],
  ['MESSAGE', {}, 'SIP/2.0 200 OK', ['newMessage remote']],
  ['INVITE', {}, 'SIP/2.0 100 Trying', ['newRTCSession remote']],
  ['PUBLISH', {}, 'SIP/2.0 405 Method Not Allowed', []],
  ['BYE', {}, 'SIP/2.0 481 Call/Transaction Does Not Exist', []],
  ['INFO', { to: ';tag=gone' }, 'SIP/2.0 481 Call/Transaction Does Not Exist', []],
  ['ACK', { to: ';tag=gone' }, undefined, []],
  ['OPTIONS', { lines: ['Require: timer, 100rel'] }, 'SIP/2.0 420 Bad Extension', []],
  ['INVITE', { lines: ['Replaces: x;to-tag=1;from-tag=2'] }, 'SIP/2.0 481 Call/Transaction Does Not Exist', []],
] as const)('a received %s %j is answered "%s"', (method, parts, answer, expected) => {
  const { socket, events, start } = create();
  start();
  // Drops the events of connecting, so that only those of the request are compared.
  events.length = 0;
  expect([receive(socket, method, parts), events]).toEqual([answer, expected]);
});

test('requests find their dialog and their call, answers their request', () => {
  const { ua, socket, calls, start } = create();
  start();
  receive(socket, 'INVITE');
  // No dialog exists yet, so the CANCEL has to be matched to the call itself.
  receive(socket, 'CANCEL');
  expect(calls[0]?.received).toEqual(['INVITE', 'CANCEL']);

  const received: (string | null)[] = [];
  const dialog: RegisteredDialog = {
    id: { toString: () => 'onemya' },
    owner: calls[0]!,
    receiveRequest: ({ method }) => received.push(method),
  };
  ua.newDialog(dialog);
  receive(socket, 'INFO', { to: ';tag=my', branch: 'z9hG4bK2' });
  // This INVITE goes to the owner of the dialog that it names, not to the dialog and not to a new
  // call. So the call has a second INVITE and the dialog only the INFO.
  receive(socket, 'INVITE', { branch: 'z9hG4bK3', lines: ['Replaces: one;to-tag=my;from-tag=a', 'Call-ID: two'] });
  expect([received, calls[0]?.received]).toEqual([['INFO'], ['INVITE', 'CANCEL', 'INVITE']]);
  ua.destroyDialog(dialog);
  expect(receive(socket, 'INFO', { to: ';tag=my', branch: 'z9hG4bK4' })).toContain('481');
});

test('the answer to a CANCEL is not taken for that of its INVITE', () => {
  const { ua, socket, start } = create();
  start();
  const answers: (number | null)[] = [];
  const invite = new OutgoingRequest('INVITE', ua.normalizeTarget('bo')!, ua);
  new RequestSender(ua, invite, { onReceiveResponse: ({ status_code }) => answers.push(status_code) }).send();
  socket.answer('180 Ringing');
  invite.transaction?.cancel();
  // Answers the CANCEL, the last request sent. Its branch is that of the INVITE, so only the
  // method tells the two apart.
  socket.answer('200 OK');
  // The INVITE was sent first, so its own final answer has to name that text.
  socket.answer('487 Request Terminated', [], socket.sent[0]);
  expect(answers).toEqual([180, 487]);
});

test.each([
  [{ uri: 'nobody' }, 'Invalid value "nobody" for "uri"'],
  [{ uri: 'sip:server.test' }, 'Invalid value "sip:server.test" for "uri"'],
  [{ register_expires: 0 }, 'Invalid value "0" for "register_expires"'],
])('the configuration %j is refused', (options, message) => {
  expect(() => create(options)).toThrow(new TypeError(message));
});
