/*
 * Runs `fetchJson` against a real HTTP server on a loopback port, so that heads, bodies and cut
 * connections behave as on a network. `beforeAll` starts the server and fills `url`. Each test
 * then puts a function in `answer`, either a ready reply or, through `nextRequest`, one that hands
 * over the open response so that the test decides when the answer goes on. Since `answer` is
 * shared, a test must set it before its request arrives, and the tests can't run side by side.
 */
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';

import { fetchJson, hasAborted, hasFailServerError } from './index';

/** The next request is answered so. */
let answer: (response: ServerResponse) => void;
let server: Server;
let url: string;

beforeAll(async () => {
  server = createServer((_, response) => answer(response));
  // Port 0 lets the system choose a free port, so `url` can be built only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
});
afterEach(() => vi.useRealTimers());
afterAll(() => {
  // Some tests leave a response unanswered or half written; `close` alone would wait for those
  // connections.
  server.closeAllConnections();
  server.close();
});

/** Settles when the server has the next request, with its unanswered response. */
const nextRequest = () => new Promise<ServerResponse>((resolve) => (answer = resolve));

test('no answer is kept in the browser’s cache', async () => {
  // The promise's executor runs at once, so `answer` is replaced before the request goes out.
  const request = nextRequest();
  const { promise } = fetchJson(url);
  const response = await request;
  response.end('{}');
  await promise;
  // What a request that passes the cache by says of itself.
  expect(response.req.headers).toMatchObject({ 'cache-control': 'no-cache', pragma: 'no-cache' });
});

const JSON_TYPE = { 'Content-Type': 'application/json' };

// Only a 204, or a 201 that shows no sign of a body, skips the parser. The 201 with a body
// declares a JSON type, which is enough for it to be read.
test.each<[string, (response: ServerResponse) => void, unknown]>([
  ['a body, whatever its type', (response) => response.end('{"a":1}'), { a: 1 }],
  ['204', (response) => response.writeHead(204).end(), { data: undefined }],
  ['201 that says it is empty', (response) => response.writeHead(201, { 'Content-Length': 0 }).end(), {}],
  ['201 with a body', (response) => response.writeHead(201, JSON_TYPE).end('{"a":1}'), { a: 1 }],
])('%s', async (_, reply, json) => {
  answer = reply;
  const result = await fetchJson(url, { method: 'POST' }).promise;
  expect(result).toMatchObject({ json, url, options: { method: 'POST' } });
});

// Below 400 a body that can't be read ends as a network error; an empty 200 is one, since the
// parser gets no text. From 400 on the status decides: a broken body only leaves `json` undefined,
// and 502 falls back to the shared kind.
test.each<[string, (response: ServerResponse) => void, object]>([
  ['200 without a body', (response) => response.end(), { id: 'ID_NETWORK_ERROR', message: 'networkError' }],
  ['200 that is no JSON', (response) => response.end('<html>'), { id: 'ID_NETWORK_ERROR' }],
  ['a connection cut before the head', (response) => response.destroy(), { id: 'ID_NETWORK_ERROR' }],
  [
    'a connection cut within the body',
    (response) => response.writeHead(200).write('{"a":', () => response.destroy()),
    { id: 'ID_NETWORK_ERROR' },
  ],
  [
    '401',
    (response) => response.writeHead(401, JSON_TYPE).end('{"code":"x"}'),
    { id: 'ID_401_ERROR', message: 'notSupported', status: 401, json: { code: 'x' } },
  ],
  [
    '500 with a broken body',
    (response) => response.writeHead(500, { ...JSON_TYPE, 'X-Try': 'later' }).end('{'),
    {
      id: 'ID_500_ERROR',
      message: 'Not supported request',
      json: undefined,
      response: { status: 500, statusText: 'Internal Server Error', headers: { 'x-try': 'later' } },
    },
  ],
  ['a status without a kind of its own', (response) => response.writeHead(502).end(), { id: 'ID_NOT_SUPPORTED_ERROR' }],
])('%s is refused', async (_, reply, error) => {
  answer = reply;
  const options = { headers: { 'X-A': 'b' } };
  await expect(fetchJson(url, options).promise).rejects.toMatchObject({ ...error, url, options });
});

describe('the time limit', () => {
  test('ends a request whose head does not come', async () => {
    // Must come before `fetchJson`, whose limit then runs on the fake clock. Just these two
    // functions are replaced, because the request itself uses a real socket.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const arrived = nextRequest();
    const { promise } = fetchJson(url);
    // Attached before the clock moves, so that the rejection is never unhandled.
    const settled = promise.catch((error: unknown) => error);
    await arrived;
    vi.advanceTimersByTime(10_000);
    expect(await settled).toMatchObject({ id: 'ID_408_ERROR', message: 'timeoutError', status: 408 });
  });

  test('does not cut a slow body', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const headRead = vi.spyOn(globalThis, 'fetch');
    const arrived = nextRequest();
    const { promise } = fetchJson(url, {}, 500);
    const response = await arrived;
    response.writeHead(200).write('{"a":');
    // The spy still calls the real `fetch`; when its result is there, the client has the head and
    // the limit of 500 ms is cleared. Were the clock moved sooner, the request would be cut.
    await headRead.mock.results[0]?.value;
    headRead.mockRestore();
    vi.advanceTimersByTime(60_000);
    response.end('1}');
    expect((await promise).json).toEqual({ a: 1 });
  });
});

describe('abort', () => {
  // The third case is special: reading an error's body swallows its failure, so the request must
  // look at the signal afterwards to report an abort and not a 404.
  test.each([
    ['before the head', () => {}],
    ['within the body', (response: ServerResponse) => response.writeHead(200).write('{')],
    ["within an error's body", (response: ServerResponse) => response.writeHead(404, JSON_TYPE).write('{')],
  ])('%s', async (_, begin) => {
    const headRead = vi.spyOn(globalThis, 'fetch');
    const arrived = nextRequest();
    const { promise, abort } = fetchJson(url);
    const settled = promise.catch((error: unknown) => error);
    const response = await arrived;
    begin(response);
    // Without a head `fetch` would not settle before the abort, and waiting here would hang.
    if (response.headersSent) await headRead.mock.results[0]?.value;
    headRead.mockRestore();
    abort();
    const error = await settled;
    expect(error).toMatchObject({ id: 'ID_ABORT_ERROR', message: 'abortError' });
    // An aborted record has no status, which counts as 0 and so stays below 500.
    expect([hasAborted(error), hasFailServerError(error)]).toEqual([true, false]);
  });

  test('after the answer changes nothing', async () => {
    answer = (response) => response.end('1');
    const { promise, abort } = fetchJson(url);
    await promise;
    abort();
    expect((await promise).json).toBe(1);
  });
});
