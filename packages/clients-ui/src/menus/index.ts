export { HoverMenu, type HoverMenuProps } from './HoverMenu/HoverMenu';
export { Menu, type MenuAnchorState, type MenuOptions } from './Menu/Menu';
export { MenuAnchor, MenuPanel, type MenuPanelProps } from './MenuPanel/MenuPanel';
export { moveFocusInPanel } from './menuKeys';
export { Portal } from './Portal/Portal';
export { ToggleMenu, type ToggleMenuProps } from './ToggleMenu/ToggleMenu';
export { type PlacementOptions, syncReferenceVisibility, useMenu, type UseMenuOptions } from './useMenu';
export { type OpenToggleOptions, useOpenToggle } from './useOpenToggle';
export { HelpPopover, type HelpPopoverProps } from './HelpPopover/HelpPopover';
