/*
 * Gives a client one object for its connection, its call and its presentation, and hands most
 * requests straight to the manager in charge. Its own work lies where managers meet: commands of
 * the server change the role or stop a presentation, a bad picture starts a recovery, and media
 * parameters are fitted to the server's resolution and the preferred codecs before a call or
 * presentation gets them. While a connect-and-call session is active, `hangUp` and `disconnect` go
 * to it instead. The redial is disarmed before a call is ended or replaced, so that it does not
 * bring the old one back.
 */
import type { ApiManager, SendOptions } from '../api/apiManager';
import type { AutoConnectResult } from '../autoConnect/autoConnectorManager';
import type { AutoConnectParameters } from '../autoConnect/autoConnectorStatus';
import type { RecvQuality, RemoteStreams } from '../bus/callEvents';
import type { RemoteCallerData } from '../bus/incomingCallEvents';
import type { CallManager } from '../calls/callManager';
import type { AnswerParameters, CallParameters } from '../calls/callParameters';
import { createFailureResponse } from '../calls/failureResponse';
import type { ReplaceStreamOptions } from '../calls/mcuSession';
import type { ConnectionManager } from '../connection/connectionManager';
import type {
  ConnectionConfiguration,
  ConnectionParametersSource,
  ConnectOptions,
} from '../connection/connectionParameters';
import type { ConnectionStatus } from '../connection/connectionStatus';
import { createConnectorLogger } from '../logger';
import type { OnAddedTransceiver } from '../media/attachTrack';
import { resolveSendEncodings } from '../media/sendEncodings';
import type { UpdatePresentationOptions } from '../presentation/presentationManager';
import type { CallReconnectParameters } from '../redial/callReconnectMachine';
import {
  type ConnectAndCallOutcome,
  type ConnectAndCallParameters,
  ConnectAndCallSessionManager,
} from '../redial/connectAndCallSessionManager';
import type { WaitForOutboundVideoOptions } from '../statistics/statsManager';
import type { ServerSocket, Telvon } from '../telvon';
import { setCodecPreferences } from './codecPreferences';
import { ConnectorManagers } from './connectorManagers';
import type { SipConnectorOptions } from './connectorOptions';

const log = createConnectorLogger('SipConnector');

/**
 * What callers may set. The largest resolution is not among it, as `fitPresentationOptions` fills
 * that in from the connection.
 */
type PresentationOptions = Pick<UpdatePresentationOptions, 'contentHint' | 'sendEncodings' | 'onAddedTransceiver'> & {
  /** Of no effect: a presentation is always sent as the browser sees fit. */
  degradationPreference?: RTCDegradationPreference;
};

type WaitForVideo = {
  /** Resolves only when the new picture is really sent. */
  waitForOutboundVideoPackets?: boolean;
  waitForOutboundVideoPacketsTimeout?: WaitForOutboundVideoOptions['timeout'];
  waitForOutboundVideoPacketsStrictness?: WaitForOutboundVideoOptions['strictness'];
};

/**
 * `isSuccessful` tells the cases apart, and a session comes with success only. The fields typed as
 * undefined let callers take all of them out of a result before they check it.
 */
export type ConnectAndCallResult =
  | (Extract<ConnectAndCallOutcome, { isSuccessful: true }> & { session: ConnectAndCallSessionManager })
  | (Extract<ConnectAndCallOutcome, { isSuccessful: false }> & { session?: undefined })
  | {
      isSuccessful: false;
      reason: 'session-active';
      configuration?: undefined;
      peerConnection?: undefined;
      error?: undefined;
      session?: undefined;
    };

/**
 * One connection to a server with its call. Each manager does its own work; here they are brought together, and their
 * events leave through one bus. It has no end of its own: disconnect it, stop the automatic connection, and drop it.
 */
export class SipConnector extends ConnectorManagers {
  /**
   * Set from the start of `connectAndCallToServer` until that fails, is hung up, disconnected or
   * closes by itself. While it is set, a second start is refused.
   */
  private activeConnectAndCallSession: ConnectAndCallSessionManager | undefined;

