/** Counts the attempts to place one broken call again. */
export class CallReconnectAttemptsState {
  count = 0;
  isAttemptInProgress = false;

  constructor(
    private readonly onStatusChange: (isAttemptInProgress: boolean) => void,
    /** 0 is none. */
    readonly limit: number,
  ) {}

  /**
   * With a limit of 2 the answer is false at a count of 1 and true at 2.
   */
  hasLimitReached(): boolean {
    return this.limit !== 0 && this.count >= this.limit;
  }

  increment(): void {
    this.count += 1;
  }

  startAttempt(): void {
    this.setInProgress(true);
  }

  finishAttempt(): void {
    this.setInProgress(false);
  }

  reset(): void {
    this.count = 0;
    this.finishAttempt();
  }

  private setInProgress(isAttemptInProgress: boolean): void {
    // Only a change is told, so a reset while no attempt runs clears the count without a word to
    // the listener.
    if (this.isAttemptInProgress === isAttemptInProgress) return;
    this.isAttemptInProgress = isAttemptInProgress;
    this.onStatusChange(isAttemptInProgress);
  }
}
