/*
 * Holds at most one ringing call and tells listeners what becomes of it. A remote `newRTCSession`
 * leads to `hold`, which stores the session and triggers `ringing`; from there the call is
 * extracted, declined or ended by its session, and each of these ways lets it go through `forget`.
 * The state machine follows the triggered events, except that a taken call is reported to it
 * directly through `toConsumed`.
 */
import type { RTCSession } from '@pelora/telvon';
import { removeDirectionMarks } from '@pelora/utils';

import { isTakenElsewhere, readDisconnectCause } from '../api/disconnectCause';
import type { CallEnd } from '../bus/callEvents';
import type { ConnectionEvents } from '../bus/connectionEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { INCOMING_CALL_EVENT_NAMES, type IncomingCallEvents, type RemoteCallerData } from '../bus/incomingCallEvents';
import { IncomingCallStateMachine } from './incomingCallStateMachine';

const REQUEST_TERMINATED = 487;
const BUSY_HERE = 486;

/** Keeps the call that rings until it is taken, refused or over. */
export class IncomingCallManager extends EventsFacade<IncomingCallEvents> {
  readonly stateMachine: IncomingCallStateMachine;
  private incomingRTCSession: RTCSession | undefined;
  /**
   * Starts as a no-op, so `hold` and `forget` can call it without asking whether a session is
   * held.
   */
  private stopListeningToSession = () => {};
  private stopListening = () => {};

  constructor(private readonly connectionManager: EventSource<ConnectionEvents>) {
    super(new EventSet(INCOMING_CALL_EVENT_NAMES));
    // Has to exist before `start`, so that its subscriptions are in place when the first call
    // rings.
    this.stateMachine = new IncomingCallStateMachine(this.events, connectionManager);
    this.start();
  }

  get remoteCallerData(): RemoteCallerData | undefined {
    return this.incomingRTCSession && toRemoteCallerData(this.incomingRTCSession);
  }

  get isAvailableIncomingCall(): boolean {
    return this.incomingRTCSession !== undefined;
  }

  start(): void {
    // Drops the previous subscription first, so a second `start` doesn't handle a call twice.
    this.stopListening();
    this.stopListening = this.connectionManager.on('newRTCSession', ({ originator, session }) => {
      if (originator === 'remote') this.hold(session);
    });
  }

  stop(): void {
    this.stopListening();
    this.forget();
  }

  getIncomingRTCSession(): RTCSession {
    if (!this.incomingRTCSession) throw new Error('No incomingRTCSession');
    return this.incomingRTCSession;
  }

  /** Hands over the call to whoever answers it. */
  extractIncomingRTCSession(): RTCSession {
    // Read before `forget` empties the field. It throws when nothing rings, and then the state
    // stays as it was.
    const session = this.getIncomingRTCSession();
    this.stateMachine.toConsumed();
    this.forget();
    return session;
  }

  async declineToIncomingCall({ statusCode = REQUEST_TERMINATED }: { statusCode?: number } = {}): Promise<void> {
    const session = this.getIncomingRTCSession();
    // Let go before the event is told, so its listeners already find no call available and a
    // second decline is rejected. The data comes from the local `session`, as the field is empty
    // now.
    this.forget();
    this.events.trigger('declinedIncomingCall', toRemoteCallerData(session));
    await session.terminateAsync({ status_code: statusCode });
  }

  busyIncomingCall(): Promise<void> {
    return this.declineToIncomingCall({ statusCode: BUSY_HERE });
  }

  private hold(session: RTCSession): void {
    // A newer call replaces the one that rings without ending it; from then on `handleEnd` ignores
    // the older one for as long as the newer is held.
    this.stopListeningToSession();
    this.incomingRTCSession = session;
    const handleEnded = (end: CallEnd) => this.handleEnd(session, end);
    session.on('ended', handleEnded);
    this.stopListeningToSession = () => session.off('ended', handleEnded);
    // Also after the call was answered or declined, for its whole life.
    session.on('failed', (end) => this.handleEnd(session, end));
    // Told last, so a listener can already extract or decline the call.
    this.events.trigger('ringing', toRemoteCallerData(session));
  }

  private handleEnd(session: RTCSession, end: CallEnd): void {
    // Another call rings by now, and the end of this one says nothing of it.
    if (this.incomingRTCSession && this.incomingRTCSession !== session) return;
    this.forget();
    const caller = toRemoteCallerData(session);
    // The order decides: an end from this side counts as terminated whatever its cause, then a
    // call taken elsewhere is consumed without an event, and the rest has failed.
    if (end.originator === 'local') this.events.trigger('terminatedIncomingCall', caller);
    else if (isTakenElsewhere(end)) this.stateMachine.toConsumed();
    else {
      const { disconnectCause } = readDisconnectCause(end);
      this.events.trigger('failedIncomingCall', { ...caller, disconnectCause });
    }
  }

  private forget(): void {
    this.stopListeningToSession();
    this.stopListeningToSession = () => {};
    this.incomingRTCSession = undefined;
  }
}

/**
 * A gateway may call without a user part: then its host is the number. What would lead a call back to another server keeps
 * its escapes.
 */
export function readCallerNumber({ remote_identity: identity }: RTCSession): string | undefined {
  const user = removeDirectionMarks(identity?.uri.user ?? '');
  return user.replaceAll(/[@:/?#]/g, encodeURIComponent) || identity?.uri.host;
}

function toRemoteCallerData(session: RTCSession): RemoteCallerData {
  const { display_name: displayName, uri } = session.remote_identity ?? {};
  return {
    displayName: displayName && removeDirectionMarks(displayName),
    host: uri?.host,
    incomingNumber: readCallerNumber(session),
    rtcSession: session,
  };
}
