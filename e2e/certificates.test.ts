/*
 * Checks what the shell tells the page about server certificates, and which servers the page's own
 * requests then reach. The setup starts a local HTTPS server for each kind of certificate, then
 * one client whose Node.js side knows the test authority. The tests share that client, and a
 * confirmation outlives the test that gave it, so their order matters. The local servers all go by
 * `localhost` and differ by port alone.
 */
import { X509Certificate } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer, type Server } from 'node:https';
import { type AddressInfo, createServer as createTcpServer, type Server as TcpServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import { generate, type SelfsignedOptions } from 'selfsigned';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { type StartedClient, startClient } from './src';

declare const shellApi: ShellApi;

const DAY = 86_400_000;
const servers: Server[] = [];
let folder: string;
let practiceServer: PracticeServer;
let client: StartedClient;
/** Host and fingerprint of each server, by what is special about its certificate. */
const hosts = { companyOwn: '', misnamed: '', expired: '', selfSigned: '', anotherSelfSigned: '' };
/**
 * A copy, so that filling in the fingerprints leaves the hosts alone.
 */
const fingerprints = { ...hosts };

/**
 * `options` is spread last, so its `extensions` replace the default subject name instead of adding
 * to it: the authority carries its CA constraint alone. Without `ca` the certificate signs itself.
 * The result fits both `createServer` and the `ca` option of a further certificate.
 */
async function createCertificate(name: string, options: SelfsignedOptions = {}) {
  const { private: key, cert } = await generate([{ name: 'commonName', value: name }], {
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 2, value: name }] }],
    ...options,
  });
  return { key, cert };
}

function answer(_request: IncomingMessage, response: ServerResponse) {
  // `fetch` resolves at any HTTP status, so a 404 is proof enough of contact. Without the origin
  // header the page's cross-origin request would reject even after a good handshake. Closing the
  // connection makes the next request shake hands again.
  response.writeHead(404, { 'Access-Control-Allow-Origin': '*', Connection: 'close' }).end();
}

async function listen(server: TcpServer, port = 0) {
  // Port 0 has the system pick a free one. The result says `localhost`, not the bound address,
  // because that is the name in the certificates.
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return `localhost:${(server.address() as AddressInfo).port}`;
}

