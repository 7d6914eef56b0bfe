/** Why the connection is to be made anew, and how urgent that is. */
const RECONNECT_REASON_PRIORITY = {
  start: 0,
  'telephony-disconnected': 1,
  'telephony-check-failed': 1,
  'periodic-ping-failed': 2,
  'registration-failed-out-of-call': 3,
  'manual-restart': 4,
  'network-online': 4,
  'network-change': 4,
} as const;

export type ReconnectReason = keyof typeof RECONNECT_REASON_PRIORITY;

type Verdict = {
  shouldRequest: boolean;
  /** Grows with each accepted request. */
  generation: number;
  currentPriority: number;
  coalescedBy?: ReconnectReason;
  coalescedByPriority?: number;
};

/**
 * One trouble has many signs: a request that follows an accepted one at once is dropped, unless its reason ranks higher.
 */
export class ReconnectCoalescer {
  private generation = 0;
  private accepted: { reason: ReconnectReason; time: number } | undefined;

  constructor(private readonly coalescingWindow = 250) {}

  register(reason: ReconnectReason): Verdict {
    // Not the time of day: a clock that is set back would drop requests until it has caught up.
    const time = performance.now();
    const currentPriority = RECONNECT_REASON_PRIORITY[reason];
    if (this.accepted && time - this.accepted.time < this.coalescingWindow) {
      const coalescedBy = this.accepted.reason;
      const coalescedByPriority = RECONNECT_REASON_PRIORITY[coalescedBy];
      if (currentPriority <= coalescedByPriority) {
        return { shouldRequest: false, generation: this.generation, currentPriority, coalescedBy, coalescedByPriority };
      }
    }
    this.generation += 1;
    this.accepted = { reason, time };
    return { shouldRequest: true, generation: this.generation, currentPriority };
  }

  reset(): void {
    this.accepted = undefined;
  }
}
