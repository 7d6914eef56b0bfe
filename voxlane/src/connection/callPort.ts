import type { RTCSession } from '@pelora/telvon';

import type { CallEvents } from '../bus/callEvents';
import type { EventSource } from '../bus/eventSet';

/** What the connection's side of the connector asks of the call. `CallManager` is it. */
export interface CallPort extends EventSource<CallEvents> {
  readonly isCallActive: boolean;
  /** A call is being placed or answered. */
  readonly requested: boolean;
  getEstablishedRTCSession(): Pick<RTCSession, 'sendInfo' | 'sendDTMF'> | undefined;
  /** Sends a renegotiation that was held back while signalling was unstable. */
  renegotiateIfPending(): Promise<boolean>;
}
