import type { Callbacks, ExecutableAction, StoreContext } from '../contracts';
import { AbortableActionBase } from './AbortableActionBase';

/**
 * An action whose runs may overlap: each of them reports, an aborted one as a failure. `cancel` aborts the newest run
 * only.
 */
export abstract class AsyncExecutableAction<Context extends StoreContext, Parameters = void, Result = void>
  extends AbortableActionBase<Context, Parameters, Result>
  implements ExecutableAction<Parameters, Result>
{
  execute(parameters: Parameters, callbacks: Callbacks<Result> = {}): void {
    if (this.canExecute(parameters)) void this.follow(this.startRun(parameters), callbacks);
    else this.reportRefusal(callbacks);
  }

  protected handleFinallyAction(): void {}

  private async follow(promise: Promise<Result>, callbacks: Callbacks<Result>): Promise<void> {
    try {
      this.reportSuccess(await promise, callbacks);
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
}
