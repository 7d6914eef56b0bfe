export { HotKeys } from './HotKeys';
export { InterfaceSettingsAside } from './interface/InterfaceSettingsAside';
export { SettingsMenu } from './SettingsMenu';
