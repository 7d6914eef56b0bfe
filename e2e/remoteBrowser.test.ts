import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

import { expect, inject, test } from 'vitest';

import { buildEnvironment } from './globalSetup';
import { actAs, type Person, signIn, startServer } from './src';
import { findScript } from './src/web';

const PATIENCE = { timeout: 60_000 };
const TRANSFERRED = 'The session has been transferred to another administrator';

async function buildPreview(): Promise<string> {
  const folder = join(inject('clientFolder'), 'preview');
  await promisify(execFile)(process.execPath, [findScript('build.mjs')], {
    env: { ...buildEnvironment(folder), VITE_PREVIEW_VERSION: 'true' },
  });
  return folder;
}

const dialog = ({ page }: Person) => page.getByRole('dialog');

/** Clicks on a point of the remote page, which is 1280 by 720, and waits for the red mark that it leaves there. */
async function clicksRemotely(person: Person, x: number, y: number) {
  const video = dialog(person).locator('video').last();
  await expect.poll(() => video.evaluate(({ videoWidth }: HTMLVideoElement) => videoWidth), PATIENCE).toBe(1280);
  const box = (await video.boundingBox())!;
  const scale = Math.min(box.width / 1280, box.height / 720);
  await video.click({ position: { x: box.width / 2 + (x - 640) * scale, y: box.height / 2 + (y - 360) * scale } });
  const readRed = (picture: HTMLVideoElement, [left = 0, top = 0]: number[]) => {
    const context = new OffscreenCanvas(1, 1).getContext('2d')!;
    context.drawImage(picture, left, top, 1, 1, 0, 0, 1, 1);
    return context.getImageData(0, 0, 1, 1).data[0];
  };
  await expect.poll(() => video.evaluate(readRed, [x, y]), PATIENCE).toBeGreaterThan(180);
}

test('in a preview build anna adds a browser and drives it, loses it to clara and takes it back', async () => {
  const clientFolder = await buildPreview();
  const server = await startServer();
  const joinReview = async (login: 'anna' | 'clara') => {
    const person = await signIn(server, login, { clientFolder, parameters: ['pelora://3002'] });
    await person.isInCallWith('3002');
    return person;
  };
  const [anna, clara] = await Promise.all([joinReview('anna'), joinReview('clara')]);
  const panel = anna.page.getByRole('complementary');

  await anna.page
    .getByRole('navigation')
    .getByRole('button', { name: /Participants/ })
    .click();
  await panel.getByRole('button', { name: 'Actions' }).first().click();
  await anna.page.getByText('Add Surfo participant').click();
  await dialog(anna).getByLabel('Link').fill('https://page.example');
  await dialog(anna).getByLabel('Description').fill('The plan');
  await anna.press('Add');
  await panel.getByText('The plan').hover();
  await panel.getByRole('button', { name: 'Remote browser' }).click();
  await clicksRemotely(anna, 900, 500);

  await clara.press('Remote browser');
  await anna.reads(TRANSFERRED);
  await anna.press('Take control');
  await clara.reads(TRANSFERRED);
  await clicksRemotely(anna, 300, 400);

  const moderator = await actAs(server, 'clara');
  await moderator('DELETE', 'v1/participant/3002/surfo-1');
  await Promise.all([anna, clara].map((person) => dialog(person).waitFor({ state: 'detached' })));
});
