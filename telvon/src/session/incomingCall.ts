/*
 * Takes a received INVITE from ringing to a confirmed call. `receive` checks the request, fills in
 * the session and starts the ringing timers; `answer` opens media and has a local description
 * made; `accept` sends that in a 200, and `receiveAck` completes the exchange. The session's
 * status is shared by these steps and decides whether the next one may run. The call can end
 * during a wait or inside a listener, so the steps ask `isEnded` again before they go on.
 */
import { causes, type Cause } from '../constants';
import { Dialog } from '../dialog/dialog';
import { InvalidStateError, NotSupportedError } from '../exceptions';
import type { IncomingRequest } from '../messages/incomingMessage';
import { LONGEST_TIMER } from '../transactions/timers';
import { newTag } from '../utils';
import { AckWait } from './ackWait';
import type { AnswerOptions } from './callOptions';
import { logger } from './logger';
import type { RTCSession } from './rtcSession';
import { findOfferedMedia } from './sessionDescription';
import { SESSION_STATUS } from './status';
import { addMediaStreamInSender, addMediaStreamInTransceiver, addReceivers } from './transceivers';

/** How long in ms a call rings here before it counts as missed. */
export const NO_ANSWER_TIMEOUT = 60_000;

/**
 * Browsers give a number here and Node an object; the derived type fits both.
 */
type Timer = ReturnType<typeof setTimeout>;

/** The way of a received INVITE to an established call, or to its refusal. Later INVITEs are accepted here too. */
export class IncomingCall {
  #userNoAnswerTimer: Timer | undefined;
  /**
   * Stays undefined when the INVITE has no positive Expires value.
   */
  #expiresTimer: Timer | undefined;
  readonly #ackWait = new AckWait();
  /** This side made the offer, in its 200, so the ACK brings the answer. */
  #awaitedAnswer: (() => void) | undefined;

  constructor(private readonly session: RTCSession) {}

