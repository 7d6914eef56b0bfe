/*
 * Watches a value supplied by a subclass and runs the subclass's asynchronous apply for it. Each
 * change gets a new operation id, waits for the optional delay and a microtask, and is applied
 * only if its id is still current. The result goes to onSuccess or onError while it is current,
 * and to onFinally even when it is outdated. onRelease runs when the selection becomes empty or
 * the reaction stops.
 */
import { compareStructural, reaction } from 'mobx';

import { isCancelError } from '@pelora/async';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { StoreContext } from '../contracts';
import { StoreReaction } from './StoreReaction';

export type SelectionContext = {
  operationId: number;
  /** False once a newer selection came or the reaction stopped. */
  hasCurrent(): boolean;
  /** False only once the reaction stopped. */
  hasActive(): boolean;
  checkCancellation(): void;
};

export type SelectionResult<Selection, Value> = { selection: Selection; context: SelectionContext } & (
  { outcome: 'success'; value: Value } | { outcome: 'failed' | 'cancelled'; error: unknown }
);

export type SelectionReactionOptions = {
  /** Waits this long for the selection to settle. */
  delayMs?: number;
  /** Applies the selection found at the start too. */
  isImmediate?: boolean;
};

/** Applies each new selection, for instance the chosen camera, and drops what came of an older one. */
export abstract class SelectionReaction<
  Context extends StoreContext,
  Selection,
  Value = void,
> extends StoreReaction<Context> {
  private readonly operationRelevance = this.createOperationRelevance();
  private readonly delayMs: number | undefined;
  private readonly isImmediate: boolean;

  constructor(context: Context, { delayMs, isImmediate = false }: SelectionReactionOptions = {}) {
    super(context);
    this.delayMs = delayMs;
    this.isImmediate = isImmediate;
  }

  protected abstract getSelection(): Selection | null | undefined;
  protected abstract apply(selection: Selection, context: SelectionContext): Value | Promise<Value>;

  protected onSuccess(_value: Value, _selection: Selection, _context: SelectionContext): void {}
  protected onError(_failure: { error: unknown; selection: Selection; context: SelectionContext }): void {}
  protected onFinally(_result: SelectionResult<Selection, Value>): void {}
  /** Nothing is selected any more, or the reaction stops. */
  protected onRelease(_selection: Selection): void {}

  protected run(): () => void {
    const delay = new TimeoutRequester();
    // Wrapped in an object so that a selection such as 0 or false still counts as one to release.
    let current: { selection: Selection } | undefined;

    const release = () => {
      const released = current;
      current = undefined;
      if (released) this.onRelease(released.selection);
    };
    const handleSelection = (selection: Selection | null | undefined) => {
      // Started for an empty selection too, which makes work still running for the previous one
      // outdated.
      const operationId = this.operationRelevance.startOperation();
      delay.cancelRequest();
      if (selection == null) {
        release();
        return;
      }
      // Moving from one selection straight to another only replaces this value; onRelease later
      // hears of the latest one alone.
      current = { selection };
      // The microtask lets apply run after the MobX reaction has finished, and of several changes
      // made before it only the last passes the check in applySelection.
      const schedule = () => queueMicrotask(() => void this.applySelection(selection, operationId));
      if (this.delayMs === undefined) schedule();
      else delay.request(schedule, this.delayMs);
    };
    // The comparison is structural: a new object with equal content isn't a new selection.
    const stopWatching = reaction(() => this.getSelection(), handleSelection, {
      equals: compareStructural,
      fireImmediately: this.isImmediate,
    });
    return () => {
      stopWatching();
      delay.cancelRequest();
      release();
    };
  }

  private async applySelection(selection: Selection, operationId: number): Promise<void> {
    const relevance = this.operationRelevance;
    if (!relevance.hasCurrent(operationId)) return;
    const context: SelectionContext = {
      operationId,
      hasCurrent: () => relevance.hasCurrent(operationId),
      hasActive: () => relevance.hasActive(operationId),
      checkCancellation: () => relevance.checkCancellation(operationId),
    };
    try {
      // onFinally also gets the results of outdated selections whose apply had begun. What it
      // throws goes to debug, since nobody awaits this promise.
      this.onFinally(await this.applyInContext(selection, context));
    } catch (error) {
      this.debug('error', error);
    }
  }

  private async applyInContext(
    selection: Selection,
    context: SelectionContext,
  ): Promise<SelectionResult<Selection, Value>> {
    try {
      const value = await this.apply(selection, context);
      // An error thrown by onSuccess lands in the catch below, so the selection then counts as
      // failed.
      if (context.hasCurrent()) this.onSuccess(value, selection, context);
      return { selection, context, outcome: 'success', value };
    } catch (error) {
      const outcome = isCancelError(error) ? 'cancelled' : 'failed';
      // Cancellations and the failures of outdated selections skip onError and show up only in the
      // result.
      if (outcome === 'failed' && context.hasCurrent()) this.reportError({ error, selection, context });
      return { selection, context, outcome, error };
    }
  }

  /**
   * A throwing onError is caught here so that onFinally still gets the original error.
   */
  private reportError(failure: { error: unknown; selection: Selection; context: SelectionContext }): void {
    try {
      this.onError(failure);
    } catch (error) {
      this.debug('error', error);
    }
  }
}
