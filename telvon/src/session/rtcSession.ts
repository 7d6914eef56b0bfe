/*
 * Joins the parts of a call into one object and steers them by the call's status. What the user
 * asks for is mostly passed to the part that does the work, while `receiveRequest` sorts what the
 * other side sends by method and status. An ending started here goes through `_failed` while the
 * call is being set up and through `_ended` later. A received call that is hung up before its ACK
 * is special: its BYE is left to `DeferredBye`, which from then on gets every request. Mute and
 * hold share `_setLocalMediaStatus`, so that the tracks follow both.
 */
import type { MediaKinds, Originator } from '../callSession';
import { C, causes, type Cause } from '../constants';
import type { Dialog } from '../dialog/dialog';
import { InvalidStateError } from '../exceptions';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import type { URI } from '../messages/uri';
import { Status } from '../transactions/transaction';
import type { UserAgentServices } from '../userAgentServices';
import type { AnswerOptions, ConnectOptions, SessionEvents, TerminateOptions } from './callOptions';
import { DeferredBye } from './deferredBye';
import { DTMF } from './dtmf';
import { IncomingCall } from './incomingCall';
import { Info, type InfoOptions } from './info';
import { LocalMedia } from './localMedia';
import { LocalTracks } from './localTracks';
import { logger } from './logger';
import { OutgoingCall } from './outgoingCall';
import { PeerLink } from './peerLink';
import { byeReason, type EndReason } from './reasonHeader';
import { receiveRefer } from './receivedRefer';
import { receiveReplacement } from './receivedReplacement';
import { type ReferOptions, ReferSubscriber } from './referSubscriber';
import { RemoteOffers } from './remoteOffers';
import { type HoldOptions, type RenegotiateOptions, ReOffers } from './reOffers';
import { SessionBase } from './sessionBase';
import { SessionTimers } from './sessionTimers';
import { ToneQueue, type ToneOptions } from './toneQueue';

/** One call over one peer connection. Its parts live in files of their own; here is what can be done with it. */
export class RTCSession extends SessionBase {
  readonly peer: PeerLink;
  readonly localTracks: LocalTracks;
  readonly timers: SessionTimers;
  /**
   * Field initialisers run right after `super()`, before the rest of the constructor. The parts
   * made this way get a session whose `peer`, `localTracks` and `timers` are still unset, so they
   * may keep the reference but must not reach for those three while being constructed.
   */
  readonly localMedia = new LocalMedia(this);
  readonly outgoingCall = new OutgoingCall(this);
  readonly incomingCall = new IncomingCall(this);
  readonly reOffers = new ReOffers(this);
  readonly remoteOffers = new RemoteOffers(this);
  /** Of the caller, for this call's first and all later descriptions. */
  rtcOfferConstraints: RTCOfferOptions | null = null;
  rtcAnswerConstraints: RTCAnswerOptions | null = null;
  readonly #tones = new ToneQueue(this);
  /** Of calls that the other side was asked to place. */
  readonly #referSubscribers = new Set<ReferSubscriber>();
  /**
   * Set when a received call is hung up before its ACK has come. It then receives every request in
   * place of the session.
   */
  #deferredBye: DeferredBye | undefined;

