/*
 * Carries out what the auto-connector's machine decides and reports back what the connection does
 * afterwards. A successful connect starts pings and a watch for failed registrations, while
 * running out of attempts starts telephony checks instead. Neither watch connects by itself: each
 * calls requestReconnect, handing over the same parameters it was started with.
 * stopConnectTriggers ends both kinds of watch, and it runs before an attempt as well as on a full
 * stop, so that an old watch can't disturb a new connection.
 */
import { isNotActualError } from '@pelora/async';
import { DelayRequester } from '@pelora/timeout-requester';

import type { AutoConnectorEvents } from '../bus/autoConnectorEvents';
import type { EventSet } from '../bus/eventSet';
import type { CallPort } from '../connection/callPort';
import type { ConnectionManager } from '../connection/connectionManager';
import { resolveParameters } from '../connection/connectionParameters';
import type { ConnectionQueueManager } from '../connection/connectionQueueManager';
import type { IncomingCallManager } from '../incomingCalls/incomingCallManager';
import { createConnectorLogger } from '../logger';
import { createSafeTest } from '../machines/createSafeTest';
import { AttemptsState } from './attemptsState';
import type { AutoConnectorMachineDependencies, TerminalOutcome } from './autoConnectorMachine';
import type { AutoConnectorOptions } from './autoConnectorOptions';
import type { AutoConnectParameters } from './autoConnectorStatus';
import { CallSignalingRecovery } from './callSignalingRecovery';
import { CheckTelephonyRequester } from './checkTelephonyRequester';
import { isLoginRefused } from './isLoginRefused';
import { PingServerRequester } from './pingServerRequester';
import type { ReconnectReason } from './reconnectCoalescer';
import { RegistrationFailedOutOfCallSubscriber } from './registrationFailedOutOfCallSubscriber';
import { TelephonyFailPolicy } from './telephonyFailPolicy';

const log = createConnectorLogger('AutoConnectorManager: AutoConnectorRuntime');

export type AutoConnectorManagers = {
  connectionManager: ConnectionManager;
  connectionQueueManager: ConnectionQueueManager;
  callManager: CallPort;
  incomingCallManager: Pick<IncomingCallManager, 'isAvailableIncomingCall'>;
};

type Reports = {
  /** Must not throw. */
  emit: EventSet<AutoConnectorEvents>['trigger'];
  requestReconnect: (parameters: AutoConnectParameters, reason: ReconnectReason) => void;
  notifyTelephonyStillConnected: () => void;
};

/** The work behind the auto-connector's machine: attempts, pauses, and the watch over a connection that is up. */
export class AutoConnectorRuntime implements AutoConnectorMachineDependencies {
  private readonly pingRequester: PingServerRequester;
  private readonly signalingRecovery: CallSignalingRecovery;
  private readonly telephonyRequester: CheckTelephonyRequester;
  private readonly registrationFailedSubscriber: RegistrationFailedOutOfCallSubscriber;
  private readonly telephonyFailPolicy: TelephonyFailPolicy;
  private readonly delayRequester: DelayRequester;
  private readonly attemptsState: AttemptsState;
  private readonly isRetryWanted: (error: unknown) => boolean;
  /** Too many tries with a wrong password lock its account, so it isn't sent again by itself. */
  private refusal: { login: string; error: unknown } | undefined;

  constructor(
    private readonly managers: AutoConnectorManagers,
    options: AutoConnectorOptions,
    private readonly reports: Reports,
  ) {
    const { connectionManager, callManager, incomingCallManager } = managers;
    /** Up, ringing, or being placed or answered. A new connection would end it. */
    const hasCall = () =>
      callManager.isCallActive || callManager.requested || incomingCallManager.isAvailableIncomingCall;
    // hasCall is handed over as a function, so each check reads the call state of that moment and
    // not the state at construction.
    this.pingRequester = new PingServerRequester(connectionManager, callManager, hasCall);
    // Recovery gets the same ping requester that onConnectSucceeded starts. It asks that requester
    // for extra pings, and their results come back to it through the callbacks given there.
    this.signalingRecovery = new CallSignalingRecovery(connectionManager, callManager, this.pingRequester, {
      onSignalingUnstable: ({ failCount }) => reports.emit('signaling-unstable', { failCount }),
      onSignalingRestored: () => reports.emit('signaling-restored', {}),
    });
    this.telephonyRequester = new CheckTelephonyRequester(
      connectionManager,
      options.checkTelephonyRequestInterval ?? 15_000,
    );
    this.registrationFailedSubscriber = new RegistrationFailedOutOfCallSubscriber(
      connectionManager,
      callManager,
      hasCall,
    );
    this.telephonyFailPolicy = new TelephonyFailPolicy(options.telephonyFailPolicy);
    this.delayRequester = new DelayRequester(options.timeoutBetweenAttempts ?? 3000);
    this.isRetryWanted = createSafeTest(options.canRetryOnError ?? (() => true), true);
    this.attemptsState = new AttemptsState((status) => reports.emit('changed-attempt-status', status));
    // A ping that was lost with the old socket says nothing about the new one, which a call may be ringing on.
    connectionManager.on('registered', () => this.pingRequester.pingImmediately());
  }

