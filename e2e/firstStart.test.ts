import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type StartedClient, startClient } from './src';

let server: PracticeServer;
let client: StartedClient;
beforeAll(async () => {
  server = await startPracticeServer();
  client = await startClient(server);
});
afterAll(async () => {
  await client?.stop();
  await server?.close();
});

test('the client starts, reaches its server through a certificate that nobody else trusts, and ends with its window', async () => {
  const { page, userData, ended } = client;
  await page.getByText(/^Version \d+\.\d+\.\d+$/).waitFor();
  await page.getByText('The server answers').waitFor();
  await page.getByText(server.host).waitFor();

  const readLog = () => readFileSync(join(userData, 'logs/main.log'), 'utf8');
  const marks = [...readLog().matchAll(/start mark "(.+?)"/g)].map(([, name]) => name);
  expect(marks).toEqual(expect.arrayContaining(['shell started', 'first paint', 'first screen']));

  await page.close({ runBeforeUnload: true });
  expect(await ended).toBe(0);
  expect(readLog()).not.toContain('forcing application exit');
});
