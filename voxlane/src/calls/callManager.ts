import { createCancelError } from '@pelora/async';
import type { Cause, IncomingResponse, RTCSession, UA } from '@pelora/telvon';

import type { ApiEvents } from '../bus/apiEvents';
import { CALL_EVENT_NAMES, type CallEvents, type RecvQuality, type RemoteStreams } from '../bus/callEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import type { CallPort } from '../connection/callPort';
import { readCallerNumber } from '../incomingCalls/incomingCallManager';
import { createConnectorLogger } from '../logger';
import type { AnswerParameters, CallParameters } from './callParameters';
import type { CallSessionState } from './callSessionState';
import { CallStateMachine } from './callStateMachine';
import type { ContentedStreamManager } from './contentedStreamManager';
import { createFailureResponse } from './failureResponse';
import { readLocalPorts } from './localPorts';
import { MCUSession, type ReplaceStreamOptions, type RestartIceOptions } from './mcuSession';
import type { SendRecvOffer } from './recvSession';
import { RecvSessionKeeper } from './recvSessionKeeper';
import { RemoteStreamsKeeper } from './remoteStreamsKeeper';
import { SpectatorRoles } from './spectatorRoles';
import { StaleParticipantManager } from './staleParticipantManager';
import type { StreamsManagerProvider } from './streamsManagerProvider';

const log = createConnectorLogger('CallManager');

export type CallTools = {
  /** Posts the offer of a spectator's receive session. */
  sendOffer: SendRecvOffer;
  /** Gives false when the server can't be reached. */
  waitForSignaling: () => Promise<boolean>;
  getSipServerUrl: () => string | undefined;
};

type CallingUserAgent = Pick<UA, 'call'>;

/** The one call of the connector: places, answers and ends it, and follows it from room to room. */
export class CallManager extends EventsFacade<CallEvents> implements CallPort {
  readonly stateMachine: CallStateMachine;
  readonly sessionState: CallSessionState;
  readonly contentedStreamManager: ContentedStreamManager;
  isPendingAnswer = false;
  private readonly mcuSession: MCUSession;
  private readonly remoteStreams: RemoteStreamsKeeper;
  private readonly recvSessions: RecvSessionKeeper;
  private readonly spectatorRoles: SpectatorRoles;
  private readonly staleParticipantManager: StaleParticipantManager;
  /** Of the newest start, until it is known how that ends. */
  private pendingStart: AbortController | undefined;
  /** Of a start that waits for the participant of the last call to be gone. */
  private startCallAbortController: AbortController | undefined;

  constructor(
    { contentedStreamManager }: { contentedStreamManager: ContentedStreamManager },
    tools: CallTools,
    { callSessionState }: { callSessionState: CallSessionState },
  ) {
    super(new EventSet(CALL_EVENT_NAMES));
    const { events } = this;
    this.contentedStreamManager = contentedStreamManager;
    this.sessionState = callSessionState;
    // Who subscribes first hears first: the state has changed before anybody else learns why.
    this.mcuSession = new MCUSession(events, tools.waitForSignaling);
    this.stateMachine = new CallStateMachine(events);
    this.remoteStreams = new RemoteStreamsKeeper(events, {
      hasSpectator: () => this.hasSpectator(),
      getStateInfo: () => contentedStreamManager.getStateInfo(),
    });
    this.recvSessions = new RecvSessionKeeper({
      events,
      stateMachine: this.stateMachine,
      remoteStreams: this.remoteStreams,
      sendOffer: tools.sendOffer,
      getPcConfig: () => this.mcuSession.getPcConfig(),
      fail: (error) => this.failed(createFailureResponse(error), 'Internal Error'),
    });
    this.spectatorRoles = new SpectatorRoles({
      stateMachine: this.stateMachine,
      mcuSession: this.mcuSession,
      recvSessions: this.recvSessions,
      announceStreams: () => this.remoteStreams.announceIfChanged(),
    });
    callSessionState.subscribeRoleChanges((change) => this.spectatorRoles.handleRoleChange(change));
    this.stateMachine.onStateChange((state) => {
      if (state === 'call:idle') this.reset();
    });
    this.tellStatusChanges();
    events.on('peerconnection:ontrack', (event) =>
      this.remoteStreams.addTrack(this.remoteStreams.mainRemoteStreamsManager, event),
    );
    contentedStreamManager.on('available', () => this.remoteStreams.announceIfChanged());
    contentedStreamManager.on('not-available', () => this.remoteStreams.announceIfChanged());
    this.staleParticipantManager = new StaleParticipantManager({
      callManager: this,
      getServerUrl: tools.getSipServerUrl,
    });
  }

