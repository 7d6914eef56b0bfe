export { NotificationsPlace } from './NotificationsPlace';
