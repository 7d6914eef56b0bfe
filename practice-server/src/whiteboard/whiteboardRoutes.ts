/*
 * Builds a table of handlers that keep byte bodies in memory and hand them back unread. Each
 * handler goes through `read` or `write`, and both call `admit` first, so a request without a
 * session at the room service ends in 401 before a map is touched. The three maps belong to one
 * call of `createWhiteboardRoutes`, so a second call starts with empty ones.
 */
import { randomUUID } from 'node:crypto';

import { findRoomService } from '../roomService/roomService';
import { type PracticeServerFacts, type RouteAnswer, RouteRefusal, type RouteRequest, type Routes } from '../routes';

const STORAGE = '/mservice/whiteboard/storage/api/v2';
const LINKS = '/mservice/whiteboard/api/v2';
const MAX_BYTES = 4 * 1024 * 1024;

/** Keeps the scenes of rooms, their pictures and shared scenes, all of them encrypted by the clients. */
export function createWhiteboardRoutes(server: PracticeServerFacts): Routes {
  const rooms = new Map<string, Buffer>();
  const files = new Map<string, Buffer>();
  const links = new Map<string, Buffer>();

  function findOwnRoom({ headers }: RouteRequest): string {
    const session = findRoomService(server).findSession((headers.authorization ?? '').replace('Bearer ', ''));
    if (!session) throw new RouteRefusal(401, { message: 'Log in at the room service first' });
    return session.room;
  }

  // Only the room paths have `:room`. For files and links `own` is compared with itself, so a
  // session of any room is enough.
  function admit(request: RouteRequest): void {
    const own = findOwnRoom(request);
    if ((request.params.room ?? own) !== own) throw new RouteRefusal(403, { message: 'This is not your room' });
  }

  function read(request: RouteRequest, shelf: Map<string, Buffer>, id = ''): RouteAnswer {
    admit(request);
    const body = shelf.get(id);
    if (!body) throw new RouteRefusal(404, { message: 'Nothing is stored here' });
    return { body, headers: { 'Content-Type': 'application/octet-stream', 'Cache-Control': 'no-store' } };
  }

  async function write(request: RouteRequest, shelf: Map<string, Buffer>, id = ''): Promise<RouteAnswer> {
    admit(request);
    const body = await request.body();
    // A body of exactly 4,194,304 bytes still passes. One byte more gives 413 and leaves the
    // earlier body under that id in place.
    if (body.length > MAX_BYTES) {
      const message = `The body is longer than ${MAX_BYTES} bytes`;
      throw new RouteRefusal(413, { error_class: 'RequestTooLargeError', message });
    }
    shelf.set(id, body);
    return { json: { id } };
  }

  return {
    [`GET ${STORAGE}/rooms/:room`]: (request: RouteRequest) => read(request, rooms, request.params.room),
    [`PUT ${STORAGE}/rooms/:room`]: (request: RouteRequest) => write(request, rooms, request.params.room),
    [`GET ${STORAGE}/files/:file`]: (request: RouteRequest) => read(request, files, request.params.file),
    [`PUT ${STORAGE}/files/:file`]: (request: RouteRequest) => write(request, files, request.params.file),
    [`GET ${LINKS}/:link`]: (request: RouteRequest) => read(request, links, request.params.link),
    // A new id is drawn at every request, and the `{ id }` in the answer is how the sender learns
    // it.
    [`POST ${LINKS}/post`]: (request: RouteRequest) => write(request, links, randomUUID()),
  };
}
