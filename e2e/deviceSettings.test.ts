/*
 * Steers ben's camera, switches interpreter channels and sets a video background, all within one
 * call between ben and clara. Camera values are read from the live track, sound from what ben
 * hears, and the background from the picture that clara receives. The channel steps depend on
 * their order, because each one starts from where the last left both people.
 */
import { expect, test } from 'vitest';

import { meetIn, type Person } from './src';

const PATIENCE = { timeout: 60_000 };

/** Of the newest live track: an older one goes on reporting the position at which it found the camera. */
const readCamera = ({ page }: Person) =>
  page.evaluate(() => {
    const { deviceTracks } = globalThis as unknown as { deviceTracks: MediaStreamTrack[] };
    // Gives undefined while no video track is live, so a poll goes on trying.
    return deviceTracks.findLast(({ kind, readyState }) => kind === 'video' && readyState === 'live')?.getSettings();
  });

/** The invented camera is green, and the fireplace red and brown. */
function isFirstTileWarm(video: HTMLVideoElement): boolean {
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  // Squeezes the top left quarter into a single pixel: of a 640 by 360 picture, the first 320 by
  // 180.
  pen.drawImage(video, 0, 0, video.videoWidth / 2, video.videoHeight / 2, 0, 0, 1, 1);
  const [red = 0, green = 0] = pen.getImageData(0, 0, 1, 1).data;
  return red > green;
}

test('a camera is steered and gets a background during a call, and only who picks her language hears the interpreter', async () => {
  const { ben, clara } = await meetIn('3001', 'ben', 'clara');

  await ben.press('Video settings');
  await ben.reads('Blur background');
  await ben.page.getByText('Video settings...').click();
  await ben.page.getByRole('radio', { name: '360p' }).click();
  const preview = ben.page.getByRole('complementary').locator('video');
  await expect.poll(() => preview.evaluate((video: HTMLVideoElement) => video.videoWidth), PATIENCE).toBe(640);
  await ben.press('Extended settings');
  const dialog = ben.page.getByRole('dialog');
  await dialog.getByRole('slider', { name: 'Zoom' }).press('End');
  await ben.press('Up + Left');
  // End moves the zoom to its maximum of 400, and one press on the diagonal moves pan and tilt by
  // one step each, from 100 to 101.
  await expect.poll(() => readCamera(ben), PATIENCE).toMatchObject({ zoom: 400, pan: 101, tilt: 101 });
  // The camera stays there for the call, which is where the next opening finds it.
  await ben.page.keyboard.press('Escape');
  await ben.noLongerReads('Pan/tilt/zoom');
  await ben.press('Extended settings');
  expect(await dialog.getByRole('slider', { name: 'Zoom' }).getAttribute('aria-valuenow')).toBe('400');
  await ben.button('Reset').last().click();
  await expect.poll(() => readCamera(ben), PATIENCE).toMatchObject({ zoom: 100, pan: 100, tilt: 100 });
  await ben.page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });

  // She begins on the floor, with her settings open.
  await ben.hears();
  await clara.page.getByRole('combobox', { name: 'Translation direction 1' }).selectOption('DE - Deutsch');
  await clara.press('DE');
  // Clara now speaks on the German channel while ben still listens to the floor.
  await ben.hearsNothing();
  await ben.press('Audio channels settings');
  await ben.page.getByRole('listitem').getByText('Deutsch').click();
  await ben.hears();
  // Her second press takes her back to the floor, so ben, who stays with German, loses her again.
  await clara.press('DE');
  await ben.hearsNothing();

  await ben.page.getByText('Video background').click();
  await ben.page.getByRole('radio', { name: 'Video background 3' }).click();
  const room = clara.page.getByTestId('remoteMediaStream');
  await expect.poll(() => room.evaluate(isFirstTileWarm), PATIENCE).toBe(true);
});
