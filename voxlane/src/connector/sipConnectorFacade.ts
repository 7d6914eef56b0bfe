/*
 * Wraps a `SipConnector` for the stores: most functions log and hand on to it, while some change
 * how failures reach the caller. Placing or answering a call goes through `followCall`, which gets
 * the handlers and a `startCall` function, and `pickCallParameters` cuts the caller's object down
 * to what the connector is given. Redial attempts are followed the same way, but around a call
 * that the connector places itself. Apart from the wrapped connector the object keeps no state; a
 * debounced stream handler holds its own timer.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { RemoteStreams } from '../bus/callEvents';
import type { ConnectorEvents, SipConnectorEventName } from '../bus/connectorEvents';
import type { AnswerParameters } from '../calls/callParameters';
import {
  type ConnectionConfiguration,
  type ConnectionParametersSource,
  type ConnectOptions,
  omitIceServers,
} from '../connection/connectionParameters';
import { createConnectorLogger } from '../logger';
import type { RedialAttempt } from '../redial/callReconnectMachine';
import type { ConnectAndCallParameters } from '../redial/connectAndCallSessionManager';
import { isConnectCancellation } from '../redial/connectCancellation';
import { type CallProgressHandlers, followCall } from './callProgress';
import type { ConnectAndCallResult, SipConnector } from './sipConnector';

const log = createConnectorLogger('SipConnectorFacade');

/** The room and the presentation often arrive one right after the other. */
const READY_STREAMS_DELAY = 200;

export type CallToServerParameters = AnswerParameters &
  CallProgressHandlers<string> & {
    /** Whom to call. */
    conference: string;
    /** Places the call again when the network breaks it. On by default. */
    autoRedial?: boolean;
    /**
     * Gives each attempt of a redial its own media, headers and handlers; without it the first ones are sent again, and no
     * handler hears of the attempt. `signal` is aborted when the attempt is given up before its call is placed.
     */
    getCallParameters?: (signal: AbortSignal) => Promise<AnswerParameters & CallProgressHandlers<string>>;
  };

/** `onBeforeProgressCall` gets the caller's number, if the caller has one. */
export type AnswerToIncomingCallParameters = AnswerParameters & CallProgressHandlers<string | undefined>;

type WithTrack<Options> = { videoTrack: MediaStreamTrack } & Options;
/**
 * The options type is read off the connector's second parameter, so the two can't drift apart.
 * `NonNullable` drops the undefined of an optional parameter, leaving an object type to join with
 * the track.
 */
type StartPresentationParameters = WithTrack<NonNullable<Parameters<SipConnector['startPresentation']>[1]>>;
type UpdatePresentationParameters = WithTrack<NonNullable<Parameters<SipConnector['updatePresentation']>[1]>>;
/**
 * The function handed back is the one the connector's `on` returns.
 */
type Subscribe<Name extends SipConnectorEventName> = (listener: (payload: ConnectorEvents[Name]) => void) => () => void;

/**
 * The connector as the client's stores use it: failures that are nobody's concern are no failures here, and calls tell
 * their progress. Its functions may be passed on without the object.
 */
export class SipConnectorFacade {
  /**
   * These five are copied without binding, so they have to work without their object on the
   * connector's side too.
   */
  readonly on = this.sipConnector.on;
  readonly once = this.sipConnector.once;
  readonly onceRace = this.sipConnector.onceRace;
  readonly wait = this.sipConnector.wait;
  readonly off = this.sipConnector.off;
  /**
   * From here on the methods are bound, because a method taken off its object loses `this`.
   */
  readonly sendDTMF = this.sipConnector.sendDTMF.bind(this.sipConnector);
  readonly hangUp = this.sipConnector.hangUp.bind(this.sipConnector);
  readonly declineToIncomingCall = this.sipConnector.declineToIncomingCall.bind(this.sipConnector);
  readonly sendChannels = this.sipConnector.sendChannels.bind(this.sipConnector);
  readonly checkTelephony = this.sipConnector.checkTelephony.bind(this.sipConnector);
  readonly waitChannels = this.sipConnector.waitChannels.bind(this.sipConnector);
  readonly ping = this.sipConnector.ping.bind(this.sipConnector);
  readonly startAutoConnect = this.sipConnector.startAutoConnect.bind(this.sipConnector);
  readonly stopAutoConnect = this.sipConnector.stopAutoConnect.bind(this.sipConnector);
  readonly isConfigured = this.sipConnector.isConfigured.bind(this.sipConnector);

  /**
   * The field initializers above already read `sipConnector`, so it has to be assigned before they
   * run. TypeScript does so when it compiles class fields to assignments in the constructor; with
   * native class fields the order is the reverse.
   */
  constructor(readonly sipConnector: SipConnector) {}

  /**
   * A getter, since a field would keep whatever connection there was when the facade was built.
   */
  get connection(): RTCPeerConnection | undefined {
    return this.sipConnector.connection;
  }

  get isRegistered(): boolean {
    return this.sipConnector.isRegistered;
  }

