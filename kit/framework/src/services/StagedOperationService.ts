import { isCancelError } from '@pelora/async';

import type { StoreContext } from '../contracts';
import { StoreService } from './StoreService';

export type OperationContext = {
  operationId: number;
  /** False once a newer run has started or the service is gone. */
  hasCurrent(): boolean;
  /** Ends a stage early, by throwing the cancel error, when the run is no longer current. */
  checkCancellation(): void;
};

export type OperationOutcome<Applied> =
  | { status: 'cancelled' }
  /** `beforeApply` found nothing to apply. */
  | { status: 'skipped' }
  | { status: 'success'; value: Applied }
  | { status: 'failed'; error: unknown };

export type OperationStage = 'prepare' | 'apply';

/**
 * Runs one operation at a time through the stages prepare, before-apply and apply. A new run doesn't wait: the one before
 * it becomes stale and ends as "cancelled" at its next stage. `onError` and `onFinally` must not throw.
 */
export abstract class StagedOperationService<
  Context extends StoreContext,
  Input,
  Prepared,
  Value = Prepared,
  Applied = void,
> extends StoreService<Context> {
  private readonly operationRelevance = this.createOperationRelevance();

  /** Never rejects for a failed stage: how the run ended is its answer. */
  async runOperation(input: Input): Promise<OperationOutcome<Applied>> {
    if (this.isServiceDestroyed) return { status: 'cancelled' };
    const context = this.createContext();
    const run: { stage: OperationStage; prepared?: Prepared; appliedValue?: Applied } = { stage: 'prepare' };
    let outcome: OperationOutcome<Applied> = { status: 'cancelled' };
    try {
      outcome = await this.runStages(input, context, run);
    } catch (error) {
      if (context.hasCurrent() && !isCancelError(error)) {
        outcome = { status: 'failed', error };
        this.onError({ error, input, stage: run.stage, context });
      }
    } finally {
      this.onFinally({ input, prepared: run.prepared, appliedValue: run.appliedValue, outcome, context });
    }
    return outcome;
  }

  cancelOperation(): void {
    this.operationRelevance.cancelOperations();
  }

  override dispose(): void {
    this.destroy();
  }

  /** For subclasses: releases what the service holds. */
  protected override onDispose(): void {}

  protected abstract prepare(input: Input, context: OperationContext): Prepared | Promise<Prepared>;
  protected abstract beforeApply(prepared: Prepared, input: Input, context: OperationContext): Value | null | undefined;
  protected abstract apply(value: Value, input: Input, context: OperationContext): Applied | Promise<Applied>;

  protected onStart(_input: Input, _context: OperationContext): void {}
  protected onSuccess(_appliedValue: Applied, _input: Input, _context: OperationContext): void {}
  protected onError(_failure: {
    error: unknown;
    input: Input;
    stage: OperationStage;
    context: OperationContext;
  }): void {}
  protected onFinally(_result: {
    input: Input;
    prepared?: Prepared;
    appliedValue?: Applied;
    outcome: OperationOutcome<Applied>;
    context: OperationContext;
  }): void {}

  private async runStages(
    input: Input,
    context: OperationContext,
    run: { stage: OperationStage; prepared?: Prepared; appliedValue?: Applied },
  ): Promise<OperationOutcome<Applied>> {
    this.onStart(input, context);
    if (!context.hasCurrent()) return { status: 'cancelled' };
    const prepared = await this.prepare(input, context);
    run.prepared = prepared;
    if (!context.hasCurrent()) return { status: 'cancelled' };
    run.stage = 'apply';
    const value = this.beforeApply(prepared, input, context);
    if (!context.hasCurrent()) return { status: 'cancelled' };
    if (value == null) return { status: 'skipped' };
    const applied = await this.apply(value, input, context);
    run.appliedValue = applied;
    if (!context.hasCurrent()) return { status: 'cancelled' };
    this.onSuccess(applied, input, context);
    return { status: 'success', value: applied };
  }

  private createContext(): OperationContext {
    const relevance = this.operationRelevance;
    const operationId = relevance.startOperation();
    return {
      operationId,
      hasCurrent: () => !this.isServiceDestroyed && relevance.hasCurrent(operationId),
      // The end of the service cancels its operations, so their ids tell of both.
      checkCancellation: () => relevance.checkCancellation(operationId),
    };
  }
}
