import type { Socket } from '../transport/socket';

/** A socket without a network: it keeps what is sent and says what the test lets it say. */
export class FakeSocket implements Socket {
  readonly via_transport = 'WSS';
  readonly url = 'wss://server.test/webrtc/wss/';
  readonly sip_uri = 'sip:server.test;transport=ws';
  readonly sent: string[] = [];
  connects = 0;
  isOpen = false;
  onconnect: Socket['onconnect'] = () => {};
  ondisconnect: Socket['ondisconnect'] = () => {};
  ondata: Socket['ondata'] = () => {};
  onerror: Socket['onerror'] = () => {};

  connect(): void {
    this.connects += 1;
  }

  disconnect(): void {
    this.isOpen = false;
  }

  send(message: string | { toString(): string }): boolean {
    if (this.isOpen) this.sent.push(message.toString());
    return this.isOpen;
  }

  open(): void {
    this.isOpen = true;
    this.onconnect();
  }

  lose(code = 1006): void {
    this.isOpen = false;
    this.ondisconnect(true, code, '');
  }

  /** Lines of a message without body. */
  receive(...lines: string[]): void {
    this.ondata(`${lines.join('\r\n')}\r\nContent-Length: 0\r\n\r\n`);
  }

  /** Answers a sent request, the latest unless another is given. */
  answer(status: string, extraLines: string[] = [], request = this.sent.at(-1)!): void {
    const lines = request.split('\r\n').filter((line) => /^(Via|From|To|Call-ID|CSeq):/.test(line));
    const tagged = lines.map((line) => (line.startsWith('To:') && !line.includes(';tag=') ? `${line};tag=far` : line));
    this.receive(`SIP/2.0 ${status}`, ...tagged, ...extraLines);
  }
}
