/*
 * Turns each selection into a RequestOperation and keeps the newest as the current one, which
 * decides whose answers count. An update replaces it and calls onReset, then onStart, and then
 * makes the request. A failure plans a retry after a growing pause, and cancel or the next update
 * drops both the request and the planned retry.
 */
import type { AbortableRequest } from '@pelora/async';

import { RequestOperation } from './RequestOperation';
import { RetryBackoff, type RetryBackoffOptions } from './RetryBackoff';

export type SelectionRequestCallbacks<Selection, Value> = {
  hasCurrent(selection: Selection): boolean;
  request(selection: Selection, hasCurrent: () => boolean): AbortableRequest<Value>;
  onStart(selection: Selection): void;
  onSuccess(value: Value, selection: Selection): void;
  onRetry(error: unknown, selection: Selection): void;
  onReset(): void;
};

/** Requests the data of the newest selection, again and again after failures, until it has come or isn't wanted. */
export class SelectionRequestController<Selection, Value> {
  private readonly retry: RetryBackoff;
  private currentOperation?: RequestOperation;

  constructor(
    private readonly callbacks: SelectionRequestCallbacks<Selection, Value>,
    backoffOptions?: RetryBackoffOptions,
  ) {
    this.retry = new RetryBackoff(backoffOptions);
  }

  /** A missing selection resets and requests nothing. */
  update(selection: Selection | null | undefined): void {
    const previous = this.currentOperation;
    // The new operation becomes current before the old one is cancelled, so nothing that the abort
    // sets off can pass for current.
    const operation = this.createOperation(selection as Selection);
    this.retry.reset();
    previous?.cancel();
    // The hasCurrent callback is asked about a missing selection too, and onReset runs only if it
    // agrees.
    if (!operation.hasCurrent()) return;
    this.callbacks.onReset();
    if (selection == null) return;
    this.callbacks.onStart(selection);
    this.startOperation(operation, selection);
  }

  cancel(): void {
    const operation = this.currentOperation;
    this.currentOperation = undefined;
    this.retry.reset();
    operation?.cancel();
  }

  private createOperation(selection: Selection): RequestOperation {
    const operation: RequestOperation = new RequestOperation(
      () => this.currentOperation === operation && this.callbacks.hasCurrent(selection),
    );
    this.currentOperation = operation;
    return operation;
  }

  private startOperation(operation: RequestOperation, selection: Selection): void {
    operation.start<Value>({
      request: (hasCurrent) => this.callbacks.request(selection, hasCurrent),
      onSuccess: (value) => {
        this.retry.reset();
        this.callbacks.onSuccess(value, selection);
      },
      onError: (error) => {
        // A RequestOperation starts only once, so each retry needs a new one; onStart isn't called
        // again.
        this.retry.schedule(() => {
          if (operation.hasCurrent()) this.startOperation(this.createOperation(selection), selection);
        });
        // Called after the retry is planned, so a callback that cancels or updates also removes
        // the pending timer.
        this.callbacks.onRetry(error, selection);
      },
    });
  }
}
