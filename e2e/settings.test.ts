import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { expect, onTestFinished, test } from 'vitest';

import { actAs, chooseFromAccountMenu, command, followLinkAsGuest, Person, signIn, startServer } from './src';
import { declineOffersToInvite } from './src/people';
import { seesColour } from './src/sharing';

const PATIENCE = { timeout: 60_000 };

const panelOf = ({ page }: Person) => page.getByRole('complementary');

async function opensSettings(person: Person, section: string, row?: string) {
  await chooseFromAccountMenu(person.page, 'Settings');
  await person.press(section);
  if (row) await panelOf(person).getByRole('listitem').getByText(row, { exact: true }).click();
}

async function flips(person: Person, name: string, checked: boolean) {
  await panelOf(person).getByText(name, { exact: true }).click();
  await panelOf(person).getByRole('checkbox', { name, exact: true, checked }).waitFor({ state: 'attached' });
}

/** Blue, with a magenta left half. */
async function choosesPhotograph({ page }: Person) {
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1920, height: 1080 });
    const pen = canvas.getContext('2d')!;
    Object.assign(pen, { fillStyle: 'blue' }).fillRect(0, 0, 1920, 1080);
    Object.assign(pen, { fillStyle: 'magenta' }).fillRect(0, 0, 960, 1080);
    return canvas.toDataURL();
  });
  const buffer = Buffer.from(address.split(',')[1]!, 'base64');
  await page.locator('input[type="file"]').setInputFiles({ name: 'photo.png', mimeType: 'image/png', buffer });
}

const blockOf = (person: Person, name: string) => panelOf(person).getByRole('group', { name, exact: true });

async function seesRising(person: Person, block: string, figure: string) {
  const row = blockOf(person, block).getByRole('listitem').filter({ hasText: figure });
  const read = async () => Number((await row.innerText()).replace(/\D/g, ''));
  const first = await read();
  await expect.poll(read, PATIENCE).toBeGreaterThan(first);
}

test('a cropped avatar and a new name outlast a quit and reach the room, where user and guest read their statistics', async () => {
  const server = await startServer();
  const before = await signIn(server, 'anna');
  await opensSettings(before, 'User settings');
  await choosesPhotograph(before);
  const dialog = before.page.getByRole('dialog', { name: 'Crop avatar' });
  const frame = dialog.getByRole('group');
  await frame.waitFor();
  await dialog.getByRole('slider').press('End');
  await frame.hover();
  await before.page.mouse.down();
  await before.page.mouse.move(1000, 300, { steps: 5 });
  await before.page.mouse.up();
  await before.press('Save');
  await before.button('Remove avatar').waitFor();
  // A loader at rest is only transparent.
  await panelOf(before).locator('.circular-progress--active').waitFor({ state: 'detached' });
  await panelOf(before).getByRole('listitem').getByText('Display name', { exact: true }).click();
  await panelOf(before).getByRole('textbox').fill('Annika');
  await before.press('Done');
  await before.client.quit();

  const anna = new Person(await before.client.restart());
  onTestFinished(anna.client.stop);
  await anna.page.evaluate(declineOffersToInvite);
  await anna.isRegistered();
  await anna.joins('3001');
  await anna.press('Turn off camera');
  const guest = await followLinkAsGuest(server, '3001');
  await guest.isInCallWith('3001');
  await seesColour(guest, 'remoteMediaStream', 'magenta');
  await seesColour(guest, 'remoteMediaStream', 'blue', false);
  const asAnna = await actAs(server, 'anna');
  expect(JSON.stringify(await asAnna('GET', 'v1/participant/3001/1001'))).toContain('Annika');

  for (const person of [guest, anna]) {
    await person.page.getByTitle('Show Statistics').click();
    await seesRising(person, 'Audio', 'Packets sent');
    await seesRising(person, 'Main video stream', 'Bytes received');
  }
  await guest.client.stop();
  expect(await blockOf(anna, 'Transport').count()).toBe(0);
  await panelOf(anna).getByText('Show all statistics').click();
  await blockOf(anna, 'Transport').getByText('connected').first().waitFor();

  await panelOf(anna).getByRole('button', { name: 'Actions' }).click();
  await anna.page.getByText('Save current statistics').click();
  const { downloads } = anna.client;
  await expect.poll(() => readdirSync(downloads), PATIENCE).toEqual(['statistics.json']);
  const saved = JSON.parse(readFileSync(join(downloads, 'statistics.json'), 'utf8'));
  expect(saved.inbound.video.inboundRtp.packetsReceived).toBeGreaterThan(0);
});

test('a call is answered by itself, muted, and shared content gets its block of figures', async () => {
  const server = await startServer();
  const [anna, ben] = await Promise.all([signIn(server, 'anna'), signIn(server, 'ben')]);
  await opensSettings(ben, 'Other settings', 'Calls');
  await flips(ben, 'Answer calls automatically', true);
  await anna.dials('1002');
  await anna.seesMovingPicture();
  await ben.button(/unmute audio/).waitFor();
  await anna.hangsUp();
  await ben.isInNoCall();

  await opensSettings(ben, 'Device settings', 'Permissions');
  await flips(ben, 'Let moderators turn my camera on and off', true);
  await Promise.all([anna.joins('3001'), ben.joins('3001')]);
  const asAnna = await actAs(server, 'anna');
  const him = { conference: '3001', participants: ['1002'] };
  await asAnna('POST', 'v1/disable_camera', him);
  await ben.button('Turn on camera').waitFor();
  await asAnna('POST', 'v1/enable_camera', him);
  await ben.button('Turn off camera').waitFor();

  await ben.page.getByTitle('Show Statistics').click();
  await command(server, 'present/1001', { isOn: true });
  await seesRising(ben, 'Content video stream', 'Packets received');
});
