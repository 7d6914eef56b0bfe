import { createOperationCanceledError } from './operationCanceledError';

/**
 * Tells current work from superseded and cancelled work by counting. After each `await`, work asks whether its id still
 * counts: `hasCurrent` is true for the newest operation only, `hasActive` for all that nobody cancelled.
 */
export class OperationRelevance {
  private currentOperationId = 0;
  private lastCanceledOperationId = -1;

  startOperation(): number {
    this.currentOperationId += 1;
    return this.currentOperationId;
  }

  getCurrentOperationId(): number {
    return this.currentOperationId;
  }

  hasCurrent(operationId: number): boolean {
    return operationId === this.currentOperationId;
  }

  hasActive(operationId: number): boolean {
    return operationId > this.lastCanceledOperationId;
  }

  /** Ends the caller's work with the cancel error when something newer took its place. */
  checkCancellation(operationId: number): void {
    if (!this.hasCurrent(operationId)) throw createOperationCanceledError();
  }

  cancelOperations(): void {
    this.lastCanceledOperationId = this.currentOperationId;
    this.currentOperationId += 1;
  }
}
