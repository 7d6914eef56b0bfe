import { expect, test, vi } from 'vitest';

import { createTabShellApi } from './createTabShellApi';

test('a tab tells of another network, but neither during a call nor of none', () => {
  const { connection } = navigator as unknown as { connection: EventTarget };
  let isInCall = false;
  const sender = { sendSystemNotify: async () => {}, withdrawSystemNotify: () => {} };
  const shellApi = createTabShellApi(sender, () => isInCall);
  const handleChange = vi.fn();
  const handleStatus = vi.fn();
  const unsubscribe = shellApi.onChangeNetworkInterfaces(handleChange);
  shellApi.onChangeNetworkOnlineStatus(handleStatus);
  const changeNetwork = () => {
    window.dispatchEvent(new Event('offline'));
    window.dispatchEvent(new Event('online'));
    connection.dispatchEvent(new Event('change'));
  };

  changeNetwork();
  expect(handleChange).toHaveBeenCalledTimes(2);
  isInCall = true;
  changeNetwork();
  isInCall = false;
  unsubscribe();
  changeNetwork();
  expect([handleChange.mock.calls.length, handleStatus.mock.calls]).toEqual([2, []]);
});
