import { X509Certificate } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import { generate, type SelfsignedOptions } from 'selfsigned';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type StartedClient, startClient } from './src';

declare const shellApi: ShellApi;

const DAY = 86_400_000;
const servers: Server[] = [];
let folder: string;
let practiceServer: PracticeServer;
let client: StartedClient;
/** Host and fingerprint of each server, by what is special about its certificate. */
const hosts = { trusted: '', misnamed: '', expired: '', selfSigned: '', anotherSelfSigned: '' };
const fingerprints = { ...hosts };

async function createCertificate(name: string, options: SelfsignedOptions = {}) {
  const { private: key, cert } = await generate([{ name: 'commonName', value: name }], {
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 2, value: name }] }],
    ...options,
  });
  return { key, cert };
}

beforeAll(async () => {
  const authority = await createCertificate('authority', { extensions: [{ name: 'basicConstraints', cA: true }] });
  const now = Date.now();
  const expired = { notBeforeDate: new Date(now - 2 * DAY), notAfterDate: new Date(now - DAY) };
  const certificates = {
    trusted: await createCertificate('localhost', { ca: authority }),
    misnamed: await createCertificate('elsewhere', { ca: authority }),
    expired: await createCertificate('localhost', { ca: authority, ...expired }),
    selfSigned: await createCertificate('localhost'),
    anotherSelfSigned: await createCertificate('localhost'),
  };
  for (const name of Object.keys(hosts) as (keyof typeof hosts)[]) {
    const server = createServer(certificates[name], (_request, response) =>
      response.writeHead(404, { 'Access-Control-Allow-Origin': '*' }).end(),
    );
    servers.push(server);
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    hosts[name] = `localhost:${(server.address() as AddressInfo).port}`;
    fingerprints[name] = new X509Certificate(certificates[name].cert).fingerprint256;
  }

  folder = mkdtempSync(join(tmpdir(), 'authority-'));
  const file = join(folder, 'authority.pem');
  writeFileSync(file, authority.cert);
  practiceServer = await startPracticeServer();
  client = await startClient(practiceServer, { environment: { NODE_EXTRA_CA_CERTS: file } });
});
afterAll(async () => {
  await client?.stop();
  await practiceServer?.close();
  for (const server of servers) {
    server.closeAllConnections();
    server.close();
  }
  if (folder) rmSync(folder, { recursive: true });
});

test('the page learns which servers to trust, and about which to ask the user', async () => {
  const check = (host: string) =>
    client.page.evaluate(
      (requestUrl) => shellApi.requestServerSslCertificateCheck({ requestUrl }).promise,
      `https://${host}/api/v1/address`,
    );
  const toConfirm = (fingerprint256: string) => ({ status: 'REQUIRES_CONFIRMATION', fingerprint256 });
  expect(await check(hosts.trusted)).toEqual({ status: 'VALID' });
  expect(await check(hosts.misnamed)).toEqual(toConfirm(fingerprints.misnamed));
  expect(await check(hosts.selfSigned)).toEqual(toConfirm(fingerprints.selfSigned));
  expect(await check(hosts.expired)).toEqual({ status: 'REJECTED' });
  expect(await check('localhost:1')).toEqual({ status: 'REJECTED' });
});

test('a server that the user has confirmed is reached, and no other', async () => {
  const { page } = client;
  const confirm = (host: string, fingerprint256: string) =>
    page.evaluate((confirmation) => shellApi.sendCertificateConfirmation(confirmation), {
      origin: host,
      fingerprint256,
      isConfirmed: true,
    });
  const isReached = (host: string) =>
    page.evaluate(
      (url) =>
        fetch(url).then(
          () => true,
          () => false,
        ),
      `https://${host}/`,
    );
  expect(await isReached(hosts.selfSigned)).toBe(false);
  await confirm(hosts.selfSigned, fingerprints.selfSigned);
  await confirm(hosts.anotherSelfSigned, fingerprints.selfSigned);
  await confirm(hosts.expired, fingerprints.expired);
  expect(await isReached(hosts.selfSigned)).toBe(true);
  expect(await isReached(hosts.anotherSelfSigned)).toBe(false);
  expect(await isReached(hosts.expired)).toBe(false);
});
