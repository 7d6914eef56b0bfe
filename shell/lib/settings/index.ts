export { getAppSettings, processSubsequentLaunch } from './getAppSettings';
export { getClientSettingsConfig } from './getClientSettingsConfig';
export type { SettingsStore } from './getStore';
