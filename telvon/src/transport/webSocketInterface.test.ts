/*
 * Drives the WebSocket wrapper with a fake put in place of the browser's global class. The tests
 * play the browser: they set readyState by hand and fire the listeners that the wrapper has
 * attached. The list of created fakes is shared, so it is emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { WebSocketInterface } from './webSocketInterface';

class FakeWebSocket {
  static readonly all: FakeWebSocket[] = [];
  readonly CONNECTING = 0;
  readonly OPEN = 1;
  readyState = 0;
  binaryType = 'blob';
  closed = false;
  readonly sent: string[] = [];
  /**
   * One listener for each type; a second one would replace the first.
   */
  readonly listeners = new Map<string, (event: object) => void>();

  constructor(
    readonly url: string,
    readonly protocol: string,
  ) {
    // Thrown before the list is extended, so a refused socket never shows up in it.
    if (url.includes('blocked')) throw new Error('blocked');
    FakeWebSocket.all.push(this);
  }

  send(text: string): void {
    this.sent.push(text);
  }

  /**
   * Only notes the call: readyState stays as it is and no "close" event follows unless a test
   * fires it.
   */
  close(): void {
    this.closed = true;
  }

  addEventListener(type: string, listener: (event: object) => void): void {
    this.listeners.set(type, listener);
  }

  say(type: string, event = {}): void {
    this.listeners.get(type)?.(event);
  }
}

beforeEach(() => {
  FakeWebSocket.all.length = 0;
  vi.stubGlobal('WebSocket', FakeWebSocket);
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  ['wss://server.test/webrtc/wss/', 'sip:server.test;transport=ws', 'WSS'],
  ['wss://server.test:8443/webrtc/wss/', 'sip:server.test:8443;transport=ws', 'WSS'],
  ['ws://[::1]:80', 'sip:[::1]:80;transport=ws', 'WS'],
])('%s is %s over %s', (url, address, transport) => {
  const socket = new WebSocketInterface(url);
  expect([socket.sip_uri, socket.via_transport]).toEqual([address, transport]);
});

test.each(['https://server.test', 'server.test', 'wss://', 'wss://a b/'])('%s is refused', (url) => {
  expect(() => new WebSocketInterface(url)).toThrow(new TypeError(`Invalid argument: ${url}`));
});

test('it speaks SIP in one socket at a time, and a closed one is not heard any more', () => {
  const socket = new WebSocketInterface('wss://server.test/');
  const heard: unknown[] = [];
  Object.assign(socket, {
    onconnect: () => heard.push('open'),
    ondisconnect: (...event: unknown[]) => heard.push(event),
  });
  socket.connect();
  socket.connect();
  const [first, ...others] = FakeWebSocket.all;
  expect([first?.protocol, first?.binaryType, others]).toEqual(['sip', 'arraybuffer', []]);
  // readyState is still 0 here, so the text is refused and not kept for later.
  expect(socket.send('early')).toBe(false);
  first!.readyState = 1;
  first!.say('open');
  expect([socket.send('hello'), first?.sent]).toEqual([true, ['hello']]);
  first!.say('close', { wasClean: false, code: 1006, reason: 'gone' });
  socket.disconnect();
  // disconnect() has already let go of this socket, so the second "close" must not reach the list.
  first!.say('close', { wasClean: true, code: 1000, reason: '' });
  expect([heard, first?.closed]).toEqual([['open', [true, 1006, 'gone']], true]);
});

test('a socket that the browser refuses to create is an error like any other', () => {
  const socket = new WebSocketInterface('wss://blocked.test/');
  const onerror = vi.fn();
  Object.assign(socket, { onerror });
  socket.connect();
  // An Error has a message but no code, hence the undefined.
  expect(onerror).toHaveBeenCalledWith(undefined, 'blocked');
});
