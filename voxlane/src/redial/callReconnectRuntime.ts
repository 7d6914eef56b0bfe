/*
 * Turns the orders of the redial machine into timers, listeners and calls. An attempt passes
 * through a cancelable request to placeCall, which asks for the parameters and only then starts
 * the call. Pause, wait and preparation each have their own means of being stopped, and cancelAll
 * uses them together. The sleep watch is shared with the manager, which starts and stops it, while
 * the code here only asks it.
 */
import { CancelableRequest, createCancelError } from '@pelora/async';
import { computeBackoff, DelayRequester, TimeoutRequester } from '@pelora/timeout-requester';
import { deferred } from '@pelora/utils';

import type { CallReconnectEvents } from '../bus/callReconnectEvents';
import type { EventSet } from '../bus/eventSet';
import type { CallManager } from '../calls/callManager';
import type { ConnectionManager } from '../connection/connectionManager';
import { createConnectorLogger } from '../logger';
import { createSafeTest } from '../machines/createSafeTest';
import { CallReconnectAttemptsState } from './callReconnectAttemptsState';
import type { CallReconnectMachineDependencies, CallReconnectParameters } from './callReconnectMachine';
import { type CallReconnectOptions, resolveCallReconnectOptions } from './callReconnectOptions';
import { SleepWatch } from './sleepWatch';

const log = createConnectorLogger('CallReconnectRuntime');

export type CallReconnectManagers = {
  callManager: Pick<CallManager, 'startCall' | 'endCall' | 'hasSpectator' | 'on'>;
  connectionManager: Pick<ConnectionManager, 'isRegistered' | 'getUaProtected' | 'getUri' | 'on' | 'onceRace'>;
};

/** The work behind the redial: pauses, the wait for the connection, and the call itself. */
export class CallReconnectRuntime implements CallReconnectMachineDependencies {
  readonly isNetworkFailure: Required<CallReconnectOptions>['isNetworkFailure'];
  readonly canRetryOnError: Required<CallReconnectOptions>['canRetryOnError'];
  readonly sleepWatch: SleepWatch;
  private readonly options: ReturnType<typeof resolveCallReconnectOptions>;
  private readonly attemptsState: CallReconnectAttemptsState;
  private readonly delayRequester: DelayRequester;
  private readonly attemptRequester = new CancelableRequest(
    (parameters: CallReconnectParameters) => this.performCall(parameters),
    { moduleName: 'CallReconnectRuntime' },
  );
  /**
   * Does nothing at first, so that cancelAll can call it before there has been a wait.
   */
  private stopWaitingForSignaling = () => {};
  /** Of the newest attempt, until its call is placed. */
  private preparation: AbortController | undefined;

  constructor(
    private readonly managers: CallReconnectManagers,
    options: CallReconnectOptions,
    /** Must not throw. */
    readonly emit: EventSet<CallReconnectEvents>['trigger'],
  ) {
    this.options = resolveCallReconnectOptions(options);
    // The options may bring their own test, and it runs inside a guard of the machine, hence the
    // wrapper.
    this.isNetworkFailure = createSafeTest(this.options.isNetworkFailure, false);
    this.canRetryOnError = createSafeTest(this.options.canRetryOnError, true);
    this.attemptsState = new CallReconnectAttemptsState(
      (isReconnecting) => emit('status-changed', { isReconnecting }),
      this.options.maxAttempts,
    );
    this.delayRequester = new DelayRequester(this.options.baseBackoffMs);
    this.sleepWatch = new SleepWatch(options.sleepNews);
  }

  /** A connection that doesn't register is never known to be ready: it has to report anew. */
  isSignalingReady(): boolean {
    return this.managers.connectionManager.isRegistered;
  }

  /** Whoever opens the computer after hours expects no call. */
  hasLimitReached(): boolean {
    // With a maximum of 0 attempts the count sets no limit, and only a long sleep answers true
    // here.
    return this.attemptsState.hasLimitReached() || this.sleepWatch.hasSleptLong();
  }

