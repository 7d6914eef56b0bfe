import type * as library from '@pelora/telvon';

/** A way to the server, as the user agent takes it. */
export type Socket = Extract<library.UserAgentOptions['sockets'], { connect(): void }>;

/** The public side of the library's socket over a WebSocket. */
export type ServerSocket = Pick<library.WebSocketInterface, keyof library.WebSocketInterface>;

/** The SIP user-agent library as the connector is given it, so that tests can put another network under it. */
export type Telvon = {
  UA: typeof library.UA;
  WebSocketInterface: new (url: string) => ServerSocket;
};
