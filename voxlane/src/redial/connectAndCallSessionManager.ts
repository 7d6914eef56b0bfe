/*
 * Connects, places a call over that connection and takes both down together under one close
 * reason. `start` waits for the auto-connector and then for `placeCall`, while `followCall` turns
 * events of the redial and the connector into phases or into an end. Apart from the early
 * rejection, the ends meet in `finalize`, which keeps the first reason and one shared promise.
 * `start` looks at that promise after connecting and after calling, since the session may have
 * ended meanwhile. `cleanUp` closes the state machine and answers `waitUntilClosed` as its last
 * step.
 */
import { runAsyncCleanups } from '@pelora/async';

import type { AutoConnectorManager } from '../autoConnect/autoConnectorManager';
import type { ConnectionManager } from '../connection/connectionManager';
import type {
  ConnectionConfiguration,
  ConnectionParametersSource,
  ConnectOptions,
} from '../connection/connectionParameters';
import { createConnectorLogger } from '../logger';
import type { CallReconnectManager } from './callReconnectManager';
import { type CloseReason, type ConnectAndCallPhase, ConnectAndCallStateMachine } from './connectAndCallMachine';
import { isConnectCancellation } from './connectCancellation';

const log = createConnectorLogger('ConnectAndCallSessionManager');

export type ConnectAndCallParameters = {
  connection: { parameters: ConnectionParametersSource; options?: ConnectOptions };
  /** Runs once the connection is up. */
  startCall: () => Promise<RTCPeerConnection>;
};

export type ConnectAndCallOutcome =
  | { isSuccessful: true; configuration: ConnectionConfiguration; peerConnection: RTCPeerConnection }
  | {
      isSuccessful: false;
      /**
       * Declared as undefined so that a caller can destructure the outcome before checking
       * `isSuccessful`.
       */
      configuration?: undefined;
      peerConnection?: undefined;
      /**
       * 'initial-call-failed' is missing because `start` throws in that case.
       */
      reason: 'auto-connector-active' | 'cancelled' | 'auto-connect-failed';
      error?: unknown;
    };

type Managers = {
  autoConnectorManager: Pick<AutoConnectorManager, 'isActive' | 'start' | 'stop' | 'stateMachine' | 'onRace'>;
  callReconnectManager: Pick<CallReconnectManager, 'disarm' | 'cancelCurrentAttempt' | 'on'>;
  connectionManager: Pick<ConnectionManager, 'getConnectionConfiguration'>;
  teardown: {
    endCall: () => Promise<void>;
    /** A call is up, or about to be. */
    isCallOngoing: () => boolean;
  };
};

/**
 * One wish to connect and then call: the connection lives as long as the call, redials included. Whichever comes first
 * ends both, and decides the reason. An object serves one start.
 */
export class ConnectAndCallSessionManager {
  readonly stateMachine = new ConnectAndCallStateMachine();
  /**
   * Made in the constructor, so it can be waited for before `start` is called.
   */
  private readonly closedPromise: Promise<CloseReason>;
  private resolveClosed!: (reason: CloseReason) => void;
  /**
   * Doubles as the mark that the session is ending. It is never unset.
   */
  private finalizePromise: Promise<void> | undefined;
  private finalizationReason: CloseReason | undefined;
  /**
   * True while `startCall` is running. The call may not show in `isCallOngoing` yet, and the
   * cleanup must end it all the same.
   */
  private isCallStartPending = false;
  private readonly unsubscribes: (() => void)[] = [];

  constructor(private readonly managers: Managers) {
    this.closedPromise = new Promise((resolve) => {
      this.resolveClosed = resolve;
    });
  }

  get phase(): ConnectAndCallPhase {
    return this.stateMachine.state;
  }

  waitUntilClosed(): Promise<CloseReason> {
    return this.closedPromise;
  }

  hangUp(): Promise<void> {
    return this.finalize('manual', { shouldEndCall: true });
  }

  disconnect(): Promise<void> {
    return this.finalize('manual', { shouldEndCall: true });
  }

  /** Rejects with the failure of the call when that can't be placed at all; the connection is gone again by then. */
  async start({ connection, startCall }: ConnectAndCallParameters): Promise<ConnectAndCallOutcome> {
    const { autoConnectorManager, connectionManager } = this.managers;
    // Has to come before the check below, because the machine takes REJECT in `connecting` only.
    this.stateMachine.send({ type: 'START' });
    if (autoConnectorManager.isActive) {
      const reason = 'auto-connector-active';
      // Goes past `finalize` on purpose: its cleanup would stop a connector that somebody else is
      // using.
      this.stateMachine.send({ type: 'REJECT', reason });
      this.resolveClosed(reason);
      return { isSuccessful: false, reason };
    }
    const { parameters: getParameters, options } = connection;
    const outcome = await autoConnectorManager.start({ getParameters, options });
    // Ended while connecting. Whatever the connector answered, `startCall` is not run any more.
    if (this.finalizePromise) return this.answerInterrupted(this.finalizePromise);
    if (!outcome.isSuccess) {
      const reason = isConnectCancellation(outcome.error) ? 'cancelled' : 'auto-connect-failed';
      // No call has been placed yet, so there is none to end.
      await this.finalize(reason, { shouldEndCall: false });
      return { isSuccessful: false, reason, error: outcome.error };
    }

    this.stateMachine.send({ type: 'AUTO_CONNECTED' });
    // Earlier, a failing connector would end the session through its events as well as through the
    // outcome above. Later, an end of the call could be missed while it is being placed.
    this.followCall();
    const configuration = connectionManager.getConnectionConfiguration();
    if (!configuration) {
      // Unlike a failed connect, this makes `start` reject, after the cleanup.
      await this.finalize('auto-connect-failed', { shouldEndCall: false });
      throw new Error('Connection configuration is unavailable after auto-connect');
    }
    return this.placeCall(startCall, configuration);
  }