beforeAll(async () => {
  const authority = await createCertificate('authority', { extensions: [{ name: 'basicConstraints', cA: true }] });
  const now = Date.now();
  // Valid from two days ago until yesterday, so it has run out whenever the test runs.
  const expired = { notBeforeDate: new Date(now - 2 * DAY), notAfterDate: new Date(now - DAY) };
  const certificates = {
    companyOwn: await createCertificate('localhost', { ca: authority }),
    misnamed: await createCertificate('elsewhere', { ca: authority }),
    expired: await createCertificate('localhost', { ca: authority, ...expired }),
    selfSigned: await createCertificate('localhost'),
    anotherSelfSigned: await createCertificate('localhost'),
  };
  for (const name of Object.keys(hosts) as (keyof typeof hosts)[]) {
    const server = createServer(certificates[name], answer);
    servers.push(server);
    hosts[name] = await listen(server);
    fingerprints[name] = new X509Certificate(certificates[name].cert).fingerprint256;
  }

  folder = mkdtempSync(join(tmpdir(), 'authority-'));
  const file = join(folder, 'authority.pem');
  writeFileSync(file, authority.cert);
  practiceServer = await startPracticeServer();
  // Node.js reads this variable once, as the process starts, so the file has to be written before.
  client = await startClient(practiceServer, { environment: { NODE_EXTRA_CA_CERTS: file } });
});
afterAll(async () => {
  await client?.stop();
  await practiceServer?.close();
  for (const server of servers) {
    // `close()` alone only stops new connections and would wait for those still open.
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
  // Node.js knows the authority here, and the browser doesn't.
  expect(await check(hosts.companyOwn)).toEqual(toConfirm(fingerprints.companyOwn));
  expect(await check(hosts.misnamed)).toEqual(toConfirm(fingerprints.misnamed));
  expect(await check(hosts.selfSigned)).toEqual(toConfirm(fingerprints.selfSigned));
  // No fingerprint comes with this status, so the page has nothing to offer the user for
  // confirmation.
  expect(await check(hosts.expired)).toEqual({ status: 'OUT_OF_DATE' });
  expect(await check('localhost:1')).toEqual({ status: 'REJECTED' });
});

/**
 * `origin` takes host and port without a scheme. With `isConfirmed` false the call withdraws the
 * trust.
 */
const confirm = (origin: string, fingerprint256: string, isConfirmed = true) =>
  client.page.evaluate((pair) => shellApi.sendCertificateConfirmation(pair), { origin, fingerprint256, isConfirmed });

const isReached = (host: string) =>
  client.page.evaluate(
    (url) =>
      fetch(url).then(
        () => true,
        () => false,
      ),
    `https://${host}/`,
  );

test('a server that the user has confirmed is reached, and no other', async () => {
  expect(await isReached(hosts.selfSigned)).toBe(false);
  // The second pair names one server with another's fingerprint, so trust must hang on both
  // together. The third has the right fingerprint, yet an expired certificate stays refused.
  await Promise.all([
    confirm(hosts.selfSigned, fingerprints.selfSigned),
    confirm(hosts.anotherSelfSigned, fingerprints.selfSigned),
    confirm(hosts.expired, fingerprints.expired),
  ]);
  const reached = await Promise.all([hosts.selfSigned, hosts.anotherSelfSigned, hosts.expired].map(isReached));
  expect(reached).toEqual([true, false, false]);
});

test('an impostor who shows the shell the true certificate and the browser his own hears nothing', async () => {
  // Under one name the two would make a broken chain, which the browser refuses whatever the shell says.
  const [genuine, forged] = await Promise.all([createCertificate('localhost'), createCertificate('impostor')]);
  const { fingerprint256 } = new X509Certificate(genuine.cert);
  const heard: unknown[] = [];
  // Runs only once a TLS handshake is complete, so an empty `heard` means that the browser broke
  // off before it sent any request.
  const listenIn = (request: IncomingMessage) => {
    heard.push(request.url);
    request.socket.destroy();
  };
  // He adds the true certificate to his chain, which takes no key.
  const impostor = createServer({ key: forged.key, cert: `${forged.cert}\n${genuine.cert}` }, listenIn);
  // A WebSocket's opening request raises "upgrade" and not "request", so it needs a listener of
  // its own.
  impostor.on('upgrade', listenIn);
  const server = createServer(genuine, answer);
  let isIntercepting = true;
  let intercepted = 0;
  const network = createTcpServer((socket) => {
    socket
      .on('error', () => {})
      .once('readable', () => {
        // Reading takes the first bytes off the socket, and `unshift` puts them back, since the
        // TLS server needs the handshake from its beginning. At a connection that ends without
        // data, "readable" fires too and `read()` gives null.
        const hello = socket.read() as Buffer | null;
        if (!hello) return;
        socket.unshift(hello);
        // The browser gives itself away by the protocols that it offers.
        const isIntercepted = isIntercepting && hello.includes('http/1.1');
        if (isIntercepted) intercepted += 1;
        // Hands over the raw socket as if the chosen server had accepted it; neither server
        // listens on a port itself.
        (isIntercepted ? impostor : server).emit('connection', socket);
      });
  });
  onTestFinished(() => void network.close());
  const host = await listen(network);

  await confirm(host, fingerprint256);
  const check = (requestUrl: string) => shellApi.requestServerSslCertificateCheck({ requestUrl }).promise;
  expect(await client.page.evaluate(check, `https://${host}/`)).toMatchObject({ fingerprint256 });
  await sendEveryWay(host);
  // Nothing heard would also be the result if no connection had come his way, so the count is
  // checked along with it.
  expect([intercepted > 0, heard]).toEqual([true, []]);

  // Nor does he get through once the browser has met the true server.
  isIntercepting = false;
  await confirm(host, fingerprint256);
  expect(await isReached(host)).toBe(true);
  isIntercepting = true;
  intercepted = 0;
  await sendEveryWay(host);
  expect([intercepted > 0, heard]).toEqual([true, []]);
});

/** A request and a socket, from the page and from a worker. */
function sendEveryWay(to: string) {
  return client.page.evaluate(async (address) => {
    // Also travels to the worker as source text, so it may use nothing but its parameter and
    // globals. Failures are expected here, and `allSettled` keeps them from rejecting.
    const send = (host: string) =>
      Promise.allSettled([
        fetch(`https://${host}/login`, { method: 'POST', body: 'secret' }),
        new Promise((resolve) => new WebSocket(`wss://${host}/socket`).addEventListener('close', resolve)),
      ]);
    const program = `(${send.toString()})('${address}').then(() => postMessage(0))`;
    const worker = new Worker(URL.createObjectURL(new Blob([program])));
    await Promise.all([send(address), new Promise((resolve) => worker.addEventListener('message', resolve))]);
  }, to);
}

test('a server that was away when it was confirmed is reached once it is back, and not in the next run', async () => {
  const certificate = await createCertificate('localhost');
  const server = createServer(certificate, answer);
  servers.push(server);
  const host = await listen(server);
  await once(server.close(), 'close');
  await confirm(host, new X509Certificate(certificate.cert).fingerprint256);
  // Takes the port back out of the host: the confirmation was given for that very port, so a fresh
  // one would not do.
  await listen(server, Number(new URL(`https://${host}`).port));
  // The request that finds it back is lost.
  await isReached(host);
  expect(await isReached(host)).toBe(true);

  // Reassigned so that the cleanup at the end stops the client that is running then.
  client = await client.restart();
  expect(await isReached(host)).toBe(false);
});

test('the practice server stays within reach whatever the page withdraws', async () => {
  await confirm(practiceServer.host, practiceServer.fingerprint256, false);
  // A new connection, so that its certificate is decided on.
  practiceServer = await practiceServer.restart();
  expect(await isReached(practiceServer.host)).toBe(true);
});
