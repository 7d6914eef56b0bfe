/*
 * Joins the switches with the stack. A new notification first meets the settings, which decide
 * whether it may be shown, stands in the list alone or is refused, and then goes to the stack,
 * which gives it an id. Later changes pick their notifications with a predicate. The settings are
 * one frozen value, so changing a switch means putting a whole new snapshot in its place.
 */
import { types, type Instance } from 'mobx-state-tree';

import { hasActiveGroup, hasActiveItem, setSwitches, type NotificationSettingsSnapshot } from '../switches';
import type { NotificationItem } from './NotificationItem';
import { NotificationsStack, type NewNotification } from './NotificationsStack';

type Matches = (notification: NotificationItem) => boolean;

/** The notifications and the switches that decide which of them are shown. */
export const NotificationsModel = types
  .model('NotificationsModel', {
    settings: types.frozen<NotificationSettingsSnapshot>(),
    notificationsStack: types.optional(NotificationsStack, {}),
  })
  .views((self) => ({
    /** Oldest first. */
    get notifications(): NotificationItem[] {
      return self.notificationsStack.stack;
    },
    getNotification(id: string): NotificationItem | undefined {
      return self.notificationsStack._stack.get(id);
    },
  }))
  .actions((self) => ({
    /** Of a switched-off category, a message stands in the list only, and a question isn't asked: then there is no id. */
    show(notification: NewNotification, onShown?: () => void): string | undefined {
      // Without a word from the caller, an error gets `autoHide: false` and the other types get
      // `true`.
      const { type, group, category, shown = true, autoHide = type !== 'error' } = notification;
      const isAvailable = hasActiveItem(self.settings, group, category);
      if (!isAvailable && type === 'confirmation') return undefined;
      const id = self.notificationsStack.addToStack({ ...notification, shown: isAvailable && shown, autoHide });
      // Depends on the switch alone: a caller that passes `shown: false` still gets `onShown` when
      // the category is on.
      if (isAvailable) onShown?.();
      return id;
    },
    hide(matches: Matches) {
      for (const notification of self.notifications.filter(matches)) notification.hide();
    },
    remove(matches: Matches) {
      self.notificationsStack.removeFromStack(matches);
    },
    markAsRead(matches: Matches) {
      for (const notification of self.notifications.filter(matches)) notification.markAsRead();
    },
    setSwitches(change: Parameters<typeof setSwitches>[1]) {
      self.settings = setSwitches(self.settings, change);
    },
  }))
  .actions((self) => ({
    // Stands in a second block because `self` has `setSwitches` only once the first block has been
    // applied.
    toggleGroup(groupId: string) {
      self.setSwitches({ groupId, active: !hasActiveGroup(self.settings, groupId) });
    },
  }));
export interface NotificationsModel extends Instance<typeof NotificationsModel> {}
