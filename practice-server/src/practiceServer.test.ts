/*
 * Tries a practice server from outside, over real TLS, HTTP and WebSocket connections. One server
 * is started for the whole file and shared by the tests that merely talk to it, while those that
 * restart or close a server start their own, so the shared one stays usable. Clients are given its
 * certificate as their authority, which keeps certificate checks switched on.
 */
import { createServer } from 'node:http';
import { request } from 'node:https';
import type { AddressInfo } from 'node:net';
import { connect, TLSSocket } from 'node:tls';

import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { WebSocket } from 'ws';

import { answerRequest } from './httpAnswers';
import { type PracticeServer, startPracticeServer } from './practiceServer';
import type { RouteHandler } from './routes';
import { RouteTable } from './routeTable';

let server: PracticeServer;
beforeAll(async () => {
  server = await startPracticeServer();
});
afterAll(() => server.close());

/**
 * Uses the https module because it accepts a certificate authority and shows the peer's
 * certificate. Resolves for any status once the body has ended; only a failed connection rejects.
 */
function ask(method: string, path: string) {
  return new Promise<{ status?: number; headers: Record<string, unknown>; body: string; fingerprint?: string }>(
    (resolve, reject) => {
      const sent = request(`${server.url}${path}`, { method, ca: server.certificate }, (response) => {
        const { socket } = response;
        const fingerprint = socket instanceof TLSSocket ? socket.getPeerCertificate().fingerprint256 : undefined;
        let body = '';
        response.setEncoding('utf8').on('data', (chunk: string) => (body += chunk));
        response.once('end', () =>
          resolve({ status: response.statusCode, headers: response.headers, body, fingerprint }),
        );
      });
      sent.once('error', reject);
      sent.end();
    },
  );
}

test('answers over https with the certificate that it named', async () => {
  const answer = await ask('GET', '/api/v1/address');
  expect(answer.status).toBe(200);
  expect(JSON.parse(answer.body)).toMatchObject({ ip: '127.0.0.1', iceServers: [] });
  expect(answer.headers.date).toBeDefined();
  expect(answer.fingerprint).toBe(server.fingerprint256);
});

test('lets a page of another origin send its headers and read the counters', async () => {
  const { status, headers } = await ask('OPTIONS', '/api/v1/address');
  expect(status).toBe(204);
  expect(headers['access-control-allow-headers']).toContain('Authorization, Content-Type, X-Pelora-Client, X-API-Key');
  expect(headers['access-control-expose-headers']).toContain('X-Total-Count');
});

// The second path does exist for GET. The method is part of what the table is searched by, so a
// wrong one gives 404 and not 405.
test.each([
  ['GET', '/api/v1/nothing', 404],
  ['DELETE', '/api/v1/address', 404],
])('%s %s is refused with %i', async (method, path, status) => {
  expect((await ask(method, path)).status).toBe(status);
});

describe('the SIP socket', () => {
  const open = (protocols: string[]) =>
    new WebSocket(`wss://${server.host}/webrtc/wss/`, protocols, { ca: server.certificate });

  test('answers OPTIONS with 200 and the headers that belong to the request', async () => {
    const socket = open(['sip']);
    await new Promise((resolve) => socket.once('open', resolve));
    // The short header name "f" stands for From in SIP, and the answer has to repeat it as it
    // came. The two empty strings at the end produce the blank line that ends the headers.
    socket.send(
      [
        'OPTIONS sip:ann@127.0.0.1 SIP/2.0',
        'Via: SIP/2.0/WSS client.invalid;branch=z9hG4bK1',
        'f: <sip:ann@127.0.0.1>;tag=a',
        'To: <sip:ann@127.0.0.1>',
        'Call-ID: ping',
        'CSeq: 7 OPTIONS',
        '',
        '',
      ].join('\r\n'),
    );
    const answer = await new Promise<string>((resolve) =>
      socket.once('message', (data: Buffer) => resolve(data.toString())),
    );
    expect(answer).toMatch(/^SIP\/2\.0 200 OK\r\n/);
    // To came without a tag and must return with one, while the other headers come back with the
    // values they were sent with.
    for (const line of [/Via: .*branch=z9hG4bK1\r/, /f: .*;tag=a\r/, /To: .*;tag=\w+\r/, /Call-ID: ping\r/, /CSeq: 7/])
      expect(answer).toMatch(line);
    socket.close();
  });

  test('ends with a client that sends nonsense, and only for that one', async () => {
    // The second client is a bare TLS socket, since a WebSocket client would refuse to send broken
    // frames.
    const [sane, mad] = [open(['sip']), connect({ port: server.port, host: '127.0.0.1', ca: server.certificate })];
    await new Promise((resolve) => sane.once('open', resolve));
    const upgrade = ['Connection: Upgrade', 'Upgrade: websocket', 'Sec-WebSocket-Version: 13'];
    const lines = [
      'Host: practice',
      ...upgrade,
      `Sec-WebSocket-Key: ${'A'.repeat(22)}==`,
      'Sec-WebSocket-Protocol: sip',
    ];
    // Does the WebSocket handshake by hand, so that the server takes what follows for frames.
    mad.write(['GET /webrtc/wss/ HTTP/1.1', ...lines, '', ''].join('\r\n'));
    // The first data is the answer to the handshake. The bytes after it set all reserved bits and
    // an undefined opcode, which ws treats as a protocol error.
    mad.once('data', () => mad.write(Buffer.alloc(4, 0xff)));
    // Only once the bad client is cut off does the state of the other one prove anything.
    await new Promise((resolve) => mad.once('close', resolve));
    expect(sane.readyState).toBe(sane.OPEN);
    sane.close();
  });

  test('refuses a client that speaks no SIP', async () => {
    const socket = open(['chat']);
    const error = await new Promise<Error>((resolve) => socket.once('error', resolve));
    // ws reports an answer other than 101 as an error that has the status in its message.
    expect(error.message).toContain('400');
  });
});

test('is the same to its clients after a restart', async () => {
  const before = await startPracticeServer();
  // The restart closes the first server itself and returns a new object, so only that one needs
  // closing at the end.
  const after = await before.restart();
  expect([after.url, after.fingerprint256]).toEqual([before.url, before.fingerprint256]);
  await after.close();
});

test('an answer without a body says so, whatever its status', async () => {
  // The handler gives a status and nothing else. For 201 the length must then be sent as 0,
  // whereas 204 would go without that header.
  const routes = new RouteTable<RouteHandler>([{ 'POST /thing': () => ({ status: 201 }) }]);
  const plain = createServer((from, to) => void answerRequest(routes, from, to));
  await new Promise<void>((resolve) => plain.listen(0, '127.0.0.1', resolve));
  const answer = await fetch(`http://127.0.0.1:${(plain.address() as AddressInfo).port}/thing`, { method: 'POST' });
  expect([answer.status, answer.headers.get('content-length')]).toEqual([201, '0']);
  // fetch may keep its connection open for reuse, and close() would wait for it.
  plain.closeAllConnections();
  plain.close();
});

test('ends with clients still connected', async () => {
  const short = await startPracticeServer();
  const idle = connect({ port: short.port, host: '127.0.0.1', ca: short.certificate });
  // Without resume() the socket would not read up to its end, and "close" might never come.
  const ended = new Promise((resolve) => idle.resume().once('close', resolve));
  // Waits for the handshake, so that the server surely holds an open connection when it is told to
  // close.
  await new Promise((resolve) => idle.once('secureConnect', resolve));
  await short.close();
  await ended;
});
