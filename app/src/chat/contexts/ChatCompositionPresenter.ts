import { FeatureComposition } from '@pelora/framework';

import type { ChatAvailabilityStore } from '../availability/createChatAvailabilityStore';
import type { createChatFeatures } from './createChatFeatures';

type ChatFeatures = ReturnType<typeof createChatFeatures>;
export type CompositionParts = { store: ChatAvailabilityStore; features: ChatFeatures };

export class ChatCompositionPresenter extends FeatureComposition<ChatAvailabilityStore, ChatFeatures> {
  constructor(
    parts: CompositionParts,
    private readonly isPollsEnabled: boolean,
  ) {
    super(parts);
  }

  createComposition() {
    const { features, isPollsEnabled } = this;
    return {
      ChatMessagesList: features.chatMessagesList.Component,
      CommonModeratorActions: features.commonModeratorActions.Component,
      EnableChatAction: features.enableChatAction.Component,
      ChatCountUnreadMessages: features.chatCountUnreadMessages.Component,
      ChatNewMessageForm: this.createFeatureWrapper(features.chatNewMessageForm.Component, { isPollsEnabled }),
    };
  }

  createPropsView() {
    const { state } = this.store;
    return {
      hasNoContent: state.hasNotSynced,
      hasNotAvailable: state.hasNotAvailable,
      hasLoading: () => state.hasSyncInProgress() || state.hasAvailable(),
      hasBanned: state.hasBanned,
      hasModerator: state.hasModerator,
      hasEnabledModeratorActions: () => state.hasActive() && state.hasModerator(),
    };
  }
}
