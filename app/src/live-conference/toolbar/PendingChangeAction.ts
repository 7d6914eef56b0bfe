/*
 * Turns a set of callbacks into an executable action: begin runs before the request, then succeed
 * or fail runs with the outcome, unless the run was cancelled.
 */
import type { AbortableRequest } from '@pelora/async';
import { AsyncExecutableAction } from '@pelora/framework';

type Change = {
  /**
   * When left out, the change is allowed.
   */
  isAllowed?: () => boolean;
  begin: () => void;
  request: () => AbortableRequest<unknown>;
  succeed: () => void;
  fail: (error: unknown) => void;
};

/** Asks the server for a change, which shows as pending until the answer is there. A cancelled run changes nothing. */
export class PendingChangeAction extends AsyncExecutableAction<object, void, unknown> {
  /**
   * Read by both outcome handlers, and cleared before a run so that an earlier cancel doesn't
   * silence the next one.
   */
  private isCanceled = false;

  constructor(private readonly change: Change) {
    super({});
  }

  override canExecute(): boolean {
    return this.change.isAllowed?.() ?? true;
  }

  protected override beforeRun(): void {
    this.isCanceled = false;
    this.change.begin();
  }

  protected run(): AbortableRequest<unknown> {
    return this.change.request();
  }

  protected override onCancel(): void {
    this.isCanceled = true;
  }

  protected override handleSuccessAction(): void {
    if (!this.isCanceled) this.change.succeed();
  }

  protected override handleErrorAction(error: unknown): void {
    if (!this.isCanceled) this.change.fail(error);
  }
}
