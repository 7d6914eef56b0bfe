import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type StartedClient, startClient } from './src';

declare const shellApi: ShellApi;

let server: PracticeServer;
let client: StartedClient;
beforeAll(async () => {
  server = await startPracticeServer();
  client = await startClient(server, { signedInAs: 'ben' });
});
afterAll(async () => {
  await client?.stop();
  await server?.close();
});

test('each start hands the page the account as a new profile, and no provided server', async () => {
  const read = () => client.page.evaluate(() => [shellApi.configORMA, shellApi.clientSettingsFromShell] as const);
  const [first, provided] = await read();
  const settings = { phoneNumber: 'ben', pswd: 'practice', serverIP: server.host, spostname: 'Ben Okafor' };
  expect(first).toEqual({ settings: { ...settings, objID: expect.any(String) }, keepsDisplayName: true });
  expect(provided).toBeUndefined();
  client = await client.restart();
  const [second] = await read();
  expect(second?.settings.objID).not.toBe(first?.settings.objID);
});

test('links are sent to this client until it ends, and all that it keeps lies in a folder of its own', async () => {
  const home = dirname(client.userData);
  const readEntry = () => readFileSync(join(home, 'applications/peloradesktop.desktop'), 'utf8');
  expect(readEntry()).toMatch(/^Exec=.* --practice %u$/m);
  await client.quit();
  expect(readEntry()).toMatch(/^Exec=.*\/main\.mjs %u$/m);
  const strays = readdirSync(home, { recursive: true, withFileTypes: true })
    .filter((found) => found.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter((path) => path.includes('PeloraDesktop') && !path.startsWith(client.userData));
  expect(strays).toEqual([]);
});
