// The store, and the catalogue through which the page shows its messages
export { createNotificationsStore, type NotificationsStore } from './store/createNotificationsStore';
export type { NotificationsPhase, PauseHandle } from './store/NotificationsLifecycle';
export type { NotificationRow, ShownByType } from './store/rows';
export type { NotificationExportRecord } from './store/exportNotifications';
export { mapCommands, type Notificator, type NotificatorPath } from './catalogue/commands';
export type { NotificationGroupId, StoreNotificator } from './catalogue/notificator';
export { createNotificationSettingsLists, type NotificationSettingsLists } from './catalogue/settingsLists';
export { createFakeNotificator } from './fakeNotificator';

// Answers of questions
export { createActionCanceledError, hasActionCanceledError } from './actionCanceledError';
export {
  hasDoNotShowAgainAction,
  hasYesAction,
  ID_ACTION_DO_NOT_SHOW_AGAIN,
  ID_ACTION_DO_YES,
} from './catalogue/confirmations';

// What is stored
export { DEFAULT_NOTIFICATION_SETTINGS, normalizeNotificationsState } from './defaults';
export { NOTIFICATION_TYPES, type NotificationType } from './model/NotificationItem';
export {
  isValidNotificationsStack,
  PERSISTED_NOTIFICATION_TYPES,
  projectStoredNotifications,
  type NotificationRecord,
  type NotificationsSnapshot,
  type NotificationsStackSnapshot,
  type StoredNotification,
} from './snapshot';
export type { NotificationSettingsSnapshot } from './switches';
