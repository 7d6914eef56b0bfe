import { isCancelError } from '@pelora/async';

import type { Callbacks, ExecutableAction, StoreContext } from '../contracts';
import { createOperationCanceledError } from '../operations/operationCanceledError';
import { AbortableActionBase } from './AbortableActionBase';

type Outcome<Result> = { outcome: 'success'; response: Result } | { outcome: 'failed' | 'cancelled'; error: unknown };

/** How a run ended. `isCurrent` is false when a newer run took its place or it was cancelled. */
export type FinishRecord<Parameters, Result> = { params: Parameters; isCurrent: boolean } & Outcome<Result>;

/**
 * An action of whose callers only the newest waits: a new run tells the caller before it `onCanceled` at once. The old
 * request isn't aborted; its result is dropped, and only `handleFinallyAction` hears of it.
 */
export abstract class SingleFlightExecutableAction<Context extends StoreContext, Parameters = void, Result = void>
  extends AbortableActionBase<Context, Parameters, Result>
  implements ExecutableAction<Parameters, Result>
{
  private readonly operationRelevance = this.createOperationRelevance();
  private pendingRun?: { operationId: number; callbacks: Callbacks<Result> };

  execute(parameters: Parameters, callbacks: Callbacks<Result> = {}): void {
    const relevance = this.operationRelevance;
    const idBefore = relevance.getCurrentOperationId();
    if (!this.canExecute(parameters)) {
      this.reportRefusal(relevance.hasCurrent(idBefore) ? callbacks : {});
      return;
    }
    const operationId = relevance.startOperation();
    this.dropPendingRun();
    // The dropped caller may have executed or cancelled this action in its turn.
    if (!relevance.hasCurrent(operationId)) {
      callbacks.onCanceled?.(createOperationCanceledError());
      return;
    }
    const promise = this.startRun(parameters);
    if (relevance.hasCurrent(operationId)) this.pendingRun = { operationId, callbacks };
    else callbacks.onCanceled?.(createOperationCanceledError());
    void this.follow(promise, operationId, parameters, callbacks);
  }

  /** Tells a cancelled run from a failed one. */
  protected hasCanceledError(error: unknown): boolean {
    return isCancelError(error);
  }

  protected handleFinallyAction(_record: FinishRecord<Parameters, Result>): void {}

  protected override onCancel(): void {
    if (this.pendingRun && !this.operationRelevance.hasActive(this.pendingRun.operationId)) this.dropPendingRun();
  }

  private dropPendingRun(): void {
    const dropped = this.pendingRun;
    this.pendingRun = undefined;
    dropped?.callbacks.onCanceled?.(createOperationCanceledError());
  }

  private async follow(
    promise: Promise<Result>,
    operationId: number,
    params: Parameters,
    callbacks: Callbacks<Result>,
  ): Promise<void> {
    const hasCurrent = () => this.operationRelevance.hasCurrent(operationId);
    let outcome!: Outcome<Result>;
    try {
      const response = await promise;
      outcome = { outcome: 'success', response };
      if (!hasCurrent()) return;
      this.forgetPendingRun(operationId);
      callbacks.onSuccess?.(response);
      if (hasCurrent()) this.handleSuccessAction(response);
    } catch (error) {
      this.debug('error', error);
      outcome = { outcome: this.hasCanceledError(error) ? 'cancelled' : 'failed', error };
      if (!hasCurrent()) return;
      this.forgetPendingRun(operationId);
      if (outcome.outcome === 'cancelled') {
        callbacks.onCanceled?.(error);
        return;
      }
      try {
        callbacks.onError?.(error);
      } finally {
        if (hasCurrent()) this.handleErrorAction(error);
      }
    } finally {
      const isCurrent = hasCurrent();
      try {
        if (isCurrent && outcome.outcome !== 'cancelled') callbacks.onFinally?.();
      } finally {
        this.handleFinallyAction({ params, isCurrent, ...outcome });
      }
    }
  }

  private forgetPendingRun(operationId: number): void {
    if (this.pendingRun?.operationId === operationId) this.pendingRun = undefined;
  }
}
