import type { CallEnd } from '../bus/callEvents';

/** "equal" keeps half of the pause, "full" none of it; the rest is left to chance. */
export type Jitter = 'none' | 'full' | 'equal';

/** Times are in ms. */
export type CallReconnectOptions = {
  /** 0 is no limit. */
  maxAttempts?: number;
  /** Pause before the first attempt; each further one is `backoffFactor` times as long, up to `maxBackoffMs`. */
  baseBackoffMs?: number;
  maxBackoffMs?: number;
  backoffFactor?: number;
  jitter?: Jitter;
  /** How long the connection may take to come back. */
  waitSignalingTimeoutMs?: number;
  isNetworkFailure?: (end: CallEnd) => boolean;
  /** Whether another attempt may follow this failure of one. */
  canRetryOnError?: (error: unknown) => boolean;
};

export function resolveCallReconnectOptions({
  maxAttempts = 5,
  baseBackoffMs = 1000,
  maxBackoffMs = 30_000,
  backoffFactor = 2,
  jitter = 'equal',
  waitSignalingTimeoutMs = 20_000,
  isNetworkFailure = hasNetworkFailed,
  canRetryOnError = () => true,
}: CallReconnectOptions): Required<CallReconnectOptions> {
  return {
    maxAttempts,
    baseBackoffMs,
    maxBackoffMs,
    backoffFactor,
    jitter,
    waitSignalingTimeoutMs,
    isNetworkFailure,
    canRetryOnError,
  };
}

const NETWORK_CAUSES: readonly CallEnd['cause'][] = ['Connection Error', 'Request Timeout', 'Address Incomplete'];

/** The call was broken off, and neither party meant to end it. */
function hasNetworkFailed({ originator, cause }: CallEnd): boolean {
  // Only this side ever notices that no media come any more.
  if (cause === 'RTP Timeout') return true;
  if (cause === 'Internal Error') return originator === 'system';
  return originator !== 'local' && NETWORK_CAUSES.includes(cause);
}

/** Pause before an attempt, of which the first is number 1. `chance` lies in [0, 1). */
export function computeBackoff(
  attempt: number,
  {
    baseBackoffMs,
    maxBackoffMs,
    backoffFactor,
    jitter,
  }: Pick<Required<CallReconnectOptions>, 'baseBackoffMs' | 'maxBackoffMs' | 'backoffFactor' | 'jitter'>,
  chance = Math.random(),
): number {
  const longest = Math.min(maxBackoffMs, baseBackoffMs * backoffFactor ** (Math.max(attempt, 1) - 1));
  if (jitter === 'none') return longest;
  return jitter === 'full' ? chance * longest : (longest + chance * longest) / 2;
}
