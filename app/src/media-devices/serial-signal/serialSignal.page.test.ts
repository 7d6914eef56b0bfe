/*
 * Checks the whole path from the chosen port to the shell's commands, and that the preferences
 * survive a restart.
 */
import { expect, test } from 'vitest';

import { hangUp, placeCall, startCallPage } from '../../testing';

test('the device at the chosen port goes on and off with a call, and the choice is remembered', async () => {
  const lamp = { path: 'COM3' };
  const page = await startCallPage({ shellApi: { getSerialPorts: async () => [lamp] } });
  const { root, shell } = page;
  const signals = () => [shell.sent('sendPowerOnToSerialPort'), shell.sent('sendPowerOffToSerialPort')];
  root.hardwareNotification.commands.setActivePort(lamp.path);
  root.hardwareNotification.commands.activateHardwareNotification();

  await placeCall(root, '3001');
  // Each entry lists calls with their arguments: `[[lamp]]` is one call with the lamp, and `[[]]`
  // below is one call without arguments.
  expect(signals()).toEqual([[[lamp]], []]);
  await hangUp(root);
  expect(signals()).toEqual([[[lamp]], [[]]]);

  const { state } = (await page.restart()).root.hardwareNotification;
  expect([state.isActiveHardwareNotification, state.selectedActivePort]).toEqual([true, lamp]);
});
