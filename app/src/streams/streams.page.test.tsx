/*
 * Drives the list, the player and the moderator's controls in a real browser. Each test starts a
 * page of its own and mixes clicks with direct calls on the stores. Changes are awaited in two
 * places: `when` waits for a store, while `expect.poll` and `expect.element` wait for the page.
 * Lists are put straight into `streamsStore` where their content matters; trouble and settings go
 * through the server.
 */
import { when } from 'mobx';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { openStreamCaptionModal } from '../shared';
import {
  actAs,
  findAccessibilityFaults,
  hangUp,
  placeCall,
  shownMessages,
  startCallPage,
  startQuietPage,
} from '../testing';

/**
 * For steps that depend on the video or the server, which can take longer than the default wait.
 */
const PATIENCE = { timeout: 30_000 };

const button = (name: string) => page.getByRole('button', { name, exact: true });
const openList = () => page.getByTestId('navigation-item-streams').click();
/**
 * Looks the element up anew at each call, so a poll notices when the player is removed or
 * replaced.
 */
const findPlayer = () => document.querySelector('.hls-video-player');

test('the list is searched and paged', async () => {
  const { root } = await startQuietPage({ signedInAs: 'ben' });
  const { streamsStore } = root;
  await when(() => streamsStore.isAvailable);
  const titles = ['Alpha news', 'Beta', 'Gamma', 'Delta', 'Epsilon', 'Zeta', 'Eta News'];
  const common = { preview: '', src: 'hls', time: 0, duration: 0, online: 4 };
  streamsStore.setAvailableAndUpdateStreams(titles.map((id) => ({ ...common, id, number: id, description: id })));
  const cards = page.getByRole('button', { name: /Participants: 4/ });
  const search = page.getByPlaceholder('Search broadcasts');

  await openList();
  // Five of the seven cards come first, and one click on "Show more" brings the other two and
  // removes the button.
  await expect.element(cards).toHaveLength(5);
  await button('Show more').click();
  await expect.element(cards).toHaveLength(7);
  await expect.element(button('Show more')).not.toBeInTheDocument();
  // Capitals find both "Alpha news" and "Eta News", so letter case does not count.
  await search.fill(' NEWS');
  await expect.element(cards).toHaveLength(2);
  await search.fill('omega');
  await expect.element(page.getByText('No items matched your search criteria')).toBeVisible();
  // Clearing the search goes back to five cards, not to the seven that were unfolded before.
  await search.fill('');
  await expect.element(cards).toHaveLength(5);

  streamsStore.setAvailableAndUpdateStreams([]);
  await expect.element(page.getByText('No live broadcasts')).toBeVisible();
  await expect.element(search).toBeDisabled();
});

test('a stream is watched with the sound of the application, until a call starts or it leaves the list', async () => {
  const { root, show } = await startCallPage();
  const { streamsStore } = root;
  await root.application.commands.notifications.removeAll();
  show();
  const watch = async () => {
    await openList();
    await page.getByRole('button', { name: 'Town hall' }).click();
    await expect.poll(findPlayer, PATIENCE).not.toBeNull();
  };

  await watch();
  await when(() => streamsStore.hasEnabledStream());
  await root.appSettingsCommands.muteAudio();
  // The video element itself must be muted, since the command speaks to the application and not to
  // the player.
  await expect.poll(() => findPlayer()?.querySelector('video')?.muted).toBe(true);
  await openList();
  await expect.element(page.getByRole('button', { name: 'Town hall', pressed: true })).toBeVisible();
  await button('Stream resolution').click(PATIENCE);
  await expect.element(page.getByRole('radio', { name: 'Auto' })).toBeChecked();
  expect(await findAccessibilityFaults()).toEqual([]);

  await placeCall(root, '3001');
  // Read once, without a poll: the player must already be gone when `placeCall` resolves.
  expect([findPlayer(), streamsStore.hasEnabledStream()]).toEqual([null, false]);
  await hangUp(root);

  await watch();
  streamsStore.setAvailableAndUpdateStreams([]);
  await expect.poll(findPlayer).toBeNull();
  await expect.element(button('Live')).not.toBeInTheDocument();
});

// The limit is the sum of the three long polls below: 30 + 60 + 60 seconds.
test('after trouble of the network the picture moves on by itself', { timeout: 150_000 }, async () => {
  const { root, server } = await startQuietPage({ signedInAs: 'ben' });
  await when(() => root.streamsStore.isAvailable);
  await root.goToStream('3003');
  // Falls back to 0 while there is no player, so the poll goes on through a replacement instead of
  // throwing.
  const readPosition = () => findPlayer()?.querySelector('video')?.currentTime ?? 0;
  await expect.poll(readPosition, PATIENCE).toBeGreaterThan(0);

  const playlist = '/streams/:conference/:height/index.m3u8';
  await server.command('fail', { path: playlist, status: 500 });
  // Kept to compare by identity: a new player has the same class, so a selector alone could not
  // tell them apart.
  const before = findPlayer();
  // By then the first player has given up.
  await expect.poll(() => findPlayer() !== before, { timeout: 60_000 }).toBe(true);
  await server.command('lift');
  await expect.poll(readPosition, { timeout: 60_000 }).toBeGreaterThan(0);
  // The recovery must also be silent, with no message left on the screen.
  expect(shownMessages(root)).toEqual([]);
});

test('its moderator changes a caption, records and extends it without a call', async () => {
  const { root, server } = await startQuietPage({ signedInAs: 'clara' });
  const { streamsStore, streamParticipantsStore } = root;
  const clara = await actAs(server, 'clara');
  // In seconds, not milliseconds: the conference ends five minutes from now, which gives the
  // moderator something to extend.
  const stopTime = Math.floor(Date.now() / 1000) + 300;
  await clara.ask('PATCH', 'v1/conference/3003', { stopTime, shutdown: true });
  await when(() => streamsStore.isAvailable);
  await root.goToStream('3003');

  await button('extend by 10 minutes').click(PATIENCE);
  await when(() => streamsStore.conferenceSettings.stopTime > stopTime);

  await page.getByTestId('stream-start-recording').click(PATIENCE);
  await expect.element(page.getByTestId('stream-stop-recording'), PATIENCE).toBeVisible();

  // The caption belongs to a participant, so 2004 has to be online before the dialog is opened for
  // that number.
  await when(() => streamParticipantsStore.hasOnline('2004'));
  openStreamCaptionModal('2004');
  await page.getByRole('dialog').getByRole('textbox').fill('Fatima from Sales');
  await button('Save').click();
  await when(() => streamParticipantsStore.getParticipantByNumber('2004')?.watermark === 'Fatima from Sales');

  // Leaving the stream must also empty the list of its participants.
  streamsStore.deactivateStream();
  await expect.poll(() => streamParticipantsStore.allParticipants).toEqual([]);
});
