export { defineSleepEvents, defineSystemWatchers } from './defineSystemWatchers';
export {
  type ClearHostResolverCache,
  defineClearDnsCacheHandler,
  resolveClearHostResolverCache,
} from './hostResolverCache';
export { defineCallStatus } from './preventSleepMode';
