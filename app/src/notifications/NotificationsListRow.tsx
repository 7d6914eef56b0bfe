/*
 * Draws one notification as a row with its text, its age in the user's language and a button that
 * removes it. Rows already read are drawn as disabled.
 */
import { ListActionItem, useLocale } from '@pelora/clients-ui';
import type { NotificationRow } from '@pelora/notifications';
import { applicationMessagesDescriptors, getMessageDescriptor, messagesDescriptors } from '@pelora/translations';
import { relativeTime } from '@pelora/utils';

import { useMessages } from '../shared';

export function NotificationsListRow({ notification }: { notification: NotificationRow }) {
  const { type, message, values, timestamp, read, remove } = notification;
  const formatMessage = useMessages();
  const locale = useLocale();
  const isTrouble = type === 'error' || type === 'warning';
  // The general texts are searched first and those of the application second, since a message may
  // belong to either. If neither knows it, the row shows the raw `message` instead of staying
  // blank.
  const descriptor =
    getMessageDescriptor(message, messagesDescriptors) ?? getMessageDescriptor(message, applicationMessagesDescriptors);
  return (
    <ListActionItem
      align="top"
      disabled={read}
      icon={isTrouble ? 'priority_high' : 'lightbulb'}
      iconColor={isTrouble ? 'error' : undefined}
      tooltip={formatMessage(isTrouble ? messagesDescriptors.error : messagesDescriptors.notification)}
      secondaryText={descriptor ? formatMessage(descriptor, values) : message}
      meta={relativeTime({ timestamp, locale })}
      iconAction="delete"
      iconActionTitle={formatMessage(messagesDescriptors.remove)}
      onClickAction={remove}
    />
  );
}
