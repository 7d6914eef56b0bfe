import * as library from '@pelora/telvon';

import type { ServerSocket, Telvon } from '../telvon';

/**
 * What becomes of a socket that is opened: "refuse" is a server that isn't there, "break" a connection that breaks off
 * before it is up.
 */
type Welcome = 'accept' | 'refuse' | 'break' | 'ignore';

/**
 * A SIP server without a network, for the real user agent. It says yes to everything unless a test gives it other
 * answers.
 */
export class FakeServer {
  welcome: Welcome = 'accept';
  /** Status lines by method, as in "403 Forbidden"; null is no answer at all. */
  readonly answers: Record<string, string | null> = {};
  /** Every request, in order. */
  readonly requests: string[] = [];
  readonly sockets: FakeServerSocket[] = [];

  /** The user-agent library with this server behind its sockets. */
  readonly telvon: Telvon = { UA: library.UA, WebSocketInterface: createSocketClass(this) };

  get openSockets(): FakeServerSocket[] {
    return this.sockets.filter((socket) => socket.isConnected());
  }

  /** First words of the requests received, without the ones before `from`. */
  listMethods(): string[] {
    return this.requests.map((request) => request.split(' ', 1)[0]!);
  }

  receive(socket: FakeServerSocket, request: string): void {
    this.requests.push(request);
    const method = request.split(' ', 1)[0]!;
    const status = this.answers[method] === undefined ? '200 OK' : this.answers[method];
    if (status === null || method === 'ACK') return;
    const headers = request.split('\r\n').filter((line) => /^(Via|From|To|Call-ID|CSeq|Contact):/.test(line));
    const tagged = headers.map((line) => (line.startsWith('To:') ? `${line};tag=server` : line));
    socket.say([`SIP/2.0 ${status}`, ...tagged]);
  }
}

export class FakeServerSocket implements ServerSocket {
  via_transport = 'WSS';
  readonly sip_uri = 'sip:server.test;transport=ws';
  onconnect: ServerSocket['onconnect'] = () => {};
  ondisconnect: ServerSocket['ondisconnect'] = () => {};
  ondata: ServerSocket['ondata'] = () => {};
  onerror: ServerSocket['onerror'] = () => {};
  private status: 'closed' | 'connecting' | 'open' = 'closed';

  constructor(
    private readonly server: FakeServer,
    readonly url: string,
  ) {
    server.sockets.push(this);
  }

  connect(): void {
    this.status = 'connecting';
    void Promise.resolve().then(() => this.finishConnect());
  }

  private finishConnect(): void {
    const { welcome } = this.server;
    if (this.status !== 'connecting' || welcome === 'ignore') return;
    if (welcome === 'accept') {
      this.status = 'open';
      this.onconnect();
      return;
    }
    // A browser tells first that there was an error, and then that the socket is closed.
    if (welcome === 'refuse') this.onerror();
    this.lose();
  }

  disconnect(): void {
    this.status = 'closed';
  }

  /** The connection breaks off. */
  lose(): void {
    this.status = 'closed';
    this.ondisconnect(true, 1006, '');
  }

  /** Sends the lines of a message without body. */
  say(lines: readonly string[]): void {
    const message = [...lines, 'Content-Length: 0', '', ''].join('\r\n');
    void Promise.resolve().then(() => this.isConnected() && this.ondata(message));
  }

  send(message: string): boolean {
    if (this.isConnected()) this.server.receive(this, message);
    return this.isConnected();
  }

  isConnected(): boolean {
    return this.status === 'open';
  }

  isConnecting(): boolean {
    return this.status === 'connecting';
  }
}

function createSocketClass(server: FakeServer): Telvon['WebSocketInterface'] {
  return class extends FakeServerSocket {
    constructor(url: string) {
      super(server, url);
    }
  };
}
