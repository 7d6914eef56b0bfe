/*
 * Describes the snapshot that the session manager builds and the selectors read. The status lists
 * are constant arrays from which the union types are derived, so the values at run time and the
 * types can't drift apart. `SessionSnapshot` then pairs each machine's status with its context and
 * adds the call's session state, which has a shape of its own.
 */
import type { UseLicense } from '../api/wire';
import type { AutoConnectorContext, AutoConnectorStatus } from '../autoConnect/autoConnectorStatus';
import type { CallEnd } from '../bus/callEvents';
import type { CallContext } from '../calls/callMachine';
import type { ConnectionContext, ConnectionStatus } from '../connection/connectionStatus';
import type { IncomingCallContext } from '../incomingCalls/incomingCallMachine';
import type { MachineState } from '../machines/baseStateMachine';
import type { PresentationContext } from '../presentation/presentationMachine';

/**
 * A new status goes into the array, and the type follows. In `sessionSelectors.ts` it will count
 * as being in a call unless it is also listed in `OUT_OF_CALL`.
 */
export const CALL_STATUSES = [
  'call:idle',
  'call:connecting',
  'call:presentationCall',
  'call:roomPendingAuth',
  'call:purgatory',
  'call:p2pRoom',
  'call:directP2pRoom',
  'call:inRoom',
  'call:disconnecting',
] as const;
export type CallStatus = (typeof CALL_STATUSES)[number];

export const INCOMING_STATUSES = [
  'incoming:idle',
  'incoming:ringing',
  'incoming:consumed',
  'incoming:declined',
  'incoming:terminated',
  'incoming:failed',
] as const;
export type IncomingStatus = (typeof INCOMING_STATUSES)[number];

export const PRESENTATION_STATUSES = ['idle', 'starting', 'active', 'stopping', 'failed'] as const;
export type PresentationStatus = (typeof PRESENTATION_STATUSES)[number];

/**
 * Four of these, from 'evaluating' to 'attempting', are shown to the user as a reconnection by
 * `selectIsCallReconnecting`; the other four are not.
 */
export const CALL_RECONNECT_STATUSES = [
  'idle',
  'armed',
  'evaluating',
  'backoff',
  'waitingSignaling',
  'attempting',
  'limitReached',
  'errorTerminal',
] as const;
export type CallReconnectStatus = (typeof CALL_RECONNECT_STATUSES)[number];

/** This client's part in the conference. Only a "spectator" receives through a session of its own. */
export type ConferenceRole =
  { type: 'participant' } | { type: 'spectator_synthetic' } | { type: 'spectator'; recvParams: { audioId: string } };

/**
 * The parameters of a receiving session exist only on the 'spectator' role, so `role.type` must be
 * checked before `recvParams` is read.
 */
export type CallSessionSnapshot = {
  license: UseLicense;
  isDuplexSendingMediaMode: boolean;
  role: ConferenceRole;
  derived: { isSpectatorAny: boolean; isRecvSessionExpected: boolean; isAvailableSendingMedia: boolean };
};

/** Everything the connector knows of its connection and its call, at one moment. */
export type SessionSnapshot = {
  /**
   * The keys from here to `callReconnect` are also the names by which `SessionManager` finds the
   * machines. Renaming one means renaming it there as well.
   */
  connection: MachineState<ConnectionStatus, ConnectionContext>;
  call: MachineState<CallStatus, CallContext>;
  incoming: MachineState<IncomingStatus, IncomingCallContext>;
  presentation: MachineState<PresentationStatus, PresentationContext>;
  autoConnector: MachineState<AutoConnectorStatus, AutoConnectorContext>;
  callReconnect: MachineState<
    CallReconnectStatus,
    {
      parameters?: { number?: string };
      attempt: number;
      nextDelayMs: number;
      /**
       * May hold anything that was thrown, so it has to be narrowed before use.
       */
      lastError?: unknown;
      lastFailureCause?: CallEnd['cause'];
      cancelledReason?: string;
    }
  >;
  /**
   * Has no `value` and `context` like the members above, so code that walks over the machines has
   * to leave it out.
   */
  callSessionState: CallSessionSnapshot;
};
