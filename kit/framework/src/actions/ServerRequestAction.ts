/*
 * Turns one server operation into an action that refuses to start while the model is marked in
 * progress. `beforeRun` sets the same mark that the validator reads, so each way out has to clear
 * it, or later calls would be refused for good: `handleFinallyAction` does so once a promise
 * exists, and `startRun` when starting throws.
 */
import type { AbortableRequest } from '@pelora/async';

import { ActionNotInProgressValidator } from './ActionValidator';
import { AsyncExecutableAction } from './AsyncExecutableAction';
import type { RequestParameters, RequestResult } from './requestTypes';

/** The store factory maps these generic names to its own operations and notifications. */
export type ServerRequestContext = {
  instance: { readonly isActionInProgress: boolean; startAction(): void; endAction(): void };
  dependencies: {
    serverApi: {
      request(parameters: never): AbortableRequest<unknown>;
      hasAbortedError(error: unknown): boolean;
    };
    coreApi: { hideAllNotifications(): void; showSuccessAction?(): void; showErrorAction(): void };
  };
};
type RequestOf<Context extends ServerRequestContext> = Context['dependencies']['serverApi']['request'];

/** Makes one server request at a time, marks the model in progress meanwhile, and tells the user how it ended. */
export class ServerRequestAction<Context extends ServerRequestContext> extends AsyncExecutableAction<
  Context,
  RequestParameters<RequestOf<Context>>,
  RequestResult<RequestOf<Context>>
> {
  protected override initValidator(): void {
    this.validator = new ActionNotInProgressValidator({ instance: this.instance });
  }

  protected override startRun(parameters: RequestParameters<RequestOf<Context>>) {
    try {
      return super.startRun(parameters);
    } catch (error) {
      // No run exists that could end the mark.
      this.instance.endAction();
      // Leaves `execute` as a plain exception: `follow` has not been called yet, so the caller
      // hears neither `onError` nor `onFinally`.
      throw error;
    }
  }

  protected override beforeRun(_parameters: RequestParameters<RequestOf<Context>>): void {
    this.instance.startAction();
    this.dependencies.coreApi.hideAllNotifications();
  }

  protected override run(parameters: RequestParameters<RequestOf<Context>>) {
    return this.dependencies.serverApi.request(parameters as never) as AbortableRequest<
      RequestResult<RequestOf<Context>>
    >;
  }

  protected override handleSuccessAction(_result: RequestResult<RequestOf<Context>>): void {
    this.dependencies.coreApi.showSuccessAction?.();
  }

  protected override handleErrorAction(error: unknown): void {
    // An aborted request ends without a notice, but its mark is still cleared in
    // `handleFinallyAction`.
    if (!this.dependencies.serverApi.hasAbortedError(error)) this.dependencies.coreApi.showErrorAction();
  }

  protected override handleFinallyAction(): void {
    // Comes after the caller's `onFinally`, even one that throws. A caller that executes again
    // from within a callback is therefore still refused.
    this.instance.endAction();
  }
}
