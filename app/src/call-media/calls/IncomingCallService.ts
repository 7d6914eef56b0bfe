import { createAbortableRequest, createCancelableDelay, type AbortableRequest } from '@pelora/async';

import type { CallResult, ConnectionState } from '../../connection';
import { isCancellation, runCallAction } from '../../shared';
import { isAmong } from '../store/bindings';
import { CoordinatorService } from '../store/CoordinatorService';
import { Reporter } from '../store/Reporter';
import { LatestRequest, runStep, waitUntil } from './LatestRequest';

/** A call that has to be over before another can be answered. */
type CallEnding = { connection: ConnectionState; hasActiveCall(): boolean; hasEndedCall(): boolean };

const toEndingOfTemporary = (connection: ConnectionState): CallEnding => ({
  connection,
  hasActiveCall: () => connection.state.hasCallInProgress() || connection.state.hasConnectAndCallInProgress(),
  hasEndedCall: () => connection.state.hasDisconnected(),
});

/** Who rings over the connection can be answered over it, also while its registration is being renewed. */
const toEndingOfLasting = (connection: ConnectionState): CallEnding => {
  const hasActiveCall = () => connection.state.hasCallInProgress() || connection.state.hasRedial();
  return { connection, hasActiveCall, hasEndedCall: () => !hasActiveCall() };
};

/** Answers the call that rings, once no other stands in its way. */
export class IncomingCallService extends CoordinatorService {
  private readonly reporter = new Reporter(
    this.coreApi,
    'CallMediaCoordinator: IncomingCallService',
    'incoming call failed',
  );
  private readonly answering = new LatestRequest();

  answer({ isAutomatic }: { isAutomatic: boolean }): AbortableRequest<CallResult> {
    // A second press, or one that comes too late, must not end the call that the user is in.
    if (this.getRingingCaller() === undefined) return createAbortableRequest(async () => undefined);
    this.cancel();
    this.coreApi.cancelGroupCall?.();
    if (!this.isIncomingTemporary()) this.services.callStartService.cancelCall();
    return this.answering.start(async (signal) => {
      const call = await this.take(signal);
      signal.throwIfAborted();
      if (call && isAutomatic) this.reporter.attempt(() => this.coreApi.autoAnswer?.onAnswered());
      return call;
    });
  }

  /** Nobody may be at the screen, so it counts as an automatic answer. */
  async handleHardwareAnswer(): Promise<void> {
    try {
      await (this.coreApi.answerIncomingCall?.() ?? this.answer({ isAutomatic: true }).promise);
    } catch (error) {
      if (!isCancellation(error)) throw error;
    }
  }

  cancel(): void {
    this.answering.cancel();
    this.services.callStartService.cancelPresentation();
  }

  override dispose(): void {
    this.cancel();
  }

  private async take(signal: AbortSignal): Promise<CallResult> {
    const { callStartService, lifecycleService } = this.services;
    const { incomingConnection, secondStreamPresentation } = this.coreApi;
    const caller = this.getRingingCaller();
    if (secondStreamPresentation) await lifecycleService.start();
    for (const ending of this.listCallEndings()) {
      await this.endCall(ending, signal);
      // The user has agreed to this caller, not to whoever rings by now.
      if (this.getRingingCaller() !== caller) return undefined;
    }

    const action = incomingConnection.executableActions.answer;
    const call = await runStep(
      signal,
      () => runCallAction(action),
      () => this.reporter.attempt(() => action.cancel()),
    ).catch(async (error: unknown) => {
      await callStartService.handleCallFailure(incomingConnection, error, signal);
      throw error;
    });
    if (call) await callStartService.startPresentation(incomingConnection, signal);
    return call;
  }

  private getRingingCaller(): string | undefined {
    const { state } = this.coreApi.incomingConnection;
    return state.hasIncomingAvailable() ? (state.getIncomingNumber() ?? '') : undefined;
  }

  private listCallEndings(): CallEnding[] {
    const { incomingConnection, temporaryConnections = [] } = this.coreApi;
    const others = temporaryConnections.filter(({ state }) => state !== incomingConnection.state);
    const own = this.isIncomingTemporary() ? [] : [toEndingOfLasting(incomingConnection)];
    return [...others.map(toEndingOfTemporary), ...own];
  }

  private async endCall({ connection, hasActiveCall, hasEndedCall }: CallEnding, signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    if (hasActiveCall()) {
      await runCallAction(connection.executableActions.hangUp).catch((error: unknown) => {
        if (isCancellation(error) || hasActiveCall()) throw error;
        if (!signal.aborted) this.reporter.report(error);
      });
    }
    await waitUntil(hasEndedCall, signal);
    // Whatever else follows the end of that call has to be done before the next one begins.
    await createCancelableDelay(0);
  }

  private isIncomingTemporary(): boolean {
    return isAmong(this.coreApi.temporaryConnections ?? [], this.coreApi.incomingConnection);
  }
}
