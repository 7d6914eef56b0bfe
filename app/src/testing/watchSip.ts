import { when } from 'mobx';
import { onTestFinished, vi } from 'vitest';

import type { Root } from '../root';

/** Notes the page's SIP sockets and all that it sends over them, from now until the test's end. */
export function watchSip() {
  const sockets: WebSocket[] = [];
  const messages: string[] = [];
  class WatchedSocket extends WebSocket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols);
      if (protocols?.includes('sip')) sockets.push(this);
    }

    override send(data: Parameters<WebSocket['send']>[0]): void {
      if (typeof data === 'string' && sockets.includes(this)) messages.push(data);
      super.send(data);
    }
  }
  const { WebSocket: original } = globalThis;
  vi.stubGlobal('WebSocket', WatchedSocket);
  onTestFinished(() => void vi.stubGlobal('WebSocket', original));
  return {
    /** Every socket so far, open or not. */
    sockets,
    countOpenSockets: () => sockets.filter(({ readyState }) => readyState <= WebSocket.OPEN).length,
    /** The whole requests of that method, or those of them that hold `text`. */
    sent: (method: string, text = '') =>
      messages.filter((message) => message.startsWith(`${method} `) && message.includes(text)),
  };
}

/** The user connection is registered and stays so: it can call and be called. */
export const waitUntilRegistered = ({ userConnectionStateStore: { state } }: Root): Promise<void> =>
  when(() => state.hasConnected());
