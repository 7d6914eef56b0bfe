/*
 * Joins the events of the managers and a few of the connector's own into one type and one array of
 * names. The type is built by mapping over `ManagerEvents`, the array by walking a table with the
 * same prefixes, so the two match as long as each manager's list is complete. The prefix keeps
 * equal names apart: 'connecting' exists for calls and for connections, and `EventSet` refuses a
 * list in which a name comes twice.
 */
import type { ConnectionConfiguration } from '../connection/connectionParameters';
import type { SessionSnapshot } from '../session/sessionSnapshot';
import { API_EVENT_NAMES, type ApiEvents } from './apiEvents';
import { AUTO_CONNECTOR_EVENT_NAMES, type AutoConnectorEvents } from './autoConnectorEvents';
import { CALL_EVENT_NAMES, type CallEvents } from './callEvents';
import { CALL_RECONNECT_EVENT_NAMES, type CallReconnectEvents } from './callReconnectEvents';
import { CONNECTION_EVENT_NAMES, type ConnectionEvents } from './connectionEvents';
import type { EventName } from './eventSet';
import { INCOMING_CALL_EVENT_NAMES, type IncomingCallEvents } from './incomingCallEvents';
import { listNames } from './listNames';
import { PRESENTATION_EVENT_NAMES, type PresentationEvents } from './presentationEvents';
import {
  MAIN_STREAM_HEALTH_EVENT_NAMES,
  type MainStreamHealthEvents,
  STATS_EVENT_NAMES,
  type StatsEvents,
  VIDEO_BALANCER_EVENT_NAMES,
  type VideoBalancerEvents,
} from './statisticsEvents';

export type SessionEvents = { 'snapshot-changed': { previous: SessionSnapshot; current: SessionSnapshot } };

export const SESSION_EVENT_NAMES = listNames<SessionEvents>()(['snapshot-changed']);

/** The events of every manager, by the prefix under which they leave the connector. */
export type ManagerEvents = {
  'auto-connect': AutoConnectorEvents;
  'call-reconnect': CallReconnectEvents;
  connection: ConnectionEvents;
  call: CallEvents;
  api: ApiEvents;
  'incoming-call': IncomingCallEvents;
  presentation: PresentationEvents;
  stats: StatsEvents;
  'video-balancer': VideoBalancerEvents;
  'main-stream-health': MainStreamHealthEvents;
  session: SessionEvents;
};

/** In the order in which the connector subscribes to its managers. */
const MANAGER_EVENT_NAMES: { [Prefix in keyof ManagerEvents]: readonly EventName<ManagerEvents[Prefix]>[] } = {
  'auto-connect': AUTO_CONNECTOR_EVENT_NAMES,
  'call-reconnect': CALL_RECONNECT_EVENT_NAMES,
  connection: CONNECTION_EVENT_NAMES,
  call: CALL_EVENT_NAMES,
  api: API_EVENT_NAMES,
  'incoming-call': INCOMING_CALL_EVENT_NAMES,
  presentation: PRESENTATION_EVENT_NAMES,
  stats: STATS_EVENT_NAMES,
  'video-balancer': VIDEO_BALANCER_EVENT_NAMES,
  'main-stream-health': MAIN_STREAM_HEALTH_EVENT_NAMES,
  session: SESSION_EVENT_NAMES,
};

/** Events that only the connector as a whole can tell. */
type OwnEvents = {
  'disconnected-from-out-of-call': Record<string, never>;
  'connected-with-configuration-from-out-of-call': ConnectionConfiguration;
  'stopped-presentation-by-server-command': Record<string, never>;
};

/**
 * With the prefix 'call', 'ended' becomes 'call:ended' and 'ended:fromserver' becomes
 * 'call:ended:fromserver', so only the first colon ends the prefix.
 */
type Prefixed<Prefix extends string, Events> = { [Name in EventName<Events> as `${Prefix}:${Name}`]: Events[Name] };

/**
 * Turns a union into an intersection: each member becomes the parameter of a function, and one
 * parameter type that suits all those functions must be all members at once. Without it
 * `ConnectorEvents` would hold a union, whose `keyof` knows only the names common to all members,
 * and the prefixed names would be lost.
 */
type Merged<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never;

/** Every event of the connector's bus with its payload: prefix, colon and the manager's own name. */
export type ConnectorEvents = OwnEvents &
  Merged<{ [Prefix in keyof ManagerEvents]: Prefixed<Prefix, ManagerEvents[Prefix]> }[keyof ManagerEvents]>;

export type SipConnectorEventName = EventName<ConnectorEvents>;

/**
 * `Object.entries` types the keys as plain strings, so the cast is needed, and the compiler
 * doesn't check the joined names. The order is that of the table, with the connector's own events
 * last.
 */
export const CONNECTOR_EVENT_NAMES: readonly SipConnectorEventName[] = [
  ...Object.entries(MANAGER_EVENT_NAMES).flatMap(([prefix, names]) =>
    names.map((name) => `${prefix}:${name}` as SipConnectorEventName),
  ),
  ...listNames<OwnEvents>()([
    'disconnected-from-out-of-call',
    'connected-with-configuration-from-out-of-call',
    'stopped-presentation-by-server-command',
  ]),
];
