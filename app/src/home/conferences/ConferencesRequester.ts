/*
 * Wraps an interval requester that asks for the conferences again and again, and logs each step
 * for debugging. Every answer or error passes through a private handler, which logs it and hands
 * it to the callback from the dependencies. Polling begins with start and lasts until stop.
 */
import { createDebugLogger } from '@pelora/features';
import { createGuardedIntervalRequester, type GuardedIntervalRequester } from '@pelora/timeout-requester';
import type { ConferencesByRole } from '@pelora/vcs-api';

type Dependencies = {
  hasIncreaseInterval: () => boolean;
  requestInterval: number;
  request: () => Promise<ConferencesByRole>;
  onSuccess: (result: ConferencesByRole) => void;
  onFail: (error: unknown) => void;
};

const debug = createDebugLogger('ConferencesRequester');

/** Polls the user's conferences, also after a failure. */
export class ConferencesRequester {
  private readonly requester: GuardedIntervalRequester<void, ConferencesByRole>;

  constructor(private readonly dependencies: Dependencies) {
    // The handlers have to stand after the spread, which also brings onSuccess and onFail: placed
    // before it, they would be overwritten and nothing would be logged.
    this.requester = createGuardedIntervalRequester({
      ...dependencies,
      whenPossibleRequest: () => Promise.resolve(),
      isDontStopOnFail: true,
      onSuccess: (result) => this.handleSuccessRequest(result),
      onFail: (error) => this.handleFailRequest(error),
    });
  }

  /** Fulfils when the first poll has ended. */
  start(): Promise<void> {
    debug('start');
    return this.requester.start().catch(debug.resolveDebugByMessage('start - error:'));
  }

  stop(): void {
    debug('stop');
    this.requester.stop();
  }

  restart(): Promise<void> {
    // Ends the current polling first, so that the new start does not meet a running one.
    this.stop();
    return this.start();
  }

  private handleSuccessRequest(result: ConferencesByRole): void {
    debug('handleSuccessRequest');
    this.dependencies.onSuccess(result);
  }

  private handleFailRequest(error: unknown): void {
    debug('handleFailRequest', error);
    this.dependencies.onFail(error);
  }
}
