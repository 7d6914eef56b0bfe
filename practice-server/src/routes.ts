/**
 * How the practice server is extended.
 *
 * HTTP: a folder exports one function that makes its table, and `practiceServer.ts` names it in `ROUTE_TABLES`:
 *
 *     export function createApiRoutes(server: PracticeServerFacts): Routes {
 *       return {
 *         'GET /api/v1/conference/:number': ({ params }) => ({ json: { data: findConference(params.number) } }),
 *         'POST /api/v1/messages': async ({ json }) => ({ status: 201, json: { data: save(await json()) } }),
 *       };
 *     }
 *
 * Sockets: the same with `SocketRoutes`, named in `SOCKET_TABLES`.
 *
 * Each function is called once at every start of a server, so what it closes over is that server's own world. Tests
 * share one server: let the scenario come from the request (its login, its room number), never from a setter.
 * A test that lets requests fail (`failures.ts`) takes a server of its own.
 */
import type { IncomingHttpHeaders } from 'node:http';
import type { WebSocket } from 'ws';

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** What a table may know of the server that it answers for. */
export interface PracticeServerFacts {
  /** "127.0.0.1:8443", as clients name the server. */
  readonly host: string;
  /** "https://127.0.0.1:8443". */
  readonly url: string;
}

interface CommonRequest {
  /** The path as it was sent, without the query. */
  readonly path: string;
  /** Values of the path's ":name" segments, decoded. */
  readonly params: Readonly<Record<string, string>>;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  readonly remoteAddress: string;
}

export interface RouteRequest extends CommonRequest {
  readonly method: Method;
  /** Aborted when the client went away before the answer. */
  readonly signal: AbortSignal;
  readonly body: () => Promise<Buffer>;
  /** The body read as JSON; anything else is answered with 400. */
  readonly json: () => Promise<unknown>;
  /** The body read as a multipart or URL-encoded form; anything else is answered with 400. */
  readonly form: () => Promise<FormData>;
}

/** Nothing at all means 204. CORS headers and the date are added to every answer. */
export interface RouteAnswer {
  /** 200 when left out. */
  readonly status?: number;
  readonly headers?: Readonly<Record<string, string>>;
  readonly json?: unknown;
  /** For anything but JSON; name its type in `headers`. */
  readonly body?: string | Uint8Array;
}

export type RouteHandler = (request: RouteRequest) => RouteAnswer | void | Promise<RouteAnswer | void>;

/** By method and path; a segment ":name" takes any one segment, and a literal segment wins over it. */
export type Routes = Readonly<Record<`${Method} /${string}`, RouteHandler>>;

/** Thrown anywhere in a handler, it becomes the answer. */
export class RouteRefusal extends Error {
  constructor(
    readonly status: number,
    readonly json: unknown = { message: 'Refused' },
  ) {
    super(`Refused with ${status}`);
  }
}

interface SocketRoute {
  /** The sub-protocol that a client must offer; without it the upgrade is refused with 400. */
  readonly protocol?: string;
  /** Called for each open socket. The server closes those that are still open when it ends. */
  readonly accept: (socket: WebSocket, request: CommonRequest) => void;
}

/** By path, written like those of `Routes`. A slash at the end of the path is all the same. */
export type SocketRoutes = Readonly<Record<`/${string}`, SocketRoute>>;