  get isPendingCall(): boolean {
    return this.pendingStart !== undefined;
  }

  /** A call is being placed or answered, and how that ends isn't known yet. */
  get requested(): boolean {
    return this.isPendingCall || this.isPendingAnswer;
  }

  get connection(): RTCPeerConnection | undefined {
    return this.mcuSession.connection;
  }

  get isCallActive(): boolean {
    return this.mcuSession.isCallActive;
  }

  get number(): string | undefined {
    return this.stateMachine.number;
  }

  get isCallInitiator(): boolean {
    return this.stateMachine.isCallInitiator;
  }

  get isDirectP2PRoom(): boolean {
    return this.stateMachine.isDirectP2PRoom;
  }

  get isPresentationCall(): boolean {
    return this.stateMachine.isPresentationCall;
  }

  get isDisconnecting(): boolean {
    return this.stateMachine.isDisconnecting;
  }

  get localPorts(): number[] {
    return readLocalPorts(this.getActivePeerConnection());
  }

  getStreamsManagerProvider(): StreamsManagerProvider {
    return this.remoteStreams.streamsManagerProvider;
  }

  getContentedStreamManager(): ContentedStreamManager {
    return this.contentedStreamManager;
  }

  getEstablishedRTCSession(): RTCSession | undefined {
    return this.mcuSession.getEstablishedRTCSession();
  }

  /** Lets the call and its session state follow what the server says. */
  subscribeToApiEvents(apiManager: EventSource<ApiEvents>): void {
    this.stateMachine.subscribeToApiEvents(apiManager);
    this.sessionState.subscribeToApiEvents(apiManager);
  }

  /** Resolves when the call is confirmed. Rejects with its end, or with the cancel error when it was given up early. */
  async startCall(
    getUa: CallingUserAgent | (() => CallingUserAgent),
    getUri: (number: string) => string,
    callParameters: CallParameters,
  ): Promise<RTCPeerConnection> {
    log('startCall');
    const findUa = typeof getUa === 'function' ? getUa : () => getUa;
    findUa(); // Without one, nobody needs to hear of a call.
    this.giveUpStart();

    const controller = new AbortController();
    this.startCallAbortController = controller;
    this.pendingStart = controller;
    const { number, extraHeaders = [] } = callParameters;
    this.events.trigger('start-call', { number, extraHeaders, answer: false });
    const ua = await this.prepareStart(controller, findUa);
    // Up to this moment the start can be given up; from now on there is a session to end.
    controller.signal.throwIfAborted();
    this.startCallAbortController = undefined;
    try {
      return await this.mcuSession.startCall(ua, getUri, { ...callParameters, extraHeaders });
    } finally {
      // Who hangs up and calls again at once has the next start pending already.
      if (this.pendingStart === controller) this.pendingStart = undefined;
    }
  }

  /** `extractSession` hands over the call that rings, and throws when there is none. */
  async answerToIncomingCall(
    extractSession: () => RTCSession,
    { extraHeaders = [], ...parameters }: AnswerParameters,
  ): Promise<RTCPeerConnection> {
    log('answerToIncomingCall');
    this.giveUpStart();
    this.isPendingAnswer = true;
    try {
      const session = extractSession();
      const number = readCallerNumber(session) ?? '';
      this.events.trigger('start-call', { number, extraHeaders, answer: true });
      return await this.mcuSession.answerToIncomingCall(session, { extraHeaders, ...parameters });
    } finally {
      this.isPendingAnswer = false;
    }
  }

  endCall(): Promise<void> {
    return this.endSession(this.mcuSession.session);
  }

  /** Tells the failure and ends the call for it. */
  async failed(message: IncomingResponse, cause: Cause): Promise<void> {
    // Whoever hears of the failure forgets the session, which still has to be ended.
    const { session } = this.mcuSession;
    this.events.trigger('failed', { originator: 'local', cause, message });
    await this.endSession(session);
  }

  /** Brings the media in step with the server again: those of a spectator, or those of the call. */
  renegotiate(): Promise<boolean> {
    return this.hasSpectator() ? this.recvSessions.renegotiate() : this.renegotiateMcuSession();
  }

