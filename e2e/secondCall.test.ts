import { test } from 'vitest';

import { followLinkAsGuest, meetIn, signIn, startServer } from './src';

const QUESTION = 'End the ongoing call?';

test('ben is asked before a number, a link or a caller takes the place of his call', async () => {
  const { server, ben } = await meetIn('3001', 'ben');
  await ben.dials('10001');
  await ben.reads(QUESTION);
  await ben.press('No');
  await ben.noLongerReads(QUESTION);
  await ben.isInCallWith('3001');
  await ben.seesMovingPicture();

  // Nobody answers there.
  await ben.dials('40001');
  await ben.press('Yes');
  await ben.reads(`Connection to 40001@${server.host}`);
  await ben.opens('pelora://10001');
  await ben.press('Yes');
  await ben.isInCallWith('10001');

  const anna = await signIn(server, 'anna');
  await anna.dials('1002');
  await ben.reads('End the current call and accept the incoming one?');
  await ben.press('Accept');
  await anna.seesMovingPicture();
  await ben.seesMovingPicture();
  await anna.hangsUp();
  await ben.isInNoCall();
});

test('a guest follows a second link', async () => {
  const server = await startServer();
  const greta = await followLinkAsGuest(server, '3001');
  await greta.isInCallWith('3001');
  await greta.opens(`pelora://${server.url}/client?conference=10001`);
  await greta.reads(QUESTION);
  await greta.press('Yes');
  await greta.isInCallWith('10001');
  await greta.seesMovingPicture();
});
