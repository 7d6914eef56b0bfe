import type { MessageValues } from '@pelora/translations';
import { types, type Instance } from 'mobx-state-tree';

export const NOTIFICATION_TYPES = ['info', 'info-actions', 'confirmation', 'error', 'success', 'warning'] as const;
export type NotificationType = (typeof NOTIFICATION_TYPES)[number];

/** A button of a notification. Its text is the message `messageId`. */
export type NotificationAction = {
  id?: string;
  messageId: string;
  values?: MessageValues;
  /** To be taken by an explicit choice only: not what the dialog suggests, nor what Enter does. */
  isDiscouraged?: true;
  callback: () => void;
};

/** What a notification can do only while the page lives: none of it is in a snapshot. */
export type NotificationHandlers = { onClose?: () => void; actions?: readonly NotificationAction[] };

export const NotificationItem = types
  .model('NotificationItem', {
    id: types.identifier,
    timestamp: types.number,
    /** The id of the text in the application catalogue. */
    message: types.string,
    category: types.string,
    group: types.string,
    type: types.optional(types.enumeration(NOTIFICATION_TYPES), 'info'),
    autoHide: true,
    icon: types.maybe(types.string),
    /** Visible as toast or dialog. One that isn't shown still stands in the list. */
    shown: true,
    read: false,
    timeoutHiding: types.maybe(types.number),
    /** The user may be typing when it comes, and has asked for nothing that leads to it. */
    isUnexpected: types.maybe(types.boolean),
    values: types.maybe(types.frozen<MessageValues>()),
  })
  .volatile(() => ({ handlers: {} as NotificationHandlers }))
  .actions((self) => ({
    setHandlers(handlers: NotificationHandlers) {
      self.handlers = handlers;
    },
    hide() {
      self.shown = false;
      self.handlers.onClose?.();
    },
    markAsRead() {
      self.read = true;
    },
    beforeDestroy() {
      self.handlers.onClose?.();
    },
  }));
export interface NotificationItem extends Instance<typeof NotificationItem> {}
