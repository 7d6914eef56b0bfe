export { NotificationsList } from './NotificationsList';
export { saveLogsAndNotifications } from './saveLogsAndNotifications';
