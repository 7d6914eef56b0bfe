import { createCancelError } from '@pelora/async';

import { AUTO_CONNECTOR_EVENT_NAMES, type AutoConnectorEvents } from '../bus/autoConnectorEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { resolveParameters } from '../connection/connectionParameters';
import { createConnectorLogger } from '../logger';
import type { AutoConnectorOptions } from './autoConnectorOptions';
import { AutoConnectorRuntime, type AutoConnectorManagers } from './autoConnectorRuntime';
import { AutoConnectorStateMachine } from './autoConnectorStateMachine';
import type { AutoConnectParameters } from './autoConnectorStatus';
import { NetworkEventsReconnector } from './networkEventsReconnector';
import { createNetworkEventsSubscriber } from './networkEventsSubscriber';
import { isAnswered } from './pingServerRequester';
import { ReconnectCoalescer, type ReconnectReason } from './reconnectCoalescer';

const log = createConnectorLogger('AutoConnectorManager');

/** The user or the network asks for it. */
const FRESH_STARTS: readonly ReconnectReason[] = ['manual-restart', 'network-online', 'network-change'];

const FAILURES = ['failed-all-attempts', 'stop-attempts-by-error', 'limit-reached-attempts'] as const;

export type AutoConnectResult =
  | { isSuccess: true; reason: 'started' }
  | { isSuccess: false; reason: 'coalesced' | 'cancelled-attempts' | (typeof FAILURES)[number]; error?: unknown };

/** Keeps the connection up without the user's help, until it is stopped. */
export class AutoConnectorManager extends EventsFacade<AutoConnectorEvents> {
  readonly stateMachine: AutoConnectorStateMachine;
  private readonly runtime: AutoConnectorRuntime;
  private readonly coalescer = new ReconnectCoalescer();
  private readonly networkReconnector: NetworkEventsReconnector | undefined;
  private stopping: Promise<void> | undefined;

  constructor(
    private readonly managers: AutoConnectorManagers,
    options: AutoConnectorOptions = {},
  ) {
    super(new EventSet(AUTO_CONNECTOR_EVENT_NAMES));
    this.runtime = new AutoConnectorRuntime(managers, options, {
      emit: this.emitSafely,
      requestReconnect: (parameters, reason) => this.requestReconnect(parameters, reason),
      notifyTelephonyStillConnected: () => this.stateMachine.toTelephonyResultStillConnected(),
    });
    this.stateMachine = new AutoConnectorStateMachine(this.runtime);
    this.networkReconnector = this.createNetworkReconnector(options);
  }

  get isActive(): boolean {
    return !this.stateMachine.isInIdleState;
  }

  /** Settles when the first attempts have come to an end, good or bad. After a failure it may still be running. */
  async start(parameters: AutoConnectParameters): Promise<AutoConnectResult> {
    log('auto connector start');
    if (this.isActive) {
      log(
        'auto connector start skipped: already started. Use restart() for force reconnect or stop() before next start()',
      );
      return { isSuccess: false, reason: 'coalesced' };
    }
    if (!this.requestReconnect(parameters, 'start')) return { isSuccess: false, reason: 'coalesced' };
    // Whoever heard of the first attempt may have stopped it already.
    if (!this.stopping) this.networkReconnector?.start(parameters);
    return this.waitForOutcome();
  }

  /** Connects anew, with the parameters it was started with. False when it doesn't: just after another restart, say. */
  restart(): boolean {
    log('auto connector restart');
    const { parameters } = this.stateMachine.context;
    if (parameters) return this.requestReconnect(parameters, 'manual-restart');
    log('auto connector restart skipped: no parameters in context');
    return false;
  }

  /** Ends the connection too. */
  stop(): Promise<void> {
    // A restart that came in between is taken back.
    if (this.stopping && this.stateMachine.context.afterDisconnect !== 'attempt') {
      log('auto connector stop skipped: already in progress');
      return this.stopping;
    }
    log('auto connector stop');
    this.networkReconnector?.stop();
    this.coalescer.reset();
    const stopped = this.waitUntilStopped();
    this.stopping = stopped;
    this.stateMachine.toStop();
    return stopped;
  }

