/*
 * Runs a call start as a cancellable chain: wait for a running disconnect, confirm the server,
 * prepare the call if there is a port for that, then connect and call. The chain passes through
 * runStart, while startSteps holds the step an abort has to release and attempts tells the current
 * start from a superseded one. The check handed down the chain throws for a superseded start, so
 * it has to come after an await and before anything is reported, opened or closed. Abort, hang-up
 * and later failures meet in disconnect, which invalidates the start before it touches the
 * connection.
 */
import { createAbortableRequest, isCancelError, type AbortableRequest } from '@pelora/async';
import { createFeatureLogger } from '@pelora/features';
import { StoreService } from '@pelora/framework';

import type { ConnectionContext } from '../context';
import type { CallRequestParameters, CallResult } from '../contracts';
import { StageRequester } from './connect/stagedRequests';

const log = createFeatureLogger('TemporaryCallService');
const logDisconnectFailure = (error: unknown) => log('failed to disconnect', error);

/** The life of a connection that exists for one call: connect, call, and disconnect however the call ends. */
export class TemporaryCallService extends StoreService<ConnectionContext> {
  private readonly attempts = this.createOperationRelevance();
  private readonly startSteps = new StageRequester();
  private activeAttemptId: number | undefined;
  private pendingDisconnect: Promise<void> | undefined;

  private get connection() {
    return this.services.sipConnectionService;
  }

  startCall(parameters: CallRequestParameters): AbortableRequest<CallResult> {
    this.invalidateCallStart();
    const attemptId = this.attempts.startOperation();
    this.activeAttemptId = attemptId;
    const isRunning = () => this.activeAttemptId === attemptId;
    // The guard matters when a newer start has replaced this one: with attempt 2 running, the late
    // end of attempt 1 must not clear the id.
    const promise = this.runStart(parameters, () => this.attempts.checkCancellation(attemptId)).finally(() => {
      if (isRunning()) this.activeAttemptId = undefined;
    });
    // The start may have got as far as an open socket or a ringing call, which nobody else would end.
    const abort = () => {
      if (isRunning()) this.disconnect().catch(logDisconnectFailure);
    };
    return { promise, abort };
  }

  hasCallStartInProgress(): boolean {
    return this.activeAttemptId !== undefined;
  }

  cancelCallStart(): void {
    this.cancelConnectAndCallStart();
    this.connection.cancelAnswer();
  }

  cancelConnectAndCallStart(): void {
    this.invalidateCallStart();
    this.connection.cancelConnectAndCallToServer();
  }

  invalidateCallStart(): void {
    this.attempts.cancelOperations();
    // From here on the abort that startCall handed out does nothing, since its id no longer
    // matches.
    this.activeAttemptId = undefined;
    this.startSteps.abort();
  }

  async hangUp(): Promise<void> {
    this.invalidateCallStart();
    // A call that is up needs its connection for the hang-up.
    if (this.connection.connector.isCallActive) this.connection.cancelPendingConnectAndCall();
    else this.connection.cancelConnectAndCallToServer();
    try {
      await this.connection.hangUp();
    } finally {
      await this.disconnect();
    }
  }

  /** Starts a disconnect, or joins the one that is running. */
  disconnect(): Promise<void> {
    // The field is emptied on failure too, so a later call runs a fresh disconnect; those who
    // joined share the rejection.
    this.pendingDisconnect ??= this.runDisconnect().finally(() => (this.pendingDisconnect = undefined));
    return this.pendingDisconnect;
  }

  override dispose(): void {
    this.invalidateCallStart();
  }

  private async runStart(parameters: CallRequestParameters, check: () => void): Promise<CallResult> {
    const { callPreparation } = this.dependencies.coreApi;
    callPreparation?.onCallStart();
    // A disconnect under way may yet call disconnectFromServer, which could hit a connection
    // opened now.
    if (this.pendingDisconnect) {
      await this.pendingDisconnect;
      check();
    }
    // With a preparation port, a failing prepareCall is passed on without a disconnect; the flag
    // turns true once that step has succeeded.
    let isDisconnectOnFailure = !callPreparation;
    try {
      if (!(await this.isServerTrusted(check))) return undefined;
      if (callPreparation) {
        // A step cancelled on its own ends the start quietly with undefined, whereas a superseded
        // start makes check throw.
        if (!(await this.runStartStep(() => callPreparation.prepareCall(), check).then(() => true, ignoreCancel))) {
          check();
          return undefined;
        }
        isDisconnectOnFailure = true;
        // A cancelled wait is not reported as a preparation error, but it is rethrown, so the
        // outer catch still disconnects.
        await this.runStartStep(() => callPreparation.waitCallReadiness(), check).catch((error: unknown) => {
          check();
          if (!isCancelError(error)) callPreparation.onPreparationError(error);
          throw error;
        });
      }
      check();
      const result = await this.connection.connectAndCallToServer(parameters).promise;
      check();
      return result;
    } catch (error) {
      // Throws first for a superseded start, whose disconnect would otherwise cancel the newer
      // start and close its connection.
      check();
      if (isDisconnectOnFailure) this.disconnect().catch(logDisconnectFailure);
      throw error;
    }
  }

  private async isServerTrusted(check: () => void): Promise<boolean> {
    const { serverTrust } = this.dependencies.coreApi;
    const serverUrl = serverTrust && this.findServerUrl();
    // Without an address there is nothing to confirm, and the connect reports what is missing.
    if (!serverTrust || serverUrl === undefined) return true;
    try {
      await this.runStartStep(() => serverTrust.confirmServer({ serverUrl }), check);
      return true;
    } catch (error) {
      check();
      if (!isCancelError(error)) serverTrust.showUnconfirmedServerError(error);
      return false;
    }
  }

  private findServerUrl(): string | undefined {
    try {
      return this.connection.getServerUrl();
    } catch {
      return undefined;
    }
  }

  /** An abort releases the start at once, whatever the step makes of it. */
  private runStartStep(start: () => AbortableRequest<unknown>, check: () => void): Promise<unknown> {
    return this.startSteps.request(() => {
      const step = start();
      const wait = createAbortableRequest(() => step.promise);
      const abort = () => {
        wait.abort();
        step.abort();
      };
      return { promise: wait.promise, abort };
    }, check);
  }

  private async runDisconnect(): Promise<void> {
    this.cancelCallStart();
    try {
      // disconnectFromServer runs even when stopAutoConnect fails, and the outer finally releases
      // the preparation after both.
      await this.connection.stopAutoConnect().finally(() => this.connection.disconnectFromServer());
    } finally {
      this.dependencies.coreApi.callPreparation?.releaseCallPreparation();
    }
  }
}

function ignoreCancel(error: unknown): false {
  if (isCancelError(error)) return false;
  throw error;
}
