export { type Presence, Status } from './Status/Status';
export { AvatarColor, type AvatarColorName, getAvatarColor } from './UserAvatar/avatarColor';
export { UserAvatar, type UserAvatarProps } from './UserAvatar/UserAvatar';
