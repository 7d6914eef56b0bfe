/*
 * Joins WebSocket clients and the server's rooms in one SipExchange for each call of
 * createSipSockets. A frame is parsed and handled in the name of its socket's SocketClient; what
 * comes back passes through the road that the client's login asks for and goes out as text. Frames
 * that are no SIP message are dropped.
 */
import type { WebSocket } from 'ws';

import { findWorld } from '../api/world';
import { findRooms } from '../rooms/rooms';
import type { PracticeServerFacts, SocketRoutes } from '../routes';
import { createRoad } from './faults';
import { SipExchange, type SipParty } from './sipExchange';
import { SipMessage } from './sipMessage';

/** SIP over WebSocket: one message a frame. */
export function createSipSockets(server: PracticeServerFacts): SocketRoutes {
  const world = findWorld(server);
  const rooms = findRooms(server);
  const exchange = new SipExchange(server.host, {
    // Whoever calls itself by a word needs no account of the world: tests make such users up.
    findSecret: (user) =>
      /^\d/.test(user) ? world.accounts.find(({ number }) => number === user)?.secret : 'practice',
    findRoom: (number) => (rooms.canAnswer(number) ? rooms : undefined),
  });
  // The exchange reaches the rooms through findRoom, and the rooms get the exchange here.
  rooms.connect(exchange);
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
    // A delayed message can come due after the socket has closed.
    if (this.socket.readyState === this.socket.OPEN) this.socket.send(message.toString());
  }

  cut(): void {
    this.socket.terminate();
  }

  identify(user: string): void {
    // A new road would bring its one-time faults back: "ann.lose-ACK" could lose another ACK after
    // each request.
    if (user === this.#user) return;
    this.#user = user;
    this.#road = createRoad(user, (message) => this.#send(message));
  }

  receive(message: SipMessage): void {
    this.#road(message);
  }
}
