/*
 * Ties the model to the countdown, the keyboard, the rest of the application and the moderator's
 * answers. Apart from the countdown, the reactions here wait for the first sync, so that nothing
 * acts on a status not yet known. A moderator's answer first ends what is under way, then lowers
 * the hand and then tells the user.
 */
import { reactionOf, reactOnTrue, togglePredicateReaction } from '@pelora/framework';
import { when } from 'mobx';

import type { StartRequestWordAction, StopRequestWordAction } from './actions';
import type { RequestWordContext } from './context';

type Context = RequestWordContext & {
  executableActions: { startRequestWord: StartRequestWordAction; stopRequestWord: StopRequestWordAction };
};

/**
 * Puts off `begin` until the model is synced, which happens at most once per reaction. The
 * returned function fits both cases: before the sync it ends the waiting, afterwards it ends what
 * `begin` has started.
 */
const onceSynced = (begin: (context: Context) => () => void) =>
  reactionOf((context: Context) => {
    // Declared ahead of `when`, which runs its effect at once if the model is synced already.
    let end: (() => void) | undefined;
    const stopWaiting = when(
      () => context.instance.isSynced,
      () => {
        end = begin(context);
      },
    );
    return () => {
      stopWaiting();
      end?.();
    };
  });

/** The server counts the same time down, and needn't be told. */
export const countDownReaction = reactionOf(({ instance: { data } }: Context) =>
  reactOnTrue(
    () => data.isActive && data.isCountDownCompleted,
    () => data.deactivate(),
  ),
);

export const keyboardReaction = onceSynced(({ instance, dependencies, executableActions }) =>
  dependencies.coreApi.actionsOrchestrator.setKeyAltRUpNextAction(() => {
    // The state is read when the key is pressed, so one shortcut both raises and lowers.
    executableActions[instance.data.isActive ? 'stopRequestWord' : 'startRequestWord'].execute();
  }),
);

export const activeStateReaction = onceSynced(({ instance, dependencies: { coreApi } }) => {
  const onActive = () => {
    coreApi.onStartRequestWord();
    coreApi.hideRequestWordError();
  };
  const onInactive = () => {
    coreApi.onStopRequestWord();
    coreApi.hideCancelRequestWordError();
  };
  // Firing at once also reports the state that the first sync has found, be it a raised hand or
  // none.
  const stop = togglePredicateReaction(() => instance.data.isActive, onActive, onInactive, { fireImmediately: true });
  return () => {
    stop();
    // Reports the hand as down when the store ends while it is up. If it was down already, the
    // same calls are simply made once more.
    onInactive();
  };
});

/** After a moderator's answer. The server's own may come later, and would raise the hand again. */
function lowerHand({ instance, dependencies: { serverApi }, executableActions }: Context): void {
  executableActions.startRequestWord.cancel();
  executableActions.stopRequestWord.cancel();
  serverApi.deleteRequestWordEmotion();
  instance.data.deactivate();
}

export const rejectionReaction = onceSynced((context) => {
  const { serverApi, coreApi } = context.dependencies;
  return serverApi.onRejectedRequestWord(() => {
    lowerHand(context);
    coreApi.showRequestWordRejected();
  });
});

export const acceptanceReaction = onceSynced((context) => {
  const { serverApi, coreApi } = context.dependencies;
  const onAccepted = (room: string) => {
    lowerHand(context);
    if (coreApi.hasMutedRealMic()) coreApi.showRequestWordAcceptedMutedMic();
    else coreApi.showRequestWordAccepted();
    coreApi.onAcceptedRequestWord(room);
  };
  // The second listener receives a whole state and fills it in, as an answer to the user's own
  // request would.
  return serverApi.onAcceptedRequestWord(onAccepted, (state) => context.instance.fill(state));
});
