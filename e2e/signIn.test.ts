import { readdirSync, readFileSync } from 'node:fs';
import { request } from 'node:https';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';

import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { readLog, reload, type StartedClient, startClient } from './src';

let server: PracticeServer;
let client: StartedClient;
beforeEach(async () => {
  server = await startPracticeServer();
});
afterEach(async () => {
  await client?.stop();
  await server.close();
});

const field = (page: Page, name: string) => page.getByLabel(name, { exact: true });
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function fillSetup(page: Page, login: string, password: string) {
  await field(page, 'Display name').fill('Ben Okafor');
  await page.getByText('Sign in', { exact: true }).click();
  await field(page, 'Number / Login').fill(login);
  await field(page, 'Password').fill(password);
  await press(page, 'Done');
}

const countSignIns = () => readLog(client).split('"sync user profile"').length - 1;
const waitForSignIn = (earlier = 0) => expect.poll(countSignIns, { timeout: 20_000 }).toBeGreaterThan(earlier);

async function restart() {
  await client.quit();
  const earlier = countSignIns();
  client = await client.restart();
  return earlier;
}

function ask<Answer>(method: string, path: string, headers: Record<string, string>, body?: object) {
  return new Promise<Answer>((resolve, reject) => {
    request(server.url + path, { method, headers, ca: server.certificate }, (answer) => {
      json(answer).then((value) => resolve(value as Answer), reject);
    })
      .on('error', reject)
      .end(JSON.stringify(body));
  });
}

test('a self-signed server is used once the user has confirmed it, in later runs too, but not with another certificate', async () => {
  client = await startClient(server, { environment: { PELORA_SERVER_FINGERPRINT: undefined } });
  expect(await field(client.page, 'Server address').inputValue()).toBe(server.host);
  await fillSetup(client.page, 'ben', 'practice');
  await press(client.page, 'No');
  await client.page.getByText('Server certificate trust declined').waitFor();
  await press(client.page, 'Done');
  await press(client.page, 'Yes');
  await waitForSignIn();
  await waitForSignIn(await restart());
  expect(await client.page.getByRole('dialog').count()).toBe(0);

  await server.close();
  server = await startPracticeServer({ port: server.port });
  const earlier = await restart();
  const { page } = client;
  const card = page.getByRole('status').filter({ hasText: 'Connecting to server' });
  await card.getByRole('button', { name: 'Set up connection' }).click();
  expect(countSignIns()).toBe(earlier);
  await press(page, 'Save');
  await press(page, 'Yes');
  await waitForSignIn(earlier);
});

test('no password and no token stands in the clear in any file or on the console', async () => {
  const [password, mistyped] = ['Quokkasprudel', 'Axolotlbrause'];
  const signIn = (username: string, secret: string) =>
    ask<{ token: string }>('POST', '/api/v1/auth/jwt', {}, { username, password: secret }).then(({ token }) => ({
      Authorization: `Bearer ${token}`,
    }));
  const key = await ask<{ secret: string; apiKey: { id: string } }>(
    'POST',
    '/api/v2/apiKeys',
    await signIn('anna', 'practice'),
  );
  const account = { number: '1077', login: 'ida', password };
  await ask('POST', '/api/v1/accounts', { 'X-API-Key': `${key.apiKey.id}.${key.secret}` }, account);
  const self = await ask<{ registrationPassword: string }>('GET', '/api/v2/auth/self', await signIn('ida', password));
  expect(self.registrationPassword).toBeTruthy();

  const lines: string[] = [];
  const listenAndReload = async () => {
    client.page.on('console', (line) => lines.push(line.text()));
    await client.page.evaluate(() => {
      localStorage.setItem('DEBUG', 'true');
      localStorage.setItem('DEBUG_TELVON', '*');
    });
    await reload(client.page);
  };
  client = await startClient(server);
  await listenAndReload();
  await fillSetup(client.page, 'ida', mistyped);
  await client.page.getByText('Password is invalid').waitFor();
  await field(client.page, 'Password').fill(password);
  await press(client.page, 'Done');
  await waitForSignIn();

  // Each start refreshes the token. A server that has forgotten the account then refuses both it and the password.
  await waitForSignIn(await restart());
  const earlier = countSignIns();
  await listenAndReload();
  await waitForSignIn(earlier);
  server = await server.restart();
  await reload(client.page);
  await client.page.getByText('Authorization error').first().waitFor();
  await client.quit();

  const files = readdirSync(client.userData, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));
  // Chromium stores some texts with two bytes for each letter.
  const places = [
    ['console', lines.join('\n')],
    ...files.map((file) => [file, readFileSync(file, 'latin1').replaceAll('\0', '')]),
  ] as [string, string][];
  const secrets = [password, mistyped, self.registrationPassword];
  const hasSecret = (text: string) =>
    secrets.some((secret) => text.includes(secret)) || /eyJ[\w-]{10,}\.eyJ[\w-]{10,}\.[\w-]{10,}/.test(text);
  expect(lines.join()).toContain('applyAuthorizationForProfile');
  expect(places.filter(([, text]) => hasSecret(text)).map(([place]) => place)).toEqual([]);
});
