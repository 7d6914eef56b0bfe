/*
 * Plays one long scene between two people: ben watches, pauses and changes webcasts, then clara
 * moderates the one he sees, gives him the floor and sends him back, until both leave. The helpers
 * take a person and look up elements in that person's page at the time of the call. Each step
 * starts from the state that the one before has left, so they can't be reordered. Whether a
 * picture is seen is decided by `glance`, which is polled inside the page.
 */
import { expect, test } from 'vitest';

import { type Person, signIn, startServer } from './src';
import { glance } from './src/senses';

const PATIENCE = { timeout: 60_000 };

const videoOf = ({ page }: Person) => page.locator('.hls-video-player video');
const cardOf = ({ page }: Person, title: string) => page.getByRole('button', { name: title });
/**
 * Finds a group by its name and the count at its end, as in `Spectators (1)`. The name goes into
 * the pattern as it is, so it must not hold characters that are special there.
 */
const rowOf = ({ page }: Person, group: string, name: string) =>
  page
    .getByRole('group', { name: new RegExp(`^${group}.* \\(\\d+\\)$`) })
    .getByRole('listitem')
    .filter({ hasText: name });
/**
 * An item that is already current isn't clicked, so asking for an open view leaves it alone.
 */
const opens = ({ page }: Person, item: string) =>
  page.getByTestId(`navigation-item-${item}`).evaluate((element: HTMLElement) => {
    if (!element.ariaCurrent) element.click();
  });
const sees = (person: Person, what: Awaited<ReturnType<typeof glance>>) =>
  expect.poll(() => videoOf(person).evaluate(glance), PATIENCE).toBe(what);
const isLive = ({ page }: Person, pressed: boolean) => page.getByRole('button', { name: 'Live', pressed }).waitFor();
const seesFlying = ({ page }: Person, author: string) =>
  page.locator('.reaction-container', { hasText: author }).first().waitFor();
/**
 * `behind` is in seconds: a duration of 100 and a position of 94 give 6.
 */
const readVideo = (person: Person) =>
  videoOf(person).evaluate((video: HTMLVideoElement) => ({
    height: video.videoHeight,
    behind: video.duration - video.currentTime,
  }));

async function watches(person: Person, title: string) {
  await opens(person, 'streams');
  await cardOf(person, title).click();
  await sees(person, 'a moving picture');
}

test('ben watches a webcast that clara moderates', { timeout: 300_000 }, async () => {
  const server = await startServer();
  const [ben, clara] = await Promise.all([signIn(server, 'ben'), signIn(server, 'clara')]);
  const roomSockets: { isClosed(): boolean }[] = [];
  // Sockets opened during sign-in came before this listener and aren't collected; what counts are
  // those opened from here on.
  for (const { page } of [ben, clara])
    page.on('websocket', (socket) => socket.url().endsWith('/mservice/ws') && roomSockets.push(socket));

  await opens(ben, 'streams');
  const preview = cardOf(ben, 'Town hall').locator('img');
  // `naturalWidth` is 0 until the image has loaded, so it is polled.
  await expect.poll(() => preview.evaluate((image: HTMLImageElement) => image.naturalWidth), PATIENCE).toBe(320);
  await watches(ben, 'Town hall');
  await isLive(ben, true);
  expect((await readVideo(ben)).behind).toBeLessThan(10);
  await ben.reads(/^Now watching: \d.*The broadcast began on/);
  expect(await ben.button('Back').isDisabled()).toBe(true);

  await ben.press('Pause');
  await sees(ben, 'nothing');
  await isLive(ben, false);
  await ben.press('Live');
  await sees(ben, 'a moving picture');
  await isLive(ben, true);
  const slider = ben.page.getByRole('slider', { name: /position/i });
  // Going back in time is enough to release `Live`, without a pause.
  await slider.press('ArrowLeft');
  await slider.press('ArrowLeft');
  await isLive(ben, false);
  await ben.press('Live');
  await isLive(ben, true);

  // The lowest level has 180 lines, and isn't offered.
  await ben.press('Stream resolution');
  // `videoHeight` is that of the picture being played, so the poll ends only when the chosen level
  // has really arrived.
  for (const height of [240, 360]) {
    await ben.page.getByRole('radio', { name: `${height}p` }).check();
    await expect.poll(async () => (await readVideo(ben)).height, PATIENCE).toBe(height);
  }
  await sees(ben, 'a moving picture');
  await ben.page.keyboard.press('Escape');

  await ben.press('Next');
  await ben.reads('Product news');
  await sees(ben, 'a moving picture');
  // The order is Town hall, Product news, Faulty encoder. The stream that fails must not block the
  // way: two steps back lead to a moving picture again.
  await ben.press('Next');
  const error = /^Media error occurred during Faulty encoder stream playback/;
  await ben.reads(error);
  await ben.press('Back');
  await ben.noLongerReads(error);
  await ben.press('Back');
  await sees(ben, 'a moving picture');

  // Clara moderates without a call.
  await watches(clara, 'Town hall');
  await opens(clara, 'stream-participants');
  // 1002 is ben's number, by which clara's lists show him.
  await rowOf(clara, 'Spectators', '1002').waitFor();
  await clara.page.getByTestId('stream-start-recording').waitFor();
  expect(await ben.page.getByTestId('stream-start-recording').count()).toBe(0);
  await ben.page.getByTestId('stream-copy-link').waitFor();

  await Promise.all([opens(clara, 'stream-chat'), opens(ben, 'stream-chat')]);
  await ben.reads('Chat is disabled by the conference administrator');
  await clara.press('Enable');
  for (const [writer, reader, text] of [
    [clara, ben, 'Any questions?'],
    [ben, clara, 'Yes, one'],
  ] as const) {
    await writer.page.getByPlaceholder('Your message...').fill(text);
    await writer.page.getByPlaceholder('Your message...').press('Enter');
    await reader.page.getByTestId('stream-chat-panel').getByText(text, { exact: true }).waitFor();
  }

  // Only its moderators see reactions over a stream.
  await clara.press('Reactions');
  // The wait starts along with the click, since a reaction that soon flies away could be missed by
  // a later one.
  await Promise.all([
    seesFlying(clara, 'You'),
    clara.page.getByRole('group', { name: 'Reactions' }).getByAltText('🔥').click(),
  ]);
  await clara.page.keyboard.press('Escape');

  await Promise.all([seesFlying(clara, 'Ben Okafor'), ben.press('Word request')]);
  await clara.press('Go to list');
  // Having the floor makes ben a participant: the call takes the place of the video, and he moves
  // from one group of clara's list to another.
  await rowOf(clara, 'Raised hand', '1002').getByRole('button', { name: 'Give the floor' }).click();
  await ben.isInCallWith('3003');
  await videoOf(ben).waitFor({ state: 'detached' });

  await rowOf(clara, 'Participate in the conference', '1002').getByRole('button', { name: 'Actions' }).click();
  await clara.page.getByText('Move to stream', { exact: true }).click();
  await sees(ben, 'a moving picture');
  await ben.noLongerReads(/^Currently connected to/);
  await rowOf(clara, 'Spectators', '1002').waitFor();

  for (const person of [ben, clara]) {
    await person.press('End the call');
    await videoOf(person).waitFor({ state: 'detached' });
    await person.page.getByTestId('navigation-item-stream-chat').waitFor({ state: 'detached' });
  }
  // Without this, the zero below would also be reached if the listener had never caught a socket.
  expect(roomSockets.length).toBeGreaterThan(1);
  await expect.poll(() => roomSockets.filter((socket) => !socket.isClosed()).length, PATIENCE).toBe(0);
});