  computeNextDelayMs(attempt: number): number {
    // By default and without jitter, attempt 1 gives 1000 ms and attempt 2 gives 2000 ms.
    return computeBackoff(attempt, this.options);
  }

  getWaitSignalingTimeoutMs(): number {
    return this.options.waitSignalingTimeoutMs;
  }

  delayBeforeAttempt(ms: number): Promise<void> {
    return this.delayRequester.request(ms);
  }

  async waitSignalingReady(): Promise<void> {
    // An earlier wait loses its timer and its listeners before a new one begins.
    this.stopWaitingForSignaling();
    // A connection that is ready already may send no further event, and the wait would then run
    // into its timeout.
    if (this.isSignalingReady()) return;
    const ms = this.options.waitSignalingTimeoutMs;
    await new Promise<void>((resolve, reject) => {
      const timeout = new TimeoutRequester();
      // Whichever comes first, event or timeout, switches the other off.
      const stopListening = this.managers.connectionManager.onceRace(['connected', 'registered'], () => {
        timeout.cancelRequest();
        resolve();
      });
      timeout.request(() => {
        stopListening();
        reject(new Error(`Wait signaling ready timeout after ${ms}ms`));
      }, ms);
      this.stopWaitingForSignaling = () => {
        timeout.cancelRequest();
        stopListening();
      };
    });
  }

  performAttempt(parameters: CallReconnectParameters): Promise<unknown> {
    return this.attemptRequester.request(parameters);
  }

  registerAttemptStart(): void {
    // Counted at the start, so an attempt that is cancelled later uses up one of the allowed
    // number too.
    this.attemptsState.increment();
    this.attemptsState.startAttempt();
  }

  registerAttemptFinish(): void {
    this.attemptsState.finishAttempt();
  }

  resetAttemptsState(): void {
    this.attemptsState.reset();
  }

  /** A call that was already placed goes on; its end is judged like that of any other. */
  cancelAll(): void {
    log('cancelAll');
    // Getting the parameters can't be interrupted from here. The signal tells whoever prepares
    // them, and placeCall looks at it once they arrive.
    this.preparation?.abort();
    this.delayRequester.cancelRequest();
    this.attemptRequester.cancelRequest();
    this.stopWaitingForSignaling();
  }

  private performCall(parameters: CallReconnectParameters): Promise<RTCPeerConnection> {
    const { promise: outcome, resolve } = deferred<RTCPeerConnection>();
    // placeCall has to hand out the promise of its own result, so that promise is made first and
    // then follows what placeCall returns, a rejection included.
    resolve(this.placeCall(parameters, outcome));
    return outcome;
  }

  private async placeCall(
    { getCallParameters }: CallReconnectParameters,
    outcome: Promise<RTCPeerConnection>,
  ): Promise<RTCPeerConnection> {
    // Kept in a local variable as well, so that an older attempt whose answer comes late checks
    // its own signal and not that of a newer one.
    const preparation = new AbortController();
    this.preparation = preparation;
    const callParameters = await getCallParameters({ signal: preparation.signal, outcome });
    if (preparation.signal.aborted) {
      log('performCall: attempt cancelled before startCall');
      throw createCancelError('CallReconnectRuntime');
    }
    // Hours may have passed during the await, after the machine last asked about sleep.
    if (this.sleepWatch.hasSleptLong()) {
      // Lets the preparing side release what it has taken, since no call will use it.
      preparation.abort();
      // Not a cancel error, so the attempt counts as failed. If it may be repeated, the machine
      // evaluates again, finds the same sleep in hasLimitReached and ends there.
      throw new Error('The computer has slept while the call was prepared');
    }
    // From here on cancelAll no longer aborts the signal. There is no await between the checks and
    // startCall, so no cancellation can slip in between.
    this.preparation = undefined;
    const { callManager, connectionManager } = this.managers;
    return callManager.startCall(connectionManager.getUaProtected, connectionManager.getUri, callParameters);
  }
}
