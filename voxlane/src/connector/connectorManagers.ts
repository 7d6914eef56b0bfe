/*
 * Builds the managers in order of dependency, wires them to one another and finally puts their
 * events on a common bus. Connection and call managers come first, since most of the later ones
 * take them as arguments. Three arrow-function fields give managers late access to the connection:
 * they look up what they need when called, not when passed on. After construction come the
 * subscriptions between managers, and last the bridge, which repeats events under prefixed names
 * for listeners outside.
 */
import { ApiManager } from '../api/apiManager';
import { AutoConnectorManager } from '../autoConnect/autoConnectorManager';
import { CONNECTOR_EVENT_NAMES, type ConnectorEvents } from '../bus/connectorEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { CallManager } from '../calls/callManager';
import { CallSessionState } from '../calls/callSessionState';
import { ContentedStreamManager } from '../calls/contentedStreamManager';
import { PeerToPeerManager } from '../calls/peerToPeerManager';
import type { SendRecvOffer } from '../calls/recvSession';
import { ConnectionManager } from '../connection/connectionManager';
import type { Resolution } from '../connection/connectionParameters';
import { ConnectionQueueManager } from '../connection/connectionQueueManager';
import { IncomingCallManager } from '../incomingCalls/incomingCallManager';
import { createConnectorLogger } from '../logger';
import { PresentationManager } from '../presentation/presentationManager';
import { CallReconnectManager } from '../redial/callReconnectManager';
import { SessionManager } from '../session/sessionManager';
import { MainStreamHealthMonitor } from '../statistics/mainStreamHealthMonitor';
import { MainStreamRecovery } from '../statistics/mainStreamRecovery';
import { StatsManager } from '../statistics/statsManager';
import { VideoSendingBalancerManager } from '../statistics/videoSendingBalancerManager';
import type { Telvon } from '../telvon';
import { browserFacts } from '../tools/browserFacts';
import { sendOffer } from '../tools/sendOffer';
import { bridgeEvents } from './bridgeEvents';
import { BROWSER_DEFAULTS, type SipConnectorOptions } from './connectorOptions';
import { isH264RestrictionNeeded, restrictH264ToPacketizationMode1 } from './restrictH264ToPacketizationMode1';

const log = createConnectorLogger('SipConnector');

/** Bits per second. */
const MAX_PRESENTATION_BITRATE = 1_000_000;

/** The managers of one connection and its call, made for one another, with all their events on one bus. */
export class ConnectorManagers extends EventsFacade<ConnectorEvents> {
  /**
   * Only kept here for those who set up the codecs. Without an option the preferred list comes
   * from the browser defaults, whereas the excluded list has no default.
   */
  readonly preferredMimeTypesVideoCodecs: SipConnectorOptions['preferredMimeTypesVideoCodecs'];
  readonly excludeMimeTypesVideoCodecs: SipConnectorOptions['excludeMimeTypesVideoCodecs'];
  readonly apiManager: ApiManager;
  readonly connectionManager: ConnectionManager;
  readonly connectionQueueManager: ConnectionQueueManager;
  readonly contentedStreamManager: ContentedStreamManager;
  readonly callSessionState: CallSessionState;
  readonly callManager: CallManager;
  readonly incomingCallManager: IncomingCallManager;
  readonly presentationManager: PresentationManager;
  readonly statsManager: StatsManager;
  readonly autoConnectorManager: AutoConnectorManager;
  readonly callReconnectManager: CallReconnectManager;
  readonly videoSendingBalancerManager: VideoSendingBalancerManager;
  readonly mainStreamHealthMonitor: MainStreamHealthMonitor;
  readonly mainStreamRecovery: MainStreamRecovery;
  readonly sessionManager: SessionManager;
  readonly peerToPeerManager: PeerToPeerManager;