  /** Unsuccessful when the connect was given up; any other failure is thrown. */
  readonly connectToServer = async (
    parameters: ConnectionParametersSource,
    options?: ConnectOptions,
  ): Promise<
    { isSuccessful: true; configuration: ConnectionConfiguration } | { isSuccessful: false; configuration?: undefined }
  > => {
    // The `await` must stay inside the `try`, or a rejected connect would skip the check for a
    // cancellation. A connect that is refused by `hasReadyForConnection` ends as `{ isSuccessful:
    // false }`, while one overtaken by a newer connect still rejects.
    try {
      const configuration = await this.sipConnector.connect(parameters, options);
      log('connectToServer then');
      return { isSuccessful: true, configuration };
    } catch (error) {
      log('connectToServer catch: error', error);
      if (isConnectCancellation(error)) return { isSuccessful: false };
      throw error;
    }
  };

  /**
   * The call is started through `callToServer`, so its handlers and redial options work as they do
   * for a call placed alone.
   */
  readonly connectAndCallToServer = ({
    connection,
    call,
  }: Pick<ConnectAndCallParameters, 'connection'> & {
    call: CallToServerParameters;
  }): Promise<ConnectAndCallResult> =>
    this.sipConnector.connectAndCallToServer({ connection, startCall: () => this.callToServer(call) });

  /** Resolves when the call is up. */
  readonly callToServer = (parameters: CallToServerParameters): Promise<RTCPeerConnection> => {
    // ICE server entries can carry credentials, which is why the parameters pass through
    // `omitIceServers` on their way to the log.
    log('callToServer', omitIceServers(parameters));
    // The default also applies to an explicit undefined; only `false` turns the redial off.
    const { conference, autoRedial = true, getCallParameters } = parameters;
    const prepareAttempt =
      getCallParameters &&
      (async ({ signal, outcome }: RedialAttempt) => {
        // If this rejects, nothing is followed yet and the rejection goes to the connector, which
        // asked for the parameters.
        const attempt = await getCallParameters(signal);
        // Before the call is placed: the room may be known before the call is up.
        followCall({
          connector: this.sipConnector,
          target: conference,
          handlers: attempt,
          // The connector places the redialled call, so `followCall` is handed the outcome to wait
          // for instead of a second call to start. It isn't awaited here: the attempt needs the
          // parameters returned below before it can have an outcome. As nobody else holds this
          // promise, its rejection is caught and logged.
          startCall: () => outcome,
          log,
        }).catch(log.resolveDebugByMessage('redial attempt failed'));
        // An attempt may change media and headers, but the number stays that of the first call.
        return { ...pickCallParameters(attempt), number: conference };
      });
    return followCall({
      connector: this.sipConnector,
      target: conference,
      handlers: parameters,
      // Run by `followCall` rather than directly, so the handlers are in place before the call is:
      // for conference "700", `onBeforeProgressCall` hears "700" first.
      startCall: () => {
        log('startCall');
        return this.sipConnector.call(
          { ...pickCallParameters(parameters), number: conference },
          { autoRedial, getCallParameters: prepareAttempt },
        );
      },
      log,
    });
  };

  /**
   * The caller's number is read before the answer is started. Without caller data it is undefined,
   * and the handlers get that as their target.
   */
  readonly answerToIncomingCall = (parameters: AnswerToIncomingCallParameters): Promise<RTCPeerConnection> => {
    log('answerToIncomingCall');
    return followCall({
      connector: this.sipConnector,
      target: this.sipConnector.remoteCallerData?.incomingNumber,
      handlers: parameters,
      startCall: () => this.sipConnector.answerToIncomingCall(pickCallParameters(parameters)),
      log,
    });
  };

  /**
   * Resolves even when the disconnect fails, so callers have to look at `isSuccessful`; a `catch`
   * on it would not hear of the failure.
   */
  readonly disconnectFromServer = async (): Promise<{ isSuccessful: boolean }> => {
    try {
      await this.sipConnector.disconnect();
      log('disconnectFromServer: then');
      return { isSuccessful: true };
    } catch (error) {
      log('disconnectFromServer: catch', error);
      return { isSuccessful: false };
    }
  };

  /**
   * The track travels in the same object as the options and is split off here, because the
   * connector takes it as a separate first argument. A failure reaches the caller, unlike one in
   * `stopPresentation`.
   */
  readonly startPresentation = ({
    videoTrack,
    ...options
  }: StartPresentationParameters): Promise<MediaStreamTrack | undefined> => {
    log('startPresentation');
    return this.sipConnector.startPresentation(videoTrack, options);
  };

  readonly updatePresentation = ({
    videoTrack,
    ...options
  }: UpdatePresentationParameters): Promise<MediaStreamTrack> => {
    log('updatePresentation');
    return this.sipConnector.updatePresentation(videoTrack, options);
  };

  readonly stopPresentation = async (): Promise<MediaStreamTrack | undefined> => {
    log('stopPresentation');
    try {
      // `return await` matters: a bare `return` would let the rejection past the `catch`. To the
      // caller, undefined can therefore also mean that stopping failed.
      return await this.sipConnector.stopPresentation();
    } catch (error) {
      log(error);
      return undefined;
    }
  };

