export type * from './contracts';

export { ActionScreenShare } from './button/ActionScreenShare';
export { DesktopAudioRequester } from './capture/DesktopAudioRequester';
export { DisplayMediaRequester, listDisplaySources } from './capture/DisplayMediaRequester';
export { createMediaSharingManager } from './manager/createMediaSharingManager';
export type { SharingStores } from './stores';
