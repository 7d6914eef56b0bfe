/*
 * Maps the call situation and the kind of request to what is to be done, by two tables and one
 * override. `decide` keeps no state, so the rules, the public state and the action can each ask
 * again and get the same answer for the same pair.
 */
import type { CallSwitchModalType } from '../contracts';
import type { CallSwitchSource } from './sources';

export type Question = 'hangUp' | 'endCall' | 'outgoingCall';

/**
 * A switch with `ask` waits until that question is agreed to; without it the switch runs at once.
 */
export type Decision =
  | { do: 'showModal' | 'closeWindow' | 'exitApp' | 'wait' }
  | { do: 'switch'; wayOut: 'none' | 'hangUp'; ask?: Question };

/**
 * The Record makes a new source type a compile error until both tables have a row for it.
 */
type Decisions = Record<CallSwitchSource['type'], Decision>;

const IN_CALL: Decisions = {
  HANG_UP: { do: 'switch', wayOut: 'hangUp' },
  CLOSE: { do: 'switch', wayOut: 'hangUp', ask: 'hangUp' },
  QUIT: { do: 'switch', wayOut: 'hangUp', ask: 'hangUp' },
  GROUP_OUTGOING_CALL: { do: 'switch', wayOut: 'hangUp', ask: 'hangUp' },
  STREAM: { do: 'switch', wayOut: 'hangUp', ask: 'endCall' },
  OUTGOING_CALL_WITH_FULL_CONFIRM: { do: 'switch', wayOut: 'hangUp', ask: 'endCall' },
  OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM: { do: 'switch', wayOut: 'hangUp', ask: 'endCall' },
  INCOMING_CALL: { do: 'showModal' },
};

/**
 * There is no call to hang up here, so each switch has the way out 'none'.
 */
const OUTSIDE_CALL: Decisions = {
  HANG_UP: { do: 'wait' },
  CLOSE: { do: 'closeWindow' },
  QUIT: { do: 'exitApp' },
  GROUP_OUTGOING_CALL: { do: 'switch', wayOut: 'none' },
  STREAM: { do: 'switch', wayOut: 'none' },
  OUTGOING_CALL_WITH_FULL_CONFIRM: { do: 'switch', wayOut: 'none', ask: 'outgoingCall' },
  OUTGOING_CALL_WITH_CONDITIONAL_CONFIRM: { do: 'switch', wayOut: 'none' },
  INCOMING_CALL: { do: 'showModal' },
};

/** The last moderator of a temporary conference always chooses between ending it and leaving it. */
export function decide(modalType: CallSwitchModalType, { type }: CallSwitchSource): Decision {
  if (modalType === 'LAST_MODERATOR_TEMPORARY_CONFERENCE') return { do: 'showModal' };
  return (modalType === 'USER_IN_CALL' ? IN_CALL : OUTSIDE_CALL)[type];
}
