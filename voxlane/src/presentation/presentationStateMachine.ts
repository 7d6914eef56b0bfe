/*
 * Translates the events of the presentation and of its call into events for the presentation
 * machine, and answers questions about its state. The manager triggers events and doesn't set the
 * state itself, then reads the getters to decide whether a start, an update or a stop may go on.
 * The track and the last error come from the machine's context.
 */
import type { CallEvents } from '../bus/callEvents';
import type { EventSource } from '../bus/eventSet';
import type { PresentationEvents } from '../bus/presentationEvents';
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import { presentationMachine, type PresentationMachineEvent } from './presentationMachine';

const log = createConnectorLogger('PresentationStateMachine');

/** Follows the presentation's own events, and the end of the call it is shown in. */
export class PresentationStateMachine extends BaseStateMachine<typeof presentationMachine> {
  constructor(events: EventSource<PresentationEvents>, callEvents: EventSource<CallEvents>) {
    super(presentationMachine);
    const subscriptions = [
      events.on('start', (videoTrack) => this.send({ type: 'SCREEN.STARTING', videoTrack })),
      events.on('started', (videoTrack) => this.send({ type: 'SCREEN.STARTED', videoTrack })),
      events.on('updating', (videoTrack) => this.send({ type: 'SCREEN.UPDATING', videoTrack })),
      events.on('updated', (videoTrack) => this.send({ type: 'SCREEN.UPDATED', videoTrack })),
      events.on('end', () => this.send({ type: 'SCREEN.ENDING' })),
      events.on('ended', () => this.send({ type: 'SCREEN.ENDED' })),
      events.on('failed', (error) => this.send({ type: 'SCREEN.FAILED', error })),
      callEvents.on('ended', () => this.send({ type: 'CALL.ENDED' })),
      // The SIP message stays out: it leads to the whole user agent, with its password.
      callEvents.on('failed', ({ originator, cause }) =>
        this.send({ type: 'CALL.FAILED', error: { originator, cause } }),
      ),
    ];
    for (const subscription of subscriptions) this.addSubscription(subscription);
  }

  get isIdle(): boolean {
    return this.state === 'idle';
  }

  get isStarting(): boolean {
    return this.state === 'starting';
  }

  get isActive(): boolean {
    return this.state === 'active';
  }

  get isStopping(): boolean {
    return this.state === 'stopping';
  }

  get isFailed(): boolean {
    return this.state === 'failed';
  }

  /**
   * An update doesn't count, because the machine stays `active` while a track is replaced.
   */
  get isPending(): boolean {
    return this.isStarting || this.isStopping;
  }

  get isActiveOrPending(): boolean {
    return this.isActive || this.isPending;
  }

  get lastError(): Error | undefined {
    return this.context.lastError;
  }

  /**
   * Set from SCREEN.STARTING on, thus before the presentation is active, and kept while it is
   * stopping. In `idle` and `failed` it is undefined, so whoever needs the track after a failure
   * has to read it beforehand.
   */
  get activeVideoTrack(): MediaStreamTrack | undefined {
    return this.context.videoTrack;
  }

  /**
   * The same track as `activeVideoTrack`, but given only until the start is complete.
   */
  get pendingVideoTrack(): MediaStreamTrack | undefined {
    return this.isStarting ? this.context.videoTrack : undefined;
  }

  override send(event: PresentationMachineEvent): void {
    this.offer(event, (message) => log(`[PresentationStateMachine] ${message}`));
  }

  /**
   * Has an effect only in `failed`, the one state that takes this event. A presentation that is
   * starting, active or stopping is brought to an end by the events of the call or its own.
   */
  reset(): void {
    this.send({ type: 'PRESENTATION.RESET' });
  }
}
