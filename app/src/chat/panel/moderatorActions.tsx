import { Button, CircularProgress, Icon, List, ListItem, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { AsideMenu } from '../../shared';
import { type ChatSettingsProps, withChatSettings } from '../moderation/ChatSettingsProvider';

type EntryProps = { icon: string; isInProgress: boolean; onClick: () => void; children: string };

const loader = <CircularProgress active size="small" />;

function Entry({ icon, isInProgress, onClick, children }: EntryProps) {
  const graphic = isInProgress ? loader : <Icon icon={icon} color="gray" />;
  return (
    <ListItem variant="popup" graphic={graphic} disabled={isInProgress} onClick={onClick}>
      {children}
    </ListItem>
  );
}

export const ChatModeratorMenu = withChatSettings(
  observer(function ChatModeratorMenu(props: ChatSettingsProps) {
    const formatMessage = useFormatMessage();
    return (
      <AsideMenu>
        <List dense>
          <Entry icon="speaker_notes_off" isInProgress={props.hasDisableChatInProgress()} onClick={props.onDisableChat}>
            {formatMessage(texts.disableChat)}
          </Entry>
          <Entry icon="delete_forever" isInProgress={props.hasClearChatInProgress()} onClick={props.onClearChat}>
            {formatMessage(texts.clearChat)}
          </Entry>
        </List>
      </AsideMenu>
    );
  }),
);

export const EnableChatButton = withChatSettings(
  observer(function EnableChatButton({ hasEnableChatInProgress, onEnableChat }: ChatSettingsProps) {
    const formatMessage = useFormatMessage();
    const isInProgress = hasEnableChatInProgress();
    return (
      <Button raised disabled={isInProgress} loader={isInProgress && loader} onClick={onEnableChat}>
        {formatMessage(texts.enable)}
      </Button>
    );
  }),
);
