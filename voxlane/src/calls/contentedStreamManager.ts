/*
 * Tracks whether a contented stream is on offer and with which codec. Bus events from the API
 * become machine events, the machine changes state, and the manager's subscription turns each
 * resulting state into an 'available' or 'not-available' event for its own listeners. The machine
 * holds the only copy of the state, and the manager's getters read through to it.
 */
import { assign, setup } from 'xstate';

import type { ContentCodec } from '../api/wire';
import type { ApiEvents } from '../bus/apiEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import type { ContentedStreamInfo } from './streamsManagerProvider';

type ContentedStreamContext = { codec: ContentCodec | undefined };

const log = createConnectorLogger('ContentedStreamStateMachine');

type ContentedStreamMachineEvent =
  | { type: 'CONTENTED_STREAM.AVAILABLE'; codec?: ContentCodec }
  | { type: 'CONTENTED_STREAM.NOT_AVAILABLE' }
  | { type: 'CONTENTED_STREAM.RESET' };

/**
 * The not-available state handles nothing but AVAILABLE, so a repeated end or a reset there makes
 * no transition. The available state takes AVAILABLE again and re-enters itself, which is how a
 * change from VP8 to H264 replaces the codec without a gap. Both ways out clear the codec, so none
 * is left over from an earlier stream.
 */
const contentedStreamMachine = setup({
  types: { context: {} as ContentedStreamContext, events: {} as ContentedStreamMachineEvent },
  actions: {
    setCodec: assign(({ event }) => ({ codec: 'codec' in event ? event.codec : undefined })),
    clearCodec: assign({ codec: undefined }),
  },
}).createMachine({
  id: 'contented-stream',
  initial: 'contented-stream:not-available',
  context: { codec: undefined },
  states: {
    'contented-stream:not-available': {
      on: { 'CONTENTED_STREAM.AVAILABLE': { target: 'contented-stream:available', actions: 'setCodec' } },
    },
    'contented-stream:available': {
      on: {
        'CONTENTED_STREAM.AVAILABLE': { target: 'contented-stream:available', actions: 'setCodec', reenter: true },
        'CONTENTED_STREAM.NOT_AVAILABLE': { target: 'contented-stream:not-available', actions: 'clearCodec' },
        'CONTENTED_STREAM.RESET': { target: 'contented-stream:not-available', actions: 'clearCodec' },
      },
    },
  },
});

class ContentedStreamStateMachine extends BaseStateMachine<typeof contentedStreamMachine> {
  constructor() {
    super(contentedStreamMachine);
  }

  get isAvailable(): boolean {
    return this.state === 'contented-stream:available';
  }

  /**
   * Derived from `isAvailable`, so the two can't contradict each other.
   */
  get isNotAvailable(): boolean {
    return !this.isAvailable;
  }

  /**
   * Undefined while nothing is available, but also when the server announced a stream without
   * naming its codec. Use `isAvailable` to tell the two apart.
   */
  get codec(): ContentCodec | undefined {
    return this.context.codec;
  }

  getStateInfo(): ContentedStreamInfo {
    return { isAvailable: this.isAvailable, codec: this.codec };
  }

  subscribeToApiEvents(apiEvents: EventSource<ApiEvents>): void {
    this.addSubscription(
      apiEvents.on('contented-stream:available', ({ codec }) =>
        this.send({ type: 'CONTENTED_STREAM.AVAILABLE', codec }),
      ),
    );
    // The payload is dropped: leaving the available state clears the codec by itself.
    this.addSubscription(
      apiEvents.on('contented-stream:not-available', () => this.send({ type: 'CONTENTED_STREAM.NOT_AVAILABLE' })),
    );
  }

  /**
   * Narrows what may be sent to this machine's own three events.
   */
  override send(event: ContentedStreamMachineEvent): void {
    this.offer(event, (message) => log(`[ContentedStreamStateMachine] ${message}`));
  }

  reset(): void {
    this.send({ type: 'CONTENTED_STREAM.RESET' });
  }
}

type ContentedStreamEvents = { available: { codec?: ContentCodec }; 'not-available': Record<string, never> };

/** Whether somebody else presents, and the server offers that as a stream of its own. A call's end changes nothing. */
export class ContentedStreamManager extends EventsFacade<ContentedStreamEvents> {
  private readonly stateMachine = new ContentedStreamStateMachine();

  constructor() {
    super(new EventSet(['available', 'not-available']));
    // Subscribed in the constructor, before the API events can be connected, so no change is
    // missed. The listener reads the state afresh, and availability alone decides which event goes
    // out; a missing codec still counts as available.
    this.stateMachine.subscribe(() => {
      const { isAvailable, codec } = this.getStateInfo();
      if (isAvailable) this.events.trigger('available', { codec });
      else this.events.trigger('not-available', {});
    });
  }

  get isAvailable(): boolean {
    return this.stateMachine.isAvailable;
  }

  get codec(): ContentCodec | undefined {
    return this.stateMachine.codec;
  }

  getStateInfo(): ContentedStreamInfo {
    return this.stateMachine.getStateInfo();
  }

  /**
   * Has to be called once for the manager to hear the server. Calling it again with the same
   * source would add a second pair of listeners.
   */
  subscribeToApiEvents(apiManager: EventSource<ApiEvents>): void {
    this.stateMachine.subscribeToApiEvents(apiManager);
  }

  /**
   * Only sends an event to the machine, so the API subscriptions stay and a later stream is still
   * noticed. Listeners hear 'not-available' if a stream was on offer.
   */
  reset(): void {
    this.stateMachine.reset();
  }
}
