export { kernelFactories } from './kernelFactories';
export { HOTKEYS } from './appSettings/hotkeys';

// What screens are given
export type { AppSettingsData as AppSettingsState, Hotkey } from './appSettings/AppSettingsModel';
export type { AppStateData as AppStateState } from './appState/AppStateModel';
export type { VideoPosition } from './videoPositioning/VideoPositionItemModel';
