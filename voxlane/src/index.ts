export type { ApiManager, SendOptions } from './api/apiManager';
export { DISCONNECT_CAUSES, type DisconnectCause, type DisconnectCauseKey } from './api/disconnectCause';
export { getExtraHeaders, type CallFacts } from './api/extraHeaders';
export { PURGATORY_ROOM, type ContentCodec, type MainCamCommand, type UseLicense } from './api/wire';
export type { AutoConnectorManager, AutoConnectResult } from './autoConnect/autoConnectorManager';
export type { AutoConnectorOptions } from './autoConnect/autoConnectorOptions';
export type { AutoConnectorStatus, AutoConnectParameters } from './autoConnect/autoConnectorStatus';
export type { NetworkEventsHandlers, NetworkEventsSubscriber } from './autoConnect/networkEventsSubscriber';
export type { CallEnd, EffectiveQuality, RecvQuality, RemoteStreams } from './bus/callEvents';
export type { ConnectorEvents, SipConnectorEventName } from './bus/connectorEvents';
export type { EventSource } from './bus/eventSet';
export type { RemoteCallerData } from './bus/incomingCallEvents';
export type { CallManager } from './calls/callManager';
export type { AnswerParameters, CallParameters } from './calls/callParameters';
export type { ConnectionManager } from './connection/connectionManager';
export type {
  ConnectionConfiguration,
  ConnectionParameters,
  ConnectionParametersSource,
  ConnectOptions,
  Resolution,
} from './connection/connectionParameters';
export type { ConnectionStatus } from './connection/connectionStatus';
export { isNotReadyForConnectionError } from './connection/notReadyError';
export type { SipConnectorOptions } from './connector/connectorOptions';
export { SipConnector, type ConnectAndCallResult } from './connector/sipConnector';
export {
  SipConnectorFacade,
  type AnswerToIncomingCallParameters,
  type CallToServerParameters,
} from './connector/sipConnectorFacade';
export { hasCanceledStartPresentationError } from './presentation/presentationErrors';
export { sessionSelectors, type SystemStatus } from './session/sessionSelectors';
export type {
  CallReconnectStatus,
  CallSessionSnapshot,
  CallStatus,
  ConferenceRole,
  IncomingStatus,
  PresentationStatus,
  SessionSnapshot,
} from './session/sessionSnapshot';
export type { CollectedStatistics, StatisticsReport } from './statistics/collectedStatistics';
export type { Telvon } from './telvon';
export * as connectorTools from './tools/connectorTools';
export { isSilentCallEnd } from './tools/silentCallEnd';
