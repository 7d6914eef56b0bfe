/*
 * Brings a connection up and takes it down again. A connect cancels whatever was running, resolves
 * the parameters and repeats attempts, each of which builds a user agent, starts it and waits
 * until it is connected or, where asked for, registered. A disconnect stops the user agent and
 * settles after the 'disconnected' event. Both work on one shared object with the current user
 * agent and both move the state machine, so an attempt that finds an old user agent ends it before
 * it creates its own.
 */
import { CancelableRequest, createCancelError, isCancelError, repeatCalls, type RepeatedCalls } from '@pelora/async';
import type { UA } from '@pelora/telvon';

import type { ConnectionEvents } from '../bus/connectionEvents';
import type { EventSet } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import type { ServerSocket } from '../telvon';
import {
  omitIceServers,
  resolveParameters,
  type ConnectionConfiguration,
  type ConnectionParameters,
  type ConnectionParametersSource,
  type ConnectOptions,
} from './connectionParameters';
import type { ConnectionStateMachine } from './connectionStateMachine';
import type { RegistrationManager } from './registrationManager';
import type { UAFactory, UriBuilder } from './uaFactory';

const log = createConnectorLogger('ConnectionManager: ConnectionFlow');

const DEFAULT_NUMBER_OF_ATTEMPTS = 3;
const PAUSE_BETWEEN_ATTEMPTS = 300;

/** Code of a WebSocket that broke off, in place of a proper end. */
const ABNORMAL_CLOSURE = 1006;

/** The user agent of the connection, and what outlives it. */
export type CurrentUserAgent = { ua?: UA; socket?: ServerSocket; getUri: UriBuilder };

type Dependencies = {
  events: EventSet<ConnectionEvents>;
  factory: UAFactory;
  stateMachine: ConnectionStateMachine;
  registrationManager: RegistrationManager;
  /**
   * Changed in place and never replaced, so whoever holds the same object sees the new user agent.
   */
  current: CurrentUserAgent;
};

/** The steps to a connection and back. */
export class ConnectionFlow {
  private readonly parametersRequest = new CancelableRequest(resolveParameters, { moduleName: 'ConnectionFlow' });
  private attempts: RepeatedCalls<ConnectionConfiguration> | undefined;
  /** Of the newest connect. */
  private cancellation: AbortController | undefined;
  private stopping: Promise<void> | undefined;
  /**
   * Resolves the promise behind `stopping`. A further call after that does nothing, so repeated
   * 'disconnected' events do no harm.
   */
  private handleStopped: (() => void) | undefined;

  constructor(
    private readonly dependencies: Dependencies,
    private readonly numberOfConnectionAttempts = DEFAULT_NUMBER_OF_ATTEMPTS,
  ) {
    // Ahead of all listeners from outside: one that throws must not keep a connection from ending.
    dependencies.events.on('disconnected', () => this.handleStopped?.());
  }

  async connect(source: ConnectionParametersSource, options: ConnectOptions = {}): Promise<ConnectionConfiguration> {
    const { events, stateMachine } = this.dependencies;
    log('connect', typeof source === 'function' ? 'getter' : omitIceServers(source), options);
    // Has to come before the new controller is stored, since it aborts the one it finds in the
    // field.
    this.cancelRequests();
    const cancellation = new AbortController();
    this.cancellation = cancellation;
    stateMachine.toStartConnect();
    events.trigger('connect-started', {});

    let configuration: ConnectionConfiguration;
    try {
      // A listener of 'connect-started' may have cancelled already, which aborts the new
      // controller.
      cancellation.signal.throwIfAborted();
      const parameters = await this.requestParameters(source);
      const callLimit = options.numberOfConnectionAttempts ?? this.numberOfConnectionAttempts;
      // The parameters are resolved once and serve all attempts. With the defaults and sockets
      // that break at once, attempts begin at 0, 300 and 600 ms.
      this.attempts = repeatCalls(() => this.attempt(parameters, cancellation.signal), {
        callLimit,
        delay: PAUSE_BETWEEN_ATTEMPTS,
        canRepeatAfter: isAbnormalClosure,
      });
      configuration = await this.attempts;
    } catch (error) {
      log('connect: error', error);
      const failure = error ?? new Error('Failed to connect to server');
      // A newer connect is no longer concerned by the end of this one.
      if (!isCancelError(failure) && this.cancellation === cancellation) events.trigger('connect-failed', failure);
      throw failure;
    }
    log('connect: succeeded', omitIceServers(configuration));
    events.trigger('connect-succeeded', { ...configuration });
    return configuration;
  }

