/*
 * Keeps a counter that stops at its limit and a flag for a running attempt, and tells its listener
 * when the flag flips.
 */
import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('AutoConnectorManager: AttemptsState');

/** Counts the attempts of a series. Only the end of a connection begins a new count, not a success. */
export class AttemptsState {
  count = 0;
  isAttemptInProgress = false;

  constructor(
    private readonly onStatusChange: (status: { isInProgress: boolean }) => void,
    readonly limit = 30,
  ) {}

  hasLimitReached(): boolean {
    return this.count >= this.limit;
  }

  startAttempt(): void {
    this.logStep('startAttempt');
    this.setInProgress(true);
  }

  finishAttempt(): void {
    this.logStep('finishAttempt');
    this.setInProgress(false);
  }

  increment(): void {
    this.logStep('increment');
    // Stays at the limit: with 30, a further call leaves the count at 30.
    if (!this.hasLimitReached()) this.count += 1;
  }

  reset(): void {
    this.logStep('reset');
    this.count = 0;
    // Tells the listener only if an attempt was still in progress.
    this.finishAttempt();
  }

  private setInProgress(isInProgress: boolean): void {
    // Repeated starts or finishes stay silent, so listeners hear real changes only.
    if (this.isAttemptInProgress === isInProgress) return;
    this.isAttemptInProgress = isInProgress;
    this.onStatusChange({ isInProgress });
  }

  private logStep(name: string): void {
    log(name, { count: this.count, limit: this.limit });
  }
}
