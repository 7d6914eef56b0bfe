import { NavButtonCount } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { formatBadgeCount } from '../../shared';
import { type ChatFeedProps, withChatMessages } from '../messages/ChatMessagesProvider';

export function UnreadCountBadge({ count }: { count: number }) {
  const text = formatBadgeCount(count);
  return text ? <NavButtonCount>{text}</NavButtonCount> : null;
}

export const ChatUnreadBadge = withChatMessages(
  observer(function ChatUnreadBadge({ hasUnreadMessages, getCountUnreadMessages }: ChatFeedProps) {
    return hasUnreadMessages() ? <UnreadCountBadge count={getCountUnreadMessages()} /> : null;
  }),
);
