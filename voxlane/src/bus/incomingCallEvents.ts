/*
 * Pairs each event of an incoming call with its payload and lists the event names as a value,
 * since the type itself is gone at run time.
 */
import type { RTCSession } from '@pelora/telvon';

import type { DisconnectCause } from '../api/disconnectCause';
import { listNames } from './listNames';

/** Who is calling. */
export type RemoteCallerData = {
  displayName?: string;
  host?: string;
  incomingNumber?: string;
  rtcSession?: RTCSession;
};

export type IncomingCallEvents = {
  ringing: RemoteCallerData;
  declinedIncomingCall: RemoteCallerData;
  terminatedIncomingCall: RemoteCallerData;
  /**
   * `disconnectCause` is optional, so a listener has to cope with a failure without one.
   */
  failedIncomingCall: RemoteCallerData & { disconnectCause?: DisconnectCause };
};

export const INCOMING_CALL_EVENT_NAMES = listNames<IncomingCallEvents>()([
  'ringing',
  'declinedIncomingCall',
  'terminatedIncomingCall',
  'failedIncomingCall',
]);
