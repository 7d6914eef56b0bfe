/*
 * Gives the polling worker any number of listeners by putting an emitter behind each of its three
 * events. It also supplies the usual interval and keeps a flag telling whether the worker was
 * started.
 */
import { OfferRequestEmitter } from '@pelora/framework';

import type { ParticipantsSnapshot } from '../contracts';
import { type ParticipantsServerApi, ParticipantsWorker, type PollingTarget } from './ParticipantsWorker';

const POLLING_INTERVAL_MS = 4000;

/** A worker that anybody can listen to. Each `on…` returns the end of its subscription. */
export class ParticipantsFromWorker extends ParticipantsWorker {
  readonly onReceiveParticipants: (listener: (snapshot: ParticipantsSnapshot) => void) => () => void;
  /** The first list after a start or restart has come; it is told next. */
  readonly onConnected: (listener: () => void) => () => void;
  readonly onError: (listener: (error: unknown) => void) => () => void;
  /**
   * Tells that a start was asked for, not that a list has come.
   */
  isStarted = false;

  constructor({
    serverApi,
    timeoutRequest = POLLING_INTERVAL_MS,
  }: {
    serverApi: ParticipantsServerApi;
    timeoutRequest?: number;
  }) {
    // Local variables, because `this` can't be used before `super` returns, while the events
    // passed to it already need the emitters.
    const lists = new OfferRequestEmitter<ParticipantsSnapshot>();
    const connections = new OfferRequestEmitter();
    const errors = new OfferRequestEmitter<unknown>();
    super(timeoutRequest, serverApi, {
      triggerReceiveParticipants: (snapshot) => lists.offerRequest(snapshot),
      triggerConnected: () => connections.offerRequest(),
      triggerError: (error) => errors.offerRequest(error),
    });
    this.onReceiveParticipants = (listener) => lists.onOfferRequest(listener);
    this.onConnected = (listener) => connections.onOfferRequest(listener);
    this.onError = (listener) => errors.onOfferRequest(listener);
  }

  override start(target: PollingTarget): void {
    // Set first, because the start can report an error at once, and its listeners should already
    // see the flag.
    this.isStarted = true;
    super.start(target);
  }

  stop(): void {
    // Lowered here and not in `close`, since the inherited `start` calls `close` and would lower a
    // flag just raised.
    this.isStarted = false;
    this.close();
  }
}
