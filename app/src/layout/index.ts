export type { Account } from './account';
export { AccountAvatar } from './AccountAvatar';
export { AccountNavigationMenu } from './AccountNavigationMenu';
export type { AsidePanels } from './asidePanels';
export { AsideRouter } from './AsideRouter';
export { type FooterProps, MainLayout, type WorkspaceSlots } from './MainLayout';
export { type BarSlots, NavigationBar } from './NavigationBar';
