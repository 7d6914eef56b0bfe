import type { AbortableRequest } from '@pelora/async';

import type { StoreContext } from '../contracts';
import { ActionBase } from './ActionBase';

type Run<Parameters, Result> = (parameters: Parameters) => AbortableRequest<Result>;

/** What asynchronous actions share: starting a run and aborting the newest one. */
export abstract class AbortableActionBase<Context extends StoreContext, Parameters, Result> extends ActionBase<
  Context,
  Parameters,
  Result
> {
  private abortPromise?: () => void;
  private currentRunToken?: symbol;

  /** Makes a `run` of a plain function. Its abort does nothing: the function's work can't be stopped. */
  static resolveAsyncAction<Parameters, Result>(
    work: (parameters: Parameters) => Result | Promise<Result>,
  ): Run<Parameters, Result> {
    return (parameters) => ({ promise: Promise.resolve(work(parameters)), abort: () => {} });
  }

  /** The same for a function without parameters. It is called a microtask later, so that its throw is a rejection. */
  static resolveAsyncActionNoParams<Result>(work: () => Result | Promise<Result>): Run<void, Result> {
    return () => ({ promise: Promise.resolve().then(() => work()), abort: () => {} });
  }

  cancel(): void {
    this.cancelOperations();
    try {
      this.abortPromise?.();
    } finally {
      this.onCancel();
    }
  }

  protected startRun(parameters: Parameters): Promise<Result> {
    const runToken = Symbol('run');
    this.currentRunToken = runToken;
    this.beforeRun(parameters);
    const { promise, abort } = this.run(parameters);
    // Either of the two may have started a newer run, whose abort must stay.
    if (this.currentRunToken === runToken) this.abortPromise = abort;
    return promise;
  }

  protected onCancel(): void {}

  protected abstract run(parameters: Parameters): AbortableRequest<Result>;
}
