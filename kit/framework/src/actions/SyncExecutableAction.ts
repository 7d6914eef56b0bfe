/*
 * Runs a whole action within the `execute` call: the check, `beforeRun`, `run` and the reports,
 * where the caller's callback comes before the action's own hook.
 */
import type { Callbacks, ExecutableAction, StoreContext } from '../contracts';
import { ActionBase } from './ActionBase';

/** An action that is done when `execute` returns. */
export abstract class SyncExecutableAction<Context extends StoreContext, Parameters = void, Result = void>
  extends ActionBase<Context, Parameters, Result>
  implements ExecutableAction<Parameters, Result>
{
  execute(parameters: Parameters, callbacks: Callbacks<Result> = {}): void {
    if (!this.canExecute(parameters)) {
      this.reportRefusal(callbacks);
      return;
    }
    this.beforeRun(parameters);
    try {
      // Reporting is inside the `try` too, so an `onSuccess` that throws also leads to `onError`.
      this.reportSuccess(this.run(parameters), callbacks);
    } catch (error) {
      this.reportError(error, callbacks);
    } finally {
      try {
        callbacks.onFinally?.();
      } finally {
        this.handleFinallyAction();
      }
    }
  }

  /** Nothing is ever pending. */
  cancel(): void {}

  protected handleFinallyAction(): void {}

  protected abstract run(parameters: Parameters): Result;
}
