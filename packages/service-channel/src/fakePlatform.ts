/*
 * Replaces the network in tests of code that takes a JsonRpcPlatform. The code under test makes
 * its sockets through the platform; each one records what it is given, parsed back from JSON, and
 * the test acts as the server by dispatching the events itself.
 */
import { browserPlatform, type JsonRpcPlatform } from './jsonRpc/JsonRpcClient';

type Sent = { id?: number; method: string; params?: unknown };

/** A socket whose other end the test plays. */
export class FakeSocket extends EventTarget {
  readonly sent: Sent[] = [];
  isClosed = false;

  constructor(readonly url: string) {
    super();
  }

  send(text: unknown): void {
    this.sent.push(JSON.parse(String(text)) as Sent);
  }

  /**
   * Only leaves a mark. No close event follows, so code that waits for one gets none.
   */
  close(): void {
    this.isClosed = true;
  }

  open(): void {
    this.dispatchEvent(new Event('open'));
  }

  break(): void {
    this.isClosed = true;
    this.dispatchEvent(new Event('error'));
    // 1006 is what a browser reports when a connection ends without a close frame.
    this.dispatchEvent(Object.assign(new Event('close'), { code: 1006 }));
  }

  receive(message: object | string): void {
    const data = typeof message === 'string' ? message : JSON.stringify(message);
    this.dispatchEvent(Object.assign(new Event('message'), { data }));
  }

  /** Answers the last request. */
  answer(outcome: { result: unknown } | { error: unknown }): void {
    // Notifications have no id and are skipped: after a call with id 3 and a notification, the
    // answer still goes to 3.
    this.receive({ id: this.sent.findLast(({ id }) => id !== undefined)?.id, ...outcome });
  }
}

/** For tests: `sockets` are all that were made, and `last` gives the newest. */
export function createFakePlatform() {
  const sockets: FakeSocket[] = [];
  const platform: JsonRpcPlatform = {
    // Ends in the global setTimeout, looked up at each call, so a test's fake timers take effect.
    setTimer: (run, delayMs) => browserPlatform.setTimer(run, delayMs),
    WebSocket: class extends FakeSocket {
      constructor(url: string) {
        super(url);
        sockets.push(this);
      }
    },
  };
  return { platform, sockets, last: () => sockets.at(-1)! };
}
