export { createUserStatusSender, type UserStatusSender } from './createUserStatusSender';
