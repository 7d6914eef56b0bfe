import { AsyncExecutableAction } from '@pelora/framework';

export type ServerActionContext = {
  dependencies: {
    serverApi: { hasAbortedError(error: unknown): boolean; hasUnauthorizedError?(error: unknown): boolean };
    coreApi: { showErrorAction(): void; showErrorActionUnauthorized?(): void };
  };
};

/** An action that asks the server and tells the user when that fails. A subclass gives the request in `run`. */
export abstract class ServerActionBase<
  Context extends ServerActionContext,
  Parameters = void,
  Result = void,
> extends AsyncExecutableAction<Context, Parameters, Result> {
  protected override handleErrorAction(error: unknown): void {
    const { serverApi, coreApi } = this.dependencies;
    if (serverApi.hasAbortedError(error)) return;
    if (serverApi.hasUnauthorizedError?.(error)) coreApi.showErrorActionUnauthorized?.();
    else coreApi.showErrorAction();
  }
}
