/*
 * Forwards the second-camera actions to two services and keeps no state itself. Preparation is
 * acquired and released per owner, while a stream is requested, then committed, and released by
 * its owner. Only the stream's request and release are asynchronous, so their callers can await
 * them.
 */
import type { MediaOwner, SecondCameraActions } from '../contracts';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

export const secondCameraActions: ActionFactories<SecondCameraActions> = {
  prepareSecondCamera: syncAction(({ services }, owner) => services.secondCameraPreparationService.acquire(owner)),
  cancelSecondCameraPreparation: syncAction(({ services }, owner) =>
    services.secondCameraPreparationService.release(owner),
  ),
  requestSecondCameraStream: asyncAction(({ services }, request: { owner: MediaOwner }) =>
    services.secondCameraService.request(request),
  ),
  commitSecondCameraStream: syncAction(({ services }, owner) => services.secondCameraService.commit(owner)),
  releaseSecondCameraStream: asyncAction(({ services }, owner: MediaOwner) =>
    services.secondCameraService.release(owner),
  ),
};