  /** Listeners of one event run in the order in which they subscribed, so the order of the steps is behaviour. */
  constructor({ Telvon }: { Telvon: Telvon }, options: SipConnectorOptions = {}) {
    super(new EventSet(CONNECTOR_EVENT_NAMES));
    // An explicit empty list is kept and so switches the browser's default preference off. Only
    // null or undefined falls back to it.
    this.preferredMimeTypesVideoCodecs =
      options.preferredMimeTypesVideoCodecs ?? BROWSER_DEFAULTS.preferredMimeTypesVideoCodecs;
    this.excludeMimeTypesVideoCodecs = options.excludeMimeTypesVideoCodecs;

    this.apiManager = new ApiManager();
    this.connectionManager = new ConnectionManager(
      { Telvon },
      { numberOfConnectionAttempts: options.numberOfConnectionAttempts },
    );
    // Done before the managers below are built, so this `newRTCSession` listener precedes any that
    // they add. A session's local descriptions are then already restricted when later `sdp`
    // listeners see them.
    if (isH264RestrictionNeeded(browserFacts)) restrictLocalDescriptions(this.connectionManager);
    // Wraps the same connection manager. A connect made directly on `connectionManager` bypasses
    // the queue and isn't put in line with the others.
    this.connectionQueueManager = new ConnectionQueueManager(this.connectionManager);
    this.contentedStreamManager = new ContentedStreamManager();
    this.callSessionState = new CallSessionState();
    const { apiManager, connectionManager, connectionQueueManager, contentedStreamManager, callSessionState } = this;
    // The arrow-function fields declared further down are already set here, because field
    // initialisers run right after `super`. `waitForSignaling` needs `autoConnectorManager`,
    // though, which is made only later, so the call manager mustn't call it while it is being
    // constructed.
    this.callManager = new CallManager(
      { contentedStreamManager },
      {
        sendOffer: this.sendOffer,
        waitForSignaling: this.waitForSignaling,
        // Looked up on each call, so it follows the newest configuration. It yields undefined
        // while there is none.
        getSipServerUrl: () => connectionManager.getConnectionConfiguration()?.sipServerUrl,
      },
      { callSessionState },
    );
    const { callManager } = this;
    this.incomingCallManager = new IncomingCallManager(connectionManager);
    this.presentationManager = new PresentationManager({ callManager, maxBitrate: MAX_PRESENTATION_BITRATE });
    this.statsManager = new StatsManager({ callManager, apiManager });
    // Gets the queue as well as the connection manager, so its connects can take their turn with
    // those that others queue. The incoming call manager has to exist by now.
    this.autoConnectorManager = new AutoConnectorManager(
      { connectionQueueManager, connectionManager, callManager, incomingCallManager: this.incomingCallManager },
      options.autoConnectorOptions,
    );
    this.callReconnectManager = new CallReconnectManager(
      { callManager, connectionManager },
      options.callReconnectOptions,
    );
    // Given balancer options replace the browser defaults as a whole; the two aren't merged.
    // `getMaxResolution` comes after the spread, so the options can't override it, and it reads
    // the limit of the current configuration whenever it is asked.
    this.videoSendingBalancerManager = new VideoSendingBalancerManager(callManager, apiManager, {
      ...(options.videoBalancerOptions ?? BROWSER_DEFAULTS.videoBalancerOptions),
      getMaxResolution: this.getMaxAvailableResolution,
    });
    this.mainStreamHealthMonitor = new MainStreamHealthMonitor(
      this.statsManager,
      callManager,
      options.minConsecutiveProblemSamplesCount,
    );
    this.mainStreamRecovery = new MainStreamRecovery(callManager, options.throttleRecoveryTimeout);
    // Receives this whole object while it is still being built. `peerToPeerManager` is not yet
    // assigned at this point, so whatever the session manager reads in its constructor must be set
    // above this line.
    this.sessionManager = new SessionManager(this);

    // What the server says has changed the call before anybody else hears of it.
    callManager.subscribeToApiEvents(apiManager);
    contentedStreamManager.subscribeToApiEvents(apiManager);
    // Comes after the managers' constructors, so listeners which those added to the same events
    // run before the ones added here.
    apiManager.subscribe({ connectionManager, callManager });
    this.peerToPeerManager = new PeerToPeerManager();
    this.peerToPeerManager.subscribe({ apiManager, connectionManager, callManager });
    // The other end of a call would go on sending to the socket that was replaced.
    connectionManager.on('connected', () => {
      // A first connect normally has no call and stops here. During a call, `connected` means that
      // the transport came up again, for instance after `reopenTransport`.
      if (!callManager.isCallActive) return;
      // Nobody awaits this promise, so a failure is caught and logged here; otherwise it would
      // become an unhandled rejection.
      callManager.renegotiateMcuSession().catch(log.resolveDebugByMessage('failed to tell the new way to this client'));
    });
    // Stays last, so that the listeners added above have run before the bus repeats an event.
    // `connected` of the connection manager, for example, arrives as `connection:connected` once
    // the renegotiation above has been started. A new manager's events reach the bus only if it is
    // entered here, and its key becomes the prefix.
    bridgeEvents(this.events, {
      'auto-connect': this.autoConnectorManager,
      'call-reconnect': this.callReconnectManager,
      connection: connectionManager,
      call: callManager,
      api: apiManager,
      'incoming-call': this.incomingCallManager,
      presentation: this.presentationManager,
      stats: this.statsManager,
      'video-balancer': this.videoSendingBalancerManager,
      'main-stream-health': this.mainStreamHealthMonitor,
      session: this.sessionManager,
    });
  }

  /** The largest video that the server takes. */
  protected readonly getMaxAvailableResolution = (): Resolution | undefined =>
    this.connectionManager.getConnectionConfiguration()?.maxAvailableResolution;

  /** Whether the server can be reached. During a call it takes up to 15 s to know. */
  readonly waitForSignaling = (): Promise<boolean> => this.autoConnectorManager.waitForSignaling();

  /** Asks the server for the conference as a spectator receives it. */
  readonly sendOffer: SendRecvOffer = async ({ audioChannel: audio, ...params }, offer) => {
    // The configuration outlives a lost connection, so an address can be found during an outage
    // too. Before the first connection there is none, and the returned promise rejects.
    const serverUrl = this.connectionManager.getConnectionConfiguration()?.sipServerUrl;
    if (!serverUrl) throw new Error('No sipServerUrl for sendOffer');
    return sendOffer({ ...params, audio, serverUrl, offer });
  };
}

/**
 * Subscribes to each new session separately, since `sdp` is an event of the session and not of the
 * connection.
 */
function restrictLocalDescriptions(connectionManager: ConnectionManager): void {
  connectionManager.on('newRTCSession', ({ session }) => {
    session.on('sdp', (event) => {
      // The result is written back into the event object, because the handler returns nothing.
      // Descriptions from the other side pass unchanged.
      if (event.originator === 'local') event.sdp = restrictH264ToPacketizationMode1(event.sdp);
    });
  });
}
