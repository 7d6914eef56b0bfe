/** "equal" keeps half of the pause, "full" none of it; the rest is left to chance. */
export type Jitter = 'none' | 'full' | 'equal';

export type BackoffOptions = {
  /** Pause before the first attempt; each further one is `backoffFactor` times as long, up to `maxBackoffMs`. */
  baseBackoffMs: number;
  maxBackoffMs: number;
  backoffFactor: number;
  jitter: Jitter;
};

/** Pause before an attempt, of which the first is number 1. `chance` lies in [0, 1). */
export function computeBackoff(
  attempt: number,
  { baseBackoffMs, maxBackoffMs, backoffFactor, jitter }: BackoffOptions,
  chance = Math.random(),
): number {
  const longest = Math.min(maxBackoffMs, baseBackoffMs * backoffFactor ** (Math.max(attempt, 1) - 1));
  if (jitter === 'none') return longest;
  return jitter === 'full' ? chance * longest : (longest + chance * longest) / 2;
}
