import { C } from '../constants';
import type { Dialog } from '../dialog/dialog';
import type { DialogRequestHandlers } from '../dialog/dialogRequestSender';
import { IncomingResponse } from '../messages/incomingMessage';
import { logger } from './logger';
import type { RTCSession } from './rtcSession';
import { holdDescription } from './sessionDescription';
import { isEstablishedStatus, SESSION_STATUS } from './status';

/** How long in ms a renegotiation waits until nothing else is being negotiated. */
const REOFFER_WAIT_TIMEOUT = 5000;

export type HoldOptions = { useUpdate?: boolean; extraHeaders?: readonly string[] };
export type RenegotiateOptions = HoldOptions & { rtcOfferConstraints?: RTCOfferOptions; timeout?: number };

/** `isError`: the request went astray, and the call is being ended for it. */
export type RequestResult = { response: IncomingResponse; isError: false } | { isError: true };

type ReOfferOptions = {
  eventHandlers: { succeeded?: (response: IncomingResponse) => void; failed?: (responseOrError: unknown) => void };
  extraHeaders?: readonly string[];
  rtcOfferConstraints?: RTCOfferOptions;
};

type ReOfferWaiter = { onSettled: (ok: boolean) => void; timer: ReturnType<typeof setTimeout> };

/** New offers of this side during a call. They go out one at a time, and never across one of the other side. */
export class ReOffers {
  isHeld = false;
  /** Oldest first. */
  readonly #waiters: ReOfferWaiter[] = [];
  /** For everything that is awaited and that the end of the call would leave without an end. */
  readonly #aborts = new Set<() => void>();

  constructor(private readonly session: RTCSession) {}

  isReadyToReOffer(): boolean {
    const { dialog, peer } = this.session;
    const obstacle = !peer.isReady
      ? 'internal WebRTC status not ready'
      : !dialog
        ? 'session not established yet'
        : dialog.hasPendingLocalOffer()
          ? 'local SDP offer is pending'
          : dialog.uac_pending_reply || dialog.uas_pending_reply
            ? 'there is another INVITE/UPDATE transaction in progress'
            : undefined;
    if (obstacle) logger.debug('isReadyToReOffer() | %s', obstacle);
    return !obstacle;
  }

