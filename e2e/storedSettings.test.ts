import { type PracticeServer, startPracticeServer } from '@pelora/practice-server';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { answerShell, type StartedClient, startClient } from './src';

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

const choose = (theme: string) => client.page.getByLabel('Theme').selectOption(theme);
const expectTheme = async (theme: string) => {
  const { page } = client;
  expect(await page.getByLabel('Theme').inputValue()).toBe(theme);
  expect(await page.locator('html').getAttribute('data-theme')).toBe(theme);
};
/** A crash comes without warning, so the page has to have stored its settings before. */
const waitUntilStored = (theme: string) =>
  client.page.waitForFunction(
    (wanted) => localStorage.getItem('14:appSettingsStore')?.includes(`"themeMode":"${wanted}"`),
    theme,
  );

test('what the user has chosen outlasts a reload, which the page holds until it has cleaned up', async () => {
  await client.page.evaluate(answerShell, {});
  await choose('light');
  const loaded = client.page.waitForEvent('load');
  client.page.reload().catch(() => {}); // refused at first: the shell does it once the page is ready
  await loaded;
  await expectTheme('light');
});

test('it outlasts a crash', async () => {
  await choose('system');
  await waitUntilStored('system');
  const protocol = await client.page.context().newCDPSession(client.page);
  const crashed = client.page.waitForEvent('crash');
  protocol.send('Page.crash').catch(() => {}); // nobody is left to answer
  await crashed;
  client = await client.restart();
  await expectTheme('system');
});

test('it outlasts a window that is closed at once', async () => {
  await choose('light');
  await client.page.close({ runBeforeUnload: true });
  expect(await client.ended).toBe(0);
  client = await client.restart();
  await expectTheme('light');
});

test('it outlasts the end of the session', async () => {
  await choose('dark');
  client = await client.restart();
  await expectTheme('dark');
});