  private async placeCall(
    startCall: () => Promise<RTCPeerConnection>,
    configuration: ConnectionConfiguration,
  ): Promise<ConnectAndCallOutcome> {
    this.isCallStartPending = true;
    try {
      const peerConnection = await startCall();
      this.isCallStartPending = false;
      // The call came up, but the session ended in the meantime, so its peer connection is not
      // handed out.
      if (this.finalizePromise) return await this.answerInterrupted(this.finalizePromise);
      this.stateMachine.send({ type: 'CALL_STARTED' });
      return { isSuccessful: true, configuration, peerConnection };
    } catch (error) {
      this.isCallStartPending = false;
      // Ending the session can itself make `startCall` fail, so the error goes into the outcome
      // instead of being thrown.
      if (this.finalizePromise) return this.answerInterrupted(this.finalizePromise, error);
      // A failing cleanup is only logged, so that the caller gets the error of the call.
      await this.finalize('initial-call-failed', { shouldEndCall: true }).catch(
        log.resolveDebugByMessage('cleanup after initial call failure failed'),
      );
      throw error;
    }
  }

  /** The session was ended while it began. */
  private async answerInterrupted(finalization: Promise<void>, callError?: unknown): Promise<ConnectAndCallOutcome> {
    // The outcome knows fewer reasons than the close: a hang-up becomes 'cancelled' and any other
    // end 'auto-connect-failed'. `waitUntilClosed` tells the exact one.
    const reason = this.finalizationReason === 'manual' ? 'cancelled' : 'auto-connect-failed';
    try {
      // When the cleanup fails, its error takes the place of the call's, and the start still
      // doesn't reject.
      await finalization;
      return { isSuccessful: false, reason, error: callError };
    } catch (error) {
      return { isSuccessful: false, reason, error };
    }
  }

  private followCall(): void {
    const { autoConnectorManager, callReconnectManager } = this.managers;
    // The call may still be up without its connection, so it has to be ended too.
    const loseConnection = () => this.finalizeInBackground('auto-connect-failed', { shouldEndCall: true });
    this.unsubscribes.push(
      callReconnectManager.on('termination-classified', ({ decision }) => {
        // A further break while already reconnecting finds no transition and leaves the phase as
        // it is.
        if (decision === 'redial') this.stateMachine.send({ type: 'REDIAL_STARTED' });
        else this.finalizeInBackground('completed', { shouldEndCall: false });
      }),
      callReconnectManager.on('attempt-succeeded', () => this.stateMachine.send({ type: 'REDIAL_SUCCEEDED' })),
      callReconnectManager.on('terminal', () =>
        this.finalizeInBackground('redial-exhausted', { shouldEndCall: false }),
      ),
      autoConnectorManager.onRace(
        ['failed-all-attempts', 'stop-attempts-by-error', 'limit-reached-attempts'],
        loseConnection,
      ),
      autoConnectorManager.stateMachine.onStateChange(() => {
        // Catches a connector that somebody else has stopped. The stop in `cleanUp` may lead here
        // as well and then finds the end under way.
        if (!autoConnectorManager.isActive) loseConnection();
      }),
    );
  }

  /**
   * Nobody waits for these ends, so a rejection has to be caught here.
   */
  private finalizeInBackground(...parameters: Parameters<typeof this.finalize>): void {
    this.finalize(...parameters).catch(log.resolveDebugByMessage('background finalization failed'));
  }

  /** Only the first call ends anything; the later ones wait for it. */
  private finalize(reason: CloseReason, { shouldEndCall }: { shouldEndCall: boolean }): Promise<void> {
    if (this.finalizePromise) return this.finalizePromise;
    // Known before anything ends, since every end comes back here as an event.
    let settle!: (outcome: Promise<void>) => void;
    this.finalizePromise = new Promise((resolve) => {
      settle = resolve;
    });
    this.finalizationReason = reason;
    // Ending the call on a hang-up, for example, may raise 'termination-classified', whose handler
    // asks for 'completed'. It gets the promise that is already set, and the reason stays
    // 'manual'.
    settle(this.cleanUp(reason, shouldEndCall));
    return this.finalizePromise;
  }

  private cleanUp(reason: CloseReason, shouldEndCall: boolean): Promise<void> {
    const { autoConnectorManager, callReconnectManager, teardown } = this.managers;
    const isManual = reason === 'manual';
    // Leaves the running phases before any step, so redial events that still arrive can't change
    // the phase.
    this.stateMachine.send(isManual ? { type: 'MANUAL_CLOSE' } : { type: 'FINALIZE', reason });
    // The redial is listed before the call, since an armed one could place the ended call again,
    // and the call before the connection it runs over.
    return runAsyncCleanups(
      [
        () => {
          callReconnectManager.disarm(isManual ? 'manual' : 'disarm');
          callReconnectManager.cancelCurrentAttempt();
        },
        () => shouldEndCall && (this.isCallStartPending || teardown.isCallOngoing()) && teardown.endCall(),
        () => autoConnectorManager.stop(),
        () => {
          // `splice(0)` empties the list as it hands it out, so no subscription is ended twice.
          for (const unsubscribe of this.unsubscribes.splice(0)) unsubscribe();
          this.stateMachine.send({ type: 'CLEANUP_COMPLETE' });
          // Comes after CLEANUP_COMPLETE, so whoever waited finds the phase 'closed'.
          this.resolveClosed(reason);
        },
      ],
      'Connect-and-call cleanup failed',
    );
  }
}
