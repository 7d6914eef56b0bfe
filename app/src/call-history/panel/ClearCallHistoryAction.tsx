/*
 * Draws the menu entry for clearing the call history. It doesn't ask first: a click goes straight
 * to `onClick`, so any confirmation is the caller's task.
 */
import { Icon, List, ListItem } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';

import { useMessages } from '../../shared';

export function ClearCallHistoryAction({ onClick }: { onClick: () => void }) {
  const formatMessage = useMessages();
  return (
    <List>
      <ListItem variant="popup" graphic={<Icon icon="clear_all" />} onClick={onClick}>
        {formatMessage(messagesDescriptors.clearHistory)}
      </ListItem>
    </List>
  );
}
