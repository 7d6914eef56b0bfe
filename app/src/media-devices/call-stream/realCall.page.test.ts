import { createCamera } from '@pelora/practice-server/visitor';
import { expect, test } from 'vitest';

import { actAs, placeCall, shownMessages, startCallPage } from '../../testing';
import { inventDevices } from '../testing/inventDevices';
import { colorOf } from '../testing/senses';

test('a computer without devices is seen as its avatar, and stops complaining once it has a camera', async () => {
  const devices = await inventDevices([]);
  const { root, server } = await startCallPage();
  const { state } = root.mediaDevicesStore;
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
