/*
 * Tries what the dial pad does with good and bad input: numbers that cannot be called, a call
 * given up while ringing, single keys, completion from the history and a pasted link.
 */
import { expect, test } from 'vitest';

import { signIn, startServer } from './src';

test('what cannot be called is explained, and the dial pad keeps its text', async () => {
  const server = await startServer();
  const ben = await signIn(server, 'ben');
  for (const [value, explanation] of [
    ['3001@', 'Server URL is invalid'],
    ['1002', "You can't call your own number"],
    ['50486', 'The person you called is not available'],
    ['3001@127.0.0.1:1', 'Failed to connect to server'],
    ['987', 'The person you called is not available'],
  ] as const) {
    await ben.dials(value);
    await ben.reads(explanation);
    await ben.isInNoCall();
    // The text must survive the failure, so that it can be corrected instead of typed again.
    expect(await ben.dialField.inputValue()).toBe(value);
  }
  await ben.hasOpen();
});

test('ben gives up a call that rings, and then calls by the keys and by a pasted link; his history completes a number', async () => {
  const server = await startServer();
  const ben = await signIn(server, 'ben');
  await ben.dials('40001');
  // A bare number is shown with the host of the server added.
  await ben.reads(`Connection to 40001@${server.host}`);
  await ben.hangsUp();
  await ben.hasOpen();

  await ben.dialField.clear();
  for (const key of '3001') await ben.press(key);
  await ben.page.keyboard.press('Enter');
  await ben.isInCallWith('3001');
  await ben.hangsUp();
  await ben.dialField.fill('300');
  // Either count will do, since the number of matching entries is not the point here.
  await ben.reads(/^Call history\s\([12]\)/);
  await ben.dialField.press('Tab');
  await expect.poll(() => ben.dialField.inputValue()).toMatch(/^3001/);

  await ben.dials(`${server.url}/client?conference=3002&pin=4711`);
  await ben.isInCallWith('3002');
});