  constructor(ua: UserAgentServices) {
    super(ua);
    this.peer = new PeerLink({
      announceConnection: (peerconnection) => this.emit('peerconnection', { peerconnection }),
      announceCandidate: (candidate, ready) => this.emit('icecandidate', { candidate, ready }),
      announceDescription: (event) => this.emit('sdp', event),
      announceFailure: (step, error) => this.emit(step, error),
      handleDescribed: () => this.resumeWaitingReOffers(),
      handleMediaLost: () => this.#endLostCall(),
    });
    this.localTracks = new LocalTracks(this.peer);
    const { session_timers, session_timers_refresh_method } = ua.configuration;
    this.timers = new SessionTimers(session_timers, session_timers_refresh_method, {
      refresh: (method) => this.#refresh(method),
      // Expired session timers are treated like a request without an answer: an established call
      // is hung up with 408 as the reason.
      handleExpired: () => this.onRequestTimeout(),
    });
    // Each part with something to release hands its closing to the base class here. A new part
    // that keeps timers, tracks or subscriptions needs a line of its own.
    this.own(() => this.localMedia.close());
    this.own(() => this.peer.close());
    this.own(() => this.incomingCall.close());
    this.own(() => this.timers.stop());
    this.own(() => this.#tones.stop());
    this.own(() => this.localTracks.close());
    this.own(() => this.reOffers.close());
    this.own(() => this.#referSubscribers.clear());
  }

  get connection(): RTCPeerConnection | null {
    return this.peer.connection;
  }

  /** Places the call. `initCallback` runs before anybody else hears of it. */
  connect(target: string | URI, options?: ConnectOptions, initCallback?: (session: RTCSession) => void): void {
    logger.debug('connect()');
    this.outgoingCall.connect(target, options, initCallback);
  }

  init_incoming(request: IncomingRequest): void {
    logger.debug('init_incoming()');
    this.incomingCall.receive(request);
  }

  answer(options?: AnswerOptions): void {
    logger.debug('answer()');
    this.incomingCall.answer(options);
  }

  _receiveInviteResponse(response: IncomingResponse): void {
    logger.debug('receiveInviteResponse()');
    this.outgoingCall.receiveResponse(response);
  }

  /**
   * Missing constraints become null, so nothing is left over from earlier options, while `data` is
   * replaced only when some is given.
   */
  _keepOptions({ rtcOfferConstraints, rtcAnswerConstraints, data }: ConnectOptions): void {
    this.rtcOfferConstraints = rtcOfferConstraints ?? null;
    this.rtcAnswerConstraints = rtcAnswerConstraints ?? null;
    if (data) this.data = data;
  }

  /**
   * Takes the call back, refuses it or hangs up, whichever its status asks for. Throws for a call that has ended, and for
   * a status code that doesn't fit.
   */
  terminate(options: TerminateOptions = {}): void {
    logger.debug('terminate()');
    // `cause` counts only for hanging up. A cancelled call reports CANCELED and a refused one
    // REJECTED, whatever was passed.
    const { cause = causes.BYE, status_code, reason_phrase, extraHeaders = [], body, eventHandlers } = options;
    switch (this.status) {
      case this.C.STATUS_TERMINATED:
        throw new InvalidStateError(this.status);
      case this.C.STATUS_NULL:
      case this.C.STATUS_INVITE_SENT:
      case this.C.STATUS_1XX_RECEIVED:
        logger.debug('canceling session');
        // In each branch the code is checked before anything is sent, so a bad one throws and
        // leaves the call as it was. Refusing starts at 300 because there the code becomes the
        // reply to the INVITE, and a 2xx would accept the call.
        checkStatusCode(status_code, 200);
        this.outgoingCall.cancel(options);
        this.status = this.C.STATUS_CANCELED;
        this._failed('local', null, causes.CANCELED);
        break;
      case this.C.STATUS_WAITING_FOR_ANSWER:
      case this.C.STATUS_ANSWERED:
        logger.debug('rejecting session');
        checkStatusCode(status_code, 300);
        (this.request as IncomingRequest).reply(status_code ?? 480, reason_phrase, extraHeaders, body);
        this._failed('local', null, causes.REJECTED);
        break;
      case this.C.STATUS_WAITING_FOR_ACK:
      case this.C.STATUS_CONFIRMED:
        logger.debug('terminating session');
        checkStatusCode(status_code, 200);
        // `succeeded` must not run yet for a BYE that has to wait; `DeferredBye` sees to it later
        // through `handleDone`.
        if (this.#deferBye(options)) return;
        this.#sendBye(this.dialog, options);
        this._ended('local', null, cause);
        break;
      default:
        // Reached for an INVITE only just received or a call already cancelled. Nothing is sent
        // and no handler runs, which `terminateAsync` has to make up for.
        return;
    }
    eventHandlers?.succeeded?.();
  }

  /** Resolves when the other side has been told, or will be by itself. */
  terminateAsync(options: TerminateOptions = {}): Promise<void> {
    logger.debug('terminateAsync()');
    return new Promise((resolve) => {
      // Read before `terminate`, which may change the status. In these two states `succeeded` is
      // not called, and without the extra `resolve` the promise would stay open. An exception from
      // `terminate` rejects it, being thrown inside the executor.
      const isEnding = this.status === this.C.STATUS_INVITE_RECEIVED || this.status === this.C.STATUS_CANCELED;
      this.terminate({ ...options, eventHandlers: { succeeded: resolve } });
      if (isEnding) resolve();
    });
  }

  #sendBye(dialog: Dialog | null, options: TerminateOptions): void {
    const { extraHeaders = [], body, byeEventHandlers } = options;
    // Without a dialog no BYE goes out. The Reason line is there only when the options have a
    // status code, and it comes before the caller's own headers.
    dialog?.sendRequest(C.BYE, {
      extraHeaders: [...byeReason(options), ...extraHeaders],
      body,
      eventHandlers: byeEventHandlers,
    });
  }

  /** True for a received call whose ACK is still to come: it ends at once, but its BYE has to wait. */
  #deferBye(options: TerminateOptions): boolean {
    const { dialog, request } = this;
    // Only a request with a server transaction can have its BYE put off; any other gives null
    // here. Once that transaction has terminated there is no point in waiting for the ACK, and the
    // BYE is sent at once.
    const invite = request && 'server_transaction' in request ? request.server_transaction : null;
    if (this.status !== this.C.STATUS_WAITING_FOR_ACK || !dialog || !invite || invite.state === Status.TERMINATED) {
      return false;
    }
    // Set before the call ends below, so that requests arriving from then on, above all the ACK,
    // go to it. The dialog is captured as well, so the later BYE doesn't depend on what the
    // session holds after its end.
    this.#deferredBye = new DeferredBye(dialog, invite, {
      sendBye: () => this.#sendBye(dialog, options),
      handleDone: () => options.eventHandlers?.succeeded?.(),
    });
    this._ended('local', null, options.cause ?? causes.BYE);
    // The end has unregistered the dialog, but the ACK must find its way.
    this.ua.newDialog(dialog);
    return true;
  }

  /** Ends an established call for a reason other than the user's wish. */
  _hangUp(originator: Originator, cause: Cause, reason: EndReason): void {
    // The BYE goes out before the end, which unregisters the dialog.
    this.#sendBye(this.dialog, reason);
    this._ended(originator, null, cause);
  }

  #fail(cause: Cause, reason: EndReason): void {
    // A call that has ended stays as it is, so a further failure report has no effect.
    if (this.isEnded()) return;
    if (this.isEstablished()) {
      this._hangUp('system', cause, reason);
      return;
    }
    // A caller who is still waiting gets 480 whatever the reason was; an own call is cancelled
    // with the reason passed along.
    if (this.direction === 'incoming') (this.request as IncomingRequest).reply(480);
    else this.outgoingCall.cancel(reason);
    this._failed('system', null, cause);
  }

  onTransportError(): void {
    this.#fail(causes.CONNECTION_ERROR, { status_code: 500, reason_phrase: causes.CONNECTION_ERROR });
  }

  onRequestTimeout(): void {
    this.#fail(causes.REQUEST_TIMEOUT, { status_code: 408, reason_phrase: causes.REQUEST_TIMEOUT });
  }

  /** The other side no longer knows the call, as when this computer has slept for a while. */
  onDialogError(): void {
    this.#fail(causes.CONNECTION_ERROR, { status_code: 500, reason_phrase: causes.DIALOG_ERROR });
  }

  handleUserAgentStop(): void {
    // With no status code, `byeReason` adds no Reason header to the BYE.
    this.#fail(causes.CONNECTION_ERROR, {});
  }

  _terminateOnMediaRenegotiationFailure(reason_phrase: string): void {
    // `terminate` throws for a call that has ended, hence the check. 500 lies in the range of each
    // of its branches, whether the call is cancelled, refused or hung up.
    if (!this.isEnded()) this.terminate({ cause: causes.WEBRTC_ERROR, status_code: 500, reason_phrase });
  }

  #endLostCall(): void {
    if (this.isEnded()) return;
    this.terminate({ cause: causes.RTP_TIMEOUT, status_code: 408, reason_phrase: causes.RTP_TIMEOUT });
  }

  hold(options?: HoldOptions, done?: () => void): boolean {
    return this.reOffers.changeHold(true, options, done);
  }

  unhold(options?: HoldOptions, done?: () => void): boolean {
    return this.reOffers.changeHold(false, options, done);
  }

  /**
   * Offers the media as they now are. True when the other side has answered, false when no offer was sent or the server
   * couldn't take it just then; rejects when it failed, and then the call ends.
   */
  renegotiate(options?: RenegotiateOptions, done?: () => void, onFail?: () => void): Promise<boolean> {
    return this.reOffers.renegotiate(options, done, onFail);
  }

  /** Like `renegotiate`, and looks for a new way between the two sides. */
  restartIce(options: RenegotiateOptions = {}, done?: () => void, onFail?: () => void): Promise<boolean> {
    logger.debug('restartIce()');
    // `iceRestart` comes last, so it wins over a value from the caller, and the copies leave the
    // caller's options untouched.
    const rtcOfferConstraints = { ...options.rtcOfferConstraints, iceRestart: true };
    return this.reOffers.renegotiate({ ...options, rtcOfferConstraints }, done, onFail);
  }

  isReadyToReOffer(): boolean {
    return this.reOffers.isReadyToReOffer();
  }

  resumeWaitingReOffers(): void {
    this.reOffers.resumeWaitingReOffers();
  }

  sendRequestAsync(...parameters: Parameters<ReOffers['sendRequestAsync']>): ReturnType<ReOffers['sendRequestAsync']> {
    return this.reOffers.sendRequestAsync(...parameters);
  }

  #refresh(method: 'INVITE' | 'UPDATE'): void {
    const refreshed = method === 'UPDATE' ? this.reOffers.sendUpdate({ eventHandlers: {} }) : this.renegotiate();
    // Nobody awaits a refresh, so its rejection is caught and logged here instead of being left
    // unhandled.
    refreshed.catch((error: unknown) => logger.warn('the call was not refreshed: %o', error));
  }

  /** Never throws. Resolves when the other side has accepted the message. */
  sendInfo(contentType: string, body?: string, options?: InfoOptions): Promise<void> {
    logger.debug('sendInfo()');
    // Besides an established call, one that has had a provisional response will do. In any other
    // state the promise is rejected and nothing is thrown, so callers have a single path for
    // errors.
    if (!this.isEstablished() && this.status !== this.C.STATUS_1XX_RECEIVED) {
      return Promise.reject(new InvalidStateError(this.status));
    }
    return new Info(this).send(contentType, body, options);
  }

  newInfo(record: SessionEvents['newInfo'][0]): void {
    this.emit('newInfo', record);
  }

  /** Presses keys of the telephone, one after the other. */
  sendDTMF(tones: string | number, options?: ToneOptions): void {
    logger.debug('sendDTMF()');
    this.#tones.send(tones, options);
  }

  newDTMF(record: SessionEvents['newDTMF'][0]): void {
    this.emit('newDTMF', record);
  }

  /** Asks the other side to call `target`. False when there is no call to ask in. */
  refer(target: string | URI, options?: ReferOptions): ReferSubscriber | false {
    logger.debug('refer()');
    if (!this.isEstablished()) return false;
    const uri = this.ua.normalizeTarget(target);
    if (!uri) throw new TypeError(`Invalid target: ${String(target)}`);
    const subscriber = new ReferSubscriber(this);
    this.#referSubscribers.add(subscriber);
    // These events are final for the subscriber: either the REFER itself failed or the call it
    // asked for has its result. `trying` and `progress` keep it in the set, so that later
    // notifications still find it. The listeners are set before sending, because a failure may
    // come at once.
    for (const name of ['requestFailed', 'accepted', 'failed'] as const) {
      subscriber.on(name, () => this.#referSubscribers.delete(subscriber));
    }
    subscriber.sendRefer(uri, options);
    return subscriber;
  }

  receiveRequest(request: IncomingRequest): void {
    logger.debug('receiveRequest()');
    // The session has already ended by now, yet the ACK and other late requests still arrive here
    // and must not reach the switch below.
    if (this.#deferredBye) {
      this.#deferredBye.receiveRequest(request);
      return;
    }
    // In both states the INVITE can still be refused, as `terminate` does, so a CANCEL or a BYE is
    // taken as its withdrawal.
    const isRinging = this.status === this.C.STATUS_WAITING_FOR_ANSWER || this.status === this.C.STATUS_ANSWERED;
    switch (request.method) {
      case C.ACK:
        // The work may go on after this method has returned; `void` marks that nobody waits for
        // it.
        void this.incomingCall.receiveAck(request);
        break;
      case C.CANCEL:
        if (isRinging) this.incomingCall.receiveWithdrawal(request);
        break;
      case C.BYE:
        request.reply(200);
        // An own call that still rings ends with the answer to its INVITE.
        if (isRinging) this.incomingCall.receiveWithdrawal(request);
        else if (this.isEstablished()) this._ended('remote', request, causes.BYE);
        break;
      case C.INVITE:
        // An INVITE without a To tag belongs to no existing dialog, so it stands for a new call
        // that wants to replace this one. With a tag it is a re-INVITE, which gets 403 unless the
        // call is established.
        if (!request.to_tag) receiveReplacement(this, request, () => new RTCSession(this.ua));
        else if (this.isEstablished()) void this.remoteOffers.receiveReinvite(request);
        else request.reply(403, 'Wrong Status');
        break;
      case C.UPDATE:
        // An UPDATE without a body brings no offer and is taken even before the call is
        // established; one with a body gets 403 until then.
        if (this.isEstablished() || !request.body) void this.remoteOffers.receiveUpdate(request);
        else request.reply(403, 'Wrong Status');
        break;
      case C.INFO:
        // Key presses and other messages both come as INFO; the content type alone tells them
        // apart.
        if (request.parseHeader('content-type') === 'application/dtmf-relay') new DTMF(this).init_incoming(request);
        else new Info(this).init_incoming(request);
        break;
      case C.REFER:
        if (this.isEstablished()) receiveRefer(this, request, () => new RTCSession(this.ua));
        else request.reply(403, 'Wrong Status');
        break;
      case C.NOTIFY:
        this.#receiveNotify(request);
        break;
      case C.OPTIONS:
        request.reply(200);
        break;
      default:
        request.reply(501);
    }
  }

  #receiveNotify(request: IncomingRequest): void {
    const { event } = request;
    // Only subscriptions opened by a REFER are known here, so any other event, or none, gets 489.
    if (event?.event !== 'refer') {
      request.reply(489);
      return;
    }
    // Answered before the search, so the sender gets 200 even when no subscriber matches.
    request.reply(200);
    const id = event.params.get('id');
    // The first REFER of a call may be meant without being named.
    const isMeant = (subscriber: ReferSubscriber) => !id || subscriber.id === Number(id);
    // The id is text in the header and a number in the subscriber: `id=7` finds the one whose
    // REFER had CSeq 7. Without an id the oldest one left is taken, since a Set keeps the order of
    // insertion.
    [...this.#referSubscribers].find(isMeant)?.receiveNotify(request);
  }

  /**
   * Takes only the sound unless told otherwise, while `unmute` by default covers both kinds.
   */
  mute(kinds: Partial<MediaKinds> = { audio: true }): void {
    logger.debug('mute()');
    const changed = this.localTracks.changeMute(kinds, true);
    // When `changeMute` gives nothing back, the tracks are not updated again and no event follows.
    if (changed) this._onmute(changed);
  }

  unmute(kinds: Partial<MediaKinds> = { audio: true, video: true }): void {
    logger.debug('unmute()');
    const changed = this.localTracks.changeMute(kinds, false);
    if (changed) this._onunmute(changed);
  }

  _setLocalMediaStatus(): void {
    // One hold is enough. If both sides hold and one lets go, the value stays true until the other
    // does so too.
    this.localTracks.update(this.reOffers.isHeld || this.remoteOffers.isHolding);
  }

  _onmute(kinds: MediaKinds): void {
    logger.debug('session onmute');
    // The tracks are updated before the event, so that a listener finds them in their new state.
    // The three methods below keep the same order.
    this._setLocalMediaStatus();
    this.emit('muted', kinds);
  }

  _onunmute(kinds: MediaKinds): void {
    logger.debug('session onunmute');
    this._setLocalMediaStatus();
    this.emit('unmuted', kinds);
  }

  /**
   * The flag of the side that holds must be set before this is called, because it is read anew for
   * the tracks; `originator` goes only to the listeners.
   */
  _onhold(originator: Originator): void {
    logger.debug('session onhold');
    this._setLocalMediaStatus();
    this.emit('hold', { originator });
  }

  _onunhold(originator: Originator): void {
    logger.debug('session onunhold');
    this._setLocalMediaStatus();
    this.emit('unhold', { originator });
  }
}

function checkStatusCode(code: number | undefined, least: 200 | 300): void {
  // No code at all passes. The range is written as a negation so that NaN throws too, since `NaN
  // >= 200` is false. A code of 250 is accepted when `least` is 200 and throws when it is 300.
  if (code !== undefined && !(code >= least && code <= 699)) throw new TypeError(`Invalid status_code: ${code}`);
}
