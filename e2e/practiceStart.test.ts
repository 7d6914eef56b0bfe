/*
 * Checks what a client started for practice is given and what it leaves on the disk. The tests
 * share one server and one `client` variable and must run in order: the first replaces the client
 * by a restart, the second quits it, and the third starts another in the same home folder.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type StartedClient, startClient } from './src';

declare const shellApi: ShellApi;

/**
 * Whoever starts another client must assign it here, since the closing hook stops only the one
 * that the variable holds at the end.
 */
let server: PracticeServer;
let client: StartedClient;
beforeAll(async () => {
  server = await startPracticeServer();
  client = await startClient(server, { signedInAs: 'ben' });
});
afterAll(async () => {
  // Either can still be undefined if the setup failed halfway, and the hook must not hide that
  // failure behind its own.
  await client?.stop();
  await server?.close();
});

test('each start hands the page the account as a new profile, and no provided server', async () => {
  // The variable is read at each call, so the same function asks the new client after the restart.
  const read = () => client.page.evaluate(() => [shellApi.configORMA, shellApi.clientSettingsFromShell] as const);
  const [first, provided] = await read();
  const settings = { phoneNumber: 'ben', pswd: 'practice', serverIP: server.host, spostname: 'Ben Okafor' };
  expect(first).toEqual({ settings: { ...settings, objID: expect.any(String) }, keepsDisplayName: true });
  expect(provided).toBeUndefined();
  client = await client.restart();
  const [second] = await read();
  // The rest of the profile could be the same at each start, but its id has to differ for it to
  // count as new.
  expect(second?.settings.objID).not.toBe(first?.settings.objID);
});

test('links are sent to this client until it ends, and all that it keeps lies in a folder of its own', async () => {
  const home = dirname(client.userData);
  const readEntry = () => readFileSync(join(home, 'applications/peloradesktop.desktop'), 'utf8');
  expect(readEntry()).toMatch(/^Exec=.* --practice %u$/m);
  // Quitting rewrites the entry. The second pattern wants `%u` directly after `main.mjs`, so a
  // leftover `--practice` would fail it.
  await client.quit();
  expect(readEntry()).toMatch(/^Exec=.*\/main\.mjs %u$/m);
  // Folders are left out, and only files whose path names PeloraDesktop count. Those below the
  // client's own data folder are expected.
  const strays = readdirSync(home, { recursive: true, withFileTypes: true })
    .filter((found) => found.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter((path) => path.includes('PeloraDesktop') && !path.startsWith(client.userData));
  expect(strays).toEqual([]);
});

test('the menu entry of one that was killed starts the ordinary client, with what the directory system holds', async () => {
  const home = dirname(client.userData);
  // Both files have to be in place before the client starts, since the page is asked for their
  // contents straight after.
  const write = (name: string, text: string) => writeFileSync(join(home, '.qdl', name), text);
  mkdirSync(join(home, '.qdl'), { recursive: true });
  write('vcs_selection.xml', '<VSC_POST><PHONE phoneNumber="1002"/><POST objID="7"/></VSC_POST>');
  write('vcs_address_book.xml', '<VIDEOCONFERENSE_ADDRESS_BOOK/>');
  // No account is passed this time, so the number 1002 and the id 7 can only come from the file
  // written above.
  client = await startClient(server, { home, parameters: ['--practice'] });
  const directory = await client.page.evaluate(() => shellApi.configORMA);
  expect(directory?.settings).toMatchObject({ phoneNumber: '1002', objID: '7' });
});
