import { fileURLToPath } from 'node:url';

import { expect, test } from 'vitest';

import { actAs, command, followLinkAsGuest, meetIn, type Person } from './src';
import { asPresenter, measureTone, seesColour } from './src/sharing';

const CLIP = fileURLToPath(import.meta.resolve('@pelora/practice-server/clip.webm'));
const SECOND_PICTURE = 'remoteContentMediaStream';
const STOPPED_BY_SERVER = /^The demonstration has stopped due to the start/;
const PATIENCE = { timeout: 60_000 };
const LONG = { timeout: 400_000 };

const losesSecondPicture = (person: Person) => person.page.getByTestId(SECOND_PICTURE).waitFor({ state: 'detached' });

test('anna shares a screen, a window and her main video with a guest, who then takes over', LONG, async () => {
  const { server, anna } = await meetIn('3001', 'anna');
  const her = await asPresenter(anna);

  await anna.press('Screen sharing');
  await her.dialog.getByRole('radio', { name: 'Window' }).waitFor();
  expect(await anna.button('Share').isDisabled()).toBe(true);
  await her.dialog.getByRole('radio', { name: 'Entire screen' }).check();
  await her.dialog.getByRole('combobox', { name: 'Resolution' }).selectOption('360p');
  await her.answersPickerWith('cancel');
  await anna.press('Share');
  await expect.poll(her.listRequests, PATIENCE).toHaveLength(1);
  await her.confirm();

  const greta = await followLinkAsGuest(server, '3001');
  await greta.seesMovingPicture(SECOND_PICTURE);
  const height = await greta.page.getByTestId(SECOND_PICTURE).evaluate((video: HTMLVideoElement) => video.videoHeight);
  expect(height).toBeLessThanOrEqual(360);
  await anna.press('Stop screen sharing');
  await Promise.all([losesSecondPicture(greta), her.capturesNothing()]);

  await her.shares('Window');
  await greta.seesMovingPicture(SECOND_PICTURE);
  const limits = { width: { max: 640 }, height: { max: 360 } };
  expect(await her.listRequests()).toMatchObject(
    ['monitor', 'monitor', 'window'].map((displaySurface) => ({
      video: { displaySurface, ...limits },
      selfBrowserSurface: 'exclude',
    })),
  );
  await her.losesSource();
  await anna.reads('Source is not available');
  await losesSecondPicture(greta);

  await her.choose('Entire screen');
  await her.dialog.getByText('Send as main video').click();
  await her.answersPickerWith('magenta');
  await her.confirm();
  await seesColour(greta, 'remoteMediaStream', 'magenta');
  expect(await greta.page.getByTestId(SECOND_PICTURE).count()).toBe(0);
  await anna.press('Stop screen sharing');
  await seesColour(greta, 'remoteMediaStream', 'magenta', false);
  await greta.seesMovingPicture();

  await her.choose('Entire screen');
  await her.dialog.getByText('Send as main video').click();
  await her.confirm();
  await greta.seesMovingPicture(SECOND_PICTURE);
  const guest = await asPresenter(greta);
  await guest.shares();
  await anna.reads(STOPPED_BY_SERVER);
  await Promise.all([her.capturesNothing(), anna.seesMovingPicture(SECOND_PICTURE)]);
  expect(await anna.page.getByText('Source is not available').filter({ visible: true }).count()).toBe(0);

  await command(server, 'info/1001', { kind: 'uselic', headers: { 'x-webrtc-use-license': 'AUDIO' } });
  expect(await anna.button('Screen sharing disabled due to lack of license').isDisabled()).toBe(true);
  await greta.client.quit();
});

test('ben sees and hears the file that anna plays, until a moderator forbids presentations', LONG, async () => {
  const { server, anna, ben } = await meetIn('3001', 'anna', 'ben');
  const her = await asPresenter(anna);
  const moderator = await actAs(server, 'anna');
  const player = anna.page.locator('video[controls]');
  const control = (values: Partial<Pick<HTMLVideoElement, 'currentTime' | 'volume' | 'muted'>>) =>
    player.evaluate((video, given) => void Object.assign(video, given), values);
  // From its beginning each time, so that the file never ends during a look.
  const play = () => control({ currentTime: 1 }).then(() => player.evaluate((video: HTMLVideoElement) => video.play()));
  const tone = () => expect.poll(() => play().then(() => measureTone(ben, 1500)), PATIENCE);

  await anna.press('Screen sharing');
  await anna.press('Video');
  await her.dialog.locator('input[type=file]').setInputFiles(CLIP);
  await her.confirm();
  await seesColour(ben, SECOND_PICTURE, 'blue');
  await ben.seesStillPicture(SECOND_PICTURE);

  await play();
  await ben.seesMovingPicture(SECOND_PICTURE);
  await tone().toBeGreaterThan(-35);
  await control({ volume: 0.1 });
  await tone().toSatisfy((level: number) => level < -38 && level > -55);
  await control({ muted: true });
  await tone().toBeLessThan(-65);
  await ben.hears();
  await control({ muted: false, volume: 1 });

  await play();
  await anna.press('Hide sharing panel');
  await anna.button('Expand sharing panel').waitFor();
  await ben.seesMovingPicture(SECOND_PICTURE);
  await anna.page.keyboard.press('Alt+9');
  await anna.button('Hide sharing panel').waitFor();
  await anna.press('Full Screen');
  await anna.button('Hide sharing panel').waitFor({ state: 'detached' });
  expect(await player.evaluate((video: HTMLVideoElement) => video.paused)).toBe(false);
  await ben.seesMovingPicture(SECOND_PICTURE);

  await control({ currentTime: 19.5 });
  const isAtRest = () => player.evaluate(({ paused, currentTime }: HTMLVideoElement) => paused && currentTime < 0.5);
  await expect.poll(isAtRest, PATIENCE).toBe(true);
  await ben.seesStillPicture(SECOND_PICTURE);

  await moderator('POST', 'v1/disable_mic', { conference: '3001', participants: ['1001'] });
  await anna.reads(/^The sound of the presentation is muted/);
  await moderator('POST', 'v1/disable_presentation', { conference: '3001' });
  await anna.reads(STOPPED_BY_SERVER);
  await Promise.all([losesSecondPicture(ben), player.waitFor({ state: 'detached' })]);
  await anna.noLongerReads(/^The sound of the presentation is muted/);
});