  #canSendReOffer(): boolean {
    return this.session.status === SESSION_STATUS.STATUS_CONFIRMED && this.isReadyToReOffer();
  }

  #waitForReadyToReOffer(timeout: number, onSettled: (ok: boolean) => void): void {
    logger.debug('waitForReadyToReOffer()');
    const waiter: ReOfferWaiter = {
      onSettled,
      timer: setTimeout(() => {
        logger.debug('waitForReadyToReOffer() | timeout');
        this.#settle(waiter, false);
      }, timeout),
    };
    this.#waiters.push(waiter);
  }

  #settle(waiter: ReOfferWaiter, ok: boolean): void {
    clearTimeout(waiter.timer);
    this.#waiters.splice(this.#waiters.indexOf(waiter), 1);
    waiter.onSettled(ok);
  }

  /** Whoever has freed the way finishes first; then the oldest waiter may go. */
  resumeWaitingReOffers(): void {
    if (!this.#waiters.length) return;
    queueMicrotask(() => {
      while (this.#waiters[0] && this.#canSendReOffer()) this.#settle(this.#waiters[0], true);
    });
  }

  /** The call has ended: nobody waits any longer. */
  close(): void {
    while (this.#waiters[0]) this.#settle(this.#waiters[0], false);
    for (const abort of this.#aborts) abort();
    this.#aborts.clear();
  }

  /** False when nothing was done: a hold never waits for other negotiations. */
  changeHold(isHeld: boolean, { useUpdate, extraHeaders }: HoldOptions = {}, done?: () => void): boolean {
    logger.debug(isHeld ? 'hold()' : 'unhold()');
    const { session } = this;
    if (!isEstablishedStatus(session.status) || this.isHeld === isHeld || !this.isReadyToReOffer()) return false;

    this.isHeld = isHeld;
    if (isHeld) session._onhold('local');
    else session._onunhold('local');
    const eventHandlers = {
      succeeded: () => done?.(),
      failed: () => session._terminateOnMediaRenegotiationFailure(isHeld ? 'Hold Failed' : 'Unhold Failed'),
    };
    void this.#sendOffer(useUpdate, { eventHandlers, extraHeaders });
    return true;
  }

  renegotiate(options: RenegotiateOptions = {}, done?: () => void, onFail?: () => void): Promise<boolean> {
    logger.debug('renegotiate()');
    const { session } = this;
    const { useUpdate, extraHeaders, rtcOfferConstraints, timeout = REOFFER_WAIT_TIMEOUT } = options;
    return new Promise((resolve, reject) => {
      let isSettled = false;
      const settle = (report: (() => void) | undefined, end: () => void) => {
        if (isSettled) return;
        isSettled = true;
        report?.();
        end();
      };
      const fail = (error?: unknown) => settle(onFail, () => reject(error));
      const eventHandlers = {
        succeeded: () => settle(done, () => resolve(true)),
        failed: (error: unknown) => {
          if (isServerFault(error)) {
            settle(undefined, () => resolve(false));
          } else {
            session._terminateOnMediaRenegotiationFailure('Media Renegotiation Failed');
            fail();
          }
        },
      };
      const start = () => {
        try {
          session._setLocalMediaStatus();
          // A request that went astray calls neither handler.
          const end = () => fail();
          this.#sendOffer(useUpdate, { eventHandlers, extraHeaders, rtcOfferConstraints }).then(end, fail);
        } catch (error) {
          fail(error);
        }
      };

      if (!isEstablishedStatus(session.status)) resolve(false);
      else if (this.#canSendReOffer()) start();
      else if (timeout > 0) this.#waitForReadyToReOffer(timeout, (ok) => (ok ? start() : resolve(false)));
      else resolve(false);
    });
  }

  #sendOffer(useUpdate: boolean | undefined, options: ReOfferOptions): Promise<void> {
    return useUpdate ? this.sendUpdate({ ...options, sdpOffer: true }) : this.sendReinvite(options);
  }

  /** Ends when the offer has been answered, refused or lost. */
  sendReinvite(options: ReOfferOptions): Promise<void> {
    logger.debug('sendReinvite()');
    return this.#exchange(C.INVITE, options);
  }

  /** Without an offer it only tells the other side that the call is alive, and rejects with what refused it. */
  async sendUpdate({ sdpOffer, ...options }: ReOfferOptions & { sdpOffer?: boolean }): Promise<void> {
    logger.debug('sendUpdate()');
    if (sdpOffer) {
      await this.#exchange(C.UPDATE, options);
      return;
    }
    const { session } = this;
    const headers = [...(options.extraHeaders ?? []), `Contact: ${session.contact}`, ...session.timers.offerHeaders()];
    const result = await this.sendRequestAsync(C.UPDATE, null, headers);
    if (result.isError || session.isEnded()) return;
    session.timers.handleResponse(result.response);
    options.eventHandlers.succeeded?.(result.response);
  }

  async #exchange(method: string, options: ReOfferOptions, isRepeated = false): Promise<void> {
    const dialog = this.session.dialog!;
    dialog.beginLocalOffer();
    const release = createLocalOfferRelease(dialog);
    const { succeeded, failed } = options.eventHandlers;
    let response: IncomingResponse | undefined;
    try {
      response = await this.#sendOfferAndApplyAnswer(method, options);
    } catch (error) {
      if (!isRepeated && isGlare(error)) {
        release();
        await this.#exchangeLater(method, options).catch((reason: unknown) => failed?.(reason));
        return;
      }
      failed?.(error);
    } finally {
      release();
    }
    if (response) succeeded?.(response);
  }

  /**
   * The offer has met one of the other side, and so has its second attempt: both sides keep the same pause. Now each
   * waits for a time of its own, as SIP divides them between who placed the call and who took it.
   */
  async #exchangeLater(method: string, options: ReOfferOptions): Promise<void> {
    const isCaller = this.session.direction === 'outgoing';
    await this.#pause(isCaller ? 2100 + Math.random() * 1900 : Math.random() * 2000);
    await new Promise<void>((resolve, reject) => {
      this.#waitForReadyToReOffer(REOFFER_WAIT_TIMEOUT, (ok) => {
        if (ok) resolve(this.#exchange(method, options, true));
        else reject(new Error('No room for another offer'));
      });
      this.resumeWaitingReOffers();
    });
  }

  #pause(delay: number): Promise<void> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        this.#aborts.delete(abort);
        resolve();
      }, delay);
      const abort = () => {
        clearTimeout(timer);
        reject(new Error('Session terminated'));
      };
      this.#aborts.add(abort);
    });
  }

  /** Gives the response whose answer is in force; nothing when the call ended instead. */
  async #sendOfferAndApplyAnswer(method: string, options: ReOfferOptions): Promise<IncomingResponse | undefined> {
    const { session } = this;
    const constraints = options.rtcOfferConstraints ?? session.rtcOfferConstraints;
    const createOffer = () => this.createQueuedLocalOffer(constraints);
    const headers = [
      ...(options.extraHeaders ?? []),
      `Contact: ${session.contact}`,
      'Content-Type: application/sdp',
      ...session.timers.offerHeaders(),
    ];
    const result = await this.sendRequestAsync(method, await createOffer(), headers, createOffer);
    if (result.isError || session.isEnded()) return undefined;

    const { response } = result;
    if (method === C.INVITE) session._acknowledge(response);
    session.timers.handleResponse(response);
    if (!hasSessionDescription(response)) throw new Error('Answer without session description', { cause: response });
    const answer = session.peer.announce('remote', 'answer', response.body ?? '');
    await session.peer.applyAnswer(answer);
    return response;
  }

  /** Announced twice: as the browser made it, which listeners may change, and as it goes out. */
  async createQueuedLocalOffer(constraints: RTCOfferOptions | null): Promise<string> {
    const { session } = this;
    const offer = await session.peer.enqueue(() => session.peer.createLocalDescription('offer', constraints));
    const mangled = this.mangleOffer(offer);
    session.peer.announce('local', 'offer', mangled);
    return mangled;
  }

  mangleOffer(sdp: string): string {
    return this.isHeld ? holdDescription(sdp) : sdp;
  }

  sendRequestAsync(
    method: string,
    body: string | null,
    extraHeaders: readonly string[],
    onReattempt?: DialogRequestHandlers['onReattempt'],
  ): Promise<RequestResult> {
    logger.debug('sendRequestAsync()');
    const { session } = this;
    return new Promise((resolve, reject) => {
      const abort = () => reject(new Error('Session terminated'));
      const settle = (result: RequestResult) => {
        this.#aborts.delete(abort);
        resolve(result);
      };
      const fail = (responseOrError: unknown) => {
        this.#aborts.delete(abort);
        reject(responseOrError);
      };
      // The call's end must not make this promise fail first: its failure is known.
      const endCall = (end: () => void) => {
        settle({ isError: true });
        end();
      };
      this.#aborts.add(abort);
      let isAnswered = false;
      const eventHandlers: DialogRequestHandlers = {
        onReattempt,
        onReattemptCanceled: () => fail(new Error('Request reattempt canceled')),
        onSuccessResponse: (response) => {
          // An answer that comes again has not seen its ACK.
          if (isAnswered && method === C.INVITE && !session.isEnded()) session._acknowledge(response);
          isAnswered = true;
          settle({ response, isError: false });
        },
        onErrorResponse: fail,
        onTransportError: () => endCall(() => session.onTransportError()),
        onRequestTimeout: () => endCall(() => session.onRequestTimeout()),
        onDialogError: () => endCall(() => session.onDialogError()),
      };
      if (!session.sendRequest(method, { body, extraHeaders, eventHandlers })) abort();
    });
  }
}

/** Ends the dialog's local offer at its first call. */
export function createLocalOfferRelease(dialog: Dialog): () => void {
  let isReleased = false;
  return () => {
    if (isReleased) return;
    isReleased = true;
    dialog.endLocalOffer();
  };
}

const isGlare = (error: unknown) => error instanceof IncomingResponse && error.status_code === 491;

/** The server can't take the offer now, which says nothing about the call. */
const isServerFault = (error: unknown) =>
  error instanceof IncomingResponse && Math.floor((error.status_code ?? 0) / 100) === 5;

function hasSessionDescription(response: IncomingResponse): boolean {
  const type = response.getHeader('content-type')?.toLowerCase();
  return Boolean(response.body) && type?.startsWith('application/sdp') === true;
}
