import { TimeoutRequester } from './timeoutRequester';

const CANCELED_ERROR = new Error('canceled');

/** Not the shared cancel error: whoever ignores cancellations tests for both. */
export function isDelayCanceledError(error: unknown): boolean {
  return error === CANCELED_ERROR;
}

/** One pause at a time: a newer `request` or a cancellation rejects the pending one with "canceled". */
export class DelayRequester {
  private readonly setTimeoutRequestInner = new TimeoutRequester();
  private rejectInner: ((error: Error) => void) | undefined;

  constructor(private readonly timeoutInner: number) {}

  request(ms: number = this.timeoutInner): Promise<void> {
    this.cancelRequest();
    return new Promise((resolve, reject) => {
      this.rejectInner = reject;
      this.setTimeoutRequestInner.request(resolve, ms);
    });
  }

  cancelRequest(): void {
    this.setTimeoutRequestInner.cancelRequest();
    this.rejectInner?.(CANCELED_ERROR);
  }
}
