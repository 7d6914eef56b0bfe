import type { AbortableRequest } from '@pelora/async';

import { createOperationCanceledError } from '../operations/operationCanceledError';

export type ConfirmationRequestOptions<Result> = {
  /** Fulfils when the user confirms, rejects when the user declines. */
  showConfirmation: () => Promise<unknown>;
  hideConfirmation: () => void;
  request: () => AbortableRequest<Result>;
};

/** Asks the user before it makes a request. A declined question rejects with the question's own rejection. */
export class ConfirmationRequest<Result> {
  private readonly showConfirmation: () => Promise<unknown>;
  private readonly request: () => AbortableRequest<Result>;
  /** Held while the question is on the screen. */
  private hideConfirmation: (() => void) | undefined;
  /** Held while the request runs. */
  private abortRequest: (() => void) | undefined;
  private isAborted = false;

  constructor({ showConfirmation, hideConfirmation, request }: ConfirmationRequestOptions<Result>) {
    this.showConfirmation = showConfirmation;
    this.hideConfirmation = hideConfirmation;
    this.request = request;
  }

  /** For one call only. */
  execute(): AbortableRequest<Result> {
    return { promise: this.perform(), abort: () => this.abort() };
  }

  abort(): void {
    this.isAborted = true;
    this.hideConfirmation?.();
    this.abortRequest?.();
  }

  private async perform(): Promise<Result> {
    try {
      await this.showConfirmation();
    } finally {
      this.hideConfirmation = undefined;
    }
    if (this.isAborted) throw createOperationCanceledError();
    const { promise, abort } = this.request();
    this.abortRequest = abort;
    try {
      return await promise;
    } finally {
      this.abortRequest = undefined;
    }
  }
}
