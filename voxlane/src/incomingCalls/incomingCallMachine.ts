/*
 * Tracks one incoming call at a time, from ringing to how it ended, and remembers who called. A
 * ring stores the caller and wipes the previous reason; an ending stores the reason under the name
 * of the state it leads to. The caller stays known after the end, until the next ring or a clear
 * replaces or empties it. The transitions come from small helpers, so each one logs its move
 * before the new state logs its entry.
 */
import { assign, setup } from 'xstate';

import type { RemoteCallerData } from '../bus/incomingCallEvents';
import { createConnectorLogger } from '../logger';
import type { IncomingStatus } from '../session/sessionSnapshot';

const log = createConnectorLogger('IncomingCallManager: createIncomingCallMachineSetup');

/** Who called, without the call itself. */
export type CallerData = Omit<RemoteCallerData, 'rtcSession'>;

export type IncomingCallContext = {
  /**
   * Kept just as the event brought it; the machine strips nothing from it.
   */
  remoteCallerData: CallerData | undefined;
  /** How the latest call ended. */
  lastReason: IncomingStatus | undefined;
};

/**
 * The actions tell these two groups apart by whether the `data` key is present, so an event
 * without a caller must leave the key out altogether.
 */
export type IncomingCallMachineEvent =
  | {
      type: 'INCOMING.RINGING' | 'INCOMING.DECLINED' | 'INCOMING.TERMINATED' | 'INCOMING.FAILED';
      data: CallerData;
    }
  | { type: 'INCOMING.CONSUMED' | 'INCOMING.CLEAR' };

type Transition = { from: IncomingStatus; to: IncomingStatus; event: string };

const machineSetup = setup({
  types: { context: {} as IncomingCallContext, events: {} as IncomingCallMachineEvent },
  actions: {
    // Source, target and event name are fixed as params when the machine is built.
    logTransition: (_, { from, to, event }: Transition) => log(`State transition: ${from} -> ${to} (${event})`),
    logStateChange: (_, { state }: { state: IncomingStatus }) => log('IncomingCallStateMachine state changed', state),
    rememberCaller: assign(({ event }) =>
      'data' in event ? { remoteCallerData: event.data, lastReason: undefined } : {},
    ),
    finish: assign(({ context, event }, { reason }: { reason: IncomingStatus }) => ({
      remoteCallerData: 'data' in event ? event.data : context.remoteCallerData,
      lastReason: reason,
    })),
    clear: assign({ remoteCallerData: undefined, lastReason: undefined }),
  },
});

function enter<State extends IncomingStatus>(state: State) {
  return { type: 'logStateChange' as const, params: { state } };
}

function logMove(from: IncomingStatus, event: string, to: IncomingStatus) {
  return { type: 'logTransition' as const, params: { from, to, event } };
}

/** Whatever the state, the next call may ring, and a lost connection ends the matter. */
function restarts(from: IncomingStatus) {
  // `reenter` makes a move to the same state run its entry again. A second ring while ringing thus
  // logs the state anew and replaces the first caller.
  return {
    'INCOMING.RINGING': {
      target: 'incoming:ringing' as const,
      reenter: true,
      actions: [logMove(from, 'INCOMING.RINGING', 'incoming:ringing'), 'rememberCaller' as const],
    },
    'INCOMING.CLEAR': {
      target: 'incoming:idle' as const,
      reenter: true,
      actions: [logMove(from, 'INCOMING.CLEAR', 'incoming:idle'), 'clear' as const],
    },
  };
}

function finish<To extends IncomingStatus>(event: string, to: To) {
  // The source is fixed, so this suits transitions out of ringing only. Using `to` as target and
  // reason keeps `lastReason` equal to the state's name.
  return {
    target: to,
    actions: [logMove('incoming:ringing', event, to), { type: 'finish' as const, params: { reason: to } }],
  };
}

/**
 * In the ringing state the spread must come first, so that its own clear overrides the shared one.
 * A clear while ringing then leads to `incoming:failed` with the caller kept, and a second clear
 * to idle with both fields emptied. Events a state doesn't list are ignored: a termination after
 * the call was consumed leaves the reason as it is.
 */
export const incomingCallMachine = machineSetup.createMachine({
  id: 'incoming',
  initial: 'incoming:idle',
  context: { remoteCallerData: undefined, lastReason: undefined },
  states: {
    'incoming:idle': { entry: enter('incoming:idle'), on: restarts('incoming:idle') },
    'incoming:ringing': {
      entry: enter('incoming:ringing'),
      on: {
        ...restarts('incoming:ringing'),
        // Nobody can take it any more, so it was missed.
        'INCOMING.CLEAR': finish('INCOMING.CLEAR', 'incoming:failed'),
        'INCOMING.CONSUMED': finish('INCOMING.CONSUMED', 'incoming:consumed'),
        'INCOMING.DECLINED': finish('INCOMING.DECLINED', 'incoming:declined'),
        'INCOMING.TERMINATED': finish('INCOMING.TERMINATED', 'incoming:terminated'),
        'INCOMING.FAILED': finish('INCOMING.FAILED', 'incoming:failed'),
      },
    },
    'incoming:consumed': { entry: enter('incoming:consumed'), on: restarts('incoming:consumed') },
    'incoming:declined': { entry: enter('incoming:declined'), on: restarts('incoming:declined') },
    'incoming:terminated': { entry: enter('incoming:terminated'), on: restarts('incoming:terminated') },
    'incoming:failed': { entry: enter('incoming:failed'), on: restarts('incoming:failed') },
  },
});
