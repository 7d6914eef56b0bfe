/*
 * Checks what people in a conference see and hear of each other, how one of them rearranges his
 * pictures, and what the desktop is told during a call. The first two tests start with everybody
 * already in the room; the third signs ben in on a practice desktop and compares its state during
 * and after the call.
 */
import { PracticeDesktop } from '@pelora/desktop/fake';
import { expect, onTestFinished, test } from 'vitest';

import { meetIn, signIn, startServer } from './src';

test('two people see and hear each other, as far as each lets the other', async () => {
  const { anna, ben } = await meetIn('10001', 'anna', 'ben');
  await Promise.all([anna.seesMovingPicture(), ben.seesMovingPicture(), anna.hears(), ben.hears()]);

  // Ben talks on while muted, so anna's silence comes from the muting and not from a pause in his
  // speech.
  await ben.keepsTalking();
  await ben.page.keyboard.press('Alt+A');
  await Promise.all([anna.hearsNothing(), ben.reads('Your microphone is muted')]);
  // Holding the space bar lets a muted speaker be heard, and releasing it mutes him again.
  await ben.page.keyboard.down('Space');
  await anna.hears();
  await ben.page.keyboard.up('Space');
  await anna.hearsNothing();

  await ben.page.getByRole('navigation').getByText('DTMF commands').click();
  for (const key of '123456') await ben.press(key);
  // Ben is still muted, so what anna hears now is the tones. Listening starts together with the
  // key press, since a tone is short.
  await Promise.all([anna.hears(), ben.press('#')]);

  await ben.press('Turn off camera');
  await anna.seesStillPicture();
  await ben.hasOpen('microphone');
  await ben.press('Turn on camera');
  await anna.seesMovingPicture();

  await ben.hangsUp();
  await ben.hasOpen();
});

test('ben arranges his pictures, and the sound plays on', async () => {
  const { ben } = await meetIn('10001', 'ben');
  const { page } = ben;
  const picture = page.getByTestId('remoteMediaStream');
  // His own picture is told apart from the remote one by its lack of a test id.
  const selfView = page.locator('video:not([data-testid])');
  // A video without a box, such as a hidden one, counts as 0 wide.
  const widthOf = async (video: typeof picture) => (await video.boundingBox())?.width ?? 0;

  await ben.seesMovingPicture();
  await page.keyboard.press('Alt+0');
  await selfView.click();
  await expect.poll(async () => (await widthOf(selfView)) >= (await widthOf(picture))).toBe(true);
  await page.keyboard.press('Alt+3');
  await expect.poll(async () => (await widthOf(selfView)) < (await widthOf(picture))).toBe(true);

  // The same keys hide the picture and bring it back; the sound must not stop in between.
  await page.keyboard.press('Alt+1');
  await picture.waitFor({ state: 'hidden' });
  await ben.hears();
  await page.keyboard.press('Alt+1');

  await ben.pressFloating('Enter Picture-in-Picture');
  await ben.reads('Picture-in-picture playback');
  await ben.pressFloating('Exit Picture-in-Picture');
  await picture.waitFor();

  await ben.press('Full Screen');
  await page.getByRole('navigation').waitFor({ state: 'hidden' });
  await ben.seesMovingPicture();
  await ben.hears();
  await page.keyboard.press('Alt+H');
  await selfView.waitFor({ state: 'hidden' });
  await page.keyboard.press('Alt+H');
  await selfView.waitFor();
  await ben.pressFloating('End the call');
  await ben.dialField.waitFor();
  // Ending the call must leave full screen too, which may happen a moment after the dial field
  // returns.
  await page.waitForFunction(() => document.fullscreenElement === null);
});

test.skipIf(!PracticeDesktop.isPossible())('the desktop knows of a call for as long as it lasts', async () => {
  const desktop = await PracticeDesktop.start();
  onTestFinished(() => desktop.stop());
  const ben = await signIn(await startServer(), 'ben', { environment: desktop.environment });
  const readIcon = async () => JSON.stringify(await desktop.readTray('IconPixmap'));
  // Taken before the call as the standard of comparison, so no particular picture has to be known.
  const idleIcon = await readIcon();
  const read = async () => ({
    isKeptAwake: [...desktop.blockers.values()].includes('PeloraDesktop'),
    hasCallIcon: (await readIcon()) !== idleIcon,
  });

  await ben.joins('10001');
  await expect.poll(read).toEqual({ isKeptAwake: true, hasCallIcon: true });
  await ben.hangsUp();
  await expect.poll(read).toEqual({ isKeptAwake: false, hasCallIcon: false });
});
