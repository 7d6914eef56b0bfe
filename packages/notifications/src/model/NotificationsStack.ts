import { types } from 'mobx-state-tree';

import { NotificationItem, type NotificationHandlers, type NotificationType } from './NotificationItem';

const CAPACITY = 33;

export type NewNotification = NotificationHandlers &
  Pick<NotificationItem, 'message' | 'category' | 'group'> &
  Partial<Pick<NotificationItem, 'shown' | 'autoHide' | 'icon' | 'timeoutHiding' | 'isUnexpected' | 'values'>> & {
    type: NotificationType;
    /** Takes the place of everything in its group. */
    singleton?: boolean;
  };

/**
 * The newest notifications. Their order is that of their addition; the links between neighbours, which stored
 * notifications carry, follow from it and are made where a snapshot is taken.
 */
export const NotificationsStack = types
  .model('NotificationsStack', { _stack: types.map(NotificationItem) })
  .views((self) => ({
    /** Oldest first. */
    get stack(): NotificationItem[] {
      return [...self._stack.values()];
    },
  }))
  .actions((self) => ({
    removeFromStack(isUnwanted: (notification: NotificationItem) => boolean) {
      for (const notification of self.stack.filter(isUnwanted)) self._stack.delete(notification.id);
    },
    addToStack({ singleton, onClose, actions, ...fields }: NewNotification): string {
      if (singleton) this.removeFromStack(({ group }) => group === fields.group);
      const [oldest] = self.stack;
      if (oldest && self._stack.size >= CAPACITY) self._stack.delete(oldest.id);
      const id = crypto.randomUUID();
      self._stack.set(id, { ...fields, id, timestamp: Date.now() });
      self._stack.get(id)?.setHandlers({ onClose, actions });
      return id;
    },
  }));
