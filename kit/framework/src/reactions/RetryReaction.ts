import { TimeoutRequester } from '@pelora/timeout-requester';

import type { StoreContext } from '../contracts';
import { DEFAULT_MAX_RETRY_COUNT, DEFAULT_RETRY_INTERVAL_MS } from '../defaults';
import { StoreReaction } from './StoreReaction';

export type RetryReactionOptions = {
  /** Retries after the first attempt; 0 makes the first failure final. */
  maxRetryCount?: number;
  /** Milliseconds before each retry. */
  requestInterval?: number;
};

/** Base of reactions that try again at a fixed interval and give up after a number of retries. */
export abstract class RetryReaction<Context extends StoreContext = StoreContext> extends StoreReaction<Context> {
  private retryCounter = 0;
  private readonly maxRetryCount: number;
  private readonly requestInterval: number;
  private readonly timeoutRequester = new TimeoutRequester();

  constructor(
    context: Context,
    { maxRetryCount = DEFAULT_MAX_RETRY_COUNT, requestInterval = DEFAULT_RETRY_INTERVAL_MS }: RetryReactionOptions = {},
  ) {
    super(context);
    this.maxRetryCount = maxRetryCount;
    this.requestInterval = requestInterval;
  }

  protected hasMaxedRetryCounter(): boolean {
    return this.retryCounter >= this.maxRetryCount;
  }

  protected incrementRetryCounter(): void {
    this.retryCounter += 1;
  }

  protected resetRetryCounter(): void {
    this.retryCounter = 0;
  }

  /** Replaces a pending retry. */
  protected requestRetry(retry: () => void): void {
    this.timeoutRequester.request(retry, this.requestInterval);
  }

  protected cancelRetryRequest(): void {
    this.timeoutRequester.cancelRequest();
  }
}
