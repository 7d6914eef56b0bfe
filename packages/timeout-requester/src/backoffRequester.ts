import { computeBackoff } from './backoff';
import { TimeoutRequester } from './timeoutRequester';

/**
 * Keeps at most one pending timeout, and each may last twice as long as the one before. How long is left to chance: what
 * has struck this client may have struck all of them at once, and they are not to come back together.
 */
export class BackoffRequester {
  private readonly timeout = new TimeoutRequester();
  private attempt = 0;

  /** In ms, the most that the first timeout lasts, and any. */
  constructor(
    private readonly baseBackoffMs: number,
    private readonly maxBackoffMs: number,
  ) {}

  request(run: () => void): void {
    const { baseBackoffMs, maxBackoffMs } = this;
    this.attempt += 1;
    this.timeout.request(
      run,
      computeBackoff(this.attempt, { baseBackoffMs, maxBackoffMs, backoffFactor: 2, jitter: 'equal' }),
    );
  }

  cancelRequest(): void {
    this.timeout.cancelRequest();
  }

  /** After a success: the next timeout is a first one again. */
  reset(): void {
    this.cancelRequest();
    this.attempt = 0;
  }
}