  /**
   * Usable only once `receive` has stored the INVITE in the session. A refused INVITE never gets
   * there, which is why `#refuse` takes the request as a parameter.
   */
  get #request(): IncomingRequest {
    return this.session.request as IncomingRequest;
  }

  /**
   * An INVITE without a body passes the content type check, because this side then makes the
   * offer. The session's fields are filled before `_newRTCSession`, so that listeners find them
   * complete and may answer or end the call right there.
   */
  receive(request: IncomingRequest): void {
    const { session } = this;
    session.status = SESSION_STATUS.STATUS_INVITE_RECEIVED;
    if (request.body && request.parseHeader('content-type') !== 'application/sdp') {
      this.#refuse(request, 415);
      return;
    }
    // All answers to the INVITE belong to one dialog.
    request.to_tag = newTag();
    const dialog = session._createDialog(request, 'UAS', Dialog.C.STATUS_EARLY);
    if (!dialog) {
      this.#refuse(request, 400, 'Missing Contact header field');
      return;
    }
    session.earlyDialogs.set(dialog.id.toString(), dialog);
    session.request = request;
    session.id = `${request.call_id}${request.from_tag}`;
    session.contact = session.ua.contact.toString();
    session.direction = 'incoming';
    session.local_identity = request.to;
    session.remote_identity = request.from;
    session.status = SESSION_STATUS.STATUS_WAITING_FOR_ANSWER;
    // Must run before the session is announced: a listener that answers at once has to find the
    // timers in order to stop them.
    this.#startTimers(request);
    request.reply(180, null, [`Contact: ${session.contact}`]);
    session._newRTCSession('remote', request);
    if (!session.isEnded()) session._progress('local', null);
  }

  /**
   * Used before the session has been announced, so it sets the final status directly and does not
   * go through `_failed`.
   */
  #refuse(request: IncomingRequest, code: number, reason?: string): void {
    request.reply(code, reason);
    this.session.status = SESSION_STATUS.STATUS_TERMINATED;
  }

  #startTimers(request: IncomingRequest): void {
    this.#userNoAnswerTimer = setTimeout(() => {
      request.reply(408);
      this.session._failed('local', null, causes.NO_ANSWER);
    }, NO_ANSWER_TIMEOUT);
    const expires = Number(request.getHeader('expires'));
    // Written as a negation so that NaN, from a header that is not a number, leaves here together
    // with zero and negative values.
    if (!(expires > 0)) return;
    // With Expires 30 this fires after 30,000 ms, ahead of the 60,000 ms limit; with 180 the other
    // timer comes first. The cap is needed because setTimeout fires almost at once for delays
    // above 2,147,483,647 ms.
    this.#expiresTimer = setTimeout(
      () => {
        request.reply(487);
        this.session._failed('system', null, causes.EXPIRES);
      },
      Math.min(expires * 1000, LONGEST_TIMER),
    );
  }

  /**
   * Wrong direction or status throws to the caller at once; what fails later, in `#answer`, ends
   * the call through `_failed`. The options are kept even when this throws.
   */
  answer(options: AnswerOptions = {}): void {
    const { session } = this;
    session._keepOptions(options);
    if (session.direction === 'outgoing') {
      throw new NotSupportedError('"answer" not supported for outgoing RTCSession');
    }
    if (session.status !== SESSION_STATUS.STATUS_WAITING_FOR_ANSWER) throw new InvalidStateError(session.status);
    const connection = session.peer.createRTCConnection(options.pcConfig, options.rtcConstraints);
    // Who was told of the connection may have ended the call.
    if (session.isEnded()) return;
    // Set before the first wait, so a second `answer` during the media prompt throws
    // InvalidStateError.
    session.status = SESSION_STATUS.STATUS_ANSWERED;
    this.#stopRinging();
    void this.#answer(connection, options);
  }

  async #answer(connection: RTCPeerConnection, options: AnswerOptions): Promise<void> {
    const { session } = this;
    const request = this.#request;
    // Closing the session can itself make a pending step reject. The check keeps such a rejection
    // from sending a second final reply.
    const fail = (code: number, cause: Cause, error: unknown) => {
      if (session.isEnded()) return;
      logger.warn('the call could not be answered: %o', error);
      request.reply(code);
      session._failed('local', null, cause);
    };

    let stream: MediaStream | null;
    try {
      stream = await session.localMedia.open(options.mediaStream, this.#chooseMedia(options));
    } catch (error) {
      fail(480, causes.USER_DENIED_MEDIA_ACCESS, error);
      return;
    }
    if (session.isEnded()) return;

    let sdp: string;
    try {
      // Queued, so that this negotiation does not overlap another one on the same connection.
      sdp = await session.peer.enqueue(() =>
        request.body
          ? this.#describeAnswer(connection, stream, options, request.body)
          : this.#describeOffer(connection, stream, options),
      );
    } catch (error) {
      // 488 is for an offer the browser did not take: there was a body, yet no remote description
      // is set. If the offer was taken, or this side had to make it, the failure is local and
      // gives 500.
      fail(connection.remoteDescription || !request.body ? 500 : 488, causes.WEBRTC_ERROR, error);
      return;
    }
    if (session.isEnded()) return;
    if (!session._confirmDialog(request, 'UAS')) return;
    // Nobody waits for this release. Its presence alone makes `receiveAck` apply the ACK's body as
    // the answer.
    if (!request.body) this.awaitAnswer(() => undefined);
    const headers = [
      `Contact: ${session.contact}`,
      ...(options.extraHeaders ?? []),
      ...session.timers.handleRequest(request),
    ];
    this.accept(request, headers, sdp);
  }

  /**
   * What to open when the caller gave no stream: whatever the other side both sends and takes, and all there is for one
   * that leaves the offer to this side.
   */
  #chooseMedia({
    mediaStream,
    mediaConstraints = {},
    rtcOfferConstraints = {},
  }: AnswerOptions): MediaStreamConstraints {
    // A copy, so that the caller's own constraints stay as they were.
    const constraints = { ...mediaConstraints };
    const offer = this.#request.body ? this.#request.parseSDP() : undefined;
    for (const kind of ['audio', 'video'] as const) {
      if (mediaStream) {
        // With a given stream only an explicit false has an effect: the tracks of that kind are
        // taken out of the caller's stream itself.
        if (constraints[kind] !== false) continue;
        const tracks = kind === 'audio' ? mediaStream.getAudioTracks() : mediaStream.getVideoTracks();
        for (const track of tracks) mediaStream.removeTrack(track);
        continue;
      }
      const { isPresent, isBothWays } = offer ? findOfferedMedia(offer, kind) : { isPresent: true, isBothWays: true };
      // Fills in only what the caller left open. An offer with audio both ways and video one way
      // gives audio true and video false, while a caller's own `video: true` stays.
      constraints[kind] ??= isBothWays;
      // Tests for the key and not its value, so `offerToReceiveVideo: false` counts as asked too.
      const isReceptionAsked =
        (kind === 'audio' ? 'offerToReceiveAudio' : 'offerToReceiveVideo') in rtcOfferConstraints;
      // A kind missing from the offer is switched off even if the caller wanted it, unless its
      // reception was mentioned.
      if (!isPresent && !isReceptionAsked) constraints[kind] = false;
    }
    return constraints;
  }

  async #describeAnswer(
    connection: RTCPeerConnection,
    stream: MediaStream | null,
    options: AnswerOptions,
    body: string,
  ): Promise<string> {
    const { session } = this;
    // The text the announcement gives back is what gets applied, not the raw body.
    const offer = session.peer.announce('remote', 'offer', body);
    // First the offer: only then do the tracks find their places in it.
    await session.peer.setRemoteDescription(session.peer.createRemoteDescription('offer', offer));
    addReceivers(connection, options);
    const applyParameters = stream && (await addMediaStreamInSender(connection, stream, 'getTracks', options));
    const answer = await session.peer.createLocalDescription('answer', session.rtcAnswerConstraints);
    // Has to wait until the local answer has been made. Without a stream there is nothing to
    // apply.
    await applyParameters?.();
    return answer;
  }

  async #describeOffer(
    connection: RTCPeerConnection,
    stream: MediaStream | null,
    options: AnswerOptions,
  ): Promise<string> {
    addReceivers(connection, options);
    if (stream) await addMediaStreamInTransceiver(connection, stream, 'getTracks', options);
    return this.session.peer.createLocalDescription('offer', this.session.rtcOfferConstraints);
  }

  /** Sends the 200 of the first or a later INVITE, and waits for its ACK. */
  accept(request: IncomingRequest, headers: readonly string[], sdp: string): void {
    const { session } = this;
    // Compared by identity: a later INVITE is another object, so it does not raise `_accepted`
    // again.
    const isFirst = request === session.request;
    // The ACK wait starts before `_accepted`, so a listener that hangs up there finds it running
    // and `close` can stop it.
    const handleSent = () => {
      session.status = SESSION_STATUS.STATUS_WAITING_FOR_ACK;
      this.#ackWait.start(
        () => request.reply(200, null, headers, sdp),
        () => session._hangUp('remote', causes.NO_ACK, {}),
      );
      if (isFirst) session._accepted('local');
    };
    const handleLost = () => {
      // The other side sends a later INVITE again, or gives up the call itself. No ACK will come for this one.
      if (isFirst) session._failed('system', null, causes.CONNECTION_ERROR);
      else this.#takeAwaitedAnswer()?.();
    };
    request.reply(200, null, headers, sdp, handleSent, handleLost);
  }

  /** The 200 about to be sent carries an offer. `release` runs when its answer is in force. */
  awaitAnswer(release: () => void): void {
    this.#awaitedAnswer = release;
  }

  /**
   * Empties the field as it reads it, so one release cannot run twice.
   */
  #takeAwaitedAnswer(): (() => void) | undefined {
    const release = this.#awaitedAnswer;
    this.#awaitedAnswer = undefined;
    return release;
  }

  /**
   * The status changes before the wait, so a repeated ACK is dropped even while the answer is
   * still being applied. The release runs after an answer that could not be applied as well, since
   * whoever waits for it must not hang.
   */
  async receiveAck(ack: IncomingRequest): Promise<void> {
    const { session } = this;
    if (session.status !== SESSION_STATUS.STATUS_WAITING_FOR_ACK) return;
    this.#ackWait.stop();
    session.status = SESSION_STATUS.STATUS_CONFIRMED;
    const release = this.#takeAwaitedAnswer();
    if (release) {
      await this.#applyAnswer(ack);
      release();
    }
    if (session.isEnded()) return;
    session._confirmed('remote', ack);
    session.resumeWaitingReOffers();
  }

  async #applyAnswer({ body }: IncomingRequest): Promise<void> {
    const { session } = this;
    if (!body) {
      session._hangUp('remote', causes.MISSING_SDP, { status_code: 400, reason_phrase: causes.MISSING_SDP });
      return;
    }
    const answer = session.peer.announce('remote', 'answer', body);
    try {
      // A refusal by the browser is turned into a hang-up here and does not reach `receiveAck`,
      // which goes on to its release.
      await session.peer.applyAnswer(answer);
    } catch {
      if (!session.isEnded()) session._hangUp('remote', causes.BAD_MEDIA_DESCRIPTION, { status_code: 488 });
    }
  }

  /** The other side gives up before its call was answered, by CANCEL or BYE. */
  receiveWithdrawal(request: IncomingRequest): void {
    const { session } = this;
    session.status = SESSION_STATUS.STATUS_CANCELED;
    // The 487 answers the stored INVITE, not the CANCEL or BYE passed in; that one only goes along
    // with the failure event.
    this.#request.reply(487);
    session._failed('remote', request, causes.CANCELED);
  }

  /**
   * Clearing an undefined or already fired timer does nothing, so this may run at any stage and
   * more than once.
   */
  #stopRinging(): void {
    clearTimeout(this.#userNoAnswerTimer);
    clearTimeout(this.#expiresTimer);
  }

  close(): void {
    this.#stopRinging();
    this.#ackWait.stop();
  }
}
