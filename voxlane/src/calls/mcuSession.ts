/*
 * Carries a call over one SIP session at a time: it starts or answers the session, changes its
 * media and clears up afterwards. Session events are forwarded to the call's bus, and the promise
 * given to the caller is settled from that same bus, so both see one outcome. Re-INVITEs share one
 * path that waits for signaling, counts the work under way and remembers a media change the server
 * hasn't taken yet. `reset` forgets the session without hanging up, which is the task of
 * `endCall`.
 */
import { createAbortableRequest } from '@pelora/async';
import type { CallSessionEvents, RTCSession, UA } from '@pelora/telvon';

import { readDisconnectCause } from '../api/disconnectCause';
import { CALL_EVENT_NAMES, type CallEvents } from '../bus/callEvents';
import type { EventSet } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import { BitrateStateManager, type SenderKind } from '../media/bitrateStateManager';
import { emptyMediaStream, prepareMediaStream } from '../media/prepareMediaStream';
import { updateSendersFromStream, type UpdateSendersOptions } from '../media/updateSendersFromStream';
import type { AnswerParameters, CallParameters } from './callParameters';
import { createFailureResponse } from './failureResponse';

const log = createConnectorLogger('CallManager: MCUSession');

export type ReplaceStreamOptions = UpdateSendersOptions & { contentHint?: string };
export type RestartIceOptions = Parameters<RTCSession['restartIce']>[0];

type SendReinvite = (session: RTCSession) => Promise<boolean>;
type SessionEventHandlers = { [Name in keyof CallSessionEvents]?: (event: CallSessionEvents[Name][0]) => void };

/** The call's SIP session with the conference server, one after another. All it has to tell goes to the call's bus. */
export class MCUSession {
  private rtcSession: RTCSession | undefined;
  private pcConfig: RTCConfiguration | undefined;
  /**
   * The prepared stream, not the one the caller passed in. It is emptied when another replaces it
   * or on `reset`.
   */
  private localMediaStream: MediaStream | undefined;
  /**
   * Undo steps for listeners and for a stream replacement under way. `reset` runs them all.
   */
  private readonly disposers = new Set<() => void>();
  private readonly bitrateStateManager = new BitrateStateManager();
  /** A change of the media that the server doesn't know of yet. */
  private pendingRenegotiation: { session: RTCSession } | undefined;
  /**
   * Counts waiting for signaling as well as sending, so `renegotiateIfPending` doesn't send a
   * second re-INVITE beside one that is about to go out.
   */
  private reinvitesInProgress = 0;

  constructor(
    private readonly events: EventSet<CallEvents>,
    /** Gives false when the server can't be reached. */
    private readonly waitForSignaling: () => Promise<boolean>,
  ) {
    // Adds a separate event for an end that came from the other side. A failure raised by `begin`
    // has the originator 'local' and doesn't cause it.
    events.onRace(['failed', 'ended'], (...[event]) => {
      if (event.originator === 'remote') events.trigger('ended:fromserver', event);
    });
  }

  get session(): RTCSession | undefined {
    return this.rtcSession;
  }

  get connection(): RTCPeerConnection | undefined {
    return this.rtcSession?.connection ?? undefined;
  }

  get isCallActive(): boolean {
    return this.getEstablishedRTCSession() !== undefined;
  }

  /**
   * A session that is still being set up or has already ended gives undefined, although `session`
   * may still hold it.
   */
  getEstablishedRTCSession(): RTCSession | undefined {
    return this.rtcSession?.isEstablished() ? this.rtcSession : undefined;
  }

  getPcConfig(): RTCConfiguration | undefined {
    return this.pcConfig;
  }

  /** Resolves when the call is confirmed, and rejects with its end when it ends before. */
  startCall(
    ua: Pick<UA, 'call'>,
    getUri: (number: string) => string,
    { number, offerToReceiveAudio = true, offerToReceiveVideo = true, ...parameters }: CallParameters,
  ): Promise<RTCPeerConnection> {
    return this.begin(() => {
      this.rtcSession = ua.call(getUri(number), {
        ...this.createSessionOptions(parameters),
        rtcOfferConstraints: { offerToReceiveAudio, offerToReceiveVideo },
        eventHandlers: this.createEventHandlers(),
      });
    });
  }

  answerToIncomingCall(
    session: RTCSession,
    { offerToReceiveAudio, offerToReceiveVideo, ...parameters }: AnswerParameters,
  ): Promise<RTCPeerConnection> {
    // The session exists already, so its handlers are attached one by one instead of being passed
    // as an option as in `startCall`. Each is noted for removal, and all are in place before
    // `answer` can cause any event.
    this.rtcSession = session;
    for (const [name, handler] of Object.entries(this.createEventHandlers())) {
      const listener = handler as () => void;
      session.on(name as keyof CallSessionEvents, listener);
      this.disposers.add(() => session.off(name as keyof CallSessionEvents, listener));
    }
    return this.begin(() => {
      session.answer({
        ...this.createSessionOptions(parameters),
        rtcOfferConstraints: { offerToReceiveAudio, offerToReceiveVideo },
      });
    });
  }

