/*
 * Turns a stream of recovery requests into a limited number of renegotiations. `recover` either
 * opens a period and renegotiates, or leaves a mark when a period is running; the period's end
 * looks at that mark and opens another or stops. The period and the renegotiation are tracked
 * apart, because one may outlast the other.
 */
import { CancelableRequest, isCancelError } from '@pelora/async';
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { CallManager } from '../calls/callManager';
import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('MainStreamRecovery');

const DEFAULT_THROTTLE_RECOVERY_TIMEOUT = 4000;

/** Renegotiates the call's media to get the room's picture back: at once, and then no more than once in a period. */
export class MainStreamRecovery {
  private throttleRecoveryTimeout!: number;
  /** Runs from each renegotiation on. */
  private readonly period = new TimeoutRequester();
  /**
   * A flag and not a count: however many requests come within a period, they lead to one more
   * renegotiation.
   */
  private isWantedAgain = false;
  private readonly renegotiating: CancelableRequest<[], boolean>;

  constructor(
    callManager: Pick<CallManager, 'on' | 'renegotiate'>,
    throttleRecoveryTimeout = DEFAULT_THROTTLE_RECOVERY_TIMEOUT,
  ) {
    this.setThrottleRecoveryTimeout(throttleRecoveryTimeout);
    this.renegotiating = new CancelableRequest(() => callManager.renegotiate(), { moduleName: 'MainStreamRecovery' });
    callManager.on('ended', () => this.cancel());
  }

  /** Milliseconds. What still waited for its turn is dropped. */
  setThrottleRecoveryTimeout(period: number): void {
    if (!Number.isInteger(period) || period < 1) {
      throw new Error('throttleRecoveryTimeout should be a positive integer');
    }
    // Comes after the check, so a wrong value leaves the running period untouched. After a right
    // one the next `recover` acts at once.
    this.endPeriod();
    this.throttleRecoveryTimeout = period;
  }

  recover(): void {
    log('trying to recover main stream');
    if (this.period.requested) this.isWantedAgain = true;
    else this.beginPeriod();
  }

  cancel(): void {
    log('cancel recover main stream');
    this.endPeriod();
    // A renegotiation that is under way is given up as well, so that its outcome doesn't reach
    // into the next call.
    this.renegotiating.cancelRequest();
  }

  private beginPeriod(): void {
    // The mark is used up here. Left standing, it would open one period after another without a
    // new request.
    this.isWantedAgain = false;
    this.period.request(
      () => (this.isWantedAgain ? this.beginPeriod() : this.endPeriod()),
      this.throttleRecoveryTimeout,
    );
    // Started after the timer, so the period counts from the start of the renegotiation and not
    // from its end. `void` is enough because `renegotiate` catches its own errors.
    void this.renegotiate();
  }

  private endPeriod(): void {
    this.isWantedAgain = false;
    this.period.cancelRequest();
  }

  private async renegotiate(): Promise<void> {
    log('trying to renegotiate');
    // A period may end before a slow renegotiation does. This turn is then skipped and not made up
    // for later, unless `recover` is called again.
    if (this.renegotiating.requested) {
      log('previous renegotiate is not finished yet');
      return;
    }
    try {
      const isSent = await this.renegotiating.request();
      log(isSent ? 'renegotiate has successful' : 'renegotiate was not sent');
    } catch (error) {
      // A cancellation comes from `cancel` and is expected, so it isn't logged as a failure.
      if (!isCancelError(error)) log('failed to renegotiate main media stream', error);
    }
  }
}
