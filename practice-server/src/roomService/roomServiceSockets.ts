/*
 * Serves the room service's methods on one WebSocket path, with a client object per connection
 * that holds its subscription flag and lets the service push `msg_in` or cut the socket. Messages
 * are parsed on arrival, then run one at a time through a promise chain. A request without an `id`
 * runs but gets no answer.
 */
import type { WebSocket } from 'ws';

import { type Body, toText } from '../api/handlers';
import type { PracticeServerFacts, SocketRoutes } from '../routes';
import { findRoomService, type RoomClient, type RoomService } from './roomService';

type Outcome = { result: unknown } | { error: { code: number; message: string } };

const toBody = (value: unknown): Body => (typeof value === 'object' && value !== null ? (value as Body) : {});

/**
 * Broken JSON becomes an empty body: it matches no method and, having no `id`, is dropped without
 * an answer.
 */
function parse(data: Buffer): Body {
  try {
    return toBody(JSON.parse(data.toString()));
  } catch {
    return {};
  }
}

/** JSON-RPC 2.0 over WebSocket. */
export function createRoomServiceSockets(server: PracticeServerFacts): SocketRoutes {
  const service = findRoomService(server);
  return { '/mservice/ws': { accept: (socket) => serve(service, socket) } };
}

function serve(service: RoomService, socket: WebSocket): void {
  const send = (message: object) => socket.send(JSON.stringify({ jsonrpc: '2.0', ...message }));
  const client: RoomClient = {
    isSubscribed: false,
    deliver: (data) => send({ method: 'msg_in', params: { data } }),
    cut: () => socket.terminate(),
  };
  const setSubscribed = (isSubscribed: boolean) => (params: Body) => {
    if (params.event === 'msg_in') client.isSubscribed = isSubscribed;
  };
  const methods = new Map<unknown, (params: Body) => unknown>([
    ['login', ({ room, token }) => service.login(client, toText(room), toText(token))],
    ['subscribe', setSubscribed(true)],
    ['unsubscribe', setSubscribed(false)],
    ['msg_out', ({ room, data }) => service.broadcast(client, toText(room), data)],
    ['listMethods', (): unknown => [...methods.keys()]],
  ]);

  async function run({ method, params }: Body): Promise<Outcome> {
    const handle = methods.get(method);
    if (!handle) return { error: { code: -32_601, message: 'Method not found' } };
    // Even `listMethods` needs a login, while an unknown method gets -32601 before that is
    // checked.
    if (method !== 'login' && !service.isLoggedIn(client)) return { error: { code: 401, message: 'Log in first' } };
    // `JSON.stringify` leaves out undefined, so null keeps `result` in the answer of methods like
    // `subscribe`.
    return { result: (await handle(toBody(params))) ?? null };
  }

  // One after the other, so that nothing overtakes a login.
  let last = Promise.resolve();
  socket.on('message', (data: Buffer) => {
    const request = parse(data);
    last = last.then(async () => {
      const outcome = await run(request);
      if (request.id !== undefined) send({ id: request.id, ...outcome });
    });
  });
  // Queued behind the requests already received, so a login still under way at the close comes
  // before `leave`.
  socket.once('close', () => void last.then(() => service.leave(client)));
}
