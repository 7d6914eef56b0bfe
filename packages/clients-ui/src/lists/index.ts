export { List, type ListProps } from './List/List';
export { ListAction, ListActionItem, type ListActionItemProps } from './ListActionItem/ListActionItem';
export { ListItem, type ListItemProps } from './ListItem/ListItem';
export { ListItemAvatar, type ListItemAvatarProps } from './ListItemAvatar/ListItemAvatar';
export { ExpandableListDivider, type ExpandableListDividerProps } from './ExpandableListDivider/ExpandableListDivider';
export { ListShowMoreButton, LoadMoreControl, type LoadMoreControlProps } from './LoadMoreControl/LoadMoreControl';
export {
  useVisibilityRegister,
  VisibilityProvider,
  type VisibilityProviderProps,
} from './VisibilityProvider/VisibilityProvider';
export { type VisibilityChange, VisibilityTracker } from './VisibilityProvider/VisibilityTracker';
