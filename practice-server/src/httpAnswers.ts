/*
 * Turns one HTTP request into one response. The route table is searched by method and path, the
 * handler found gets the request along with readers that fetch the body only when asked, and what
 * it returns is written as status, headers and body in one go. A refusal is thrown from wherever
 * it arises and becomes an answer in a single place, so handlers never touch the response.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';

import { type Method, type RouteAnswer, type RouteHandler, type RouteRequest, RouteRefusal } from './routes';
import type { RouteTable } from './routeTable';

/** The page comes from an origin of its own. It sends no cookies, so any origin may ask. */
const CORS_HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
  'Access-Control-Allow-Headers': 'Authorization, Content-Type, X-Pelora-Client, X-API-Key, X-Pelora-Screencast',
  'Access-Control-Expose-Headers':
    'X-Total-Count, X-Pelora-Total, X-Pelora-Last-ID, X-Pelora-Ban, X-Pelora-Online, Date',
  'Access-Control-Max-Age': '600',
};

/** Answers one request from the table. Never rejects. */
export async function answerRequest(
  routes: RouteTable<RouteHandler>,
  request: IncomingMessage,
  response: ServerResponse,
) {
  // Handed to the handler, so that long work can stop once nobody waits for it. The response also
  // closes after a normal finish, so the signal fires then too.
  const away = new AbortController();
  response.once('close', () => away.abort());
  const answer = await findAnswer(routes, request, away.signal).catch(toAnswer);
  // The client left while the handler ran, so there is nobody to write to.
  if (away.signal.aborted) return;
  const body = answer.json === undefined ? answer.body : JSON.stringify(answer.json);
  // A status from the handler wins. Without one, a handler that returns nothing gives 204, and one
  // that returns an empty list as json gives 200.
  const status = answer.status ?? (body === undefined ? 204 : 200);
  response.writeHead(status, {
    ...CORS_HEADERS,
    // Clients tell by it whether there is a body to read.
    ...(status === 204 ? {} : { 'Content-Length': Buffer.byteLength(body ?? '') }),
    ...(answer.json === undefined ? {} : { 'Content-Type': 'application/json; charset=utf-8' }),
    ...answer.headers,
  });
  response.end(body);
}

async function findAnswer(
  routes: RouteTable<RouteHandler>,
  request: IncomingMessage,
  signal: AbortSignal,
): Promise<RouteAnswer> {
  // A preflight is answered before the table is searched, so it succeeds even for a path that has
  // no route.
  if (request.method === 'OPTIONS') return { status: 204 };
  const url = new URL(request.url ?? '/', 'https://server');
  const found = routes.find(`${request.method} ${url.pathname}`);
  if (!found) throw new RouteRefusal(404, { message: `Nothing answers ${request.method} ${url.pathname}` });

  // The request stream can be read only once. Keeping the promise lets a handler call json() after
  // body(), or either one twice, and get the same bytes.
  let whole: Promise<Buffer> | undefined;
  const body = () => (whole ??= readBody(request));
  const given: RouteRequest = {
    method: request.method as Method,
    path: url.pathname,
    params: found.params,
    query: url.searchParams,
    headers: request.headers,
    remoteAddress: request.socket.remoteAddress ?? '',
    signal,
    body,
    json: async () => {
      const text = (await body()).toString();
      try {
        return JSON.parse(text) as unknown;
      } catch {
        throw new RouteRefusal(400, { message: 'The body is no JSON' });
      }
    },
    form: async () => {
      const headers = { 'Content-Type': request.headers['content-type'] ?? '' };
      try {
        return await new Response(new Uint8Array(await body()), { headers }).formData();
      } catch {
        throw new RouteRefusal(400, { message: 'The body is no form' });
      }
    },
  };
  return (await found.value(given)) ?? {};
}

/**
 * A URIError is what decodeURIComponent throws at a malformed escape such as %zz, so it counts as
 * the client's mistake. Any other error is logged here, and the client learns only that something
 * failed.
 */
function toAnswer(error: unknown): RouteAnswer {
  if (error instanceof RouteRefusal) return { status: error.status, json: error.json };
  if (error instanceof URIError) return { status: 400, json: { message: 'The path is badly encoded' } };
  console.error('practice server:', error);
  return { status: 500, json: { message: 'The practice server failed' } };
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}
