import type { ShellApi } from '@pelora/shell-bridge';

import type { ConnectionKind } from '../connection';
import type { InCallStores } from '../in-call';
import type { ScreenShareRequester } from '../media-devices';

/** What button and panel take from the rest of the page. */
export type SharingStores = Pick<
  InCallStores,
  | 'actionsOrchestrator'
  | 'appSettingsCommands'
  | 'appSettingsState'
  | 'appState'
  | 'appStateCommands'
  | 'mediaDevicesStore'
  | 'mediaSharingManager'
  | 'notificator'
  | 'remoteMediaStore'
  | 'sessionConnectionStateStore'
  | 'userConnectionStateStore'
> & { closeWorkspaceShareIfRunning: () => void; screenShare: ScreenShareRequester; shellApi: ShellApi };

export const getConnection = (stores: SharingStores, kind: ConnectionKind) => stores[`${kind}ConnectionStateStore`];