  waitForSignaling(): Promise<boolean> {
    return this.signalingRecovery.waitForSignaling();
  }

  /**
   * True unless the connection is plainly down with nothing under way. When connected, all four
   * flags are false, so the last part gives true; when idle with nothing requested or
   * disconnecting, the result is false.
   */
  shouldDisconnectBeforeAttempt(): boolean {
    const { isDisconnecting, requested, isDisconnected, isIdle } = this.managers.connectionManager;
    return isDisconnecting || requested || (!isDisconnected && !isIdle);
  }

  hasLimitReached(): boolean {
    return this.attemptsState.hasLimitReached();
  }

  /**
   * A refused login is ruled out first, so the canRetryOnError option isn't even asked about it
   * and can't allow a retry.
   */
  canRetryOnError(error: unknown): boolean {
    return !isLoginRefused(error) && this.isRetryWanted(error);
  }

  async stopConnectionFlow(): Promise<void> {
    log('stopConnectionFlow');
    // Read before the attempts state is reset below. The queue is stopped only for an attempt that
    // is still running.
    if (this.attemptsState.isAttemptInProgress) this.managers.connectionQueueManager.stop();
    this.cancelPendingRetry();
    this.attemptsState.reset();
    // The watches end before the wait for the disconnect, so a failing ping or telephony check
    // can't ask for a reconnect while the connection is being taken down.
    this.stopConnectTriggers();
    await this.managers.connectionQueueManager.disconnect();
  }

  /**
   * The parameters are resolved inside the callback given to the queue, so the check against the
   * last refusal works on the values this very attempt would use. Errors are passed on to the
   * caller after a refusal has been noted.
   */
  async connect({ getParameters, options }: AutoConnectParameters): Promise<void> {
    let login = '';
    const getAllowedParameters = async () => {
      const parameters = await resolveParameters(getParameters);
      // An array in JSON keeps the fields apart: user "ab" with password "c" differs from user "a"
      // with password "bc", though both would join to "abc".
      login = JSON.stringify([parameters.sipServerUrl, parameters.user, parameters.password]);
      // Throws the remembered error instead of returning parameters. canRetryOnError recognises
      // that error as a refusal again, so it isn't retried. A changed server, user or password
      // gives another key and passes.
      if (this.refusal?.login === login) throw this.refusal.error;
      return parameters;
    };
    try {
      await this.managers.connectionQueueManager.connect(getAllowedParameters, options);
    } catch (error) {
      // One refusal is kept at a time, and a later one replaces it. The error rethrown from the
      // check above also lands here and stores the same pair again.
      if (isLoginRefused(error)) this.refusal = { login, error };
      throw error;
    }
  }

  /** Lets the login that was refused last be tried once more. */
  forgetRefusal(): void {
    this.refusal = undefined;
  }

  delayBetweenAttempts(): Promise<void> {
    return this.delayRequester.request();
  }

  cancelPendingRetry(): void {
    this.delayRequester.cancelRequest();
  }

  /**
   * Watches left from the previous connection, or telephony checks made since the limit was
   * reached, must not ask for a reconnect while the new attempt is on its way.
   */
  beforeAttempt(): void {
    log('entryAttemptingGate');
    this.reports.emit('before-attempt', {});
    this.stopConnectTriggers();
  }

  /**
   * The attempt is counted before its result is known, so one that fails and one that succeeds
   * count alike.
   */
  beforeConnectAttempt(): void {
    log('entryAttemptingConnect');
    this.attemptsState.startAttempt();
    this.attemptsState.increment();
  }

