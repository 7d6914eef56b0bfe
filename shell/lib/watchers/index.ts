export { defineSleepEvents, defineSystemWatchers } from './defineSystemWatchers';
export { defineClearDnsCacheHandler, resolveClearHostResolverCache } from './hostResolverCache';
export { defineCallStatus } from './preventSleepMode';
