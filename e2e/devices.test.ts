import { startPracticeServer, type PracticeServer } from '@pelora/practice-server';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { chooseFromAccountMenu, startClient } from './src';

let server: PracticeServer;
beforeAll(async () => {
  server = await startPracticeServer();
});
afterAll(() => server.close());

async function readChoices(page: Page) {
  const record = await page.evaluate(() => localStorage.getItem('14:mediaDevicesPreferences'));
  const { video, audioInput } = JSON.parse(record ?? '{}') as Record<string, object | undefined>;
  return { video, audioInput };
}

/** From the list of notifications, which outlasts a toast and a restart. */
async function readDeviceMessages(page: Page) {
  await chooseFromAccountMenu(page, 'Notifications');
  const messages = page.getByRole('complementary').getByText(/is currently selected/);
  await messages.first().waitFor();
  return messages.allTextContents();
}

test('a new client names its camera and microphone, and after a restart keeps them without a word', async () => {
  let client = await startClient(server, { signedInAs: 'anna' });
  onTestFinished(() => client.stop());
  const told = [expect.stringContaining('Fake Default Audio Input'), expect.stringContaining('fake_device_0')];
  expect(await readDeviceMessages(client.page)).toEqual(expect.arrayContaining(told));
  await expect
    .poll(() => readChoices(client.page), { timeout: 15_000 })
    .toMatchObject({ video: { preferredLabel: 'fake_device_0' } });
  const choices = await readChoices(client.page);

  await client.quit();
  client = await client.restart();
  expect(await readDeviceMessages(client.page)).toHaveLength(2);
  expect(await readChoices(client.page)).toMatchObject(choices);
});

test('without a camera the client says so, and loads all the same', async () => {
  const client = await startClient(server, {
    signedInAs: 'anna',
    switches: ['--use-fake-device-for-media-stream=device-count=0'],
  });
  onTestFinished(() => client.stop());
  await client.page.getByText('No video source').waitFor();
});
