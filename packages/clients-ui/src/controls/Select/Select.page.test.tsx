/*
 * Checks in a real browser how a device select behaves while its value matches no option, and that
 * it follows the value once one matches.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { DeviceSelect } from './DeviceSelect';

test('while no device is chosen none is shown, and the first can be chosen', async () => {
  const onChange = vi.fn();
  // Two devices are needed, since `DeviceSelect` is disabled with fewer.
  const items = [
    { deviceId: 'built-in', label: 'Built-in camera' },
    { deviceId: 'usb', label: 'USB camera' },
  ];
  const { update } = mount(<DeviceSelect title="Camera" items={items} selectedId="" onChange={onChange} />);
  const select = page.getByRole('combobox', { name: 'Camera' });
  // An index of -1 means that no option is selected. Were the first one shown instead, choosing it
  // would be no change and report nothing.
  expect(select.element()).toHaveProperty('selectedIndex', -1);
  await select.selectOptions('Built-in camera');
  expect(onChange.mock.calls).toEqual([['built-in']]);
  // The owner has not taken the choice, so it may be made again.
  expect(select.element()).toHaveProperty('selectedIndex', -1);

  update(<DeviceSelect title="Camera" items={items} selectedId="usb" />);
  await expect.element(select).toHaveValue('usb');
});
