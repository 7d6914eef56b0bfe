/*
 * Places a call: `connect` checks the target and builds the INVITE, `#sendInvite` opens media and
 * adds the offer, and `receiveResponse` sorts whatever comes back. The current request and the
 * note of a due CANCEL are shared between sending, cancelling and receiving. Ending the session
 * does not end the work here, because a 2xx that arrives afterwards still has to be acknowledged
 * and followed by a BYE.
 */
import { C, causeOfStatusCode, causes } from '../constants';
import { InvalidStateError, NotSupportedError } from '../exceptions';
import type { IncomingResponse } from '../messages/incomingMessage';
import { InitialOutgoingInviteRequest, type OutgoingRequest } from '../messages/outgoingRequest';
import { URI } from '../messages/uri';
import { RequestSender } from '../requests/requestSender';
import { Status } from '../transactions/transaction';
import { newTag } from '../utils';
import type { ConnectOptions, SessionEvents } from './callOptions';
import { logger } from './logger';
import { byeReason, cancelReason, type EndReason } from './reasonHeader';
import type { RTCSession } from './rtcSession';
import { SESSION_STATUS } from './status';
import { addMediaStreamInTransceiver, addReceivers } from './transceivers';

/** The way of an own INVITE to an established call, or to its refusal. */
export class OutgoingCall {
  /**
   * Replaced by the repeated INVITE after authentication, so that a CANCEL goes to the transaction
   * that is really open.
   */
  #request: OutgoingRequest | undefined;
  /** The call was given up before the other side had said anything: nothing can be taken back until it does. */
  #isCancelDue = false;
  /**
   * Kept for a CANCEL that has to wait for the first response.
   */
  #cancelReason: string | undefined;

  constructor(private readonly session: RTCSession) {}

  /**
   * Bad input, a used session or a missing WebRTC throws at once. Later failures, from opening
   * media onwards, are reported through `_failed`.
   */
  connect(target: string | URI, options: ConnectOptions = {}, initCallback?: (session: RTCSession) => void): void {
    const { session } = this;
    const { ua } = session;
    session._keepOptions(options);
    if (!target) throw new TypeError('Not enough arguments');
    if (session.status !== SESSION_STATUS.STATUS_NULL) throw new InvalidStateError(session.status);
    if (!globalThis.RTCPeerConnection) throw new NotSupportedError('WebRTC not supported');
    const uri = ua.normalizeTarget(target);
    if (!uri) throw new TypeError(`Invalid target: ${String(target)}`);

    // Subscribed before anything is announced, so the caller's handlers miss no event of this
    // call.
    for (const [name, handler] of Object.entries(options.eventHandlers ?? {})) {
      if (handler) session.on(name as keyof SessionEvents, handler as () => void);
    }
    // `#createInvite` reads this value for its Contact header, so it must be set first.
    session.contact = ua.contact.toString({ anonymous: options.anonymous, outbound: true });
    const request = this.#createInvite(uri, options);
    this.#request = request;
    session.request = request;
    session.id = `${request.call_id}${request.from.getParam('tag')}`;
    const connection = session.peer.createRTCConnection(options.pcConfig, options.rtcConstraints);
    session.direction = 'outgoing';
    session.local_identity = request.from;
    session.remote_identity = request.to;

    // The caller gets the session before the general announcement does. Either may end the call,
    // hence the check below.
    initCallback?.(session);
    session._newRTCSession('local', request);
    if (session.isEnded()) return;
    addReceivers(connection, options);
    void this.#sendInvite(request, connection, options);
  }

