import type { AbortableRequest } from '@pelora/async';

import { OperationRelevance } from './OperationRelevance';
import { createRequestNotActualError } from './requestNotActualError';

/**
 * Drops the answers of superseded requests: they reject with "Request is not actual". A new request doesn't abort the
 * one before it; who wants that calls `abort` first.
 */
export class RelevantRequester<Result> {
  private readonly relevance = new OperationRelevance();
  private abortCurrent?: () => void;

  constructor(private readonly serverRequest: () => AbortableRequest<Result>) {}

  async request(): Promise<Result> {
    const operationId = this.relevance.startOperation();
    const { promise, abort } = this.serverRequest();
    this.abortCurrent = abort;
    const result = await promise;
    if (!this.relevance.hasCurrent(operationId)) throw createRequestNotActualError();
    return result;
  }

  abort(): void {
    this.abortCurrent?.();
  }
}
