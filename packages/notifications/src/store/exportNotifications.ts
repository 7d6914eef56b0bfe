/*
 * Turns notification records into an object keyed by their ids, with each message formatted for
 * the reader and a readable time beside the raw timestamp.
 */
import { applicationMessagesDescriptors, getMessageDescriptor, type FormatMessage } from '@pelora/translations';

import type { NotificationRecord } from '../snapshot';

/** The notifications as a support engineer reads them: with their text and time as the user saw them. */
export function exportNotifications(
  notifications: readonly NotificationRecord[],
  { formatMessage, locale }: { formatMessage: FormatMessage; locale: string },
) {
  const records = notifications.map((notification) => {
    // Fields are picked by name, so a new field of the record is exported only once it is added
    // here and below.
    const { id, type, category, group, timestamp, read, icon, autoHide, timeoutHiding } = notification;
    const { linkToNext, linkToPrev, values, message } = notification;
    // A message without a descriptor is still exported, with its key as the descriptor's id,
    // although `listRows` leaves it out.
    const descriptor = getMessageDescriptor(message, applicationMessagesDescriptors) ?? { id: message };
    return {
      id,
      type,
      category,
      group,
      timestamp,
      read,
      icon,
      autoHide,
      timeoutHiding,
      linkToNext,
      linkToPrev,
      values,
      message: formatMessage(descriptor, values),
      time: new Date(timestamp).toLocaleString(locale),
    };
  });
  // Of records with the same id, the last one stays.
  return Object.fromEntries(records.map((record) => [record.id, record]));
}

export type NotificationExportRecord = ReturnType<typeof exportNotifications>[string];
