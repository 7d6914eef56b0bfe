import type { ConnectionKind } from '../connection';
import type { InCallStores } from '../in-call';

/** What button and panel take from the rest of the page. */
export type WhiteboardStores = Pick<
  InCallStores,
  | 'appSettingsCommands'
  | 'appSettingsState'
  | 'appState'
  | 'appStateCommands'
  | 'notificator'
  | `${ConnectionKind}ConferenceStore`
  | `${ConnectionKind}ConnectionStateStore`
> & { getLocale: () => string };

export type OfConnection = { stores: WhiteboardStores; kind: ConnectionKind };
