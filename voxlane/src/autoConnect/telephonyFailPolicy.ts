/*
 * Counts failures in a row and turns the count into a level of alarm and a growing pause between
 * reconnect requests. The count and the end of the current pause last until `reset`, so it has to
 * be called after a success, or the next trouble starts at the old level.
 */
import type { EscalationLevel } from '../bus/autoConnectorEvents';

export type TelephonyFailPolicyOptions = {
  baseRetryDelayMs: number;
  maxRetryDelayMs: number;
  warningThreshold: number;
  criticalThreshold: number;
};

const DEFAULT_OPTIONS: TelephonyFailPolicyOptions = {
  baseRetryDelayMs: 1000,
  maxRetryDelayMs: 30_000,
  warningThreshold: 3,
  criticalThreshold: 5,
};

const RANKS: Record<EscalationLevel, number> = { none: 0, warning: 1, critical: 2 };

type Verdict = {
  failCount: number;
  escalationLevel: EscalationLevel;
  /** This failure has raised the level. */
  hasEscalated: boolean;
  shouldRequestReconnect: boolean;
  nextRetryDelayMs: number;
};

/** How worried to be about a server that doesn't answer, and how often to try a whole new series of attempts. */
export class TelephonyFailPolicy {
  private readonly options: TelephonyFailPolicyOptions;
  private failCount = 0;
  private escalationLevel: EscalationLevel = 'none';
  /**
   * On the scale of `performance.now()`; 0 means that no pause runs, so the next failure is due at
   * once.
   */
  private nextRetryAt = 0;

  constructor(options: Partial<TelephonyFailPolicyOptions> = {}) {
    this.options = { ...DEFAULT_OPTIONS, ...options };
  }

  registerFailure(): Verdict {
    const { baseRetryDelayMs, maxRetryDelayMs } = this.options;
    this.failCount += 1;
    const escalationLevel = this.findLevel();
    const hasEscalated = RANKS[escalationLevel] > RANKS[this.escalationLevel];
    this.escalationLevel = escalationLevel;

    const now = performance.now();
    const remaining = Math.max(this.nextRetryAt - now, 0);
    // A running pause is reported as what is left of it. Failures inside it still count: with the
    // defaults, failures at 0, 400 and 1000 ms give 1000, 600 and then 1000 * 2 ** 2 = 4000.
    const nextRetryDelayMs = remaining || Math.min(baseRetryDelayMs * 2 ** (this.failCount - 1), maxRetryDelayMs);
    if (remaining === 0) this.nextRetryAt = now + nextRetryDelayMs;
    return {
      failCount: this.failCount,
      escalationLevel,
      hasEscalated,
      shouldRequestReconnect: remaining === 0,
      nextRetryDelayMs,
    };
  }

  reset(): void {
    this.failCount = 0;
    this.escalationLevel = 'none';
    this.nextRetryAt = 0;
  }

  private findLevel(): EscalationLevel {
    // The higher level is asked first, since with the defaults a count of 5 has reached both
    // thresholds.
    if (this.failCount >= this.options.criticalThreshold) return 'critical';
    return this.failCount >= this.options.warningThreshold ? 'warning' : 'none';
  }
}