  constructor(library: { Telvon: Telvon }, options?: SipConnectorOptions) {
    super(library, options);
    // After the managers' own listeners and those of the bus.
    this.obeyServer();
    this.tellConnectionOutOfCall();
    this.repeatLostStop();
    // Reports may come in quick succession; how often the recovery really renegotiates is limited
    // by its own throttle time.
    this.mainStreamHealthMonitor.on('inbound-video-problem-detected', ({ reason }) => {
      log('detected inbound video problem', { reason });
      this.mainStreamRecovery.recover();
    });
  }

  /** A connect is under way. */
  get requestedConnection(): boolean {
    return this.connectionManager.requested;
  }

  get isPendingConnect(): boolean {
    return this.connectionManager.isPendingConnect;
  }

  get isPendingInitUa(): boolean {
    return this.connectionManager.isPendingInitUa;
  }

  get connectionState(): ConnectionStatus {
    return this.connectionManager.connectionState;
  }

  get isRegistered(): boolean {
    return this.connectionManager.isRegistered;
  }

  get isRegisterConfig(): boolean {
    return this.connectionManager.isRegisterConfig;
  }

  get socket(): ServerSocket | undefined {
    return this.connectionManager.socket;
  }

  /** A call is being placed or answered. */
  get requestedCall(): boolean {
    return this.callManager.requested;
  }

  get connection(): RTCPeerConnection | undefined {
    return this.callManager.connection;
  }

  get isCallActive(): boolean {
    return this.callManager.isCallActive;
  }

  get localPorts(): number[] {
    return this.callManager.localPorts;
  }

  get remoteCallerData(): RemoteCallerData | undefined {
    return this.incomingCallManager.remoteCallerData;
  }

  get isAvailableIncomingCall(): boolean {
    return this.incomingCallManager.isAvailableIncomingCall;
  }

  get isDirectP2PRoom(): boolean {
    return this.callManager.isDirectP2PRoom;
  }

  get isPresentationCall(): boolean {
    return this.callManager.isPresentationCall;
  }

  /** Nobody has to allow a presentation. */
  get isOptionalPresentationPermission(): boolean {
    // In these two kinds of call the others are only told of a presentation. Start, update and
    // stop all go by this one answer and so stay in step.
    return this.isDirectP2PRoom || this.isPresentationCall;
  }

  connect(source: ConnectionParametersSource, options?: ConnectOptions): Promise<ConnectionConfiguration> {
    // Goes through the queue, as `disconnect` does, so that the two keep their order when called
    // close together.
    return this.connectionQueueManager.connect(source, options);
  }

  /** Ends the call too. An automatic connection connects anew, unless it is stopped before. */
  async disconnect(): Promise<void> {
    const session = this.activeConnectAndCallSession;
    if (session) {
      // Released even if the disconnect fails, or no new session could ever be started.
      await session.disconnect().finally(() => this.releaseSession(session));
      return;
    }
    // Before the call ends, so that its end finds no redial armed. The second line takes care of
    // an attempt that is already running.
    this.callReconnectManager.disarm('manual');
    this.callReconnectManager.cancelCurrentAttempt();
    if (this.isCallOngoing()) {
      // A call that cannot be ended properly is only logged, because the connection has to be
      // closed in either case.
      await this.callManager.endCall().catch(log.resolveDebugByMessage('disconnect: failed to end active call'));
    }
    // Last, since ending the call still needs the connection. It also means that the event for a
    // disconnect without a call is told.
    await this.connectionQueueManager.disconnect();
  }

  register(): Promise<void> {
    return this.connectionManager.register();
  }

  unregister(): Promise<void> {
    return this.connectionManager.unregister();
  }

  tryRegister(): Promise<void> {
    return this.connectionManager.tryRegister();
  }

  sendOptions(...parameters: Parameters<ConnectionManager['sendOptions']>): Promise<void> {
    return this.connectionManager.sendOptions(...parameters);
  }

  ping(...parameters: Parameters<ConnectionManager['ping']>): Promise<void> {
    return this.connectionManager.ping(...parameters);
  }

  checkTelephony(...parameters: Parameters<ConnectionManager['checkTelephony']>): Promise<void> {
    return this.connectionManager.checkTelephony(...parameters);
  }

  isConfigured(): boolean {
    return this.connectionManager.isConfigured();
  }

