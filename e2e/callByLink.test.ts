import { readdirSync, readFileSync } from 'node:fs';

import { expect, onTestFinished, test } from 'vitest';

import { actAs, followLinkAsGuest, Person, readLog, signIn, startClient, startServer } from './src';

test('a link leads a new installation into the conference of a self-signed server as a guest, who can leave and come back', async () => {
  const server = await startServer();
  const environment = { PELORA_SERVER_FINGERPRINT: undefined };
  const greta = await followLinkAsGuest(server, '3001', 'Greta', { environment });
  await greta.press('Yes');
  await greta.isInCallWith('3001');
  await greta.seesMovingPicture();
  await greta.hears();
  const ask = await actAs(server, 'anna');
  // Asks the server anew at each call, as polling needs, and searches the answer as text, so the
  // name counts wherever it stands.
  const readList = async () => JSON.stringify(await ask('GET', 'v1/participants/3001'));
  expect(await readList()).toContain('Greta');

  await greta.hangsUp();
  await greta.hasOpen();
  // Waiting until the server has dropped her makes the second dialling a real return, not a
  // leftover of the first call.
  await expect.poll(readList).not.toContain('Greta');
  await greta.dials(await greta.dialField.inputValue());
  await greta.press('Yes');
  await greta.seesMovingPicture();
});

/** The command lines that every user of the computer can read. */
const readCommandLines = () =>
  readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .map((id) => {
      try {
        // Linux separates the arguments with NUL bytes, but one argument stays in one piece, so a
        // search for the whole link works.
        return readFileSync(`/proc/${id}/cmdline`, 'utf8');
      } catch {
        return ''; // it has just ended
      }
    });

test('who gives no name for a link gets the first-run setup, nothing is called, and other users of the computer see no PIN', async () => {
  const server = await startServer();
  const link = `pelora://${server.url}/client?conference=3002&pin=4711`;
  const client = await startClient(server, { parameters: [link] });
  onTestFinished(client.stop);
  expect(readCommandLines().filter((line) => line.includes(link))).toEqual([]);
  const stranger = new Person(client);
  await stranger.press('Cancel');
  await stranger.reads('Connection profile');
  // The cancellation must be in the log first; before that, a log without a call mark would prove
  // nothing.
  await expect.poll(() => readLog(client)).toContain('Cancel wait workspace mode');
  expect(readLog(client)).not.toContain('call mark');
});

test('signed in, a link calls under the account, at the start and in the running client', async () => {
  const server = await startServer();
  const ben = await signIn(server, 'ben', { parameters: ['pelora://3001'] });
  await ben.isInCallWith('3001');
  const ask = await actAs(server, 'anna');
  await ask('GET', 'v1/participant/3001/1002');
  // The optional backslashes accept the quotes both plain and escaped.
  await expect.poll(() => readLog(ben.client)).toMatch(/call mark \\?"first frame\\?" at \d+ ms/);
  await ben.hangsUp();

  await ben.opens('pelora://3003');
  await ben.isInCallWith('3003');
});
