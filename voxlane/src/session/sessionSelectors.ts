/*
 * Pure functions that take single values out of a session snapshot, fit to be passed as selectors
 * to `SessionManager.subscribe`. Most just pick a member; `selectSystemStatus` weighs the
 * connection, the auto connector, the call and its reconnection against each other and gives one
 * word. Its checks run from the strongest to the weakest, and what none of them catches is looked
 * up by the connection's status alone.
 */
import type { AutoConnectorStatus } from '../autoConnect/autoConnectorStatus';
import type { ConnectionStatus } from '../connection/connectionStatus';
import type { CallReconnectStatus, CallStatus, SessionSnapshot } from './sessionSnapshot';

/** The connection and its call in one word, as the client shows them. */
export const SYSTEM_STATUSES = [
  'system:disconnected',
  'system:disconnecting',
  'system:connecting',
  'system:readyToCall',
  'system:callConnecting',
  'system:callReconnecting',
  'system:callDisconnecting',
  'system:callActive',
] as const;
export type SystemStatus = (typeof SYSTEM_STATUSES)[number];

/**
 * Lists the exceptions, so any other call status counts as in a call, 'call:purgatory' and
 * 'call:roomPendingAuth' included. A status newly added to `CALL_STATUSES` would count as in a
 * call too, unless it is named here.
 */
const OUT_OF_CALL: readonly CallStatus[] = ['call:idle', 'call:connecting', 'call:disconnecting'];
/**
 * 'armed' is not among them: a reconnection that merely stands ready doesn't show as reconnecting.
 * Nor do 'limitReached' and 'errorTerminal', where the attempts are over.
 */
const REDIALLING: readonly CallReconnectStatus[] = ['evaluating', 'backoff', 'waitingSignaling', 'attempting'];
const CONNECTING: readonly AutoConnectorStatus[] = ['attemptingConnect', 'attemptingGate', 'waitingBeforeRetry'];

/**
 * The mapped type demands an entry for each connection status, so a new one can't be forgotten
 * here. 'connection:registered' still means connecting, and 'connection:established' alone means
 * ready.
 */
const BY_CONNECTION: { [Status in ConnectionStatus]: SystemStatus } = {
  'connection:idle': 'system:disconnected',
  'connection:disconnected': 'system:disconnected',
  'connection:preparing': 'system:connecting',
  'connection:connecting': 'system:connecting',
  'connection:connected': 'system:connecting',
  'connection:registered': 'system:connecting',
  'connection:disconnecting': 'system:disconnecting',
  'connection:established': 'system:readyToCall',
};

const selectIsInCall = ({ call }: SessionSnapshot) => !OUT_OF_CALL.includes(call.value);
const selectIsCallReconnecting = ({ callReconnect }: SessionSnapshot) => REDIALLING.includes(callReconnect.value);

/** What matters most to the user comes first: a call that goes on hides all trouble of the connection. */
function selectSystemStatus(snapshot: SessionSnapshot): SystemStatus {
  const { connection, autoConnector, call } = snapshot;
  const isEstablished = connection.value === 'connection:established';
  if (selectIsInCall(snapshot)) return 'system:callActive';
  if (selectIsCallReconnecting(snapshot)) return 'system:callReconnecting';
  // Stands before the connecting check, so a connection on its way down shows as such even while
  // the auto connector is between attempts.
  if (connection.value === 'connection:disconnecting' || autoConnector.value === 'disconnecting') {
    return 'system:disconnecting';
  }
  // While the auto connector watches over a connection, the loss of it counts as connecting. With
  // 'connectedMonitoring' and 'connection:disconnected' the answer is 'system:connecting', where
  // the table would have said 'system:disconnected'.
  const isKeptUp = autoConnector.value === 'connectedMonitoring';
  if (CONNECTING.includes(autoConnector.value) || (isKeptUp && !isEstablished)) return 'system:connecting';
  // A call that is being set up shows only on an established connection. With 'call:connecting'
  // and 'connection:registered' both checks fail, and the table gives 'system:connecting'.
  if (isEstablished && call.value === 'call:connecting') return 'system:callConnecting';
  if (isEstablished && call.value === 'call:disconnecting') return 'system:callDisconnecting';
  return BY_CONNECTION[connection.value];
}

export const sessionSelectors = {
  selectConnectionStatus: ({ connection }: SessionSnapshot) => connection.value,
  selectAutoConnectorStatus: ({ autoConnector }: SessionSnapshot) => autoConnector.value,
  selectCallState: ({ call }: SessionSnapshot) => call,
  selectCallStatus: ({ call }: SessionSnapshot) => call.value,
  selectIncomingStatus: ({ incoming }: SessionSnapshot) => incoming.value,
  selectPresentationStatus: ({ presentation }: SessionSnapshot) => presentation.value,
  selectIsInCall,
  selectIsCallReconnecting,
  selectSystemStatus,
};
