export { createMainWindow } from './createMainWindow';
export { WINDOW_HEIGHT, WINDOW_WIDTH } from './openWindow';