  /** `onByeConfirmed` runs when the server has answered the hang-up of an established call. */
  async endCall(onByeConfirmed?: () => void, session = this.rtcSession): Promise<void> {
    // The default for `session` is read at the moment of the call, so a later change of the
    // current session doesn't redirect the hang-up. With no session, or one that has ended,
    // nothing is sent and `onByeConfirmed` isn't run.
    if (!session || session.isEnded()) return;
    await session.terminateAsync({ cause: 'Canceled', byeEventHandlers: { onSuccessResponse: onByeConfirmed } });
  }

  /** True when the server has taken the media as they now are. If it can't now, they are offered again with the next ping. */
  renegotiate(): Promise<boolean> {
    return this.sendReinvite((session) => session.renegotiate(), { resendWhenSignalingRestored: true });
  }

  restartIce(options?: RestartIceOptions): Promise<boolean> {
    // Not remembered for later: when signaling is away, this gives false and the caller has to ask
    // again.
    return this.sendReinvite((session) => session.restartIce(options));
  }

  /** To be called when the server can be reached again. */
  async renegotiateIfPending(): Promise<boolean> {
    const session = this.getEstablishedRTCSession();
    // The note counts only for the session it was made for. One left from another session must not
    // cause an offer in this one.
    if (!session || this.pendingRenegotiation?.session !== session) return false;
    if (this.reinvitesInProgress > 0) {
      log('renegotiateIfPending: skip, another re-INVITE is in progress');
      return false;
    }
    log('renegotiateIfPending: resend re-INVITE');
    return this.sendAndConfirm(session, (own) => own.renegotiate());
  }

  async replaceMediaStream(
    mediaStream: MediaStream,
    { contentHint, ...options }: ReplaceStreamOptions = {},
  ): Promise<void> {
    if (!this.rtcSession) throw new Error('No rtcSession established');
    const { connection } = this;
    if (!connection) throw new Error('No connection established');
    const stream = prepareMediaStream(mediaStream, { contentHint });
    if (!stream) throw new Error('No preparedMediaStream');
    log('replaceMediaStream');
    const renegotiate = () => this.renegotiate();
    const { localMediaStream } = this;
    // A connection that is closed leaves its pending steps without an end, so the call's end has to release the caller.
    const { promise, abort } = createAbortableRequest(
      () => updateSendersFromStream({ connection, stream, localMediaStream, renegotiate, options }),
      'MCUSession',
    );
    this.disposers.add(abort);
    try {
      // The field changes only after the senders have taken the new stream, and only then is the
      // old one emptied. If the update fails, neither happens here, so what was being sent isn't
      // cut off by a failed replacement.
      this.localMediaStream = await promise;
      emptyMediaStream(localMediaStream);
    } finally {
      // A finished replacement must not stay among the undo steps, or they would pile up with
      // every change of stream.
      this.disposers.delete(abort);
    }
  }

  /** Holds back what is sent, while this client only watches. */
  setMinBitrateForSenders(kind?: SenderKind): void {
    // Callers don't wait for this, so a failure ends in the debug log instead of as an unhandled
    // rejection.
    this.bitrateStateManager
      .setMinBitrateForSenders(this.connection, kind)
      .catch(log.resolveDebugByMessage('setMinBitrateForSenders'));
  }

  restoreBitrateForSenders(kind?: SenderKind): void {
    this.bitrateStateManager
      .restoreBitrateForSenders(this.connection, kind)
      .catch(log.resolveDebugByMessage('restoreBitrateForSenders'));
  }

  hasSavedBitrate(sender: RTCRtpSender): boolean {
    return this.bitrateStateManager.hasSavedBitrate(sender);
  }

  /**
   * Leaves the session itself running or ended as it is. The undo steps detach the listeners and
   * release a caller still waiting in `replaceMediaStream`; the set is then cleared so that the
   * next call starts with none.
   */
  reset(): void {
    this.rtcSession = undefined;
    this.pcConfig = undefined;
    emptyMediaStream(this.localMediaStream);
    this.localMediaStream = undefined;
    this.pendingRenegotiation = undefined;
    for (const dispose of this.disposers) dispose();
    this.disposers.clear();
    this.bitrateStateManager.clearAll();
  }

  /**
   * Does more than build options: it also stores the configuration and the prepared stream for
   * later use. `iceServers` and `contentHint` are taken out of what is passed on, while the two
   * directions serve the preparation and stay in the options as well.
   */
  private createSessionOptions({ iceServers, mediaStream, contentHint, ...options }: AnswerParameters) {
    const { directionVideo, directionAudio } = options;
    this.pcConfig = { iceServers };
    this.localMediaStream = prepareMediaStream(mediaStream, { directionVideo, directionAudio, contentHint });
    return { ...options, mediaStream: this.localMediaStream, pcConfig: { iceServers } };
  }

