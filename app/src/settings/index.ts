export { createDeviceSettingsMenuItems } from './deviceSettingsMenuItems';
export type { InterfaceSettingsCoreApi } from './interface/contracts';
export { createThemePort } from './interface/createThemePort';
export type { SettingsMenuSlots } from './SettingsMenu';
