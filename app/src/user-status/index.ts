export { createUserStatusSender, type UserStatusSender } from './createUserStatusSender';
export type { UserStatus } from './UserStatusReporter';
