/*
 * Puts the availability model, its two requests and its reactions together into one store. The
 * reactions drive the model by themselves from the moment the store runs, and callers see just the
 * public functions.
 */
import { Store } from '@pelora/framework';

import { type ChatAdapters, CheckChatAction, SetChatNameAction } from './actions';
import { ChatAvailabilityModel } from './ChatAvailabilityModel';
import { ChatModeratorReaction, ChatRunReaction, ChatSetNameReaction, ChatSyncReaction } from './reactions';

export type ChatAvailabilityStore = ReturnType<typeof createChatAvailabilityStore>;

/** Decides whether a chat can be used, and runs its service while it can. */
export function createChatAvailabilityStore(dependencies: ChatAdapters) {
  // The present value is read here, because the reaction that follows the moderator reports only
  // later changes.
  return new Store(() => ChatAvailabilityModel.create({ isModerator: dependencies.coreApi.hasModerator() }), {
    dependencies,
    executableActionFactories: {
      checkChat: (context) => new CheckChatAction(context),
      setName: (context) => new SetChatNameAction(context),
    },
    reactions: [
      (context) => new ChatSyncReaction(context),
      (context) => new ChatModeratorReaction(context),
      (context) => new ChatSetNameReaction(context),
      (context) => new ChatRunReaction(context),
    ],
    // Functions instead of values: each call reads the model anew, so an observer that calls them
    // is told of changes.
    instanceToPublicAPI: (model) => ({
      hasModerator: () => model.isModerator,
      hasNotSynced: () => model.isNotSynced,
      hasSyncInProgress: () => model.isSyncInProgress,
      hasBanned: () => model.isBanned,
      hasAvailable: () => model.isAvailable,
      hasActive: () => model.isActive,
      hasActivated: () => model.isActivated,
      hasNotAvailable: () => model.isNotAvailable,
      // These let a caller move the state without waiting for the next check, whose answer may
      // still change it again.
      setAvailable: () => model.setAvailable(),
      setNotAvailable: () => model.setNotAvailable(),
    }),
  }).getPublicAPI();
}
