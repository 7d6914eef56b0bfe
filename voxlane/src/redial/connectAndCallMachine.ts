/*
 * Keeps the phase of one connect-and-call session and the reason it closed. The usual path is
 * idle, connecting, calling, active, finalizing, closed, with `reconnecting` as a detour from
 * calling or active. `closed` is final, so a machine serves one session.
 */
import { assign, setup } from 'xstate';

import { BaseStateMachine } from '../machines/baseStateMachine';

export type ConnectAndCallPhase =
  'idle' | 'connecting' | 'calling' | 'active' | 'reconnecting' | 'finalizing' | 'cancelling' | 'closed';

export type CloseReason =
  | 'auto-connector-active'
  | 'cancelled'
  | 'auto-connect-failed'
  | 'initial-call-failed'
  | 'completed'
  | 'redial-exhausted'
  | 'manual';

type ConnectAndCallEvent =
  | { type: 'START' | 'AUTO_CONNECTED' | 'CALL_STARTED' | 'REDIAL_STARTED' | 'REDIAL_SUCCEEDED' }
  | { type: 'REJECT' | 'FINALIZE'; reason: CloseReason }
  | { type: 'MANUAL_CLOSE' | 'CLEANUP_COMPLETE' };

/**
 * Spread into the four phases between START and the cleanup. Both targets can be left through
 * CLEANUP_COMPLETE only, so a second FINALIZE or MANUAL_CLOSE finds no transition there and the
 * first reason stays.
 */
const end = {
  FINALIZE: { target: 'finalizing', actions: 'assignReason' },
  MANUAL_CLOSE: { target: 'cancelling', actions: 'assignReason' },
} as const;

/**
 * Undefined until the session is rejected or begins to end. MANUAL_CLOSE carries no reason, so
 * `assignReason` fills in 'manual' for it.
 */
type ConnectAndCallContext = { closeReason: CloseReason | undefined };

const connectAndCallMachine = setup({
  types: { context: {} as ConnectAndCallContext, events: {} as ConnectAndCallEvent },
  actions: {
    assignReason: assign(({ event }) => ({ closeReason: 'reason' in event ? event.reason : 'manual' })),
  },
}).createMachine({
  id: 'connectAndCallSession',
  initial: 'idle',
  context: { closeReason: undefined },
  states: {
    idle: { on: { START: 'connecting' } },
    connecting: { on: { REJECT: { target: 'closed', actions: 'assignReason' }, AUTO_CONNECTED: 'calling', ...end } },
    calling: { on: { CALL_STARTED: 'active', REDIAL_STARTED: 'reconnecting', ...end } },
    active: { on: { REDIAL_STARTED: 'reconnecting', ...end } },
    reconnecting: { on: { REDIAL_SUCCEEDED: 'active', ...end } },
    finalizing: { on: { CLEANUP_COMPLETE: 'closed' } },
    cancelling: { on: { CLEANUP_COMPLETE: 'closed' } },
    closed: { type: 'final' },
  },
});

export class ConnectAndCallStateMachine extends BaseStateMachine<typeof connectAndCallMachine> {
  constructor() {
    super(connectAndCallMachine);
  }

  /** Events that come too late are nothing to report. */
  override send(event: ConnectAndCallEvent): void {
    this.offer(event);
  }
}
