/*
 * Lets one guest into the same conference three times, each time by another way out of the waiting
 * room, with `isAdmitted` as the common check. Every round but the last hangs up, so the next
 * begins outside.
 */
import { expect, test } from 'vitest';

import { actAs, followLinkAsGuest, readLog, startServer } from './src';

test('a guest leaves the waiting room by the PIN, by a moderator, or by a number that holds the PIN', async () => {
  const server = await startServer();
  const greta = await followLinkAsGuest(server, '3002');
  const pinField = greta.page.getByRole('textbox', { name: 'PIN code' });
  const isAdmitted = async () => {
    await greta.isInCallWith('3002');
    await pinField.waitFor({ state: 'detached' });
    await greta.seesMovingPicture();
  };

  await pinField.fill('1234');
  await greta.press('Send');
  for (const key of '4711#') await greta.press(key);
  await isAdmitted();
  await greta.hangsUp();

  await greta.dials(`3002@${server.host}`);
  await pinField.waitFor();
  const anna = await actAs(server, 'anna');
  const { purgatory } = await anna<{ purgatory: { number: string }[] }>('GET', 'v1/participants/3002');
  await anna('POST', `v2/conferences/3002/connections/${purgatory[0]?.number}`);
  await isAdmitted();
  await greta.hangsUp();

  await greta.dials(`${server.host}#4711`);
  await isAdmitted();
  await greta.client.quit();
  // Finds 4711 in ` 4711` or `#4711`, but not in `14711` or `:4711`, where it may belong to
  // another number. The second part finds digits sent one by one.
  expect(readLog(greta.client)).not.toMatch(/(?<![\w.:-])4711\b|Signal=\d/);
});