  renegotiateMcuSession(): Promise<boolean> {
    return this.mcuSession.renegotiate();
  }

  renegotiateIfPending(): Promise<boolean> {
    return this.mcuSession.renegotiateIfPending();
  }

  replaceMediaStream(mediaStream: MediaStream, options?: ReplaceStreamOptions): Promise<void> {
    return this.mcuSession.replaceMediaStream(mediaStream, options);
  }

  restartIce(options?: RestartIceOptions): Promise<boolean> {
    return this.mcuSession.restartIce(options);
  }

  /** The sender is held low since this client only watches. */
  hasSavedBitrate(sender: RTCRtpSender): boolean {
    return this.mcuSession.hasSavedBitrate(sender);
  }

  getRemoteStreams(): RemoteStreams {
    return this.remoteStreams.getRemoteStreams();
  }

  getMainRemoteStream(): MediaStream | undefined {
    return this.getRemoteStreams().mainStream;
  }

  getToken(): string | undefined {
    return this.stateMachine.token;
  }

  getRecvQuality(): ReturnType<RecvSessionKeeper['getQuality']> {
    return this.recvSessions.getQuality();
  }

  /** True when anything changed. */
  async setRecvQuality(quality: RecvQuality): Promise<boolean> {
    return this.hasSpectator() && this.recvSessions.setQuality(quality);
  }

  /** Like `setRecvQuality`, but keeps the picture while the new one comes. */
  async applyQuality(quality: RecvQuality): Promise<boolean> {
    return this.hasSpectator() && this.recvSessions.applyQuality(quality);
  }

  restartRecvSession(): Promise<boolean> {
    return this.recvSessions.restart();
  }

  getActivePeerConnection(): RTCPeerConnection | undefined {
    return this.hasSpectator() ? this.recvSessions.session?.peerConnection : this.connection;
  }

  /** Still true while it isn't sure that this client stops being one. */
  hasSpectator(): boolean {
    return this.spectatorRoles.isSpectatorExitPending || this.sessionState.hasSpectator();
  }

  reset(): void {
    log('onStateChange to IDLE -> reset');
    this.spectatorRoles.cancelSpectatorExit();
    this.remoteStreams.mainRemoteStreamsManager.reset();
    this.remoteStreams.recvRemoteStreamsManager.reset();
    this.recvSessions.stop();
    this.spectatorRoles.cancelDeferredStart();
    this.remoteStreams.forgetAnnounced();
    this.mcuSession.reset();
    this.sessionState.reset();
  }

  private tellStatusChanges(): void {
    let isCallActive = false;
    const check = () => {
      if (isCallActive === this.isCallActive) return;
      isCallActive = this.isCallActive;
      this.events.trigger('call-status-changed', { isCallActive });
    };
    for (const name of ['accepted', 'confirmed', 'ended', 'failed'] as const) this.on(name, check);
  }

  /** Waits until the server has let go of this client's last participant. */
  private async prepareStart(controller: AbortController, findUa: () => CallingUserAgent): Promise<CallingUserAgent> {
    const { signal } = controller;
    try {
      await this.staleParticipantManager.disconnectStale(signal);
      return findUa();
    } catch (error) {
      if (signal.aborted) throw signal.reason;
      this.startCallAbortController = undefined;
      this.pendingStart = undefined;
      const message = createFailureResponse(error);
      this.events.trigger('failed', { originator: 'local', cause: 'Internal Error', message });
      throw error;
    }
  }

  private giveUpStart(): void {
    if (this.abortStart()) this.stateMachine.reset();
  }

  /** False when no start waits any more. */
  private abortStart(): boolean {
    const controller = this.startCallAbortController;
    if (!controller) return false;
    this.startCallAbortController = undefined;
    this.pendingStart = undefined;
    controller.abort(createCancelError('CallManager'));
    return true;
  }

  private async endSession(session: RTCSession | undefined): Promise<void> {
    log('endCall');
    const hasAbortedStart = this.abortStart();
    const confirmBye = this.staleParticipantManager.handleEndCall();
    this.events.trigger('end-call');
    if (hasAbortedStart) {
      this.events.trigger('failed', { originator: 'local', cause: 'Canceled', message: createFailureResponse() });
    }
    await this.mcuSession.endCall(confirmBye, session);
  }
}
