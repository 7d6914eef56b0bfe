/*
 * Lets two hang-ups fail and checks that the second is still tried, while the error of the first
 * is the one that is thrown.
 */
import { expect, test, vi } from 'vitest';

import { hangUpAllCalls } from './hangUpAllCalls';

test('a hang-up that fails does not keep the other call up', async () => {
  const second = vi.fn<() => Promise<void>>().mockRejectedValue(new Error('second'));
  const hangUps = [() => Promise.reject(new Error('first')), second];
  const ports = { hangUps, hasBusyOutgoingCall: () => false, signalizatorCancelGroupCall: { offerRequest() {} } };
  await expect(hangUpAllCalls(ports)).rejects.toThrow('first');
  expect(second).toHaveBeenCalledOnce();
});
