/*
 * Runs the certificate checks against real HTTPS servers on the loopback address, each with a
 * self-signed certificate made for the run. One certificate is current, one is past its last day,
 * and a third server takes requests without answering. The probe session and the plain handshake
 * must name the same fault for the same certificate.
 */
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';

import { isCancelError } from '@pelora/async';
import { generate } from 'selfsigned';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { NodeProbeSession, readCertificate } from './certificates';

const DAY = 86_400_000;
const servers: Server[] = [];
const urls: Record<'current' | 'expired', string> = { current: '', expired: '' };
let silent: Server;

/**
 * The certificate is valid for the ten days up to `lastDay`: a last day of yesterday gives one
 * that began eleven days ago. With `answers` false a request stays open.
 */
async function startServer(lastDay: Date, answers = true): Promise<Server> {
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }], {
    notBeforeDate: new Date(lastDay.getTime() - 10 * DAY),
    notAfterDate: lastDay,
  });
  const server = createServer({ key, cert }, (request, response) => {
    if (answers) response.writeHead(request.url === '/moved' ? 302 : 404, { Location: '/' }).end();
  });
  servers.push(server);
  // Port 0 lets the system pick a free port, so `addressOf` works only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return server;
}

const addressOf = (server: Server) => `https://127.0.0.1:${(server.address() as AddressInfo).port}`;

beforeAll(async () => {
  const now = Date.now();
  urls.current = addressOf(await startServer(new Date(now + DAY)));
  urls.expired = addressOf(await startServer(new Date(now - DAY)));
  silent = await startServer(new Date(now + DAY), false);
});
afterAll(() => {
  for (const server of servers) {
    server.closeAllConnections();
    server.close();
  }
});

test.each([
  ['current', 'net::ERR_CERT_AUTHORITY_INVALID'],
  // Self-signed as well, but a confirmed certificate must not outlive its last day.
  ['expired', 'net::ERR_CERT_DATE_INVALID'],
] as const)('a %s self-signed certificate is reported and fails the request', async (which, error) => {
  const session = new NodeProbeSession();
  const seen: unknown[] = [];
  session.onCertificate((certificate) => seen.push(certificate));
  await expect(session.request(`${urls[which]}/api`).promise).rejects.toThrow(error);
  const read = await readCertificate(urls[which]);
  // Exactly one report, although the request fails: the session emits the certificate before it
  // rejects.
  expect(seen).toEqual([{ hostname: '127.0.0.1', fingerprint256: read?.fingerprint256, verificationResult: error }]);
  expect(read).toEqual({ fingerprint256: expect.stringMatching(/^([\dA-F]{2}:){31}[\dA-F]{2}$/), verdict: error });
});

test('nobody at the address, and a request given up', async () => {
  const session = new NodeProbeSession();
  await expect(session.request('https://127.0.0.1:1/').promise).rejects.toThrow('net::ERR_CONNECTION_REFUSED');
  expect(await readCertificate('https://127.0.0.1:1/')).toBeUndefined();
  const { promise, abort } = session.request(addressOf(silent));
  // Given up in the same tick, before a handshake could reject the promise with the certificate's
  // fault. The first rejection stands.
  abort();
  await expect(promise).rejects.toSatisfy(isCancelError);
});
