import { runCleanups, type AbortableRequest } from '@pelora/async';

import type { Callbacks, OperationAction, StoreContext } from '../contracts';
import { AsyncExecutableAction } from './AsyncExecutableAction';
import { createOperationId, splitOperationParams } from './operationParameters';

/**
 * An action whose runs go on side by side and can be cancelled one by one. Each run is known by an id, which travels in
 * the parameters and is taken out before `runOperation` sees them.
 */
export abstract class OperationExecutableAction<
  Context extends StoreContext,
  Parameters extends object | void = void,
  Result = void,
>
  extends AsyncExecutableAction<Context, Parameters, Result>
  implements OperationAction<Parameters, Result>
{
  private readonly aborts = new Map<string, () => void>();

  executeOperation(parameters: Parameters, callbacks?: Callbacks<Result>): () => void {
    const operationId = createOperationId();
    this.execute({ ...parameters, operationId }, callbacks);
    return () => this.cancelOperation(operationId);
  }

  cancelOperation(operationId: string): void {
    this.aborts.get(operationId)?.();
  }

  /** Aborts every run that still goes on. */
  override cancel(): void {
    this.cancelOperations();
    try {
      runCleanups([...this.aborts.values()], 'Failed to cancel operations');
    } finally {
      this.onCancel();
    }
  }

  protected override run(parameters: Parameters): AbortableRequest<Result> {
    const { operationParams, operationId } = splitOperationParams(parameters);
    const request = this.runOperation(operationParams);
    this.aborts.set(operationId, () => request.abort());
    const forget = () => void this.aborts.delete(operationId);
    request.promise.then(forget, forget);
    return request;
  }

  protected abstract runOperation(parameters: Parameters): AbortableRequest<Result>;
}
