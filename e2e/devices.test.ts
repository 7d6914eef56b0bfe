/*
 * Checks which devices a client picks, remembers and holds open, including one without a camera
 * and one hidden in the tray. All tests share one server, started before the first and closed
 * after the last, while every test starts its own clients. What a client has chosen is read from
 * its local storage, and what it has told the user from its notifications.
 */
import { startPracticeServer, type PracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { chooseFromAccountMenu, signIn, startClient } from './src';

declare const shellApi: ShellApi;

let server: PracticeServer;
beforeAll(async () => {
  server = await startPracticeServer();
});
afterAll(() => server.close());

async function readChoices(page: Page) {
  const record = await page.evaluate(() => localStorage.getItem('14:mediaDevicesPreferences'));
  // Without a record both choices are undefined, so a poll can repeat instead of failing on null.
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
  // Reads the variable when the test ends, so it stops the restarted client and not the one that
  // has quit.
  onTestFinished(() => client.stop());
  const told = [expect.stringContaining('Fake Default Audio Input'), expect.stringContaining('fake_device_0')];
  expect(await readDeviceMessages(client.page)).toEqual(expect.arrayContaining(told));
  await expect
    .poll(() => readChoices(client.page), { timeout: 15_000 })
    .toMatchObject({ video: { preferredLabel: 'fake_device_0' } });
  const choices = await readChoices(client.page);

  await client.quit();
  client = await client.restart();
  // Still the two messages from the first start; a repeated announcement would add to them.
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

test('a client that was started hidden, and answers in the tray, is seen and heard', async () => {
  const [anna, ben] = await Promise.all([
    signIn(server, 'anna'),
    signIn(server, 'ben', { parameters: ['--hidden'], isHeadless: true }),
  ]);
  await anna.dials('1002');
  // The ringing brings the window out.
  await ben.page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // The first showing sends the window straight back to the tray, and the next event ends
        // the wait. A hidden event before any showing is ignored.
        let wasShown = false;
        shellApi.onChangeVisibility((isVisible) => {
          if (isVisible && !wasShown) shellApi.sendHideToTray();
          else if (wasShown) resolve();
          // Set after the checks, so that the first showing is still seen as the first.
          wasShown ||= isVisible;
        });
      }),
  );
  await ben.hasOpen();

  // The event is sent directly because an ordinary click waits for a visible, steady button, which
  // a hidden window may not offer.
  await ben.button('Accept').dispatchEvent('click');
  await ben.hasOpen('camera', 'microphone');
  await Promise.all([anna.seesMovingPicture(), anna.hears()]);
  await ben.button('Turn off camera').dispatchEvent('click');
  await anna.seesStillPicture();
  await anna.hangsUp();
  await ben.hasOpen();
});
