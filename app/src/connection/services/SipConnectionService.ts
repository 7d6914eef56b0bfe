/*
 * Builds one SIP connector with the helpers for connecting, calling and sending media, and guards
 * the way to them for as long as the service lives. Requests are passed to the helpers, while
 * events come back through `subscribe`, which ties each listener to the life of the service.
 * Operations that start something throw after the end; cancelling does not, because the cleanup
 * itself needs it. A shutdown withdraws local requests, hangs up and closes the connection in that
 * order, and `dispose` closes it even without a shutdown before.
 */
import { createCancelError, isCancelError, type AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { ReactionDisposers, StoreService } from '@pelora/framework';
import { deferred, noop } from '@pelora/utils';
import {
  SipConnector,
  SipConnectorFacade,
  type ConnectorEvents,
  type NetworkEventsSubscriber,
  type SipConnectorEventName,
} from '@pelora/voxlane';

import type { ConnectionContext } from '../context';
import type {
  CallRequestParameters,
  CallResult,
  ConnectRequestParameters,
  ConnectResult,
  SelectedChannels,
  VideoTrackParameters,
} from '../contracts';
import { tellOnce } from '../../shared';
import { createDestroyedError, hasIgnorableError, runCleanup, toUnabortable } from '../failures';
import type { ConnectionStateConfiguration, ConnectionStateCoreApi, ConnectionStateOptions } from '../ports';
import { CallRequests } from './calls/CallRequests';
import { notifyConnectionErrorByType } from './connect/connectionErrors';
import { ConnectRequests, type ConnectionRequest } from './connect/ConnectRequests';
import { createNetworkSubscriber } from './connect/createNetworkSubscriber';
import { CallUserMediaService } from './media/CallUserMediaService';
import { MediaStateSender } from './media/MediaStateSender';
import { VideoTrackSender } from './media/VideoTrackSender';

const log = createDebugLogger('SipConnectionService');

/**
 * The configuration is asked for its parameters whenever they are needed, so they may change
 * during the life of the service; the options are read when it is built.
 */
export type ConnectionSetup = { configuration: ConnectionStateConfiguration; options: ConnectionStateOptions };

/** Owns the connector of one connection. All that touches SIP passes through here. */
export class SipConnectionService extends StoreService<ConnectionContext> {
  readonly connector: SipConnector;
  readonly shouldDisconnectAfterCall: boolean;
  /**
   * The unguarded facade, for the helpers and for closing the connection, which has to work after
   * the service is destroyed. Other code gets it through the `facade` getter.
   */
  private readonly ownFacade: SipConnectorFacade;
  private readonly networkSubscriber: NetworkEventsSubscriber | undefined;
  private readonly connects: ConnectRequests;
  private readonly calls: CallRequests;
  private readonly mediaStateSender: MediaStateSender;
  private readonly videoTrackSender: VideoTrackSender;
  private readonly callUserMediaService: CallUserMediaService;
  /**
   * Holds the subscriptions made through `subscribe` and `trackSubscriber`, so that `dispose` can
   * end them together.
   */
  private readonly subscriptions = new ReactionDisposers();
  private readonly bridgeDisposer: (() => void) | undefined;

  constructor(
    context: ConnectionContext,
    readonly setup: ConnectionSetup,
  ) {
    super(context);
    const { coreApi, serverApi } = this.dependencies;
    const { configuration, options } = setup;
    this.shouldDisconnectAfterCall = options.shouldDisconnectAfterCall === true;
    // Checked before the network subscriber and the connector exist, so a wrong setup throws with
    // nothing to close.
    checkPorts(coreApi, this.shouldDisconnectAfterCall);
    const mediaPorts = CallUserMediaService.resolvePorts(coreApi);

    this.networkSubscriber = coreApi.network && createNetworkSubscriber(coreApi.network);
    // The core API may bring its own factory for the connector; without one, a plain
    // `SipConnector` is built.
    const { Telvon, createSipConnector = (library, own) => new SipConnector(library, own) } = coreApi;
    this.connector = createSipConnector(
      { Telvon },
      {
        autoConnectorOptions: {
          // Rejected credentials would be rejected again, and a cancelled attempt is not wanted
          // any more. After other errors the automatic connection may try again.
          canRetryOnError: (error) => !serverApi.hasAuthenticationError(error) && !isCancelError(error),
          checkTelephonyRequestInterval: options.checkTelephonyRequestInterval,
          timeoutBetweenAttempts: options.timeoutBetweenAttempts,
          networkEventsSubscriber: this.networkSubscriber,
        },
        callReconnectOptions: { sleepNews: coreApi.sleepNews },
      },
    );
    const facade = new SipConnectorFacade(this.connector);
    this.ownFacade = facade;

    // Read once: a later change of the call context doesn't reach the connect requests.
    const isScreencast = coreApi.getCallContext().isScreencast === true;
    this.connects = new ConnectRequests({ facade, configuration, options, serverApi, isScreencast });
    this.mediaStateSender = new MediaStateSender(facade, coreApi.userMedia);
    this.videoTrackSender = new VideoTrackSender(facade);
    this.callUserMediaService = new CallUserMediaService({
      ...mediaPorts,
      facade,
      mediaStateSender: this.mediaStateSender,
      // A function and not a value, because the call type can change after the service is built.
      hasAudioCallType: () => this.instance.isAudioCallType,
    });
    // Built after the other helpers, since a call uses the connects, the user media and the media
    // state.
    this.calls = new CallRequests({
      model: this.instance,
      coreApi,
      facade,
      connects: this.connects,
      callUserMediaService: this.callUserMediaService,
      mediaStateSender: this.mediaStateSender,
      getServerUrl: () => this.getServerUrl(),
      reportError: (error) => this.reportError(error),
    });
    // Attached last, when all helpers exist. The bridge is optional; what it returns is kept to
    // detach it on dispose.
    this.bridgeDisposer = coreApi.legacyFacadeBridge?.attach(facade);
  }

  /** Like every operation below, it throws once the service is destroyed. */
  get facade(): SipConnectorFacade {
    this.assertAlive();
    return this.ownFacade;
  }

  hasActiveLifecycle(): boolean {
    return !this.isServiceDestroyed;
  }

  getServerUrl(): string {
    return this.setup.configuration.getConnectionParameters().sipServerUrl;
  }

  connectToServer(parameters?: ConnectRequestParameters): AbortableRequest<ConnectResult> {
    this.assertAlive();
    return this.connects.connect(parameters);
  }

  connectWithParameters(request: ConnectionRequest): AbortableRequest<ConnectResult> {
    this.assertAlive();
    return this.connects.connectWithParameters(request);
  }

  /** An automatic connection connects anew, unless it is stopped before. */
  async disconnectFromServer(): Promise<void> {
    // Uses the guarded getter, so after the end of the service this rejects instead of sending
    // anything.
    await this.facade.disconnectFromServer();
  }

  /** Resolves at once: how the attempts go is told by the connector's events. */
  startAutoConnect(): AbortableRequest<void> {
    this.assertAlive();
    // The failure is swallowed here because nobody waits for this promise. The abort still works
    // after the returned promise has resolved: it cancels the attempts themselves.
    this.connects.startAutoConnect().catch(noop);
    return { promise: Promise.resolve(), abort: () => this.connects.cancelAutoConnect() };
  }

  async stopAutoConnect(): Promise<void> {
    this.assertAlive();
    await this.connects.stopAutoConnect();
  }

  restartAutoConnect(): void {
    this.assertAlive();
    this.connects.restartAutoConnect();
  }

  /** A call keeps its connection, which has to register again before the call is over. */
  renewPassword(): void {
    const { user, sipServerUrl, password } = this.setup.configuration.getConnectionParameters();
    // The password may only be replaced for the account that is connected. If the settings already
    // name user 1002 while 1001 is connected, nothing is renewed, and neither is an empty
    // password.
    const isSameAccount = user === this.instance.user && sipServerUrl === this.instance.sipServerUrl;
    if (isSameAccount && password) this.connector.connectionManager.renewPassword(password);
  }

  callToServer(parameters: CallRequestParameters): AbortableRequest<CallResult> {
    this.assertAlive();
    return this.calls.call(parameters);
  }

  connectAndCallToServer(parameters: CallRequestParameters): AbortableRequest<CallResult> {
    this.assertAlive();
    return this.calls.connectAndCall(parameters);
  }

  answer(): AbortableRequest<CallResult> {
    this.assertAlive();
    return this.calls.answer();
  }

  async hangUp(): Promise<void> {
    // Read first, so that a destroyed service throws before anything is cancelled.
    const { facade } = this;
    // Pending connects and calls are withdrawn before the hang-up, so that none of them goes on to
    // start a call after it.
    this.connects.cancelConnect();
    this.calls.cancelAll();
    await facade.hangUp();
  }

  /**
   * Like the other cancelling methods, it doesn't check whether the service is alive.
   */
  cancelPendingConnectAndCall(): void {
    this.calls.cancelPendingConnectAndCall();
  }

  cancelConnectAndCallToServer(): void {
    this.calls.cancelConnectAndCall();
  }

  cancelAnswer(): void {
    this.calls.cancelAnswer();
  }

  /**
   * Withdraws what this client still has under way: calls, a connect and the sending of a video
   * track. An established connection isn't closed here; `closeConnection` does that.
   */
  cancelLocalRequests(): void {
    this.calls.cancelAll();
    this.connects.cancelConnect();
    this.videoTrackSender.cancel();
  }

  sendMediaState(): void {
    this.assertAlive();
    this.mediaStateSender.send();
  }

  /** Resolves at once. The server hears of a camera turned off before the avatar comes, and of one turned on after its picture. */
  sendVideoTrack(parameters: VideoTrackParameters): AbortableRequest<void> {
    this.assertAlive();
    // Compares the track objects themselves. Without a connection the result is undefined, and the
    // track is sent.
    const isCarried = () =>
      this.connector.connection?.getSenders().some(({ track }) => track === parameters.videoTrack);
    if (parameters.unlessCarried && isCarried()) return toUnabortable(Promise.resolve());
    // Read once, so that the order chosen for this sending holds even if the camera is switched
    // meanwhile.
    const { isMutedVideo } = this.dependencies.coreApi.userMedia.getMediaState();
    if (isMutedVideo) this.mediaStateSender.sendIfChanged();
    // For a muted camera the state has gone out above, so nothing follows the track. Otherwise the
    // media state is sent by the callback handed over with the track. A failure is swallowed, as
    // the caller's promise has resolved anyway.
    this.videoTrackSender.send(parameters, isMutedVideo ? noop : () => this.mediaStateSender.send()).catch(noop);
    return { promise: Promise.resolve(), abort: () => this.videoTrackSender.cancel() };
  }

  /** The connector's own wait can't be withdrawn, and many calls never tell of channels. */
  waitForSelectedChannels(): AbortableRequest<SelectedChannels> {
    this.assertAlive();
    const { promise, resolve, reject } = deferred<SelectedChannels>();
    // Only the first event counts. It ends the subscription before it resolves, so later channels
    // find no listener here.
    const unsubscribe = this.subscribe('api:channels:all', (channels) => {
      unsubscribe();
      resolve(channels);
    });
    // Rejects with a cancel error, which callers can tell from a real failure. After the channels
    // have come, an abort changes nothing.
    const abort = () => {
      unsubscribe();
      reject(createCancelError('waitForSelectedChannels'));
    };
    return { promise, abort };
  }

  async sendSelectedChannels(channels: SelectedChannels): Promise<void> {
    await this.facade.sendChannels(channels);
  }

  subscribeSelectedChannelsChanged(listener: (channels: SelectedChannels) => void): () => void {
    return this.subscribe('api:channels:notify', listener);
  }

  /**
   * Listens to the connector, within its event, for as long as the service lives. A listener's failure is only logged: it
   * would keep the connector's own listeners from the event, and during a shutdown much of the page refuses to work.
   */
  subscribe<Name extends SipConnectorEventName>(name: Name, listener: (payload: ConnectorEvents[Name]) => void) {
    // After the end nothing is subscribed, and the caller still gets a function it can call
    // without harm.
    if (this.isServiceDestroyed) return noop;
    return this.trackSubscriber(
      this.connector.on(name, (payload) => {
        try {
          // Asked again for each event, because the service may be destroyed while the connector
          // is still handing an event round.
          if (!this.isServiceDestroyed) listener(payload);
        } catch (error) {
          log(`a listener of "${name}" failed`, error);
        }
      }),
    );
  }

  /** The result ends the subscription, once; the end of the service does so too. */
  trackSubscriber(unsubscribe: () => void): () => void {
    // For any source with an unsubscribe function, not just the connector. If the service has
    // already ended, the source is unsubscribed at once, since no later cleanup would do it.
    if (!this.isServiceDestroyed) return this.subscriptions.addDisposer(() => runCleanup(unsubscribe));
    unsubscribe();
    return noop;
  }

  shutdown(): AbortableRequest<void> {
    this.assertAlive();
    // Comes before the hang-up, so that no pending request starts a call or a connection while the
    // service closes.
    this.cancelLocalRequests();
    // A call that ends with its connection counts as lost.
    if (this.connector.isCallActive || this.connector.requestedCall) this.ownFacade.hangUp().catch(noop);
    // The abort withdraws local requests only; the closing that has begun goes on.
    return { promise: this.closeConnection(), abort: () => this.cancelLocalRequests() };
  }

  override dispose(): void {
    // The subscriptions end first, so listeners subscribed through this service hear nothing of
    // the cancelling that follows. The connects are cancelled before their helper is disposed.
    runCleanup(
      () => this.subscriptions.unsubscribe(),
      () => this.cancelLocalRequests(),
      () => this.connects.dispose(),
      () => this.callUserMediaService.dispose(),
      () => this.networkSubscriber?.unsubscribe(),
      () => this.bridgeDisposer?.(),
    );
    // After a shutdown there is nothing left to close, and nothing is sent.
    void this.closeConnection();
  }

  private async closeConnection(): Promise<void> {
    // The automatic connection has to stop first, or it would answer the disconnect with a new
    // connection. Both steps avoid the guarded getter, since `dispose` runs them too.
    await this.connects.stopAutoConnect();
    await this.ownFacade.disconnectFromServer();
  }

  private reportError(error: unknown): void {
    // Nobody is told of errors that arrive after the end or that are marked as ignorable.
    if (this.isServiceDestroyed || hasIgnorableError(error)) return;
    tellOnce(error, () => notifyConnectionErrorByType(error, this.dependencies.coreApi.connectionErrors));
  }

  private assertAlive(): void {
    if (this.isServiceDestroyed) throw createDestroyedError();
  }
}

/**
 * Takes the ports as partial, since it checks at run time what the types alone don't ensure. The
 * first rule broken throws, and the message names it.
 */
function checkPorts(coreApi: Partial<ConnectionStateCoreApi>, shouldDisconnectAfterCall: boolean): void {
  // A connection that ends with its call and reactions to the life of calls exclude each other;
  // one of the two has to be absent.
  if (shouldDisconnectAfterCall && coreApi.connectionReactions?.callLifecycle) {
    throw new Error(
      'ConnectionState with shouldDisconnectAfterCall requires connectionReactions.callLifecycle to be undefined',
    );
  }
  // These two ports are for connections that end with their call. With `serverTrust` given and the
  // option off, the message reads "ConnectionState serverTrust requires
  // shouldDisconnectAfterCall".
  for (const name of ['callPreparation', 'serverTrust'] as const) {
    if (coreApi[name] && !shouldDisconnectAfterCall) {
      throw new Error(`ConnectionState ${name} requires shouldDisconnectAfterCall`);
    }
  }
  // Needed in either mode, because `reportError` hands every error it doesn't ignore to this port.
  if (!coreApi.connectionErrors) throw new Error('ConnectionState requires coreApi.connectionErrors');
}
