/*
 * Keeps the current delay and the one before it as its state: schedule uses the current one and
 * prepares the next, and reset cancels the pending run and returns to the initial delay.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import { DEFAULT_INITIAL_RETRY_DELAY_MS, DEFAULT_MAX_RETRY_DELAY_MS, MAX_RETRY_DELAY_LIMIT_MS } from '../defaults';

export type RetryBackoffOptions = { initialRetryDelayMs?: number; maxRetryDelayMs?: number };

/** Runs retries after growing pauses: each is as long as the two before it together, up to a limit. */
export class RetryBackoff {
  private readonly timer = new TimeoutRequester();
  private readonly initialDelayMs: number;
  private readonly maxDelayMs: number;
  private previousDelayMs = 0;
  private delayMs: number;

  constructor({
    initialRetryDelayMs = DEFAULT_INITIAL_RETRY_DELAY_MS,
    maxRetryDelayMs = DEFAULT_MAX_RETRY_DELAY_MS,
  }: RetryBackoffOptions = {}) {
    // NaN fails both comparisons, so it is rejected along with 0 and negative numbers.
    if (![initialRetryDelayMs, maxRetryDelayMs].every((delay) => delay > 0 && delay <= MAX_RETRY_DELAY_LIMIT_MS))
      throw new RangeError(`Retry delays must be finite positive numbers not exceeding ${MAX_RETRY_DELAY_LIMIT_MS} ms`);
    this.initialDelayMs = initialRetryDelayMs;
    this.maxDelayMs = maxRetryDelayMs;
    this.delayMs = initialRetryDelayMs;
  }

  /** Replaces a pending run. */
  schedule(run: () => void): void {
    const { delayMs, previousDelayMs, maxDelayMs } = this;
    // From 100 with a maximum of 1000, the pauses are 100, 100, 200, 300, 500, 800, 1000 and then
    // stay at 1000.
    this.delayMs = Math.min(previousDelayMs + delayMs, maxDelayMs);
    this.previousDelayMs = delayMs;
    // The minimum matters here when the initial delay is above the maximum.
    this.timer.request(run, Math.min(delayMs, maxDelayMs));
  }

  reset(): void {
    this.timer.cancelRequest();
    this.previousDelayMs = 0;
    this.delayMs = this.initialDelayMs;
  }
}
