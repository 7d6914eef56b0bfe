/*
 * Puts the model, the two actions and the reactions together into one store and hands out its
 * public API alone. Actions and reactions work on the same model instance, so a click, the
 * keyboard shortcut and a moderator's answer all meet in one state. Outside code reads that state
 * through functions and changes it through the executable actions.
 */
import { Store, SyncWithRetryReaction } from '@pelora/framework';

import { StartRequestWordAction, StopRequestWordAction } from './actions';
import type { RequestWordAdapters, RequestWordContext } from './context';
import {
  acceptanceReaction,
  activeStateReaction,
  countDownReaction,
  keyboardReaction,
  rejectionReaction,
} from './reactions';
import { RequestWordModel } from './RequestWordModel';

export type RequestWordStore = ReturnType<typeof createRequestWordStore>;

/** The user's own request to speak. It asks the server for its status at once. */
export function createRequestWordStore(dependencies: RequestWordAdapters) {
  return new Store(() => RequestWordModel.create(), {
    dependencies,
    executableActionFactories: {
      startRequestWord: (context: RequestWordContext) => new StartRequestWordAction(context),
      stopRequestWord: (context: RequestWordContext) => new StopRequestWordAction(context),
    },
    reactions: [
      (context: RequestWordContext) => new SyncWithRetryReaction(context),
      countDownReaction,
      keyboardReaction,
      activeStateReaction,
      rejectionReaction,
      acceptanceReaction,
    ],
    // Functions instead of values: each call reads the instance anew, so an observer that calls
    // them while rendering follows later changes, and they can be passed on without losing touch
    // with the model.
    instanceToPublicAPI: (instance) => ({
      hasActive: () => instance.data.isActive,
      hasActionInProgress: () => instance.isActionInProgress,
      hasNotSynced: () => instance.isNotSynced,
      hasSyncInProgress: () => instance.isSyncInProgress,
      hasSyncRetry: () => instance.isSyncRetry,
      hasSyncError: () => instance.isSyncError,
    }),
  }).getPublicAPI();
}
