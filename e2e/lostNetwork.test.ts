/*
 * Breaks connections in two degrees and watches a signed-in user and a guest recover. First ben's
 * socket alone is cut, and his call and picture must stay. Then he and the guest lose their media
 * too, until the cut is lifted: ben is brought back into the call by himself, while greta has to
 * join again.
 */
import { expect, test } from 'vitest';

import { actAs, command, followLinkAsGuest, meetIn } from './src';

test('a broken socket disturbs nothing; without a network ben is called in again, and a guest calls again', async () => {
  const { server, ben } = await meetIn('10001', 'ben');
  const greta = await followLinkAsGuest(server, '3001');
  await greta.isInCallWith('3001');
  // A handle stays bound to this very element, where a locator would also find a replacement. Only
  // so can the test tell that the video was not rebuilt.
  const picture = await ben.page.getByTestId('remoteMediaStream').elementHandle();
  await command(server, 'cut/1002');
  // The command is repeated until it answers null, because the client comes back from the cut in
  // its own time.
  await expect.poll(() => command(server, 'notify/1002', { cmd: 'accountChanged' })).toBeNull();
  await ben.seesMovingPicture();
  expect(await picture.evaluate((video) => video.isConnected)).toBe(true);

  // He mutes himself before the loss so that the last line can tell whether this outlives the new
  // call.
  await ben.press(/^Mute my audio/);
  const anna = await actAs(server, 'anna');
  type List = { data: { participants: { number: string; displayName: string }[] } };
  const { participants } = (await anna<List>('GET', 'v1/participants/3001')).data;
  // The guest has no number known beforehand, so it is looked up by display name.
  const guestNumber = participants.find(({ displayName }) => displayName === 'Greta')?.number;
  const cutOff = (body: object) => Promise.all(['1002', guestNumber].map((who) => command(server, `cut/${who}`, body)));
  // Ten minutes are longer than the test waits, so nothing returns until the call with zero
  // seconds below.
  await cutOff({ media: true, seconds: 600 });
  await ben.page.getByTestId('outgoing-call-loader').waitFor();
  await ben.button('End the call').waitFor();
  await greta.isInNoCall();
  await greta.hasOpen();

  await cutOff({ seconds: 0 });
  await greta.joins(`3001@${server.host}`);
  await ben.isInCallWith('10001');
  await ben.seesMovingPicture();
  await ben.hears();
  await ben.button(/to unmute audio/).waitFor();
});
