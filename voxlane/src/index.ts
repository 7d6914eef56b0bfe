export type { ApiManager, SendOptions } from './api/apiManager';
export { DISCONNECT_CAUSES, type DisconnectCause, type DisconnectCauseKey } from './api/disconnectCause';
export { getExtraHeaders } from './api/extraHeaders';
export { PURGATORY_ROOM, type ContentCodec, type MainCamCommand, type UseLicense } from './api/wire';
export type { AutoConnectorManager, AutoConnectResult } from './autoConnect/autoConnectorManager';
export type { AutoConnectorOptions } from './autoConnect/autoConnectorOptions';
export { isLoginRefused } from './autoConnect/isLoginRefused';
export {
  AUTO_CONNECTOR_STATUSES,
  type AutoConnectorStatus,
  type AutoConnectParameters,
} from './autoConnect/autoConnectorStatus';
export type { NetworkEventsHandlers, NetworkEventsSubscriber } from './autoConnect/networkEventsSubscriber';
export type { CallEnd, EffectiveQuality, RecvQuality, RemoteStreams } from './bus/callEvents';
export type { ConnectorEvents, SipConnectorEventName } from './bus/connectorEvents';
export type { EventSource } from './bus/eventSet';
export type { RemoteCallerData } from './bus/incomingCallEvents';
export type { CallManager } from './calls/callManager';
export type { AnswerParameters, CallParameters } from './calls/callParameters';
export type { CallRecord } from './calls/callRecord';
export { isHangUp } from './calls/hangUp';
export type { ConnectionManager } from './connection/connectionManager';
export type {
  ConnectionConfiguration,
  ConnectionParameters,
  ConnectionParametersSource,
  ConnectOptions,
  Resolution,
} from './connection/connectionParameters';
export { CONNECTION_STATUSES, type ConnectionStatus } from './connection/connectionStatus';
export { isNotReadyForConnectionError } from './connection/notReadyError';
export type { SipConnectorOptions } from './connector/connectorOptions';
export { SipConnector, type ConnectAndCallResult } from './connector/sipConnector';
export {
  SipConnectorFacade,
  type AnswerToIncomingCallParameters,
  type CallToServerParameters,
} from './connector/sipConnectorFacade';
export { hasCanceledStartPresentationError } from './presentation/presentationErrors';
export type { SleepNews } from './redial/sleepWatch';
export { sessionSelectors, SYSTEM_STATUSES, type SystemStatus } from './session/sessionSelectors';
export {
  CALL_RECONNECT_STATUSES,
  CALL_STATUSES,
  INCOMING_STATUSES,
  PRESENTATION_STATUSES,
  type CallReconnectStatus,
  type CallSessionSnapshot,
  type CallStatus,
  type ConferenceRole,
  type IncomingStatus,
  type PresentationStatus,
  type SessionSnapshot,
} from './session/sessionSnapshot';
export type { CollectedStatistics, StatisticsReport } from './statistics/collectedStatistics';
export type { Telvon } from './telvon';
export * as connectorTools from './tools/connectorTools';
export type { ConnectionFailure, ErrorValues } from './tools/connectionErrors';
export { isSilentCallEnd } from './tools/silentCallEnd';
