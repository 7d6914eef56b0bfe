import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';

import { WebSocketServer } from 'ws';

import { createApiRoutes } from './api/apiRoutes';
import { closeRemoteBrowsers } from './api/surfoRoutes';
import { findWorld } from './api/world';
import { createCertificate, type ServerCertificate } from './certificate';
import { withFailures } from './failures';
import { answerRequest } from './httpAnswers';
import { createRoomRoutes } from './rooms/roomRoutes';
import { findRooms } from './rooms/rooms';
import { createRoomServiceSockets } from './roomService/roomServiceSockets';
import type { PracticeServerFacts, Routes, SocketRoutes } from './routes';
import { RouteTable } from './routeTable';
import { createSipSockets } from './sip/sipSockets';
import { findWhiteboardRelay, WHITEBOARD_SOCKET_PATH } from './whiteboard/whiteboardRelay';
import { createWhiteboardRoutes } from './whiteboard/whiteboardRoutes';

/** Every folder that answers something, each named once. */
const ROUTE_TABLES: ((server: PracticeServerFacts) => Routes)[] = [
  createApiRoutes,
  createRoomRoutes,
  createWhiteboardRoutes,
];
const SOCKET_TABLES: ((server: PracticeServerFacts) => SocketRoutes)[] = [createRoomServiceSockets, createSipSockets];

export interface PracticeServer extends PracticeServerFacts {
  readonly port: number;
  /** Of its certificate, made for this run. */
  readonly fingerprint256: string;
  /** The certificate itself, for clients that take one to trust. */
  readonly certificate: string;
  close(): Promise<void>;
  /** Ends it, if it still runs, and starts it again at the same address with the same certificate. It has forgotten everything. */
  restart(): Promise<PracticeServer>;
}

export type PracticeServerOptions = {
  port?: number;
  /** What it says it is, such as "2.42.0" for a server without the conference editor. It can do the same in any case. */
  version?: string;
};

/** Starts a conferencing server to try the client against, reachable from this computer only. */
export async function startPracticeServer({ port = 0, version }: PracticeServerOptions = {}): Promise<PracticeServer> {
  return start(port, await createCertificate(), version);
}

async function start(port: number, identity: ServerCertificate, version?: string): Promise<PracticeServer> {
  const { key, certificate, fingerprint256 } = identity;
  const server = createServer({ key, cert: certificate });
  // The server itself forgets those in the middle of a handshake and those that became WebSockets.
  const connections = new Set<Duplex>();
  server.on('connection', (socket) => {
    connections.add(socket);
    socket.once('close', () => connections.delete(socket));
  });
  const sockets = new WebSocketServer({ noServer: true, handleProtocols: (offered) => [...offered][0] ?? false });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });

  const actualPort = (server.address() as AddressInfo).port;
  const host = `127.0.0.1:${actualPort}`;
  const facts: PracticeServerFacts = { host, url: `https://${host}` };
  if (version) findWorld(facts).version = version;
  const tables = ROUTE_TABLES.map((create) => create(facts));
  const routes = new RouteTable(withFailures(findWorld(facts), tables));
  const socketRoutes = new RouteTable(SOCKET_TABLES.map((create) => create(facts)));

  server.on('request', (request, response) => void answerRequest(routes, request, response));
  findWhiteboardRelay(facts).attach(server);
  server.on('upgrade', (request, socket, head) => {
    const [path = '/', query] = (request.url ?? '/').split('?');
    if (path.startsWith(`${WHITEBOARD_SOCKET_PATH}/`)) return;
    const found = socketRoutes.find(path);
    const offered = (request.headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim());
    const { protocol } = found?.value ?? {};
    if (!found || (protocol !== undefined && !offered.includes(protocol))) {
      socket.end(`HTTP/1.1 ${found ? '400 Bad Request' : '404 Not Found'}\r\nConnection: close\r\n\r\n`);
      return;
    }
    sockets.handleUpgrade(request, socket, head, (client) => {
      // Whoever sends nonsense loses the socket, and the others don't notice.
      client.on('error', () => undefined);
      found.value.accept(client, {
        path,
        params: found.params,
        query: new URLSearchParams(query),
        headers: request.headers,
        remoteAddress: request.socket.remoteAddress ?? '',
      });
    });
  });

  let closed: Promise<void> | undefined;
  const close = () =>
    (closed ??= new Promise<void>((resolve, reject) => {
      findRooms(facts).close();
      closeRemoteBrowsers(findWorld(facts));
      server.close((error) => (error ? reject(error) : resolve()));
      for (const socket of connections) socket.destroy();
    }));
  const restart = async () => {
    await close();
    return start(actualPort, identity, version);
  };
  return { ...facts, port: actualPort, fingerprint256, certificate, close, restart };
}
