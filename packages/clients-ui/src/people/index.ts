export { type Presence, Status } from './Status/Status';
export { AvatarColor, type AvatarColorName, getAvatarColor } from './UserAvatar/avatarColor';
export { UserAvatar, type UserAvatarProps } from './UserAvatar/UserAvatar';
export {
  AddressBookBottomActions,
  type AddressBookBottomActionsProps,
} from './AddressBookNavigation/AddressBookBottomActions';
export { AddressBookNavigation, type AddressBookNavigationProps } from './AddressBookNavigation/AddressBookNavigation';
export { ContactItem, type ContactItemProps } from './ContactItem/ContactItem';
export { type ContactStatus } from './ContactItem/ContactItemContent';
export { ContactItemInfo, type ContactItemInfoProps, type ContactRow } from './ContactItemInfo/ContactItemInfo';
export {
  ContactListItemWithActions,
  type ContactListItemWithActionsProps,
} from './ContactListItems/ContactListItemWithActions';
export {
  SelectableContactListItem,
  type SelectableContactListItemProps,
} from './ContactListItems/SelectableContactListItem';
