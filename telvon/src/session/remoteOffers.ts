/*
 * Handles re-INVITE and UPDATE from the other side during a call. A request is first announced to
 * listeners, who may refuse it; then its offer is answered or, for a re-INVITE without a body, an
 * own offer is made. Helpers that return `undefined` have already replied to the request, so their
 * callers must stop there and not answer twice. Changes of hold are read from the remote offer and
 * passed to the session.
 */
import type { IncomingRequest } from '../messages/incomingMessage';
import type { SessionEvents } from './callOptions';
import { logger } from './logger';
import { createLocalOfferRelease } from './reOffers';
import type { RTCSession } from './rtcSession';
import { isHoldOffer } from './sessionDescription';

/** Offers of the other side during a call, and its signs of life. */
export class RemoteOffers {
  /**
   * Whether the other side holds the call. The session combines it with its own hold when it
   * updates the local tracks.
   */
  isHolding = false;

  constructor(private readonly session: RTCSession) {}

  async receiveReinvite(request: IncomingRequest): Promise<void> {
    logger.debug('receiveReinvite()');
    const event = this.#announce('reinvite', request);
    if (!event) return;
    const sdp = request.body ? await this.#answer(request) : await this.#offer(request);
    if (sdp === undefined) return;
    this.session.incomingCall.accept(request, this.#headers(request), sdp);
    event.callback?.();
  }

  async receiveUpdate(request: IncomingRequest): Promise<void> {
    logger.debug('receiveUpdate()');
    const event = this.#announce('update', request);
    if (!event) return;
    // `null` means accept without a body; it must stay apart from `undefined`, which means already
    // refused.
    const sdp = request.body ? await this.#answer(request) : null;
    if (sdp === undefined) return;
    request.reply(200, null, this.#headers(request), sdp);
    event.callback?.();
  }

  #headers(request: IncomingRequest): string[] {
    return [`Contact: ${this.session.contact}`, ...this.session.timers.handleRequest(request)];
  }

  /** Gives nothing when the request was refused, by its form or by a listener. */
  #announce(name: 'reinvite' | 'update', request: IncomingRequest): { callback?: () => void } | undefined {
    if (request.body && request.parseHeader('content-type') !== 'application/sdp') {
      request.reply(415);
      return undefined;
    }
    let isRejected = false;
    const event: SessionEvents['reinvite'][0] = {
      request,
      reject: ({ status_code = 403, reason_phrase = '', extraHeaders = [] } = {}) => {
        // Checked before the reply, so a wrong code such as 200 throws and sends nothing.
        if (status_code < 300 || status_code > 699) throw new TypeError(`Invalid status_code: ${status_code}`);
        isRejected = true;
        request.reply(status_code, reason_phrase, extraHeaders);
      },
    };
    this.session.emit(name, event);
    // A listener has to call `reject` while the event is being emitted, since the flag is read
    // right here. It is tested first so that a rejected request doesn't get a 487 as well.
    return isRejected || this.#isOver(request) ? undefined : event;
  }

  /** A request that the end of the call has overtaken still wants its answer. */
  #isOver(request: IncomingRequest): boolean {
    const isOver = this.session.isEnded();
    if (isOver) request.reply(487);
    return isOver;
  }

  /** The whole of it is one step of the queue: an own offer in between would find half an exchange. */
  async #answer(request: IncomingRequest): Promise<string | undefined> {
    const { session } = this;
    try {
      const offer = session.peer.announce('remote', 'offer', request.body ?? '');
      const answer = await session.peer.enqueue(async () => {
        try {
          await session.peer.setRemoteDescription(session.peer.createRemoteDescription('offer', offer));
          return await session.peer.createLocalDescription('answer', session.rtcAnswerConstraints);
        } catch (error) {
          // The failed offer is dropped within the same queued step, before another step can meet
          // a half-finished exchange. The error then leads to the 488 below.
          await session.peer.dropRemoteOffer();
          throw error;
        }
      });
      this.#followHold(isHoldOffer(request.parseSDP()));
      return this.#isOver(request) ? undefined : session.reOffers.mangleOffer(answer);
    } catch {
      // `#isOver` itself replies 487, so just one of the two answers goes out.
      if (!this.#isOver(request)) request.reply(488);
      return undefined;
    }
  }

  /** The other side wants to hear what this one has; its answer comes with the ACK. */
  async #offer(request: IncomingRequest): Promise<string | undefined> {
    const { session } = this;
    const dialog = session.dialog!;
    dialog.beginLocalOffer();
    const release = createLocalOfferRelease(dialog);
    try {
      const offer = await session.reOffers.createQueuedLocalOffer(session.rtcOfferConstraints);
      if (this.#isOver(request)) return undefined;
      // From here on the release is in the hands of the incoming call, which waits for the answer.
      // If making the offer fails, the catch block calls it instead.
      session.incomingCall.awaitAnswer(release);
      return offer;
    } catch {
      release();
      if (!this.#isOver(request)) request.reply(500);
      return undefined;
    }
  }

  #followHold(isHolding: boolean): void {
    // An offer that leaves the hold as it was raises no event. The flag is set before the session
    // is told, because the session reads it while it updates the tracks.
    if (isHolding === this.isHolding) return;
    this.isHolding = isHolding;
    if (isHolding) this.session._onhold('remote');
    else this.session._onunhold('remote');
  }
}
