/*
 * Watches a selection through a MobX reaction and passes structurally new values to a request
 * controller, which calls back into the subclass hooks for requests, results, failures and resets.
 * Every run has a token of its own, shared by the watcher, the controller's check for currency and
 * the end of the run. Ending a run stops the watcher before it cancels the controller.
 */
import type { AbortableRequest } from '@pelora/async';
import { compareStructural, reaction } from 'mobx';

import type { StoreContext } from '../contracts';
import type { RetryBackoffOptions } from './RetryBackoff';
import { SelectionRequestController } from './SelectionRequestController';
import { StoreReaction } from './StoreReaction';

/** Keeps the data of whatever is selected: each new selection is requested, with growing pauses after failures. */
export abstract class SelectionSyncReaction<
  Context extends StoreContext,
  Selection,
  Value,
> extends StoreReaction<Context> {
  private readonly requestController: SelectionRequestController<Selection, Value>;
  private currentRunToken?: symbol;

  constructor(context: Context, options?: RetryBackoffOptions) {
    super(context);
    this.requestController = new SelectionRequestController<Selection, Value>(
      {
        // Reads the selection afresh instead of relying on the watcher, and is false once the run
        // has ended.
        hasCurrent: (selection) =>
          this.currentRunToken !== undefined && compareStructural(this.getSelection(), selection),
        request: (selection, hasCurrent) => this.request(selection, hasCurrent),
        onStart: (selection) => this.onStart(selection),
        onSuccess: (value, selection) => this.onSuccess(value, selection),
        onRetry: (error, selection) => this.onRetry(error, selection),
        onReset: () => this.onReset(),
      },
      options,
    );
  }

  protected abstract getSelection(): Selection | null | undefined;
  protected abstract request(selection: Selection, hasCurrent: () => boolean): AbortableRequest<Value>;
  protected abstract onSuccess(value: Value, selection: Selection): void;

  protected onStart(_selection: Selection): void {}
  protected onRetry(_error: unknown, _selection: Selection): void {}
  /** What an older selection has left is to be cleared. */
  protected onReset(): void {}

  protected run(): () => void {
    const runToken = Symbol('run');
    // Set before the watcher exists, because fireImmediately calls the effect right away and the
    // effect ignores a run whose token isn't current.
    this.currentRunToken = runToken;
    const stopWatching = reaction(
      () => this.getSelection(),
      (selection) => {
        if (this.currentRunToken === runToken) this.requestController.update(selection);
      },
      { equals: compareStructural, fireImmediately: true },
    );
    return () => {
      stopWatching();
      this.finishRun(runToken);
    };
  }

  private finishRun(runToken: symbol): void {
    if (this.currentRunToken !== runToken) return;
    this.currentRunToken = undefined;
    this.requestController.cancel();
    // Cancelling may have led to a new start; its token is then in place, and a reset here would
    // clear what the new run has begun.
    if (this.currentRunToken === undefined) this.onReset();
  }
}
