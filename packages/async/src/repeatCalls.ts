import { createCancelableDelay, type CancelableDelay } from './delay';

export type RepeatCallsOptions<Result> = {
  /** Makes no more than so many calls. None allowed fails at once. */
  callLimit?: number;
  /** Pause in ms from the end of a call to the next one. */
  delay?: number;
  /** Whether a result ends the calls. By default any does, unless `isComplete` is given. */
  isFinalResult?: (result: Result) => boolean;
  /** Whether another call may follow a failed one. By default a failure ends the calls. */
  canRepeatAfter?: (error: unknown) => boolean;
};

type WithGoal = {
  /** A goal seen from outside the calls: asked before the first call, after each one and after each pause. */
  isComplete: () => boolean;
};

export type RepeatedCalls<Result> = Promise<Result> & {
  /** Rejects at once. A call under way is not interrupted, but its outcome is dropped. */
  cancel(): void;
  /** Makes no further call: one under way may still end the calls with its outcome; otherwise they count as cancelled. */
  stop(): void;
};

/** Why repeated calls ended without a final outcome. `lastResult` is the last call's result, or its failure. */
export class RepeatedCallsError extends Error {
  private constructor(
    readonly id: 'ERROR_CALLS_CANCELED' | 'ERROR_CALL_LIMIT',
    message: string,
    readonly lastResult: unknown,
  ) {
    super(message);
  }
  static canceled = (lastResult: unknown) => new RepeatedCallsError('ERROR_CALLS_CANCELED', 'canceled', lastResult);
  static limitReached = (callLimit: number, lastResult: unknown) =>
    new RepeatedCallsError('ERROR_CALL_LIMIT', `call limit (${callLimit}) is reached`, lastResult);
}

/** Another error than the cancel error of a request: whoever ignores cancellations tests for both. */
export function isRepeatCanceledError(error: unknown): boolean {
  return error instanceof RepeatedCallsError && error.id === 'ERROR_CALLS_CANCELED';
}

export function isCallLimitError(error: unknown): error is RepeatedCallsError {
  return error instanceof RepeatedCallsError && error.id === 'ERROR_CALL_LIMIT';
}

/**
 * Calls at once, then again after each pause until a call's outcome is final or the goal is reached. With a goal, the
 * result is that of the last successful call, if there was one. The limit error comes one pause after the last call.
 */
export function repeatCalls<Result>(
  call: () => Result | Promise<Result>,
  options: RepeatCallsOptions<Result> & WithGoal,
): RepeatedCalls<Result | undefined>;
export function repeatCalls<Result>(
  call: () => Result | Promise<Result>,
  options?: RepeatCallsOptions<Result>,
): RepeatedCalls<Result>;
export function repeatCalls<Result>(
  call: () => Result | Promise<Result>,
  options: RepeatCallsOptions<Result> & Partial<WithGoal> = {},
): RepeatedCalls<Result | undefined> {
  const {
    callLimit = Infinity,
    delay = 300,
    isComplete = () => false,
    isFinalResult = () => options.isComplete === undefined,
    canRepeatAfter = () => false,
  } = options;
  let isStopped = false;
  let isCanceled = false;
  let pause: CancelableDelay | undefined;
  let lastResult: unknown;

  async function run(): Promise<Result | undefined> {
    let result: Result | undefined;
    for (let calls = 0; ; calls += 1) {
      if (isComplete()) return result;
      if (calls >= callLimit) throw RepeatedCallsError.limitReached(callLimit, lastResult);
      const outcome = await settle(call);
      if (isCanceled) break;
      if (outcome.status === 'fulfilled') {
        result = outcome.value;
        lastResult = result;
        if (isFinalResult(result)) return result;
      } else {
        lastResult = outcome.reason;
        if (!canRepeatAfter(lastResult)) throw lastResult;
      }
      if (isComplete()) return result;
      if (isStopped) break;
      pause = createCancelableDelay(delay);
      await pause.catch(() => {});
      if (isStopped) break;
    }
    throw RepeatedCallsError.canceled(lastResult);
  }

  let cancel = () => {};
  const stop = () => {
    isStopped = true;
    pause?.cancel();
  };
  const promise = new Promise<Result | undefined>((resolve, reject) => {
    cancel = () => {
      isCanceled = true;
      stop();
      reject(RepeatedCallsError.canceled(lastResult));
    };
    run().then(resolve, reject);
  });
  return Object.assign(promise, { cancel, stop });
}

async function settle<Result>(call: () => Result | Promise<Result>): Promise<PromiseSettledResult<Result>> {
  try {
    return { status: 'fulfilled', value: await call() };
  } catch (reason) {
    return { status: 'rejected', reason };
  }
}
