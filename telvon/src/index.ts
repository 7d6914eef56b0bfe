/*
 * Gathers the library's classes, constants, helpers and types into one place to import from. Names
 * under "export type" exist for the compiler only and load nothing at run time. Loading the module
 * also has one effect of its own, the version line written at its end.
 */
import { version } from './constants';
import { Logger } from './logger';

export { default as debug } from 'debug';
export type { CallEndEvent, CallSessionEvents, MediaKinds, Originator, SdpEvent } from './callSession';
export { C, name, version, type Cause } from './constants';
export * as Exceptions from './exceptions';
export { Grammar } from './messages/grammar';
export { IncomingRequest, IncomingResponse } from './messages/incomingMessage';
export { NameAddrHeader } from './messages/nameAddrHeader';
export { OutgoingRequest } from './messages/outgoingRequest';
export { parseMessage } from './messages/parseMessage';
export { URI } from './messages/uri';
export { Message, Options, type StandaloneRequestFailure } from './requests/standaloneRequest';
export type {
  AnswerOptions,
  ConnectOptions,
  SessionEventHandlers,
  SessionEvents,
  TerminateOptions,
} from './session/callOptions';
export { RTCSession } from './session/rtcSession';
export type { Transport } from './transport/transport';
export { WebSocketInterface } from './transport/webSocketInterface';
export { UA } from './ua';
export type { RegistrationEvent, Registrator } from './userAgent/registrator';
export type { UserAgentConfiguration, UserAgentOptions } from './userAgentServices';
export * as Utils from './utils';

// Without a class name the logger writes to the bare channel named after the library, and the line
// shows only if that channel is switched on by then.
new Logger().debug('version %s', version);
