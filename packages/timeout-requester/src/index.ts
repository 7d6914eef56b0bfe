export { createCancelableDelay } from '@pelora/async';

export { type BackoffOptions, computeBackoff, type Jitter } from './backoff';
export { BackoffRequester } from './backoffRequester';
export { DelayRequester, isDelayCanceledError } from './delayRequester';
export {
  createGuardedIntervalRequester,
  createIntervalRequester,
  isNotStartedError,
  NOT_STARTED_ERROR,
  type GuardedIntervalRequester,
  type GuardedIntervalRequesterOptions,
  type IntervalRequester,
  type IntervalRequesterOptions,
  type StartCallbacks,
} from './intervalRequester';
export { TimeoutRequester } from './timeoutRequester';
