/*
 * Turns plain functions of the context and parameters into the action factories that the store
 * takes. Both kinds run their work inside a MobX action, so observers see its synchronous changes
 * as one. They differ in when they are done: the first on return, the second when its promise
 * settles, with a `cancel` that can carry an argument.
 */
import { runInAction } from 'mobx';

import { actionOf, AsyncExecutableAction, type ExecutableAction } from '@pelora/framework';

import type { MediaContext } from './context';

/**
 * Keeps each action's own type when a group of factories is described by its results.
 */
export type ActionFactories<Actions> = { [Name in keyof Actions]: (context: MediaContext) => Actions[Name] };

type Run<Parameters, Result> = (context: MediaContext, parameters: Parameters) => Result;

/** An action that is done when `execute` returns. Whoever watches the store sees all its changes at once. */
export function syncAction<Parameters = void>(
  run: Run<Parameters, void>,
  { canRun }: { canRun?: (context: MediaContext) => boolean } = {},
) {
  return actionOf<MediaContext, Parameters>(
    (context, parameters) => runInAction(() => run(context, parameters)),
    canRun,
  );
}

/** An action that ends later. Its `cancel` hands its own argument to `onCancel`, and otherwise does nothing. */
export function asyncAction<Parameters = void, Result = void, Cancellation = never>(
  run: Run<Parameters, Result | Promise<Result>>,
  { onCancel }: { onCancel?: Run<Cancellation | undefined, void> } = {},
) {
  return (
    context: MediaContext,
  ): ExecutableAction<Parameters, Result> & { cancel(cancellation?: Cancellation): void } =>
    new AsyncMediaAction(context, run, onCancel);
}

class AsyncMediaAction<Parameters, Result, Cancellation> extends AsyncExecutableAction<
  MediaContext,
  Parameters,
  Result
> {
  constructor(
    private readonly context: MediaContext,
    private readonly work: Run<Parameters, Result | Promise<Result>>,
    private readonly cancelWork: Run<Cancellation | undefined, void> | undefined,
  ) {
    super(context);
  }

  override cancel(cancellation?: Cancellation): void {
    // The base class cancels first, so `onCancel` runs after that and can set the state last.
    super.cancel();
    this.cancelWork?.(this.context, cancellation);
  }

  protected run(parameters: Parameters) {
    // `runInAction` covers the work only up to its first `await`; later changes need an action of
    // their own. `Promise.resolve` lets the work return a plain value. `abort` is empty, so work
    // that has begun is not interrupted from here.
    return { promise: Promise.resolve(runInAction(() => this.work(this.context, parameters))), abort: () => {} };
  }
}
