export { checkUpdatesAtStart } from './checkUpdatesAtStart';
export { createUpdatesMenu } from './createUpdatesMenu';
export { FeedUpdateClient } from './FeedUpdateClient';
export { Updater } from './Updater';
