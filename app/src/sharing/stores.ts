/*
 * Narrows the stores of the call to those that sharing needs and adds its own manager, screen
 * share requester and shell access.
 */
import type { ShellApi } from '@pelora/shell-bridge';

import type { ConnectionKind } from '../connection';
import type { InCallStores } from '../in-call';
import type { ScreenShareRequester } from '../media-devices';
import type { MediaSharingManager } from './contracts';

/** What button and panel take from the rest of the page. */
export type SharingStores = Pick<
  InCallStores,
  | 'actionsOrchestrator'
  | 'appSettingsCommands'
  | 'appSettingsState'
  | 'appState'
  | 'appStateCommands'
  | 'mediaDevicesStore'
  | 'notificator'
  | 'remoteMediaStore'
  | 'sessionConnectionStateStore'
  | 'userConnectionStateStore'
> & {
  mediaSharingManager: MediaSharingManager;
  closeWorkspaceShareIfRunning: () => void;
  screenShare: ScreenShareRequester;
  shellApi: ShellApi;
};

/**
 * The key is built from the kind, so "user" picks `userConnectionStateStore`. A new kind needs a
 * store of the matching name in the type above, or this does not compile.
 */
export const getConnection = (stores: SharingStores, kind: ConnectionKind) => stores[`${kind}ConnectionStateStore`];
