/*
 * Checks when a tab tells its listener of a changed network, with a box in place of the call. Each
 * `changeNetwork` sends three events, and going offline must bring no news, so it makes two calls
 * at most.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { createTabShellApi } from './createTabShellApi';

test('a tab tells of another network, but of one during a call only after it, and never of none', () => {
  // Not every browser has this object, and the test needs one that does.
  const { connection } = navigator as unknown as { connection: EventTarget };
  const isInCall = observable.box(false);
  const setInCall = (value: boolean) => runInAction(() => isInCall.set(value));
  const sender = { sendSystemNotify: async () => {}, withdrawSystemNotify: () => {} };
  const shellApi = createTabShellApi(sender, () => isInCall.get());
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
  setInCall(true);
  changeNetwork();
  expect(handleChange).toHaveBeenCalledTimes(2);
  // MobX runs its reactions as soon as the value is set, so the two calls held back come at once:
  // 2 + 2 = 4.
  setInCall(false);
  expect(handleChange).toHaveBeenCalledTimes(4);
  setInCall(true);
  changeNetwork();
  // This ends the two that still wait as well, so the end of the call brings nothing and the count
  // stays at 4.
  unsubscribe();
  setInCall(false);
  changeNetwork();
  expect([handleChange.mock.calls.length, handleStatus.mock.calls]).toEqual([4, []]);
});
