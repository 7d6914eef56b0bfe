/*
 * Runs the update client against a local HTTPS server whose certificate is generated at the start.
 * Server and folder are shared by all tests, while `release`, the content of the feed, is reset
 * before each and may be replaced before a check. The usual path is a check, a download and then
 * `quitAndInstall`, each relying on what the one before stored in the client. The installer is a
 * mock, so nothing is really started.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, existsSync } from 'node:fs';
import { createServer, type Server } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { FakePlatform } from '@pelora/desktop/fake';
import { generate } from 'selfsigned';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';

import { FeedUpdateClient } from './FeedUpdateClient';

/**
 * Larger than a single TLS record, so the digest and the progress are put together from several
 * pieces.
 */
const INSTALLER = Buffer.alloc(300_000, 'installer');
const digest = createHash('sha512').update(INSTALLER).digest('hex');

let server: Server;
let feedURL: string;
let ca: string;
let folder: string;
/** What the feed says. */
let release: unknown;

beforeAll(async () => {
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'feed' }], {
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 7, ip: '127.0.0.1' }] }],
  });
  // The certificate is self-signed and therefore serves as its own authority.
  ca = cert;
  // The `endless` file announces 100 bytes but sends 10 and never ends, which holds a download at
  // 10 percent.
  server = createServer({ key, cert }, ({ url }, response) => {
    if (url === '/feed/windows.json') response.end(JSON.stringify(release));
    else if (url === '/feed/files/setup.exe') response.setHeader('Content-Length', INSTALLER.length).end(INSTALLER);
    else if (url === '/feed/files/endless') response.setHeader('Content-Length', 100).write('0123456789');
    else response.writeHead(404).end();
  });
  // Both ends of a connection live in this process. Unless the server's end is released, the last
  // test would find it among the active resources and blame the client.
  server.on('secureConnection', (socket) => socket.unref());
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  feedURL = `https://127.0.0.1:${(server.address() as AddressInfo).port}/feed`;
  folder = mkdtempSync(join(tmpdir(), 'update-'));
});
afterAll(() => {
  // `close` by itself does not cut a response in progress, such as the endless one.
  server.closeAllConnections();
  server.close();
  rmSync(folder, { recursive: true, force: true });
});
beforeEach(() => {
  // Newer than 4.9.0 by number, although it would sort before it as text.
  release = { version: '4.10.0', file: 'files/setup.exe', sha512: digest };
});

function createClient(version = '4.9.0', trusted: string | undefined = ca) {
  const { application } = new FakePlatform();
  const startInstaller = vi.fn<(path: string) => void>();
  const client = new FeedUpdateClient({
    application,
    version,
    folder,
    system: 'win32',
    ca: trusted,
    startInstaller,
  });
  const events: string[] = [];
  const percents: number[] = [];
  // Listening to `error` matters beyond the record: an emitter without such a listener throws when
  // it emits one.
  for (const name of ['update-available', 'update-not-available', 'error'] as const)
    client.on(name, () => events.push(name));
  client.on('download-progress', ({ percent }) => percents.push(percent));
  // Given without a closing slash, which the client adds; otherwise `files/setup.exe` would
  // resolve to `/files/setup.exe` and not below `/feed/`.
  client.setFeedURL(feedURL);
  return { application, client, startInstaller, events, percents };
}

test('a newer version is fetched, and installed once the client has ended', async () => {
  const { application, client, startInstaller, events, percents } = createClient();
  await client.checkForUpdates();
  await client.downloadUpdate();
  expect([events, percents.at(-1)]).toEqual([['update-available'], 100]);

  // Only registers for the end of the application, so the installer must not start before `exit`.
  client.quitAndInstall();
  expect(startInstaller).not.toHaveBeenCalled();
  application.exit(0);
  const [path = ''] = startInstaller.mock.calls[0] ?? [];
  expect(readFileSync(path).equals(INSTALLER)).toBe(true);
});

test('the running version or an older one is no update', async () => {
  const { client, events } = createClient('4.10.0');
  await client.checkForUpdates();
  expect(events).toEqual(['update-not-available']);
  await expect(client.downloadUpdate()).rejects.toThrow('No update was found');
});

test('what differs from the announced installer is never installed', async () => {
  // No hexadecimal digit is an x, so the digest is wrong whatever its first digit was.
  release = { version: '4.10.0', file: 'files/setup.exe', sha512: digest.replace(/^./, 'x') };
  const { client } = createClient();
  await client.checkForUpdates();
  await expect(client.downloadUpdate()).rejects.toThrow('not the one');
  expect(() => client.quitAndInstall()).toThrow('No update was downloaded');
  expect(existsSync(join(folder, 'update.exe'))).toBe(false);
});

test('only a feed that proves who it is counts', async () => {
  expect(() => createClient().client.setFeedURL('http://127.0.0.1/feed')).toThrow('https');
  const { client, events } = createClient('4.9.0', '');
  await expect(client.checkForUpdates()).rejects.toThrow('self-signed');
  expect(events).toEqual(['error']);
});

test('a feed that makes no sense is an error', async () => {
  release = { version: '4.10.0' };
  await expect(createClient().client.checkForUpdates()).rejects.toThrow('not understood');
});

test('a client that quits does not wait for its download', async () => {
  release = { version: '4.10.0', file: 'files/endless', sha512: digest };
  const { client } = createClient();
  await client.checkForUpdates();
  // Listens before the download starts, so the first progress event cannot slip by.
  const begun = once(client, 'download-progress');
  const download = client.downloadUpdate();
  await begun;
  // Lists what keeps the process alive. The open download must not be in it, since the client
  // releases its socket.
  expect(process.getActiveResourcesInfo()).not.toContain('TCPSocketWrap');
  // Cuts the stalled response, without which the download would stay pending here.
  server.closeAllConnections();
  await expect(download).rejects.toThrow('aborted');
});