  getConnectionConfiguration(): ConnectionConfiguration | undefined {
    return this.connectionManager.getConnectionConfiguration();
  }

  getUri(user: string): string {
    return this.connectionManager.getUri(user);
  }

  startAutoConnect(parameters: AutoConnectParameters): Promise<AutoConnectResult> {
    return this.autoConnectorManager.start(parameters);
  }

  stopAutoConnect(): Promise<void> {
    return this.autoConnectorManager.stop();
  }

  /** Connects, calls, and takes the connection down again with the end of the call. One at a time. */
  async connectAndCallToServer(parameters: ConnectAndCallParameters): Promise<ConnectAndCallResult> {
    // Nothing is awaited between this check and the assignment below, so two starts in the same
    // moment cannot both get through.
    if (this.activeConnectAndCallSession) return { isSuccessful: false, reason: 'session-active' };
    // The session works with the connector's own managers, not with copies. An automatic
    // connection or redial set up from outside is therefore the same one that the session uses and
    // takes down.
    const session = new ConnectAndCallSessionManager({
      autoConnectorManager: this.autoConnectorManager,
      callReconnectManager: this.callReconnectManager,
      connectionManager: this.connectionManager,
      teardown: { endCall: () => this.callManager.endCall(), isCallOngoing: () => this.isCallOngoing() },
    });
    this.activeConnectAndCallSession = session;
    // Stays false when the start throws too, so that `finally` gives the place free after a
    // failure of either kind.
    let isUp = false;
    try {
      const outcome = await session.start(parameters);
      isUp = outcome.isSuccessful;
      return outcome.isSuccessful ? { ...outcome, session } : outcome;
    } finally {
      if (!isUp) this.releaseSession(session);
      else {
        // Not awaited: the caller gets the result now, while the place stays taken until the
        // session closes, for whatever reason.
        session
          .waitUntilClosed()
          .then(() => this.releaseSession(session))
          .catch(log.resolveDebugByMessage('failed to release connect and call session'));
      }
    }
  }

  /**
   * With `autoRedial`, the call is placed again when the network breaks it: with what `getCallParameters` gives for that
   * attempt, or else with the same parameters.
   */
  call(
    parameters: CallParameters,
    { autoRedial, getCallParameters }: { autoRedial?: boolean } & Partial<CallReconnectParameters> = {},
  ): Promise<RTCPeerConnection> {
    // Fitted once here. A redial without `getCallParameters` uses this same result again.
    const callParameters = this.fitParameters(parameters);
    // Takes away what an earlier call has armed; a call without `autoRedial` must not be followed
    // by a redial of the old number.
    this.callReconnectManager.disarm('manual');
    if (autoRedial === true) {
      // Armed before the call is placed, so the redial knows its parameters from the beginning.
      this.callReconnectManager.arm({
        number: callParameters.number,
        // New parameters are fitted at the time of the attempt, with the resolution that the
        // server allows by then. For example, a new stream of 1280 by 720 under a limit of 640 by
        // 360 is sent scaled down by 2.
        getCallParameters: async (attempt) =>
          getCallParameters ? this.fitParameters(await getCallParameters(attempt)) : callParameters,
      });
    }
    // Both are taken off their object and called without it, so they must work without relying on
    // `this`.
    const { getUaProtected, getUri } = this.connectionManager;
    return this.callManager.startCall(getUaProtected, getUri, callParameters);
  }

  answerToIncomingCall(parameters: AnswerParameters): Promise<RTCPeerConnection> {
    // An answered call is not placed again by this side, and the redial of an earlier one must not
    // cut into it.
    this.callReconnectManager.disarm('manual');
    return this.callManager.answerToIncomingCall(
      () => this.incomingCallManager.extractIncomingRTCSession(),
      this.fitParameters(parameters),
    );
  }

  declineToIncomingCall(options?: { statusCode?: number }): Promise<void> {
    return this.incomingCallManager.declineToIncomingCall(options);
  }

  async hangUp(): Promise<void> {
    const session = this.activeConnectAndCallSession;
    if (session) {
      // Ends the connection along with the call, as the session has set up both. Without a session
      // only the call ends and the connection stays.
      await session.hangUp().finally(() => this.releaseSession(session));
      return;
    }
    // The reason is passed on to listeners of the cancelled redial, who can tell a hang-up from a
    // new call by it.
    this.callReconnectManager.disarm('local-hangup');
    await this.callManager.endCall();
  }

