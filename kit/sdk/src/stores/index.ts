export { kernelFactories } from './kernelFactories';
export { HOTKEYS } from './appSettings/hotkeys';

// What screens are given
export type { Hotkey } from './appSettings/AppSettingsModel';
export type { VideoPosition } from './videoPositioning/VideoPositionItemModel';
