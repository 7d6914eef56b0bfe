/*
 * Ends or refreshes a running share when something outside the session changes: settings, a
 * command from the server, the loss of the capture or a move to another room. The reactions only
 * decide whether to act; the session service does the work. The promises it returns are caught
 * here, so a failure ends in the log and not as an unhandled rejection.
 */
import { isCancelError } from '@pelora/async';
import { OperationRelevance, reactOnTrue, watchReaction } from '@pelora/framework';

import { createShareLogger, findShareResolution } from '../context';
import { defineReaction } from './defineReaction';

export const UpdateShareOnSettingsChange = defineReaction(({ instance, services, dependencies: { coreApi } }) => {
  const logFailure = createShareLogger('UpdateShareOnSettingsChange').resolveDebugByMessage('failed to update share');
  // Field by field, and the source by identity: each update may open the browser's picker again.
  return watchReaction(
    () => ({
      ...findShareResolution(coreApi),
      contentHint: instance.getContentHint(),
      isSendAsMainVideoEnabled: instance.shareSettings.isSendAsMainVideoEnabled,
      requesterMediaStream: instance.shareSession.requesterMediaStream,
    }),
    () => {
      if (instance.shareSession.isSharing) services.shareSession.update().promise.catch(logFailure);
    },
    { compare: 'shallow' },
  );
});

export const StopShareOnServerCommand = defineReaction(({ instance, services, dependencies: { coreApi } }) => {
  const log = createShareLogger('StopShareOnServerCommand');
  const relevance = new OperationRelevance();
  const stopAndTell = async () => {
    if (instance.shareSession.isSessionNotActive) return;
    const id = relevance.startOperation();
    await services.shareSession.stopAndClosePanel().promise;
    // The notification waits until the capture is released, and the reaction may have been torn
    // down by then, which makes this id stale.
    if (relevance.hasCurrent(id)) coreApi.showPresentationStoppedByServerNotification();
  };
  const stop = () => {
    stopAndTell().catch((error: unknown) => isCancelError(error) || log('stop share failed', error));
  };
  const stopListening = services.shareSession.onStoppedByServerCommand(stop);
  // The share is then sent in the camera's place.
  const stopListeningToCamera = coreApi.subscribeCameraStoppedByServerCommand(() => {
    if (instance.shareSettings.isSendAsMainVideoEnabled) stop();
  });
  return () => {
    relevance.cancelOperations();
    stopListening();
    stopListeningToCamera();
  };
});

/**
 * The condition also holds when nothing has been shared yet; the service tells the cases apart by
 * whether it owns the capture.
 */
export const FinishShareOnCaptureReset = defineReaction(({ services, dependencies: { coreApi } }) =>
  reactOnTrue(
    () => coreApi.getCaptureStream() === undefined,
    () => services.shareSession.finishAfterCaptureReset(),
  ),
);

export const StopShareOnRoomChange = defineReaction(({ instance, services, dependencies: { coreApi } }) => {
  const logFailure = createShareLogger('StopShareOnRoomChange').resolveDebugByMessage('stop share failed');
  return watchReaction(coreApi.getActiveRoom, (room) => {
    if (instance.shareSession.isSessionNotActive) return;
    // Going from room a to b stops the share and tells the user; from a to no room it stops
    // silently, unless it is sent as the main video, in which case it goes on.
    if (room === undefined && instance.shareSettings.isSendAsMainVideoEnabled) return;
    services.shareSession.stopAndClosePanel().promise.catch(logFailure);
    if (room !== undefined) coreApi.showPresentationStoppedDueToRoomChangeNotification();
  });
});
