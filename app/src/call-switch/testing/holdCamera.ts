import { deferred } from '@pelora/utils';
import { onTestFinished, vi } from 'vitest';

/** From now on no camera opens until that which is returned is called. */
export function holdCamera(): () => void {
  const { mediaDevices } = navigator;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  const isReady = deferred();
  const getUserMedia = vi.spyOn(mediaDevices, 'getUserMedia');
  onTestFinished(() => getUserMedia.mockRestore());
  getUserMedia.mockImplementation((constraints) => isReady.promise.then(() => open(constraints)));
  return isReady.resolve;
}