  /**
   * A rejected send is logged and the promise still resolves, so callers can't tell whether the
   * refusal got through. The same holds for the camera below.
   */
  readonly sendRefusalToTurnOnMic = async (): Promise<void> => {
    log('sendRefusalToTurnOnMic');
    await this.sipConnector.sendRefusalToTurnOnMic().catch(log.resolveDebugByMessage('sendRefusalToTurnOnMic: error'));
  };

  readonly sendRefusalToTurnOnCam = async (): Promise<void> => {
    log('sendRefusalToTurnOnCam');
    await this.sipConnector.sendRefusalToTurnOnCam().catch(log.resolveDebugByMessage('sendRefusalToTurnOnCam: error'));
  };

  /**
   * Only the names change: `{ isEnabledCam: true, isEnabledMic: false }` is sent as `{ cam: true,
   * mic: false }`.
   */
  readonly sendMediaState = ({
    isEnabledCam: cam,
    isEnabledMic: mic,
  }: {
    isEnabledCam: boolean;
    isEnabledMic: boolean;
  }): Promise<void> => {
    log('sendMediaState');
    return this.sipConnector.sendMediaState({ cam, mic });
  };

  readonly replaceMediaStream = (...parameters: Parameters<SipConnector['replaceMediaStream']>): Promise<void> => {
    log('replaceMediaStream');
    return this.sipConnector.replaceMediaStream(...parameters);
  };

  readonly askPermissionToEnableCam = (): Promise<void> => {
    log('askPermissionToEnableCam');
    return this.sipConnector.askPermissionToEnableCam();
  };

  readonly getRemoteStreams = (): RemoteStreams => {
    log('getRemoteStreams');
    return this.sipConnector.getRemoteStreams();
  };

  /** The result may be called for each change; only a pause between them leads to a report. */
  readonly resolveHandleReadyRemoteStreamsDebounced = ({
    onReadyRemoteStreams,
  }: {
    onReadyRemoteStreams: (streams: RemoteStreams) => void;
  }): (() => void) => {
    // Each handler made here has its own timer, so keep one and call it repeatedly; a new one for
    // each change would hold nothing back.
    const timeout = new TimeoutRequester();
    const report = () => {
      // Read when the timer fires, not when the change came in, so the report shows the settled
      // streams. Changes at 0 and 199 ms give one report, at 399 ms.
      const streams = this.sipConnector.getRemoteStreams();
      log('remoteStreams', streams);
      onReadyRemoteStreams(streams);
    };
    return () => timeout.request(report, READY_STREAMS_DELAY);
  };

  /** The result takes the "track" events of a connection and reports live pictures. */
  readonly resolveHandleReadyRemoteStreams =
    ({ onReadyRemoteStreams }: { onReadyRemoteStreams: () => void }) =>
    ({ track }: Pick<RTCTrackEvent, 'track'>): void => {
      // Audio tracks and tracks that have already ended are passed over. There is no delay here,
      // so two live video tracks give two reports.
      if (track.kind === 'video' && track.readyState === 'live') onReadyRemoteStreams();
    };

  readonly onUseLicense = this.subscribe('onUseLicense', 'api:use-license');
  readonly onMustStopPresentation = this.subscribe('onMustStopPresentation', 'api:presentation:must-stop');
  readonly onMoveToSpectators = this.subscribe('onMoveToSpectators', 'api:participant:move-request-to-spectators');
  readonly onMoveToParticipants = this.subscribe(
    'onMoveToParticipants',
    'api:participant:move-request-to-participants',
  );
  readonly onStats = this.subscribe('onStats', 'stats:collected');

  /**
   * Takes effect only with the very function that was given to `onStats`.
   */
  readonly offStats = (listener: (statistics: ConnectorEvents['stats:collected']) => void): void => {
    log('offStats');
    this.sipConnector.off('stats:collected', listener);
  };

  /**
   * Has to stay a prototype method: the initializers above call it while the object is being
   * built, when a field declared down here would still be undefined. `ownName` serves the log
   * alone.
   */
  private subscribe<Name extends SipConnectorEventName>(ownName: string, name: Name): Subscribe<Name> {
    return (listener) => {
      log(ownName);
      return this.sipConnector.on(name, listener);
    };
  }
}

/** Without what only the facade understands. */
function pickCallParameters(parameters: AnswerParameters): AnswerParameters {
  // The type alone removes nothing at run time: callers pass objects that also hold handlers,
  // `conference` or `autoRedial`. Fields are therefore picked by name, and one added to
  // `AnswerParameters` must be added here as well or it never reaches the connector. Fields the
  // caller left out are present as undefined.
  const { mediaStream, extraHeaders, iceServers, contentHint, degradationPreference, sendEncodings } = parameters;
  const { offerToReceiveAudio, offerToReceiveVideo, directionAudio, directionVideo, onAddedTransceiver } = parameters;
  return {
    mediaStream,
    extraHeaders,
    iceServers,
    contentHint,
    degradationPreference,
    sendEncodings,
    offerToReceiveAudio,
    offerToReceiveVideo,
    directionAudio,
    directionVideo,
    onAddedTransceiver,
  };
}
