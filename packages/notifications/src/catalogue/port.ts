import type { MessageDescriptor, MessageValues } from '@pelora/translations';

import type { NewNotification } from '../model/NotificationsStack';

export type ShowParameters = Omit<NewNotification, 'values'> & {
  /** What the text's placeholders are filled with. Errors and other objects are turned into text. */
  values?: Readonly<Record<string, unknown>>;
  /** Called with the final values once the notification stands in the stack, unless its category is off. */
  onShown?: (values: MessageValues | undefined) => void;
};

/** All that the catalogue asks of the store. */
export type NotificationsPort = {
  settings: {
    hasActiveGroup(groupId: string): boolean;
    hasActiveItem(groupId: string, category: string): boolean;
    activateGroup(groupId: string): void;
    deactivateGroup(groupId: string): void;
    activateItem(groupId: string, category: string): void;
    deactivateItem(groupId: string, category: string): void;
  };
  hasActiveGroups(groupIds: readonly string[]): boolean;
  toggleGroup(groupId: string): void;
  toggleGroups(groupIds: readonly string[]): void;
  /** Answers the id of the new notification. */
  show(parameters: ShowParameters): string | undefined;
  hideNotificationByCategory(category: string): void;
  hideNotificationById(id: string): void;
  hideNotificationsByGroup(groupId: string): void;
  removeNotificationByCategory(category: string): void;
  removeNotificationsByGroup(groupId: string): void;
};

/** Shows a notification of the desktop. The promise ends well when the user clicks it, and fails in all other cases. */
export type SendSystemNotify = (
  descriptor: MessageDescriptor,
  options: { error: boolean; values?: MessageValues },
) => Promise<void>;

export type CatalogueContext = { port: NotificationsPort; sendSystemNotify?: SendSystemNotify };