  armCallAutoRedial(parameters: CallReconnectParameters): void {
    this.callReconnectManager.arm(parameters);
  }

  disarmCallAutoRedial(reason?: string): void {
    this.callReconnectManager.disarm(reason);
  }

  forceCallReconnect(): void {
    this.callReconnectManager.forceReconnect();
  }

  cancelCurrentCallReconnectAttempt(): void {
    this.callReconnectManager.cancelCurrentAttempt();
  }

  getEstablishedRTCSession(): ReturnType<CallManager['getEstablishedRTCSession']> {
    return this.callManager.getEstablishedRTCSession();
  }

  getRemoteStreams(): RemoteStreams {
    return this.callManager.getRemoteStreams();
  }

  /** The server has refused this token: another one of the room takes its place, if there is any. */
  refuseConferenceToken(token: string): void {
    this.callManager.stateMachine.refuseToken(token);
  }

  getRecvQuality(): ReturnType<CallManager['getRecvQuality']> {
    return this.callManager.getRecvQuality();
  }

  setRecvQuality(quality: RecvQuality): Promise<boolean> {
    return this.callManager.setRecvQuality(quality);
  }

  applyQuality(quality: RecvQuality): Promise<boolean> {
    return this.callManager.applyQuality(quality);
  }

  async replaceMediaStream(
    mediaStream: MediaStream,
    {
      waitForOutboundVideoPackets,
      waitForOutboundVideoPacketsTimeout: timeout,
      waitForOutboundVideoPacketsStrictness: strictness,
      sendEncodings,
      ...options
    }: ReplaceStreamOptions & WaitForVideo = {},
  ): Promise<void> {
    // The stream is replaced first. `isReserved` keeps the camera from taking over the sender of a
    // running presentation.
    await this.callManager.replaceMediaStream(mediaStream, {
      ...options,
      sendEncodings: this.fitSendEncodings(mediaStream, sendEncodings),
      // A call that began without a camera may present already.
      isReserved: (sender) => this.presentationManager.hasSender(sender),
    });
    // By now the new stream is in the call. An error from here on, be it a missing video track or
    // a wait that runs out, does not undo the replacement.
    if (waitForOutboundVideoPackets !== true) return;
    const [videoTrack] = mediaStream.getVideoTracks();
    if (!videoTrack) throw new Error('waitForOutboundVideoPackets requires a video track in mediaStream');
    // Goes by the id of the new track, not by video in general, since the presentation may be
    // sending video too.
    await this.statsManager.waitForOutboundVideoPackets(videoTrack.id, { timeout, strictness });
  }

  /** Gives the track once it is shown. A start that the server refuses is told as the limit of its repetitions. */
  async startPresentation(
    videoTrack: MediaStreamTrack,
    { callLimit, ...options }: PresentationOptions & { callLimit?: number } = {},
  ): Promise<MediaStreamTrack | undefined> {
    // Turns true once the server has accepted the announcement and stays so, whatever fails
    // afterwards. A start that fails earlier has told the others nothing and needs no stop.
    let isAnnounced = false;
    try {
      return await this.presentationManager.startPresentation(
        async (signal) => {
          // A start may be asked for while the connection is being restored, so it waits for that
          // first.
          if (!(await this.waitForSignaling())) throw new Error('Signaling is not ready');
          if (signal.aborted) throw new Error('Presentation start is canceled');
          // Asked only after the check above, because the start may have been canceled during the
          // wait; the others would otherwise be told of a presentation that never comes.
          await this.announcePresentation();
          isAnnounced = true;
        },
        videoTrack,
        this.fitPresentationOptions(options),
        callLimit === undefined ? undefined : { callLimit },
      );
    } catch (error) {
      // The others may have seen its first picture, and would keep that.
      if (isAnnounced) this.stopPresentation().catch(log.resolveDebugByMessage('failed to take a presentation back'));
      // The caller gets the first error at once, without waiting for the stop; if that fails as
      // well, it is only logged.
      throw error;
    }
  }

