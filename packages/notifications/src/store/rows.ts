import { applicationMessagesDescriptors, getMessageDescriptor } from '@pelora/translations';

import type { NotificationAction, NotificationType } from '../model/NotificationItem';
import type { NotificationsModel } from '../model/NotificationsModel';
import type { NotificationRecord } from '../snapshot';

/** A notification as screens see it. What it offers does nothing once the notification or its time is over. */
export type NotificationRow = Readonly<NotificationRecord> & {
  hide(): void;
  remove(): void;
  markAsRead(): void;
  actions: readonly (Omit<NotificationAction, 'callback'> & { invoke(): void })[];
};

export function createRow(
  record: NotificationRecord,
  actions: readonly NotificationAction[],
  /** Runs the work if its time isn't over. */
  operate: (work: (model: NotificationsModel) => void) => void,
): NotificationRow {
  const isThis = ({ id }: { id: string }) => id === record.id;
  return Object.freeze({
    ...record,
    hide: () => operate((model) => model.hide(isThis)),
    remove: () => operate((model) => model.remove(isThis)),
    markAsRead: () => operate((model) => model.markAsRead(isThis)),
    actions: actions.map(({ callback, ...action }) => ({
      ...action,
      invoke: () =>
        operate((model) => {
          if (model.getNotification(record.id)?.shown) callback();
        }),
    })),
  });
}

/** What the notification list shows, newest first: no questions, and nothing whose text isn't known any more. */
export function listRows(rows: readonly NotificationRow[]): readonly NotificationRow[] {
  return rows
    .filter(
      ({ type, message }) =>
        type !== 'confirmation' && getMessageDescriptor(message, applicationMessagesDescriptors) !== undefined,
    )
    .toSorted((one, other) => other.timestamp - one.timestamp);
}

/** More prompts than these wait for their turn. */
const SHOWN_PROMPTS = 3;

export type ShownByType = Readonly<Record<NotificationType, readonly NotificationRow[]>>;

/** The toasts and dialogs of each type, oldest first. */
export function sortByType(shownRows: readonly NotificationRow[]): ShownByType {
  const rowsOf = (wanted: NotificationType) => shownRows.filter(({ type }) => type === wanted);
  return {
    info: rowsOf('info'),
    'info-actions': rowsOf('info-actions').slice(0, SHOWN_PROMPTS),
    confirmation: rowsOf('confirmation'),
    error: rowsOf('error'),
    success: rowsOf('success'),
    warning: rowsOf('warning'),
  };
}
