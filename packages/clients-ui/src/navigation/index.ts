export {
  NavButton,
  NavButtonCount,
  type NavButtonProps,
  NavIconButton,
  type NavIconButtonProps,
} from './NavButton/NavButton';
export { Navbar, type NavbarProps, NavDivider } from './Navbar/Navbar';
export {
  Panel,
  PanelActions,
  PanelActionsItem,
  type PanelActionsItemProps,
  PanelBlock,
  type PanelBlockProps,
} from './Panel/Panel';
export { Tab, TabBar, type TabBarProps, type TabProps, Tabs, TabSimple } from './Tab/Tab';