  /**
   * Telephony checks take over once no more attempts are made. A check that gets an answer can
   * lead to a reconnect at once, while failed ones go through telephonyFailPolicy, which decides
   * when to ask for one.
   */
  onLimitReached(parameters: AutoConnectParameters): void {
    log('onLimitReachedTransition');
    this.attemptsState.finishAttempt();
    this.reports.emit('limit-reached-attempts', new Error('Limit reached'));
    this.telephonyRequester.start(parameters.getParameters, {
      onSuccessRequest: () => this.handleTelephonyAnswer(parameters),
      onFailRequest: (error) => this.handleTelephonyFailure(parameters, error),
    });
  }

  /**
   * Ping results split three ways. A success goes to both the signaling recovery and the
   * registration watch, a failure reported as in a call goes to the recovery, which works on the
   * transport under the call, and any other failure asks for a whole new connection.
   */
  onConnectSucceeded(parameters: AutoConnectParameters): void {
    this.pingRequester.start({
      onFailRequest: () => {
        log('pingRequester: onFailRequest');
        this.reports.requestReconnect(parameters, 'periodic-ping-failed');
      },
      onPingSucceeded: () => {
        this.signalingRecovery.onPingSucceeded();
        this.registrationFailedSubscriber.onPingSucceeded();
      },
      onPingFailedInCall: (failure) => this.signalingRecovery.onPingFailedInCall(failure),
    });
    this.registrationFailedSubscriber.subscribe(() => {
      log('registrationFailedOutOfCallListener callback');
      this.reports.requestReconnect(parameters, 'registration-failed-out-of-call');
    });
    // Comes last, so the watches are already in place when listeners hear of the success, and a
    // listener that stops the flow stops them too.
    this.reports.emit('success');
  }

  onTelephonyStillConnected(): void {
    log('onTelephonyStillConnected');
    this.stopConnectTriggers();
    this.reports.emit('success');
  }

  /**
   * The attempt is finished before anything is emitted, so listeners don't find it still in
   * progress. A halt passes on its error unchanged, while the other two reasons go through
   * toReconnectError.
   */
  emitTerminalOutcome({ stopReason, lastError }: TerminalOutcome): void {
    this.attemptsState.finishAttempt();
    if (stopReason === 'halted') this.reports.emit('stop-attempts-by-error', lastError);
    else if (stopReason === 'cancelled') this.reports.emit('cancelled-attempts', toReconnectError(lastError));
    else if (stopReason === 'failed') this.reports.emit('failed-all-attempts', toReconnectError(lastError));
    else log('emitTerminalOutcome without stopReason', lastError);
  }

  private stopConnectTriggers(): void {
    log('stopConnectTriggers');
    this.pingRequester.stop();
    // This also answers false to a call still waiting for signaling, and reports signaling as
    // restored if it was unstable.
    this.signalingRecovery.stop();
    this.telephonyRequester.stop();
    this.registrationFailedSubscriber.unsubscribe();
  }

  /**
   * The requester has already stopped itself by now. The answer only proves that the server can be
   * reached, so our own connection is looked at too: if it is down or idle a reconnect is asked
   * for, otherwise it is left alone.
   */
  private handleTelephonyAnswer(parameters: AutoConnectParameters): void {
    log('startCheckTelephony: onSuccessRequest');
    this.telephonyFailPolicy.reset();
    const { isDisconnected, isIdle } = this.managers.connectionManager;
    if (isDisconnected || isIdle) this.reports.requestReconnect(parameters, 'telephony-disconnected');
    else this.reports.notifyTelephonyStillConnected();
  }

  private handleTelephonyFailure(parameters: AutoConnectParameters, error: unknown): void {
    // hasEscalated is split off so that it stays out of the failure event. It only decides whether
    // the second event follows.
    const { hasEscalated, ...failure } = this.telephonyFailPolicy.registerFailure();
    const { failCount, escalationLevel, shouldRequestReconnect } = failure;
    this.reports.emit('telephony-check-failure', { ...failure, error });
    if (hasEscalated) this.reports.emit('telephony-check-escalated', { failCount, escalationLevel, error });
    // Comes after both events, so listeners learn of the failure before the reconnect it causes.
    if (shouldRequestReconnect) this.reports.requestReconnect(parameters, 'telephony-check-failed');
    log('startCheckTelephony: onFailRequest', error);
  }
}

/**
 * Keeps an Error, and whatever isNotActualError accepts, as it is. Any other value is replaced by
 * one general Error and isn't passed on.
 */
function toReconnectError(error: unknown): unknown {
  return error instanceof Error || isNotActualError(error) ? error : new Error('Failed to reconnect');
}
