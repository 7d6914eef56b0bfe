import { TimeoutRequester } from '@pelora/timeout-requester';

const MINUTE = 60_000;

/** Whoever was cut off for longer has turned to something else. */
const LONGEST_REDIAL = 5 * MINUTE;

/** A call that breaks sooner is still the broken one, though the server has taken it. */
const LASTING_CALL = MINUTE;

/** How long a broken call is placed again, however many attempts there were, if any. Stands still while the computer sleeps. */
export class RedialClock {
  hasExpired = false;
  private readonly limit = new TimeoutRequester();
  private readonly recovery = new TimeoutRequester();

  constructor(private readonly onExpired: () => void) {}

  handleBroken(): void {
    this.recovery.cancelRequest();
    if (this.limit.requested) return;
    this.limit.request(() => {
      this.hasExpired = true;
      this.onExpired();
    }, LONGEST_REDIAL);
  }

  handleUp(): void {
    this.recovery.request(() => this.stop(), LASTING_CALL);
  }

  stop(): void {
    this.limit.cancelRequest();
    this.recovery.cancelRequest();
    this.hasExpired = false;
  }
}
