import type { AbortableRequest } from '@pelora/async';

export type RequestHandlers<Value> = {
  /** `hasCurrent` tells the request's own steps whether it is still wanted. */
  request(hasCurrent: () => boolean): AbortableRequest<Value>;
  onSuccess(value: Value): void;
  onError(error: unknown): void;
};

/** One request, made at most once. Once it is cancelled or its owner has moved on, nobody hears of it any more. */
export class RequestOperation {
  private state: 'idle' | 'started' | 'cancelled' = 'idle';
  private request?: AbortableRequest<unknown>;

  constructor(private readonly hasCurrentRequest: () => boolean) {}

  readonly hasCurrent = (): boolean => this.state !== 'cancelled' && this.hasCurrentRequest();

  start<Value>(handlers: RequestHandlers<Value>): void {
    if (this.state !== 'idle') return;
    this.state = 'started';
    void this.perform(handlers);
  }

  cancel(): void {
    this.state = 'cancelled';
    this.request?.abort();
  }

  private async perform<Value>({ request, onSuccess, onError }: RequestHandlers<Value>): Promise<void> {
    // A burst of changes ends in one request for the last of them.
    await Promise.resolve();
    if (!this.hasCurrent()) return;
    let value: Value;
    try {
      const running = request(this.hasCurrent);
      if (this.hasCurrent()) this.request = running;
      else running.abort();
      value = await running.promise;
    } catch (error) {
      this.request = undefined;
      if (this.hasCurrent()) onError(error);
      return;
    }
    this.request = undefined;
    if (this.hasCurrent()) onSuccess(value);
  }
}
