import type {
  IncomingRequest,
  IncomingResponse,
  Message,
  OutgoingRequest,
  RegistrationEvent,
  RTCSession,
  Transport,
} from '@pelora/telvon';

import type { ConnectionConfiguration, ConnectionParameters } from '../connection/connectionParameters';
import type { Socket } from '../telvon';
import { listNames } from './listNames';

/** Events of the user agent, passed on as they come. */
export type UserAgentEvents = {
  connecting: { socket: Socket; attempts: number };
  connected: { socket: Transport };
  /** `code` is that of the closed WebSocket; 1006 is a connection that broke off. */
  disconnected: { socket: Socket | Record<string, never>; error: boolean; code?: number; reason?: string };
  newRTCSession: { originator: 'local' | 'remote'; session: RTCSession; request: IncomingRequest | OutgoingRequest };
  registered: { response: IncomingResponse };
  unregistered: RegistrationEvent;
  registrationFailed: RegistrationEvent;
  newMessage: { originator: 'local' | 'remote'; message: Message; request: Message['request'] };
  /** A NOTIFY outside any call. */
  sipEvent: { event: IncomingRequest['event']; request: IncomingRequest };
};

export type ConnectionEvents = UserAgentEvents & {
  disconnecting: Record<string, never>;
  'connect-started': Record<string, never>;
  'connect-succeeded': ConnectionConfiguration;
  /** Not for a connect that was cancelled while its parameters were awaited. */
  'connect-failed': unknown;
  'connect-parameters-resolve-success': ConnectionParameters;
  'connect-parameters-resolve-failed': unknown;
  /** On every "connected", also when a lost connection came back by itself. */
  'connected-with-configuration': ConnectionConfiguration;
};

export const USER_AGENT_EVENT_NAMES = listNames<UserAgentEvents>()([
  'connecting',
  'connected',
  'disconnected',
  'newRTCSession',
  'registered',
  'unregistered',
  'registrationFailed',
  'newMessage',
  'sipEvent',
]);

export const CONNECTION_EVENT_NAMES = listNames<ConnectionEvents>()([
  ...USER_AGENT_EVENT_NAMES,
  'disconnecting',
  'connect-started',
  'connect-succeeded',
  'connect-failed',
  'connect-parameters-resolve-success',
  'connect-parameters-resolve-failed',
  'connected-with-configuration',
]);
