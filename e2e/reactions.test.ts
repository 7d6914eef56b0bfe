/*
 * Sends reactions and requests for the word from ben, and checks them in anna's page and on the
 * server. On the way his sockets are cut, and from then on the test collects the new ones and the
 * secrets in their frames. The later part goes through rooms that answer a request differently,
 * and the end checks that the sockets are closed and the secrets stayed out of the log.
 */
import { expect, test } from 'vitest';

import { actAs, command, meetIn, type Person, readLog } from './src';

const HAND = 'WAVING_HAND';
const RAISE = 'Word request';
const LOWER = 'Cancel a word request';

/** A flight lasts four seconds, so call this before the reaction is sent. */
const seesFlying = ({ page }: Person, name: string, author: string) =>
  page
    .locator('.reaction-container', { has: page.getByAltText(name), hasText: new RegExp(author) })
    .first()
    .waitFor();

test('ben reacts and asks for the word, and anna sees it', async () => {
  const { server, anna, ben } = await meetIn('3001', 'anna', 'ben');
  const moderator = await actAs(server, 'anna');
  // Asks the server and not a page, so it tells whether the hand is really down and not just shown
  // so.
  const isHandUp = async (room: string) => {
    type Found = { data: { participant: { requestWord: boolean } } };
    return (await moderator<Found>('GET', `v1/participant/${room}/1002`)).data.participant.requestWord;
  };
  const pick = (emoji: string) => ben.page.getByRole('group', { name: 'Reactions' }).getByAltText(emoji).click();

  await anna.button(RAISE).waitFor();
  await ben.press('Reactions');
  // Both waits are already running when the emoji is clicked, so the short flight can't pass
  // unseen.
  await Promise.all([seesFlying(ben, 'FIRE', 'You'), seesFlying(anna, 'FIRE', 'Ben Okafor'), pick('🔥')]);

  // His socket breaks, and the next one logs in and subscribes by itself.
  const sockets: { isClosed(): boolean }[] = [];
  const secrets: string[] = [];
  const subscribed = new Promise<void>((resolve) => {
    // Playwright reports a socket when it opens, so the listener has to be in place before the
    // cut. The sockets from before it are not in the collection.
    ben.page.on('websocket', (socket) => {
      if (!socket.url().endsWith('/mservice/ws')) return;
      sockets.push(socket);
      const watch = ({ payload }: { payload: string | Buffer }) => {
        // Takes the bare values out of the frames: from `"sid":"abc"` it keeps `abc`. Both
        // directions are watched, so secrets that are sent and those that are received are kept.
        for (const [, secret] of String(payload).matchAll(/"(?:token|sid|wb_key)":"([^"]+)"/g)) secrets.push(secret!);
        if (String(payload).includes('"subscribe"')) resolve();
      };
      socket.on('framesent', watch).on('framereceived', watch);
    });
  });
  await command(server, 'cut/1002');
  await subscribed;
  // The moderator's answers come over his other socket, which broke too.
  await expect.poll(() => command(server, 'notify/1002', { cmd: 'accountChanged' })).toBeNull();
  await ben.button(RAISE).waitFor();
  await ben.page.keyboard.press('Escape');

  await Promise.all([seesFlying(anna, HAND, 'Ben Okafor'), ben.press(RAISE)]);
  await anna.page.getByRole('navigation').getByText('1', { exact: true }).waitFor();
  await ben.press(LOWER);
  // A trial click waits until the button can be pressed but doesn't press it, so the hand stays
  // down for the check that follows.
  await ben.button(RAISE).click({ trial: true });
  expect(await isHandUp('3001')).toBe(false);

  await ben.page.keyboard.press('Alt+R');
  await ben.button(LOWER).waitFor();
  // The moderator ends the request in two ways: deleting it denies the word, and the PUT below
  // gives the floor. Ben must be told which it was.
  await moderator('DELETE', 'v2/conferences/3001/participations/1002');
  await ben.reads('You have been denied a word request');
  await ben.press(RAISE);
  await ben.button(LOWER).waitFor();
  await moderator('PUT', 'v2/conferences/3001/participations/1002');
  await ben.reads(/^You have been given the floor$/);
  await ben.hangsUp();

  // Here a hand stays up for three seconds.
  await ben.joins('19001');
  // The wait starts together with the press, since the button for lowering stands there only
  // briefly.
  await Promise.all([ben.button(LOWER).waitFor(), ben.press(RAISE)]);
  await ben.button(RAISE).waitFor();
  await expect.poll(() => isHandUp('19001')).toBe(false);
  await ben.hangsUp();

  await ben.joins('60001');
  await ben.button('Sync error').waitFor();
  expect(await ben.button('Sync error').isDisabled()).toBe(true);
  // The button can still be pressed without synchronisation, and the failure is then reported to
  // him.
  await ben.press(RAISE);
  await ben.reads('Failed to request word, try again');
  await ben.hangsUp();

  await moderator('PATCH', 'v1/conference/3001', { allowReactions: false });
  await ben.joins('3001');
  await ben.button(RAISE).waitFor();
  // `count` doesn't wait, so the button for the word is awaited first to be sure that the controls
  // are there.
  expect(await ben.button('Reactions').count()).toBe(0);
  await ben.hangsUp();

  // He has left his last call, so each socket seen since the cut must close, though perhaps a
  // moment later.
  await expect.poll(() => sockets.filter((socket) => !socket.isClosed()).length).toBe(0);
  const log = readLog(ben.client);
  expect(log).toContain('Failed to authorize');
  // Without this an empty collection would let the next check pass without having compared
  // anything.
  expect(secrets.length).toBeGreaterThan(3);
  expect(secrets.filter((secret) => log.includes(secret))).toEqual([]);
});
