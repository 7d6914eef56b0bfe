import { CANCEL_ERROR_ID, isCancelError, type AbortableRequest } from '@pelora/async';
import type { Callbacks, ExecutableAction } from '@pelora/framework';
import { deferred } from '@pelora/utils';

import type { InvokeDisposer } from '../lifecycle/invokeDisposer';

type Cleanup = () => unknown;

/** An action whose runs can be cancelled one by one. */
type OperationScopedAction<Parameters, Result> = {
  executeOperation(parameters: Parameters, callbacks: Callbacks<Result>): Cleanup;
};

/** Without a cause, the application itself gave the command up. */
function toCanceledError(cause?: unknown): Error {
  const error = new Error('Application SDK operation canceled', cause === undefined ? undefined : { cause });
  return Object.assign(error, { id: CANCEL_ERROR_ID });
}

function toCommandError(error: unknown): Error {
  if (isCancelError(error)) return toCanceledError(error);
  return error instanceof Error ? error : new Error('Application SDK command failed', { cause: error });
}

/** Runs stores' actions as promises while the application runs, and ends what is pending when it stops. */
export class CommandExecutor {
  private readonly pending = new Set<() => void>();
  private readonly cleanupTasks = new Set<Promise<void>>();
  private readonly failedCleanups = new Set<Cleanup>();
  private cleanupErrors: unknown[] = [];

  constructor(
    private readonly mayRun: () => boolean,
    private readonly invokeDisposer: InvokeDisposer,
  ) {}

  /** For an action whose single operations can be cancelled: an abort ends the work itself. */
  execute = <Parameters, Result>(
    action: OperationScopedAction<Parameters, Result>,
    parameters: Parameters,
  ): AbortableRequest<Result> => this.perform<Result>((callbacks) => action.executeOperation(parameters, callbacks));

  run = <Parameters, Result>(action: ExecutableAction<Parameters, Result>, parameters: Parameters): Promise<Result> =>
    this.perform<Result>((callbacks, cancel) => {
      action.execute(parameters, { ...callbacks, onCanceled: cancel });
    }).promise;

  /** Ends all that is pending. Returns what failed at it, and tries earlier failures again. */
  async dispose(): Promise<unknown[]> {
    const retries = [...this.failedCleanups];
    this.failedCleanups.clear();
    for (const cleanup of retries) this.clean(cleanup);
    for (const abort of this.pending) abort();
    while (this.cleanupTasks.size > 0) await Promise.all(this.cleanupTasks);
    const errors = this.cleanupErrors;
    this.cleanupErrors = [];
    return errors;
  }

  private perform<Result>(
    start: (callbacks: Callbacks<Result>, cancel: (error: unknown) => void) => Cleanup | void,
  ): AbortableRequest<Result> {
    if (!this.mayRun()) {
      return { promise: Promise.reject(new Error('Application SDK is not running')), abort: () => {} };
    }
    const { promise, resolve, reject } = deferred<Result>();
    let isSettled = false;
    let isAborted = false;
    let cleanup: Cleanup | void;

    const settle = (outcome: () => void) => {
      if (isSettled) return;
      isSettled = true;
      this.pending.delete(abort);
      outcome();
    };
    /** Nobody has to hear of a command that was given up. */
    const cancel = (cause?: unknown) => {
      promise.catch(() => {});
      reject(toCanceledError(cause));
    };
    const abort = () =>
      settle(() => {
        isAborted = true;
        cancel();
        if (cleanup) this.clean(cleanup);
      });
    /** What ends after the application stopped has come too late, well or not. */
    const report = (outcome: () => void) => (this.mayRun() ? settle(outcome) : abort());
    const fail = (error: unknown) =>
      report(() => (isCancelError(error) ? cancel(error) : reject(toCommandError(error))));

    this.pending.add(abort);
    try {
      cleanup = start(
        {
          onSuccess: (result) => report(() => resolve(result)),
          onError: fail,
          onValidationError: () => report(() => reject(new Error('CONCURRENT_ACTION_NOT_ALLOWED'))),
        },
        (error) => report(() => cancel(error)),
      );
      // Given up before it had returned the way to cancel it.
      if (isAborted && cleanup) this.clean(cleanup);
    } catch (error) {
      fail(error);
    }
    return { promise, abort };
  }

  private clean(cleanup: Cleanup): void {
    const task = this.runCleanup(cleanup).finally(() => this.cleanupTasks.delete(task));
    this.cleanupTasks.add(task);
  }

  private async runCleanup(cleanup: Cleanup): Promise<void> {
    try {
      await this.invokeDisposer(cleanup);
    } catch (error) {
      this.failedCleanups.add(cleanup);
      this.cleanupErrors.push(error);
    }
  }
}
