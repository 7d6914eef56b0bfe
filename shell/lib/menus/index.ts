export { createContextMenu } from './createContextMenu';
export { createMenus } from './createMenus';
export { defineTray } from './defineTray';
