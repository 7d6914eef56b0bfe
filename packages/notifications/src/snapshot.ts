import type { MessageValues } from '@pelora/translations';
import { getSnapshot } from 'mobx-state-tree';

import type { NotificationType } from './model/NotificationItem';
import type { NotificationsModel } from './model/NotificationsModel';
import type { NotificationSettingsSnapshot } from './switches';

/** A notification as it is stored: without its buttons, its icon and its way of hiding. */
export type StoredNotification = {
  id: string;
  type: NotificationType;
  message: string;
  category: string;
  group: string;
  timestamp: number;
  read: boolean;
  shown?: boolean;
  values?: MessageValues;
  /** The next newer notification. */
  linkToNext?: string;
  /** The next older notification. */
  linkToPrev?: string;
};

export type NotificationRecord = StoredNotification & {
  shown: boolean;
  autoHide: boolean;
  icon?: string;
  timeoutHiding?: number;
  isUnexpected?: boolean;
};

export type NotificationsStackSnapshot<Item extends StoredNotification = StoredNotification> = {
  /** The newest notification. */
  _head?: string;
  /** The oldest notification. */
  _tail?: string;
  /** Oldest first. */
  _stack: Record<string, Item>;
};

export type NotificationsSnapshot<Item extends StoredNotification = StoredNotification> = {
  settings: NotificationSettingsSnapshot;
  notificationsStack: NotificationsStackSnapshot<Item>;
};

/** Links the notifications, given oldest first, with each other. */
export function linkNotifications<Item extends StoredNotification>(
  notifications: readonly Item[],
): NotificationsStackSnapshot<Item> {
  const linked = notifications.map((notification, index) => ({
    ...notification,
    linkToNext: notifications[index + 1]?.id,
    linkToPrev: notifications[index - 1]?.id,
  }));
  return {
    _head: notifications.at(-1)?.id,
    _tail: notifications[0]?.id,
    _stack: Object.fromEntries(linked.map((notification) => [notification.id, notification])),
  };
}

/** What the store holds now. It is frozen, since it shares its parts with the store. */
export function createSnapshot({
  settings,
  notifications,
}: NotificationsModel): NotificationsSnapshot<NotificationRecord> {
  const records = notifications.map((notification) => getSnapshot(notification));
  return freezeDeep({ settings, notificationsStack: linkNotifications(records) });
}

function freezeDeep<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value)) {
    Object.values(Object.freeze(value)).forEach(freezeDeep);
  }
  return value;
}

/** Whether every name leads to a notification, and following the links always ends. */
export function isValidNotificationsStack({ _head, _tail, _stack }: NotificationsStackSnapshot): boolean {
  const isKnown = (id: string | undefined) => id === undefined || Object.hasOwn(_stack, id);
  const notifications = Object.entries(_stack);
  return (
    isKnown(_head) &&
    isKnown(_tail) &&
    notifications.every(
      ([key, { id, linkToNext, linkToPrev }]) => key === id && isKnown(linkToNext) && isKnown(linkToPrev),
    ) &&
    !hasCircle(_stack)
  );
}

function hasCircle(stack: Record<string, StoredNotification>): boolean {
  const ending = new Set<string>();
  return Object.keys(stack).some((start) => {
    const passed = new Set<string>();
    for (let id: string | undefined = start; id !== undefined && !ending.has(id); id = stack[id]?.linkToNext) {
      if (passed.has(id)) return true;
      passed.add(id);
    }
    for (const id of passed) ending.add(id);
    return false;
  });
}

export const PERSISTED_NOTIFICATION_TYPES = ['info', 'info-actions', 'error', 'success'] as const;

/**
 * What a restart may keep of a snapshot: all switches and the unread notifications. They come back in the list only, since
 * nobody waits for their answers any more.
 */
export function projectStoredNotifications({
  settings,
  notificationsStack,
}: NotificationsSnapshot): NotificationsSnapshot {
  const kept = Object.values(notificationsStack._stack).filter(
    ({ read, type }) => !read && PERSISTED_NOTIFICATION_TYPES.some((persisted) => persisted === type),
  );
  const stored = kept.map(({ id, read, type, message, category, group, timestamp, values }) => ({
    id,
    read,
    type,
    message,
    category,
    group,
    timestamp,
    values,
    shown: false,
  }));
  return { settings, notificationsStack: linkNotifications(stored) };
}