  updatePresentation(videoTrack: MediaStreamTrack, options: PresentationOptions = {}): Promise<MediaStreamTrack> {
    // Announces again in the same way as a start, but does not wait for the connection and takes
    // nothing back on failure.
    return this.presentationManager.updatePresentation(
      () => this.announcePresentation(),
      videoTrack,
      this.fitPresentationOptions(options),
    );
  }

  stopPresentation(): Promise<MediaStreamTrack | undefined> {
    // The counterpart to `announcePresentation`. Both have to choose by the same condition, so
    // that whoever was told of the beginning is told of the end in the same manner.
    return this.presentationManager.stopPresentation(() =>
      this.isOptionalPresentationPermission
        ? this.apiManager.sendNotAvailableContentedStream()
        : this.apiManager.sendStoppedPresentation(),
    );
  }

  waitChannels(): ReturnType<ApiManager['waitChannels']> {
    return this.apiManager.waitChannels();
  }

  waitSyncMediaState(): ReturnType<ApiManager['waitSyncMediaState']> {
    return this.apiManager.waitSyncMediaState();
  }

  sendDTMF(...parameters: Parameters<ApiManager['sendDTMF']>): Promise<void> {
    return this.apiManager.sendDTMF(...parameters);
  }

  sendChannels(...parameters: Parameters<ApiManager['sendChannels']>): Promise<void> {
    return this.apiManager.sendChannels(...parameters);
  }

  sendMediaState(...parameters: Parameters<ApiManager['sendMediaState']>): Promise<void> {
    return this.apiManager.sendMediaState(...parameters);
  }

  sendRefusalToTurnOn(...parameters: Parameters<ApiManager['sendRefusalToTurnOn']>): Promise<void> {
    return this.apiManager.sendRefusalToTurnOn(...parameters);
  }

  sendRefusalToTurnOnMic(options?: SendOptions): Promise<void> {
    return this.apiManager.sendRefusalToTurnOnMic(options);
  }

  sendRefusalToTurnOnCam(options?: SendOptions): Promise<void> {
    return this.apiManager.sendRefusalToTurnOnCam(options);
  }

  askPermissionToEnableCam(options?: SendOptions): Promise<void> {
    return this.apiManager.askPermissionToEnableCam(options);
  }

  setMinConsecutiveProblemSamplesCount(count: number): void {
    this.mainStreamHealthMonitor.setMinConsecutiveProblemSamplesCount(count);
  }

  setThrottleRecoveryTimeout(period: number): void {
    this.mainStreamRecovery.setThrottleRecoveryTimeout(period);
  }

  setCodecPreferences(transceiver: RTCRtpTransceiver): void {
    // This is the imported function, not the method itself, so there is no recursion. It reads the
    // lists of codecs from the connector.
    setCodecPreferences(transceiver, this);
  }

  private obeyServer(): void {
    const { apiManager, callManager, callSessionState } = this;
    // Becoming a participant again changes the role only; a presentation that was stopped for the
    // spectators does not come back by itself.
    apiManager.on('participant:move-request-to-participants', () => callSessionState.setCallRoleParticipant());
    // The role changes before the presentation is stopped, so whoever hears of the stop finds the
    // new role already.
    apiManager.on('participant:move-request-to-spectators-synthetic', ({ isAvailableSendingMedia }) => {
      callSessionState.setCallRoleSpectatorSynthetic(isAvailableSendingMedia);
      this.stopPresentationForServer();
    });
    // This kind of spectator listens through a separate audio, whose id becomes part of the role.
    apiManager.on('participant:move-request-to-spectators-with-audio-id', ({ audioId, isAvailableSendingMedia }) => {
      callSessionState.setCallRoleSpectator({ audioId }, isAvailableSendingMedia);
      this.stopPresentationForServer();
    });
    apiManager.on('presentation:must-stop', () => this.stopPresentationForServer());
    apiManager.on('failed-send-room-direct-p2p', ({ error }) => {
      // With the end of a call its message fails too, and the next call may have begun by then.
      if (!this.isCallActive) return;
      callManager
        .failed(createFailureResponse(error), 'Internal Error')
        .catch(log.resolveDebugByMessage('Failed to end call after failed:'));
    });
  }

