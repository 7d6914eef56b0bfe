/*
 * Translates the events of an incoming call into events of `incomingCallMachine` and answers
 * questions about the state that results. Caller data goes in without its session, and a lost or
 * failed connection sends `INCOMING.CLEAR`. Everything passes through `send`, which offers the
 * event to the machine, so one that the current state can't take is logged and changes nothing.
 */
import type { ConnectionEvents } from '../bus/connectionEvents';
import type { EventSource } from '../bus/eventSet';
import type { IncomingCallEvents, RemoteCallerData } from '../bus/incomingCallEvents';
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import type { IncomingStatus } from '../session/sessionSnapshot';
import { type CallerData, incomingCallMachine, type IncomingCallMachineEvent } from './incomingCallMachine';

const log = createConnectorLogger('IncomingCallStateMachine');

/** Where the latest incoming call stands. How it ended stays until the next one rings or the connection is lost. */
export class IncomingCallStateMachine extends BaseStateMachine<typeof incomingCallMachine> {
  constructor(events: EventSource<IncomingCallEvents>, connectionEvents: EventSource<ConnectionEvents>) {
    super(incomingCallMachine);
    const subscriptions = [
      events.on('ringing', (data) => this.send({ type: 'INCOMING.RINGING', data: pickCaller(data) })),
      events.on('declinedIncomingCall', (data) => this.send({ type: 'INCOMING.DECLINED', data: pickCaller(data) })),
      events.on('terminatedIncomingCall', (data) => this.send({ type: 'INCOMING.TERMINATED', data: pickCaller(data) })),
      events.on('failedIncomingCall', (data) => this.send({ type: 'INCOMING.FAILED', data: pickCaller(data) })),
      connectionEvents.on('disconnected', () => this.reset()),
      connectionEvents.on('connect-failed', () => this.reset()),
    ];
    // Handed to the base class, whose `stop` releases them together with the machine.
    for (const subscription of subscriptions) this.addSubscription(subscription);
  }

  get isIdle(): boolean {
    return this.is('incoming:idle');
  }

  get isRinging(): boolean {
    return this.is('incoming:ringing');
  }

  get isConsumed(): boolean {
    return this.is('incoming:consumed');
  }

  get isDeclined(): boolean {
    return this.is('incoming:declined');
  }

  get isTerminated(): boolean {
    return this.is('incoming:terminated');
  }

  get isFailed(): boolean {
    return this.is('incoming:failed');
  }

  get isActive(): boolean {
    return this.isRinging;
  }

  /**
   * Defined by exclusion: consumed, declined, terminated and failed all count, and so would a
   * state added later.
   */
  get isFinished(): boolean {
    return !this.isIdle && !this.isRinging;
  }

  get remoteCallerData(): CallerData | undefined {
    return this.context.remoteCallerData;
  }

  get lastReason(): IncomingStatus | undefined {
    return this.context.lastReason;
  }

  /** The user has taken the call. */
  toConsumed(): void {
    // No incoming-call event stands behind this change. The manager calls it directly, both when
    // the call is extracted and when it was taken elsewhere.
    this.send({ type: 'INCOMING.CONSUMED' });
  }

  reset(): void {
    this.send({ type: 'INCOMING.CLEAR' });
  }

  /**
   * The base class would send unchecked. Late events are normal here, such as
   * `terminatedIncomingCall` after a decline, and must not disturb the state.
   */
  override send(event: IncomingCallMachineEvent): void {
    this.offer(event, (message) => log(`[IncomingCallStateMachine] ${message}`));
  }

  private is(state: IncomingStatus): boolean {
    return this.state === state;
  }
}

/**
 * Leaves out `rtcSession`, since the context outlives the call and would otherwise keep its
 * session reachable.
 */
function pickCaller({ displayName, host, incomingNumber }: RemoteCallerData): CallerData {
  return { displayName, host, incomingNumber };
}
