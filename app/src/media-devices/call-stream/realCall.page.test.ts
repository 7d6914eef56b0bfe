/*
 * Both tests start the page with hardware that fails it in part, place a call, and change the
 * hardware while the call goes on. The page must recover by itself or after a choice of the user,
 * without a new call. The first judges by the picture that the other side receives, the second by
 * the page's buttons and the devices in use.
 */
import { createCamera } from '@pelora/practice-server/visitor';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { actAs, placeCall, shownMessages, startCallPage } from '../../testing';
import { inventDevices } from '../testing/inventDevices';
import { colorOf } from '../testing/senses';

test('a computer without devices is seen as its avatar, and stops complaining once it has a camera', async () => {
  const devices = await inventDevices([]);
  const { root, server } = await startCallPage();
  const { state } = root.mediaDevicesStore;
  // Keeps every match instead of asking whether there is one, so a complaint shown twice fails the
  // length check below.
  const complaints = () => shownMessages(root).filter((message) => message === 'noAvailableVideoSource');
  const anna = await (await actAs(server, 'anna')).register();
  await anna.call('10001', createCamera('red', 1500));
  await placeCall(root, '10001');
  const [picture] = (await anna.receive('room')).getVideoTracks();
  await expect.poll(() => colorOf(picture), { timeout: 30_000 }).toBe('avatar');

  expect(complaints()).toHaveLength(1);
  devices.plug('Side');
  await expect.poll(() => state.systemDevices.getDevices().video, { timeout: 30_000 }).toHaveLength(1);
  await expect.poll(complaints).toEqual([]);
});

test('who chooses a microphone that another program held at first can mute it and turn it on again', async () => {
  const devices = await inventDevices(['Front', 'Desk', 'Headset']);
  const names = ['Desk', 'Headset'] as const;
  // Occupied before the page starts, so its first attempt already meets busy microphones.
  names.forEach(devices.occupy);
  const { root, show } = await startCallPage();
  show();
  await placeCall(root, '3001');
  const button = (name: string) => page.getByRole('button', { name });
  await expect.element(button('No available microphones')).toBeDisabled();
  names.forEach(devices.repair);

  await button('Audio settings').click();
  await page.getByRole('combobox', { name: 'Mic' }).selectOptions('Headset');
  await button('Mute my audio').click();
  await button('to unmute audio').click();
  await expect.element(button('Mute my audio')).toBeEnabled();
  // Desk is free again too, so its absence here shows that only the chosen microphone was opened.
  await expect.poll(devices.inUse).toEqual(['Front', 'Headset']);
});
