import { CircularProgress, Icon, Messenger, Text, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { AsideContent } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ChatFeatureProps } from '../contexts/ChatFeatureProvider';
import { ChatPlaceholder } from './ChatPlaceholder';

const { panel, panelTitle } = TOUR_TEST_IDS.chat;
const PANEL_IDS = { 'user-chat': panel.user, 'session-chat': panel.session, 'stream-chat': panel.stream };

const ChatNotAvailableView = observer(function ChatNotAvailableView({ hasModerator, features }: ChatFeatureProps) {
  const formatMessage = useFormatMessage();
  return (
    <ChatPlaceholder>
      <Icon icon="speaker_notes_off" size="biggest" color="gray" />
      <Text color="hint" centered>
        {formatMessage(texts.disableChatModerator)}
      </Text>
      {hasModerator() && <features.EnableChatAction />}
    </ChatPlaceholder>
  );
});

const ChatBody = observer(function ChatBody(props: ChatFeatureProps) {
  const { hasLoading, hasNoContent, hasNotAvailable, hasBanned, features } = props;
  if (hasLoading())
    return (
      <ChatPlaceholder>
        <CircularProgress active size="large" />
      </ChatPlaceholder>
    );
  if (hasNoContent()) return null;
  if (hasNotAvailable()) return <ChatNotAvailableView {...props} />;
  return (
    <Messenger>
      <features.ChatMessagesList />
      {!hasBanned() && <features.ChatNewMessageForm />}
    </Messenger>
  );
});

export const ChatPanelView = observer(function ChatPanelView(props: ChatFeatureProps) {
  const { contextId, hasEnabledModeratorActions, features } = props;
  const formatMessage = useFormatMessage();
  return (
    <AsideContent
      title={formatMessage(texts.chat)}
      headerContent={hasEnabledModeratorActions() && <features.CommonModeratorActions />}
      isIndentationContainer={false}
      testid={PANEL_IDS[contextId]}
      testidTitle={panelTitle}
    >
      <ChatBody {...props} />
    </AsideContent>
  );
});
