import { createLateView } from '../../shared';
import { withChatFeature } from './ChatFeatureProvider';
import { loadViews } from './createChatFeatures';

export const ChatPanel = withChatFeature(createLateView(async () => (await loadViews()).ChatPanelView));

export const ChatUnreadCounter = withChatFeature(({ features }) => <features.ChatCountUnreadMessages />);
