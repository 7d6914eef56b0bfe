import { CancelableRequest, isCancelError } from '@pelora/async';

import { TimeoutRequester } from './timeoutRequester';

export type IntervalRequesterOptions<Parameters, Result> = {
  request: (params: Parameters) => Promise<Result>;
  /** Milliseconds from the end of one request to the start of the next. */
  requestInterval: number;
  /** While it returns true, the interval is three times as long. */
  hasIncreaseInterval?: () => boolean;
  /** Goes on after a failure by itself; otherwise only when a fail callback calls `retry`. */
  isDontStopOnFail?: boolean;
  onSuccess?: (result: Result) => void;
  onFail?: (error: unknown, retry: () => void) => void;
  onBeforeStart?: () => void;
  onStop?: () => void;
};

export type GuardedIntervalRequesterOptions<Parameters, Result> = IntervalRequesterOptions<Parameters, Result> & {
  /**
   * Asked before each request: fulfils when it may be made now. A rejection counts as a failed request, unless it is
   * `NOT_STARTED_ERROR` or a cancellation.
   */
  whenPossibleRequest: () => Promise<unknown>;
};

/** The callbacks of one start; they run before those of the options. */
export type StartCallbacks<Result> = {
  onSuccessRequest?: (result: Result) => void;
  onFailRequest?: (error: unknown, retry: () => void) => void;
};

type Requester<Parameters, Result, Started> = {
  /** Requests at once and then goes on. Called again, it starts anew with the new `params`. */
  start(params: Parameters, callbacks?: StartCallbacks<Result>): Started;
  stop(): void;
  /** Cancels the request in flight and the next one, but leaves the requester started. */
  cancelRequestRequestByTimeout(): void;
};

export type IntervalRequester<Parameters, Result> = Requester<Parameters, Result, void>;

/** `start` gives the end of the first request and its callbacks, and rejects only when a fail callback throws. */
export type GuardedIntervalRequester<Parameters, Result> = Requester<Parameters, Result, Promise<void>>;

export const NOT_STARTED_ERROR = new Error('not started');

export function isNotStartedError(error: unknown): boolean {
  return error === NOT_STARTED_ERROR;
}

/** Repeats a request, one at a time. Cancelling is no failure: a cancelled request calls nobody and schedules nothing. */
export function createIntervalRequester<Parameters = void, Result = unknown>(
  options: IntervalRequesterOptions<Parameters, Result>,
): IntervalRequester<Parameters, Result> {
  const requester = createRequester(options);
  return { ...requester, start: (params, callbacks) => void requester.start(params, callbacks) };
}

/** An interval requester that first waits, each time, until a request is possible. */
export function createGuardedIntervalRequester<Parameters = void, Result = unknown>(
  options: GuardedIntervalRequesterOptions<Parameters, Result>,
): GuardedIntervalRequester<Parameters, Result> {
  return createRequester(options, options.whenPossibleRequest);
}

function createRequester<Parameters, Result>(
  options: IntervalRequesterOptions<Parameters, Result>,
  whenPossibleRequest?: () => Promise<unknown>,
): GuardedIntervalRequester<Parameters, Result> {
  const gate = whenPossibleRequest && new CancelableRequest(whenPossibleRequest);
  const requester = new CancelableRequest(options.request);
  const nextCycle = new TimeoutRequester();
  let isStarted = false;
  /** Grows with each cycle and each cancellation, so that what belongs to an older cycle falls silent. */
  let currentCycle = 0;

  function cancel() {
    currentCycle += 1;
    gate?.cancelRequest();
    requester.cancelRequest();
    nextCycle.cancelRequest();
  }

  async function runCycle(params: Parameters, callbacks: StartCallbacks<Result>) {
    cancel();
    if (!isStarted) return;
    const cycle = currentCycle;
    const isCurrent = () => cycle === currentCycle;
    const scheduleNext = () => {
      if (!isCurrent()) return;
      const interval = options.requestInterval * (options.hasIncreaseInterval?.() ? 3 : 1);
      nextCycle.request(() => void runCycle(params, callbacks), interval);
    };

    let isAnswered = false;
    try {
      if (gate) await gate.request();
      if (!isCurrent()) return;
      const result = await requester.request(params);
      if (!isCurrent()) return;
      isAnswered = true;
      callbacks.onSuccessRequest?.(result);
      options.onSuccess?.(result);
      scheduleNext();
    } catch (error) {
      // A callback that stopped the requester and then failed still has a failure to report.
      if (!isAnswered && !isCurrent()) return;
      if (isCancelError(error) || isNotStartedError(error)) return;
      callbacks.onFailRequest?.(error, scheduleNext);
      options.onFail?.(error, scheduleNext);
      if (options.isDontStopOnFail) scheduleNext();
    }
  }

  return {
    start(params, callbacks = {}) {
      isStarted = true;
      options.onBeforeStart?.();
      return runCycle(params, callbacks);
    },
    stop() {
      isStarted = false;
      options.onStop?.();
      cancel();
    },
    cancelRequestRequestByTimeout: cancel,
  };
}