  private createEventHandlers(): SessionEventHandlers {
    const { events } = this;
    const pass = (name: keyof CallEvents) => [name, (event: never) => events.trigger(name, event)];
    return {
      // A session has fewer events than the bus; the others are never emitted.
      ...(Object.fromEntries(CALL_EVENT_NAMES.map(pass)) as SessionEventHandlers),
      // These two have to stand after the spread, since they replace the plain forwarding of the
      // same names. Otherwise listeners would get the end without the cause that
      // `readDisconnectCause` works out.
      ended: (event) => events.trigger('ended', readDisconnectCause(event)),
      failed: (event) => events.trigger('failed', readDisconnectCause(event)),
    };
  }

  private async begin(start: () => void): Promise<RTCPeerConnection> {
    // Listening starts before the session does, because 'peerconnection' may be emitted while
    // `start` is still running.
    const outcome = this.waitForOutcome();
    try {
      start();
    } catch (error) {
      // Without a session nobody else would tell that the call is over.
      outcome.catch(() => {});
      // The 'failed' event also rejects `outcome`, since that promise listens to the same bus. Its
      // rejection is swallowed above because the caller gets the original error from the `throw`
      // instead.
      const message = createFailureResponse(error);
      this.events.trigger('failed', { originator: 'local', cause: 'Internal Error', message });
      throw error;
    }
    return outcome;
  }

  /**
   * Settles once, with whichever comes first: confirmation, failure or end. Every path removes all
   * the listeners, so events of a later call on the same bus can't touch this promise.
   */
  private waitForOutcome(): Promise<RTCPeerConnection> {
    const { events } = this;
    return new Promise((resolve, reject) => {
      let connection: RTCPeerConnection | undefined;
      const removers = [
        events.on('peerconnection', ({ peerconnection }) => {
          // Kept because the 'confirmed' event isn't used to obtain the connection; it is handed
          // on when that event comes.
          connection = peerconnection;
          this.passTracks(peerconnection);
        }),
        events.on('confirmed', () => {
          if (connection) events.trigger('peerconnection:confirmed', connection);
          stopListening();
          resolve(connection as RTCPeerConnection);
        }),
        events.onRace(['failed', 'ended'], (...[end]) => {
          stopListening();
          reject(end);
        }),
      ];
      const stopListening = () => {
        for (const remove of removers) remove();
      };
    });
  }

  private passTracks(connection: RTCPeerConnection): void {
    const handleTrack = (event: RTCTrackEvent) => this.events.trigger('peerconnection:ontrack', event);
    connection.addEventListener('track', handleTrack);
    // Removed on `reset`, so a track arriving late on an old connection isn't reported as one of
    // the next call.
    this.disposers.add(() => connection.removeEventListener('track', handleTrack));
  }

  private async sendReinvite(send: SendReinvite, { resendWhenSignalingRestored = false } = {}): Promise<boolean> {
    // Taken before the wait, so that the re-INVITE belongs to the session for which it was asked,
    // even if the current one changes meanwhile.
    const session = this.rtcSession;
    if (!session) throw new Error('No rtcSession established');
    const isSignalingReady = await this.countReinvite(this.waitForSignaling);
    // Noted before sending, even when signaling is ready, so that a send that gives false or
    // throws leaves the change pending. It isn't noted for a session that was replaced or ended
    // during the wait.
    if (resendWhenSignalingRestored && session === this.getEstablishedRTCSession()) {
      this.pendingRenegotiation = { session };
    }
    if (!isSignalingReady) {
      log('re-INVITE is not sent: signaling is not ready');
      return false;
    }
    return this.sendAndConfirm(session, send);
  }

  private async sendAndConfirm(session: RTCSession, send: SendReinvite): Promise<boolean> {
    const pending = this.pendingRenegotiation;
    const isSent = await this.countReinvite(() => send(session));
    // Compares the object itself, not just the session. If change B notes a new object while the
    // re-INVITE for change A is under way, A's success finds a different object and leaves B
    // pending. A successful ICE restart also settles a note that it found at its start.
    const isSettled = isSent && pending?.session === session && this.pendingRenegotiation === pending;
    if (isSettled) this.pendingRenegotiation = undefined;
    return isSent;
  }

  private async countReinvite<Result>(work: () => Promise<Result>): Promise<Result> {
    this.reinvitesInProgress += 1;
    try {
      return await work();
    } finally {
      // Has to happen on failure too; a count stuck above zero would make `renegotiateIfPending`
      // skip forever.
      this.reinvitesInProgress -= 1;
    }
  }
}