  private tellConnectionOutOfCall(): void {
    this.connectionManager.on('disconnected', () => {
      // Looked up when the event comes, not when the listener is added. A disconnect during a call
      // is left to the general event.
      if (!this.isCallActive) this.events.trigger('disconnected-from-out-of-call', {});
    });
    this.connectionManager.on('connected-with-configuration', (configuration) => {
      if (!this.isCallActive) this.events.trigger('connected-with-configuration-from-out-of-call', configuration);
    });
  }

  /**
   * A stop that was sent while the server was away may never have arrived, and the others would
   * keep seeing a presentation that is over. Both events count as a chance to say it again, the
   * very first connect included.
   */
  private repeatLostStop(): void {
    const repeat = () => {
      this.presentationManager
        .repeatStop()
        .catch(log.resolveDebugByMessage('failed to tell that a presentation is over'));
    };
    this.connectionManager.on('connected', repeat);
    this.autoConnectorManager.on('signaling-restored', repeat);
  }

  private stopPresentationForServer(): void {
    // The server may give the order when nothing is presented; then there is neither a stop nor an
    // event.
    if (!this.presentationManager.isPresentationInProcess) return;
    // Not awaited, and a failure is dropped: the event below tells that the server gave the order,
    // not that the stop has gone through.
    this.stopPresentation().catch(() => {});
    this.events.trigger('stopped-presentation-by-server-command', {});
  }

  /** The server is asked, or only told where it has no say. */
  private announcePresentation(): Promise<void> {
    return this.isOptionalPresentationPermission
      ? this.apiManager.sendAvailableContentedStream()
      : this.apiManager.askPermissionToStartPresentation();
  }

  /**
   * The limit is read anew for every start and update, as it belongs to the current connection.
   */
  private fitPresentationOptions({ onAddedTransceiver, ...options }: PresentationOptions): UpdatePresentationOptions {
    return {
      ...options,
      maxResolution: this.getMaxAvailableResolution(),
      onAddedTransceiver: this.preferCodecs(onAddedTransceiver),
    };
  }

  /**
   * Returns a copy and leaves the caller's object alone. Whatever else the parameters hold, such
   * as the number of a call, goes through unchanged.
   */
  private fitParameters<Parameters extends AnswerParameters>(parameters: Parameters): Parameters {
    const { mediaStream, sendEncodings, onAddedTransceiver } = parameters;
    return {
      ...parameters,
      sendEncodings: this.fitSendEncodings(mediaStream, sendEncodings),
      onAddedTransceiver: this.preferCodecs(onAddedTransceiver),
    };
  }

  /** The picture is sent no larger than the server takes it. */
  private fitSendEncodings(
    mediaStream: MediaStream | undefined,
    encodings: readonly RTCRtpEncodingParameters[] | undefined,
  ): RTCRtpEncodingParameters[] | undefined {
    // Copied because the caller's list is read-only and must not be changed by the fitting.
    const sendEncodings = encodings && [...encodings];
    const [videoTrack] = mediaStream?.getVideoTracks() ?? [];
    // Without a picture there is nothing to scale, and the encodings go on as given, undefined
    // included.
    if (!videoTrack) return sendEncodings;
    return resolveSendEncodings({ videoTrack, sendEncodings, maxResolution: this.getMaxAvailableResolution() });
  }

  private preferCodecs(onAddedTransceiver: OnAddedTransceiver | undefined): OnAddedTransceiver {
    // The preferences are set first, so a callback of the caller that sets its own has the last
    // word. It is awaited, which holds up whoever awaits this one.
    return async (transceiver, track) => {
      this.setCodecPreferences(transceiver);
      await onAddedTransceiver?.(transceiver, track);
    };
  }

  private isCallOngoing(): boolean {
    // A call that is still being placed is not active yet but has to be ended as well, hence both.
    return this.requestedCall || this.isCallActive;
  }

  private releaseSession(session: ConnectAndCallSessionManager): void {
    // A session can be released twice, by a hang-up and then by its own closing. If a new one has
    // begun in between, the late release of the old one must not remove it.
    if (this.activeConnectAndCallSession === session) this.activeConnectAndCallSession = undefined;
  }
}