  #createInvite(target: URI, options: ConnectOptions): OutgoingRequest {
    const { session } = this;
    const { anonymous, fromDisplayName } = options;
    // A copy, so the pushes below do not grow the caller's array.
    const headers = [...(options.extraHeaders ?? [])];
    // The From header hides the caller, so the real address goes into a header of its own, with
    // the request to keep it private.
    if (anonymous) headers.push(`P-Preferred-Identity: <${session.ua.configuration.uri.toAor()}>`, 'Privacy: id');
    headers.push(`Contact: ${session.contact}`, 'Content-Type: application/sdp');
    headers.push(...session.timers.propose(options.sessionTimersExpires));
    const from = anonymous
      ? { from_display_name: 'Anonymous', from_uri: new URI('sip', 'anonymous', 'anonymous.invalid') }
      : { from_display_name: fromDisplayName };
    return new InitialOutgoingInviteRequest(target, session.ua, { ...from, from_tag: newTag() }, headers);
  }

  async #sendInvite(request: OutgoingRequest, connection: RTCPeerConnection, options: ConnectOptions): Promise<void> {
    const { session } = this;
    const { directionAudio, directionVideo } = options;
    // Without explicit constraints a kind is opened unless it is only received: `directionVideo`
    // of `recvonly` gives audio true and video false.
    const constraints = options.mediaConstraints ?? {
      audio: directionAudio !== 'recvonly',
      video: directionVideo !== 'recvonly',
    };
    // Names the cause for the step under way: denied media until the stream is open, a WebRTC
    // error from then on. The catch below serves both.
    let failure: typeof causes.USER_DENIED_MEDIA_ACCESS | typeof causes.WEBRTC_ERROR = causes.USER_DENIED_MEDIA_ACCESS;
    try {
      const stream = await session.localMedia.open(options.mediaStream, constraints);
      failure = causes.WEBRTC_ERROR;
      if (session.isEnded()) return;
      if (stream) await addMediaStreamInTransceiver(connection, stream, 'getTracks', options);
      if (session.isEnded()) return;
      session._connecting(request);
      // The INVITE was built without a body, as the offer exists only after media has been added.
      // It must be in place before `#send`.
      request.body = await session.peer.enqueue(() =>
        session.peer.createLocalDescription('offer', session.rtcOfferConstraints),
      );
    } catch (error) {
      logger.warn('the call could not be prepared: %o', error);
      if (!session.isEnded()) session._failed('local', null, failure);
      return;
    }
    if (session.isEnded()) return;
    session.status = SESSION_STATUS.STATUS_INVITE_SENT;
    session.emit('sending', { request });
    // A `sending` listener may have ended the call; then no INVITE leaves.
    if (!session.isEnded()) this.#send(request);
  }

  #send(request: OutgoingRequest): void {
    const { session } = this;
    const sender = new RequestSender(session.ua, request, {
      onRequestTimeout: () => session.onRequestTimeout(),
      onTransportError: () => session.onTransportError(),
      // The repeated INVITE has a transaction of its own. A call that ended in the meantime needs
      // its CANCEL there, once that one gets a response.
      onAuthenticated: (repeated) => {
        this.#request = repeated;
        session.request = repeated;
        // Given up while the server asked who is calling.
        this.#isCancelDue ||= session.isEnded();
      },
      onReceiveResponse: (response) => session._receiveInviteResponse(response),
    });
    sender.send();
  }

  /** Takes the INVITE back, at once or as soon as that is allowed. */
  cancel(reason: EndReason): void {
    this.#cancelReason = cancelReason(reason);
    const transaction = this.#request?.transaction;
    // SIP allows a CANCEL only after a provisional response. Before that, or with no transaction
    // yet, only the flag is set, and `#receiveTooLate` acts on it.
    if (transaction?.state === Status.PROCEEDING) transaction.cancel(this.#cancelReason);
    else this.#isCancelDue = true;
  }

  /**
   * The order of the cases matters. A 2xx with a dialog in place comes first, since it needs an
   * ACK even if the call is over. After that an ended call takes everything else, so a late 180
   * raises no progress. In a running call 180 is progress, the first 200 the answer, and 486 a
   * failure with the cause for that code.
   */
  receiveResponse(response: IncomingResponse): void {
    const { session } = this;
    const status = response.status_code ?? 0;
    const isSuccess = status >= 200 && status < 300;
    if (session.dialog && isSuccess) this.#receiveFurtherSuccess(response);
    else if (session.isEnded()) this.#receiveTooLate(response, isSuccess);
    else if (session.isEstablished()) logger.debug('response after the final one ignored');
    else if (isSuccess) void this.#receiveSuccess(response);
    else if (status < 200) this.#receiveProvisional(response);
    else session._failed('remote', response, causeOfStatusCode(status));
  }

  #receiveTooLate(response: IncomingResponse, isSuccess: boolean): void {
    if (isSuccess) {
      this.acceptAndTerminate(response);
    } else if (this.#isCancelDue) {
      // Reset first, so that further responses do not send the CANCEL again.
      this.#isCancelDue = false;
      this.#request?.transaction?.cancel(this.#cancelReason);
    }
  }

  #receiveProvisional(response: IncomingResponse): void {
    const { session } = this;
    session.status = SESSION_STATUS.STATUS_1XX_RECEIVED;
    // A 100 says only that the INVITE has arrived at the next hop, so it raises no progress.
    if (response.status_code === 100) return;
    if (response.to_tag) session._keepEarlyDialog(response);
    session._progress('remote', response);
    // A progress listener may have ended the call by now.
    if (response.body && !session.isEnded()) void this.#playEarlyMedia(response);
  }

  /** What the other side lets be heard before it answers, such as an announcement. */
  async #playEarlyMedia(response: IncomingResponse): Promise<void> {
    const { peer } = this.session;
    const sdp = this.session.peer.announce('remote', 'answer', response.body ?? '');
    await peer
      .enqueue(async () => {
        // Asked inside the queued step, as the state can change while it waits. After one
        // provisional answer the state is `have-remote-pranswer`, so a second one is skipped, and
        // so is one that comes after the final answer.
        if (peer.connection?.signalingState !== 'have-local-offer') return;
        await peer.setRemoteDescription({ type: 'pranswer', sdp });
      })
      .catch((error: unknown) => logger.debug('early media not played: %o', error));
  }

  async #receiveSuccess(response: IncomingResponse): Promise<void> {
    const { session } = this;
    if (!session._confirmDialog(response, 'UAC')) {
      session._failed('remote', response, causes.DIALOG_ERROR);
      return;
    }
    session.status = SESSION_STATUS.STATUS_CONFIRMED;
    // The ACK goes out before the answer is applied, so a slow browser does not make the other
    // side repeat its 200. From here on the call exists for both, and a bad answer has to be ended
    // with a BYE.
    session._acknowledge(response);
    session.timers.handleResponse(response);
    if (!response.body) {
      this.#giveUp(response, { status_code: 400, reason_phrase: causes.MISSING_SDP });
      return;
    }
    const answer = session.peer.announce('remote', 'answer', response.body);
    try {
      await session.peer.applyAnswer(answer);
    } catch {
      if (!session.isEnded()) this.#giveUp(response, { status_code: 488 });
      return;
    }
    if (!session.isEnded()) session._accepted('remote', response);
    // Asked again, because an `_accepted` listener may hang up.
    if (!session.isEnded()) session._confirmed('local');
  }

  /**
   * The BYE goes first, while the session still stands. A missing and an unusable answer share one
   * cause locally and differ in the reason sent along.
   */
  #giveUp(response: IncomingResponse, reason: EndReason): void {
    this.session.sendRequest(C.BYE, { extraHeaders: byeReason(reason) });
    this.session._failed('remote', response, causes.BAD_MEDIA_DESCRIPTION);
  }

  /** Either the answer has come again, or the call rang in several places and somebody else has answered too. */
  #receiveFurtherSuccess(response: IncomingResponse): void {
    const { session } = this;
    const { call_id, local_tag, remote_tag } = session.dialog!.id;
    // As this side sent the INVITE, its own tag is in From and the other's in To. The same call
    // with To tag `b` where the dialog has `a` is a second phone that picked up.
    const isSame = call_id === response.call_id && local_tag === response.from_tag && remote_tag === response.to_tag;
    if (isSame) session._acknowledge(response);
    else this.acceptAndTerminate(response);
  }

  /** Answers a 2xx that nobody wants any more: the other side takes the call for established. */
  acceptAndTerminate(response: IncomingResponse, status_code?: number, reason_phrase?: string): void {
    logger.debug('acceptAndTerminate()');
    const { session } = this;
    // A dialog just for this response, passed on explicitly so that the ACK and BYE reach this
    // answerer and not the one the session talks to. Without it neither can be addressed, so
    // nothing is sent.
    const dialog = session._createDialog(response, 'UAC');
    if (!dialog) return;
    session._acknowledge(response, dialog);
    dialog.sendRequest(C.BYE, { extraHeaders: byeReason({ status_code, reason_phrase }) });
    dialog.terminate();
  }
}
