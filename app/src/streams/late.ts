export { StreamsPanelContent } from './panel/StreamsPanelContent';
export { StreamPlaybackControls } from './player/StreamPlaybackControls';
export { StreamPlayerContainer } from './player/StreamPlayer';
export { StreamResolutionMenu } from './player/StreamResolutionMenu';
