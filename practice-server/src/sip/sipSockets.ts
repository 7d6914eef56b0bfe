import type { WebSocket } from 'ws';

import type { PracticeServerFacts, SocketRoutes } from '../routes';
import { createRoad } from './faults';
import { SipExchange, type SipParty } from './sipExchange';
import { SipMessage } from './sipMessage';

/** SIP over WebSocket: one message a frame. */
export function createSipSockets({ host }: PracticeServerFacts): SocketRoutes {
  const exchange = new SipExchange(host);
  return {
    '/webrtc/wss/': {
      protocol: 'sip',
      accept: (socket) => {
        const client = new SocketClient(socket);
        socket.once('close', exchange.join(client));
        socket.on('message', (data: Buffer) => {
          const message = SipMessage.parse(data.toString());
          if (message) exchange.handle(message, client);
        });
      },
    },
  };
}

class SocketClient implements SipParty {
  #user = '';
  #road = createRoad('', (message) => this.#send(message));

  constructor(private readonly socket: WebSocket) {}

  #send(message: SipMessage): void {
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(message.toString());
  }

  identify(user: string): void {
    if (user === this.#user) return;
    this.#user = user;
    this.#road = createRoad(user, (message) => this.#send(message));
  }

  receive(message: SipMessage): void {
    this.#road(message);
  }
}
