import type { Socket } from '../../transport/socket';

/** One end of a wire: what is sent here is received at the other end. */
export class WireEnd implements Socket {
  readonly via_transport = 'WSS';
  readonly sip_uri = 'sip:server.test;transport=ws';
  onconnect: Socket['onconnect'] = () => {};
  ondisconnect: Socket['ondisconnect'] = () => {};
  ondata: Socket['ondata'] = () => {};
  onerror: Socket['onerror'] = () => {};
  isOpen = false;

  constructor(
    readonly url: string,
    private readonly carry: (message: string) => void,
  ) {}

  connect(): void {
    this.isOpen = true;
    this.onconnect();
  }

  disconnect(): void {
    this.isOpen = false;
  }

  send(message: string): boolean {
    if (this.isOpen) this.carry(message);
    return this.isOpen;
  }
}

type Carried = { message: string; to: WireEnd };

/**
 * A wire between two user agents that a test can watch, hold up and tamper with. Each message arrives on a turn of its
 * own, in order.
 */
export class Wire {
  readonly ends: readonly [WireEnd, WireEnd] = [
    new WireEnd('wss://ann.test/', (message) => this.#carry({ message, to: this.ends[1] })),
    new WireEnd('wss://bob.test/', (message) => this.#carry({ message, to: this.ends[0] })),
  ];
  /** Every message that was sent, in order, also those that never arrived. */
  readonly sent: string[] = [];
  #held: Carried[] = [];
  #isHeld: (message: string) => boolean = () => false;
  #change: (message: string) => string[] = (message) => [message];
  #watchers: { pattern: RegExp; resolve: (message: string) => void }[] = [];

  #carry(carried: Carried): void {
    this.sent.push(carried.message);
    if (this.#isHeld(carried.message)) this.#held.push(carried);
    else this.#deliver(carried);
    for (const watcher of this.#watchers.filter(({ pattern }) => pattern.test(carried.message))) {
      this.#watchers.splice(this.#watchers.indexOf(watcher), 1);
      watcher.resolve(carried.message);
    }
  }

  #deliver({ message, to }: Carried): void {
    for (const text of this.#change(message)) void Promise.resolve().then(() => to.isOpen && to.ondata(text));
  }

  /** Keeps messages back until `release`. */
  hold(pattern: RegExp): void {
    this.#isHeld = (message) => pattern.test(message);
  }

  release(): void {
    this.#isHeld = () => false;
    for (const carried of this.#held.splice(0)) this.#deliver(carried);
  }

  /** What arrives in place of each message: none loses it, two double it. */
  change(change: (message: string) => string[]): void {
    this.#change = change;
  }

  /** The next message that fits. */
  next(pattern: RegExp): Promise<string> {
    return new Promise((resolve) => this.#watchers.push({ pattern, resolve }));
  }

  /** The next message that fits, unless one was sent already. */
  async seen(pattern: RegExp): Promise<string> {
    return this.sent.find((message) => pattern.test(message)) ?? this.next(pattern);
  }

  /** First lines of the messages that fit, without address and version. */
  list(pattern = /^/): string[] {
    return this.sent
      .filter((message) => pattern.test(message))
      .map((message) => message.split('\r\n', 1)[0]!.replace(/^(?:SIP\/2\.0 (\d+).*|(\w+) .*)$/, '$1$2'));
  }
}
