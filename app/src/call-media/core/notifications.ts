/*
 * Maps the coordinator's notices to the notificator's messages. Nothing waits for a message to be
 * shown or hidden, so the ports return at once.
 */
import { createDebugLogger } from '@pelora/features';

import type { Notificator } from '../../shared';
import type { CommonPorts } from '../ports';

const logCamera = createDebugLogger('toggleMuteCamera');

export function createSecondCameraNotifications(notificator: Notificator): CommonPorts['secondCameraNotifications'] {
  // The keys are the values of SecondCameraNotice, so publish finds its message by kind.
  const notices = {
    notReadableVideo: notificator.devices.errors.notReadableErrorVideo,
    shareNotAvailable: notificator.screenShare.errors.shareNotAvailable,
    stoppedByServer: notificator.screenShare.errors.stoppedPresentationFromServer,
  };
  return {
    clear: () => void notificator.screenShare.errors.hideAll(),
    publish: ({ kind }) => void notices[kind].show(),
  };
}

export function createCameraPermissionNotifications(
  notificator: Notificator,
): CommonPorts['cameraPermissionNotifications'] {
  return {
    denied: (error) => {
      logCamera('camera permission failed', error);
      // Hiding first keeps an older error from standing beside the new one.
      void notificator.others.errors.hideAll();
      void notificator.others.errors.unmuteVideoNotAvailable.show();
    },
  };
}
