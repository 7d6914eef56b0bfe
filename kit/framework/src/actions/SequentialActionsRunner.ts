import type { AbortableRequest } from '@pelora/async';

import type { ExecutableAction } from '../contracts';
import { createOperationCanceledError } from '../operations/operationCanceledError';

export type SequentialAction = { action: ExecutableAction<never, never>; params?: unknown };

/** Executes actions one after another. One that may not run is skipped; the first failure ends the sequence. */
export class SequentialActionsRunner {
  constructor(private readonly items: readonly SequentialAction[]) {}

  static executeOne({ action, params }: SequentialAction): Promise<void> {
    const parameters = params as never;
    return new Promise((resolve, reject) => {
      if (action.canExecute(parameters))
        action.execute(parameters, { onSuccess: () => resolve(), onError: reject, onCanceled: reject });
      else resolve();
    });
  }

  run(): AbortableRequest<void> {
    let isAborted = false;
    const runAll = async () => {
      for (const item of this.items) {
        // Some actions can't be stopped and succeed all the same; the ones after them must not start.
        if (isAborted) throw createOperationCanceledError();
        // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
        await SequentialActionsRunner.executeOne(item);
      }
    };
    return {
      promise: runAll(),
      abort: () => {
        isAborted = true;
        for (const { action } of this.items) action.cancel();
      },
    };
  }
}
