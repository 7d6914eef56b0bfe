/*
 * Describes the life of a presentation as an xstate machine with the states idle, starting,
 * active, stopping and failed. Each state lists the events it takes, and an event that it doesn't
 * list changes nothing there. The context holds the track and the last error, which the `assign`
 * actions of the setup write. Small builders make the transitions, so that a move is logged with
 * both its ends before the context changes.
 */
import { assign, setup } from 'xstate';

import { createConnectorLogger } from '../logger';
import type { PresentationStatus } from '../session/sessionSnapshot';

const log = createConnectorLogger('PresentationStateMachine');

export type PresentationContext = { lastError: Error | undefined; videoTrack: MediaStreamTrack | undefined };

export type PresentationMachineEvent =
  | {
      type: 'SCREEN.STARTING' | 'SCREEN.STARTED' | 'SCREEN.UPDATING' | 'SCREEN.UPDATED';
      videoTrack: MediaStreamTrack;
    }
  | { type: 'SCREEN.FAILED' | 'CALL.FAILED'; error?: unknown }
  | { type: 'SCREEN.ENDING' | 'SCREEN.ENDED' | 'CALL.ENDED' | 'PRESENTATION.RESET' };

type Transition = { from: PresentationStatus; to: PresentationStatus; event: string };

const machineSetup = setup({
  types: { context: {} as PresentationContext, events: {} as PresentationMachineEvent },
  actions: {
    logTransition: (_, { from, to, event }: Transition) => log(`State transition: ${from} -> ${to} (${event})`),
    logStateChange: (_, { state }: { state: PresentationStatus }) =>
      log('PresentationStateMachine state changed', state),
    setTrack: assign(({ event }) => ('videoTrack' in event ? { videoTrack: event.videoTrack } : {})),
    setError: assign(({ event }) => ({
      lastError: 'error' in event ? toError(event.error) : undefined,
      videoTrack: undefined,
    })),
    clearError: assign({ lastError: undefined }),
    clear: assign({ lastError: undefined, videoTrack: undefined }),
  },
});

/**
 * An Error is kept as it is, and `undefined` stays so, which leaves a failure without a reason
 * with no `lastError`. Anything else becomes the message of a new Error: `{ cause: 'Busy' }` gives
 * `{"cause":"Busy"}`. The value must be free of cycles, or `JSON.stringify` throws.
 */
function toError(value: unknown): Error | undefined {
  if (value === undefined || value instanceof Error) return value;
  return new Error(JSON.stringify(value));
}

function enter<State extends PresentationStatus>(state: State) {
  return { type: 'logStateChange' as const, params: { state } };
}

type Change = 'setTrack' | 'setError' | 'clearError' | 'clear';

/**
 * `from` serves the log alone and has to be the state that the entry stands in, since nothing
 * compares the two.
 */
function move<To extends PresentationStatus>(from: PresentationStatus, event: string, to: To, ...changes: Change[]) {
  return { target: to, actions: [{ type: 'logTransition' as const, params: { from, to, event } }, ...changes] };
}

/** A presentation under way ends in the same ways, however far it is. */
function ends(from: PresentationStatus) {
  // An end forgets both track and error, while a failure forgets the track and keeps the error.
  return {
    'SCREEN.ENDED': move(from, 'SCREEN.ENDED', 'idle', 'clear'),
    'CALL.ENDED': move(from, 'CALL.ENDED', 'idle', 'clear'),
    'SCREEN.FAILED': move(from, 'SCREEN.FAILED', 'failed', 'setError'),
    'CALL.FAILED': move(from, 'CALL.FAILED', 'failed', 'setError'),
  };
}

/**
 * `failed` doesn't take CALL.ENDED, so its error stays until SCREEN.ENDED, PRESENTATION.RESET or a
 * new start. The updates in `active` name no target: the state isn't entered again, and
 * SCREEN.UPDATING puts the new track into the context before it is attached.
 */
export const presentationMachine = machineSetup.createMachine({
  id: 'presentation',
  initial: 'idle',
  context: { lastError: undefined, videoTrack: undefined },
  states: {
    idle: {
      entry: enter('idle'),
      on: { 'SCREEN.STARTING': move('idle', 'SCREEN.STARTING', 'starting', 'clearError', 'setTrack') },
    },
    starting: {
      entry: enter('starting'),
      on: { ...ends('starting'), 'SCREEN.STARTED': move('starting', 'SCREEN.STARTED', 'active', 'setTrack') },
    },
    active: {
      entry: enter('active'),
      on: {
        ...ends('active'),
        'SCREEN.UPDATING': { actions: 'setTrack' },
        'SCREEN.UPDATED': { actions: 'setTrack' },
        'SCREEN.ENDING': move('active', 'SCREEN.ENDING', 'stopping'),
      },
    },
    stopping: { entry: enter('stopping'), on: ends('stopping') },
    failed: {
      entry: enter('failed'),
      on: {
        'SCREEN.STARTING': move('failed', 'SCREEN.STARTING', 'starting', 'clearError', 'setTrack'),
        'SCREEN.ENDED': move('failed', 'SCREEN.ENDED', 'idle', 'clear'),
        'PRESENTATION.RESET': move('failed', 'PRESENTATION.RESET', 'idle', 'clear'),
      },
    },
  },
});
