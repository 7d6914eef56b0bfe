import { OperationRelevance, reactOnTrue, togglePredicateReaction, watchReaction } from '@pelora/framework';

import { watchWhile } from '../model/subscribers';
import { defineReaction, reportFailure } from './defineReaction';

export const ScreenOrientationReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.orientation,
  (port, { model, own }) => {
    const turnForCall = () => {
      port.screenLockOrientation('landscape');
      return () => port.screenLockOrientation('portrait');
    };
    own(watchWhile(() => model.isCallInProgress, turnForCall));
  },
);

export const NoSleepReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.noSleep,
  (port, { model, own }) => {
    const stayAwake = () => {
      port.enable();
      return () => port.disable();
    };
    own(watchWhile(() => model.isCallInProgress, stayAwake));
  },
);

export const TrayIconReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.trayIcon,
  (port, { model, own }) =>
    own(
      watchReaction(
        () => ({ isCallActive: model.isCallActive, isShareInProgress: model.shareInProgress }),
        (state) => port.sendChangeTrayIcon(state),
        { compare: 'shallow' },
      ),
    ),
);

export const CallStatusIpcReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.callStatusIpc,
  (port, { model, own }) =>
    own(
      watchReaction(
        () => model.isCallActive,
        (isCallActive) => port.sendCallStatus({ isCallActive }),
      ),
    ),
);

export const ShowWindowAfterCallReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.showWindow,
  (port, { model, own }) =>
    own(
      reactOnTrue(
        () => !model.isCallInProgress,
        () => port.showWindow(),
      ),
    ),
);

export const ShowWindowAfterShareReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.showWindow,
  (port, { model, own }) =>
    own(
      reactOnTrue(
        () => !model.isActiveShare,
        () => port.showWindow(),
      ),
    ),
);

/** The window gets out of the way while the whole screen is shared. */
export const ScreenShareWindowReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.screenShareWindow,
  (port, { model, own, isAlive }) => {
    const changes = new OperationRelevance();
    const notify = (send: () => Promise<unknown>, afterwards?: () => void) => {
      const operationId = changes.startOperation();
      const isCurrent = () => isAlive() && changes.hasCurrent(operationId);
      const work = Promise.resolve().then(async () => {
        if (!isAlive()) return;
        // A notice that fails, or that the user closes, must not leave the window minimised.
        await reportFailure(send(), port, isCurrent);
        if (isCurrent()) afterwards?.();
      });
      void reportFailure(work, port, isCurrent);
    };
    const isSharingScreen = () =>
      model.hasCallActiveForPresentation({
        isParticipantOrPresentationMainStreamCall: port.hasParticipantOrPresentationMainStreamCall(),
      }) && port.hasEntireScreenSource();

    own(
      togglePredicateReaction(
        isSharingScreen,
        () => {
          port.minimizeWindow();
          notify(() => port.notifyScreenShareStarted());
        },
        () =>
          notify(
            () => port.notifyScreenShareStopped(),
            () => port.showWindow(),
          ),
      ),
    );
  },
);