  /** False when the request was dropped, since another one has just been accepted. */
  requestReconnect(parameters: AutoConnectParameters, reason: ReconnectReason): boolean {
    const { state } = this.stateMachine;
    const { shouldRequest, generation, ...priorities } = this.coalescer.register(reason);
    log('auto connector requestReconnect', { isAvailableToRestart: shouldRequest, reason });
    if (!shouldRequest) {
      log(`auto connector reconnect coalesced: ${reason}`, { state, ...priorities });
      return false;
    }
    log(`auto connector reconnect requested: ${reason}`, { state, generation });
    if (FRESH_STARTS.includes(reason)) this.runtime.forgetRefusal();
    this.networkReconnector?.setParameters(parameters);
    this.stateMachine.toRestart(parameters);
    return true;
  }

  /** False when a new connection is wanted: the old one is dead, or a pause between attempts has become pointless. */
  async probeServerReachability(): Promise<boolean> {
    const { connectionManager } = this.managers;
    if (this.stateMachine.isInConnectedMonitoringState) {
      log('probeServerReachability: isInConnectedMonitoringState');
      // The old socket, with which the ping is lost, may have been replaced long before that is known.
      let isRegisteredAnew = false;
      const stopListening = connectionManager.on('registered', () => (isRegisteredAnew = true));
      try {
        await connectionManager.ping();
        return true;
      } catch (error) {
        log('probeServerReachability: ping failed', error);
        return isRegisteredAnew || isAnswered(error);
      } finally {
        stopListening();
      }
    }
    const { parameters } = this.stateMachine.context;
    if (this.stateMachine.isInWaitingBeforeRetryState && parameters) {
      log('probeServerReachability: isInWaitingBeforeRetryState');
      try {
        await connectionManager.checkTelephony(await resolveParameters(parameters.getParameters));
        return false;
      } catch (error) {
        log('probeServerReachability: checkTelephony failed', error);
        return true;
      }
    }
    log('probeServerReachability: default return false');
    return false;
  }

  /** Whether the call may send now. During a call it takes up to 15 s to know. */
  waitForSignaling = (): Promise<boolean> => this.runtime.waitForSignaling();

  /** Ends the attempts as cancelled, if one is about to follow. */
  cancelPendingRetry(): void {
    this.runtime.cancelPendingRetry();
  }

  /** A broken listener must not end the machine, which most of these events come from. */
  private emitSafely: EventSet<AutoConnectorEvents>['trigger'] = (name, ...payload) => {
    if (name === 'success') log('handleSucceededAttempt');
    try {
      this.events.trigger(name, ...payload);
    } catch (error) {
      log(`a listener of "${name}" failed`, error);
    }
  };

  private createNetworkReconnector(options: AutoConnectorOptions): NetworkEventsReconnector | undefined {
    const subscriber = options.networkEventsSubscriber ?? createNetworkEventsSubscriber();
    return (
      subscriber &&
      new NetworkEventsReconnector({
        subscriber,
        offlineGraceMs: options.offlineGraceMs,
        onChangePolicy: options.onNetworkChangePolicy,
        onOnlinePolicy: options.onNetworkOnlinePolicy,
        probe: () => this.probeServerReachability(),
        requestReconnect: (parameters, reason) => this.requestReconnect(parameters, reason),
        // Goes on listening, so that the connection comes back with the network.
        stopConnection: () => this.stateMachine.toStop(),
      })
    );
  }

  private waitForOutcome(): Promise<AutoConnectResult> {
    return new Promise((resolve) => {
      const finish = (result: AutoConnectResult) => {
        stopListening();
        stopWatching();
        resolve(result);
      };
      const cancel = () =>
        finish({ isSuccess: false, reason: 'cancelled-attempts', error: createCancelError('AutoConnectorManager') });
      const stopListening = this.onRace(['success', 'cancelled-attempts', ...FAILURES], (error, name) => {
        if (name === 'success') finish({ isSuccess: true, reason: 'started' });
        else if (name === 'cancelled-attempts') cancel();
        else finish({ isSuccess: false, reason: name, error });
      });
      const stopWatching = this.stateMachine.onStateChange((state) => {
        if (state === 'idle') cancel();
      });
    });
  }

  /** Also ends when somebody starts it again meanwhile. */
  private waitUntilStopped(): Promise<void> {
    return new Promise((resolve) => {
      let wasDisconnecting = false;
      const stopWatching = this.stateMachine.onStateChange((state) => {
        if (state === 'disconnecting') {
          wasDisconnecting = true;
        } else if (state === 'idle' || wasDisconnecting) {
          stopWatching();
          // At once: whoever starts and stops again without a pause means another stop.
          this.stopping = undefined;
          resolve();
        }
      });
    });
  }
}