  /** Resolves when the user agent is gone. Calls that overlap end together. */
  async disconnect({ cancelRequests = true } = {}): Promise<void> {
    const { events, current } = this.dependencies;
    log('disconnect', { cancelRequests });
    if (cancelRequests) this.cancelRequests();
    events.trigger('disconnecting', {});
    if (!this.stopping) {
      // Kept for `forget`, which must strip the user agent that is stopped here.
      const { ua } = current;
      // Set before the user agent is stopped, since whoever hears of its end may ask for it again.
      this.stopping = new Promise<void>((resolve) => {
        this.handleStopped = resolve;
      }).then(() => this.forget(ua));
      // Without a user agent nobody else would report the end, so the event is sent here and
      // resolves the promise at once. An error from a listener can be logged and dropped, because
      // `handleStopped` was called ahead of it.
      try {
        if (ua) ua.stop();
        else events.trigger('disconnected', { socket: {}, error: false });
      } catch (error) {
        log('disconnect: a listener failed', error);
      }
    }
    await this.stopping;
  }

  cancelRequests(): void {
    log('cancelRequests');
    // Cancelling the attempts ends the repetition, but an attempt that is still waiting for the
    // old user agent learns of it only from this signal.
    this.cancellation?.abort(createCancelError('ConnectionFlow'));
    this.parametersRequest.cancelRequest();
    this.attempts?.cancel();
    this.attempts = undefined;
  }

  /**
   * Runs after 'disconnected' has been sent. Late events of the old user agent reach nobody, and
   * the next attempt finds no user agent to stop.
   */
  private forget(ua: UA | undefined): void {
    this.stopping = undefined;
    ua?.removeAllListeners();
    this.dependencies.current.ua = undefined;
    this.dependencies.stateMachine.reset();
  }

  private async requestParameters(source: ConnectionParametersSource): Promise<ConnectionParameters> {
    const { events } = this.dependencies;
    let parameters: ConnectionParameters;
    try {
      parameters = await this.parametersRequest.request(source);
    } catch (error) {
      // Sent for a cancelled request as well, though 'connect-failed' is not.
      events.trigger('connect-parameters-resolve-failed', error);
      throw error;
    }
    events.trigger('connect-parameters-resolve-success', parameters);
    return parameters;
  }

  private async attempt(parameters: ConnectionParameters, signal: AbortSignal): Promise<ConnectionConfiguration> {
    const { events, factory, stateMachine, current } = this.dependencies;
    log('initUa');
    // True after a failed attempt, and also when an earlier connection is still up.
    const isRepeated = current.ua !== undefined;
    // Cancelling requests here would cancel the very attempts this one belongs to.
    if (isRepeated) await this.disconnect({ cancelRequests: false });
    signal.throwIfAborted();
    // The disconnect has reset the machine to idle, where it would ignore the start of a user
    // agent.
    if (isRepeated) stateMachine.toStartConnect();
    const { ua, helpers } = factory.createUAWithConfiguration(parameters, events);
    Object.assign(current, { ua, ...helpers });
    const configuration = toConfiguration(parameters, ua);
    await this.start(ua, configuration);
    return configuration;
  }

  private start(ua: UA, configuration: ConnectionConfiguration): Promise<void> {
    const { events, stateMachine, registrationManager } = this.dependencies;
    log('start', omitIceServers(configuration));
    return new Promise((resolve, reject) => {
      const succeed = () => {
        stopListening();
        log('start: resolveUa');
        resolve();
      };
      const fail = (failure: unknown) => {
        stopListening();
        reject(failure);
      };
      // Subscribed before the start, so that no early event is missed. The race goes on listening
      // after its first event, which is why both outcomes unsubscribe.
      const stopListening = configuration.register
        ? registrationManager.subscribeToStartEvents(succeed, fail)
        : events.onRace(['connected', 'disconnected'], (event, name) =>
            name === 'connected' ? succeed() : fail(event),
          );
      // The machine must be connecting, and hold the configuration, before the user agent reports
      // anything.
      stateMachine.toStartUa(configuration);
      ua.start();
    });
  }
}

/**
 * Other failures, such as a refused registration, would only repeat themselves and end the connect
 * at once.
 */
function isAbnormalClosure(failure: unknown): boolean {
  return typeof failure === 'object' && failure !== null && 'code' in failure && failure.code === ABNORMAL_CLOSURE;
}

/**
 * The authorization user is read from the user agent and not from the parameters, since a guest
 * gets a number of its own there.
 */
function toConfiguration(parameters: ConnectionParameters, ua: UA): ConnectionConfiguration {
  const { sipServerIp, sipServerUrl, remoteAddress, iceServers, maxAvailableResolution, user, password } = parameters;
  return {
    sipServerIp,
    sipServerUrl,
    remoteAddress,
    iceServers,
    maxAvailableResolution,
    displayName: parameters.displayName ?? '',
    authorizationUser: ua.configuration.uri.user ?? '',
    register: parameters.register ?? false,
    user,
    password,
  };
}
