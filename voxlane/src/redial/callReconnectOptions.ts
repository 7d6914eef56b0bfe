import type { BackoffOptions } from '@pelora/timeout-requester';

import type { CallEnd } from '../bus/callEvents';
import { hasOtherSideLostCall } from '../calls/hangUp';
import type { SleepNews } from './sleepWatch';

/** Times are in ms. */
export type CallReconnectOptions = Partial<BackoffOptions> & {
  /** 0 is no limit. */
  maxAttempts?: number;
  /** How long the connection may take to come back. */
  waitSignalingTimeoutMs?: number;
  isNetworkFailure?: (end: CallEnd) => boolean;
  /** Whether another attempt may follow this failure of one. */
  canRetryOnError?: (error: unknown) => boolean;
  /** Without it, the clock alone tells of sleep. */
  sleepNews?: SleepNews;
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
}: CallReconnectOptions): Required<Omit<CallReconnectOptions, 'sleepNews'>> {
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
function hasNetworkFailed(end: CallEnd): boolean {
  const { originator, cause, disconnectCause } = end;
  // The server has its own reason to end the call, whatever else it says.
  if (disconnectCause) return false;
  // Whichever side is the first to notice that no media come any more.
  if (cause === 'RTP Timeout' || hasOtherSideLostCall(end)) return true;
  if (cause === 'Internal Error') return originator === 'system';
  return originator !== 'local' && NETWORK_CAUSES.includes(cause);
}
