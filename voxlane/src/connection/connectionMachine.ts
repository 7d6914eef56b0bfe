/*
 * Models the life of a SIP connection as a state machine whose actions log every step and keep the
 * configuration. The usual way leads from idle over preparing and connecting to connected, and on
 * to established at once for a guest, or by way of registered for an account. The configuration is
 * stored when the user agent starts and dropped only on entering idle, so it outlives a lost
 * connection that comes back from disconnected. An event that the current state doesn't list
 * changes nothing, so callers must send them in order.
 */
import { assign, setup } from 'xstate';

import { createConnectorLogger } from '../logger';
import type { ConnectionConfiguration } from './connectionParameters';
import type { ConnectionContext, ConnectionStatus } from './connectionStatus';

const log = createConnectorLogger('ConnectionManager: createConnectionMachineSetup');

/**
 * Only START_UA carries data, and only preparing accepts it. RESET works from established and
 * disconnected alone, so a connection that is being closed has to reach disconnected first.
 */
export type ConnectionMachineEvent =
  | { type: 'START_CONNECT' }
  | { type: 'START_UA'; configuration: ConnectionConfiguration }
  | { type: 'UA_CONNECTING' }
  | { type: 'UA_CONNECTED' }
  | { type: 'UA_REGISTERED' }
  | { type: 'UA_UNREGISTERED' }
  | { type: 'START_DISCONNECT' }
  | { type: 'UA_DISCONNECTED' }
  | { type: 'RESET' };

/**
 * `event` is free text and no event type, because a transition that happens by itself is logged as
 * 'always'.
 */
type Transition = { from: ConnectionStatus; to: ConnectionStatus; event: string };

/**
 * The actions and the guard are declared here so that the states below can refer to them by name,
 * with their parameters checked by the compiler.
 */
const machineSetup = setup({
  types: { context: {} as ConnectionContext, events: {} as ConnectionMachineEvent },
  actions: {
    // Gives, for example, "State transition: connection:idle -> connection:preparing
    // (START_CONNECT)".
    logTransition: (_, { from, to, event }: Transition) => log(`State transition: ${from} -> ${to} (${event})`),
    // Runs on entry, hence after the actions of the transition. It also logs states that are left
    // again at once, such as connected for a guest, which listeners to state changes don't get to
    // see.
    logStateChange: (_, { state }: { state: ConnectionStatus }) => log('ConnectionStateMachine state changed', state),
    setConnectionConfiguration: assign(({ event }) =>
      event.type === 'START_UA' ? { connectionConfiguration: { ...event.configuration } } : {},
    ),
    clearConnectionConfiguration: assign({ connectionConfiguration: undefined }),
  },
  guards: {
    /** A connection that doesn't register is ready as soon as it is up. */
    canAutoEstablish: ({ context }) => context.connectionConfiguration?.register !== true,
  },
});

/**
 * The state is passed by hand and must be the one whose entry this is, or the log misleads.
 */
function enter<State extends ConnectionStatus>(state: State) {
  return { type: 'logStateChange' as const, params: { state } };
}

/**
 * `from` and `event` serve the log only, while `to` is also the real target. The type parameter
 * keeps the target a literal, as the machine's typing needs. The result can be taken apart:
 * START_UA puts another action ahead of the log, and connected adds a guard.
 */
function move<To extends ConnectionStatus>(from: ConnectionStatus, event: string, to: To) {
  return { target: to, actions: [{ type: 'logTransition' as const, params: { from, to, event } }] };
}

/** Where the SIP connection stands. */
export const connectionMachine = machineSetup.createMachine({
  id: 'connection',
  initial: 'connection:idle',
  context: { connectionConfiguration: undefined },
  states: {
    'connection:idle': {
      entry: [enter('connection:idle'), 'clearConnectionConfiguration'],
      on: { START_CONNECT: move('connection:idle', 'START_CONNECT', 'connection:preparing') },
    },
    'connection:preparing': {
      entry: enter('connection:preparing'),
      on: {
        START_UA: {
          target: 'connection:connecting',
          actions: [
            'setConnectionConfiguration',
            ...move('connection:preparing', 'START_UA', 'connection:connecting').actions,
          ],
        },
        UA_DISCONNECTED: move('connection:preparing', 'UA_DISCONNECTED', 'connection:disconnected'),
      },
    },
    'connection:connecting': {
      entry: enter('connection:connecting'),
      on: {
        UA_CONNECTED: move('connection:connecting', 'UA_CONNECTED', 'connection:connected'),
        UA_REGISTERED: move('connection:connecting', 'UA_REGISTERED', 'connection:registered'),
        START_DISCONNECT: move('connection:connecting', 'START_DISCONNECT', 'connection:disconnecting'),
        UA_DISCONNECTED: move('connection:connecting', 'UA_DISCONNECTED', 'connection:disconnected'),
      },
    },
    'connection:connected': {
      entry: enter('connection:connected'),
      always: { ...move('connection:connected', 'always', 'connection:established'), guard: 'canAutoEstablish' },
      on: {
        UA_REGISTERED: move('connection:connected', 'UA_REGISTERED', 'connection:registered'),
        START_DISCONNECT: move('connection:connected', 'START_DISCONNECT', 'connection:disconnecting'),
        UA_DISCONNECTED: move('connection:connected', 'UA_DISCONNECTED', 'connection:disconnected'),
      },
    },
    'connection:registered': {
      entry: enter('connection:registered'),
      always: move('connection:registered', 'always', 'connection:established'),
    },
    'connection:established': {
      entry: enter('connection:established'),
      on: {
        START_DISCONNECT: move('connection:established', 'START_DISCONNECT', 'connection:disconnecting'),
        UA_DISCONNECTED: move('connection:established', 'UA_DISCONNECTED', 'connection:disconnected'),
        RESET: move('connection:established', 'RESET', 'connection:idle'),
      },
    },
    'connection:disconnecting': {
      entry: enter('connection:disconnecting'),
      on: { UA_DISCONNECTED: move('connection:disconnecting', 'UA_DISCONNECTED', 'connection:disconnected') },
    },
    'connection:disconnected': {
      entry: enter('connection:disconnected'),
      on: {
        RESET: move('connection:disconnected', 'RESET', 'connection:idle'),
        START_CONNECT: move('connection:disconnected', 'START_CONNECT', 'connection:preparing'),
        // The user agent opens a lost connection again by itself.
        UA_CONNECTING: move('connection:disconnected', 'UA_CONNECTING', 'connection:connecting'),
        // Only the registration had failed, on a connection that was up all the time.
        UA_REGISTERED: move('connection:disconnected', 'UA_REGISTERED', 'connection:registered'),
      },
    },
  },
});
