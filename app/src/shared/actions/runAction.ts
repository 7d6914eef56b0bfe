import { type AbortableRequest, CANCEL_ERROR_ID, createCancelError, isCancelError } from '@pelora/async';
import {
  type Callbacks,
  createOperationCanceledError,
  type ExecutableAction,
  type OperationAction,
} from '@pelora/framework';
import { identityCombinator, isValidObject } from '@pelora/utils';

// The actions are run directly, never as commands of the application: those are refused from the first moment of a
// shutdown, while a call still has to be hung up.

type Action<Parameters, Result> = Pick<ExecutableAction<Parameters, Result>, 'execute'>;

/** What a promise is rejected with when its action doesn't succeed. */
type Rejections = {
  refusal: string;
  onCanceled: (cancellation: unknown) => unknown;
  onError?: (failure: unknown) => unknown;
};

/** Calls `start` at once. A throw of it counts as the action's failure. */
function settleAction<Result>(
  start: (callbacks: Callbacks<Result>) => void,
  { refusal, onCanceled, onError = identityCombinator }: Rejections,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const fail = (failure: unknown) => reject(onError(failure));
    try {
      start({
        onSuccess: resolve,
        onError: fail,
        onCanceled: (cancellation) => reject(onCanceled(cancellation)),
        onValidationError: () => reject(new Error(refusal)),
      });
    } catch (failure) {
      fail(failure);
    }
  });
}

/** Our own cancel errors, and those of the browser's aborted operations. */
export const isCancellation = (error: unknown): boolean =>
  isCancelError(error) || (isValidObject(error) && error.name === 'AbortError');

/** Whatever a command fails with becomes an `Error`, and every cancellation one that `isCancelError` knows. */
function rejectionsOfCommand(name: string, onCanceled: (cancellation: unknown) => Error) {
  return {
    refusal: `${name} validation failed`,
    onCanceled,
    onError: (failure: unknown) => {
      if (isCancellation(failure)) return onCanceled(failure);
      return failure instanceof Error ? failure : new Error(`${name} failed`, { cause: failure });
    },
  };
}

/** Runs an action as a promise. A cancelled run rejects with a cancel error, which is nothing to show. */
export function executeAction<Parameters, Result>(
  action: Action<Parameters, Result>,
  parameters: NoInfer<Parameters>,
): Promise<Result> {
  return settleAction((callbacks) => action.execute(parameters, callbacks), {
    refusal: 'Action is not available',
    onCanceled: (cause) => Object.assign(new Error('Action is canceled', { cause }), { id: CANCEL_ERROR_ID }),
  });
}

/** Runs an action of a call that takes no parameters: hanging up, say. */
export function runCallAction<Result>(action: Action<undefined, Result>): Promise<Result> {
  return settleAction((callbacks) => action.execute(undefined, callbacks), {
    refusal: 'Call action is not available',
    onCanceled: createOperationCanceledError,
  });
}

/** Runs one operation, which an abort cancels without touching the action's other runs. */
export function runOperationAsRequest<Parameters, Result>(
  action: Pick<OperationAction<Parameters, Result>, 'executeOperation'>,
  parameters: NoInfer<Parameters>,
): AbortableRequest<Result> {
  let cancel: (() => void) | undefined;
  const promise = settleAction<Result>(
    (callbacks) => {
      cancel = action.executeOperation(parameters, callbacks);
    },
    { refusal: 'CONCURRENT_ACTION_NOT_ALLOWED', onCanceled: createOperationCanceledError },
  );
  return { promise, abort: () => cancel?.() };
}

const CONNECTION_COMMAND = 'Connection command';

function toConnectionCancelError(cancellation: unknown): Error {
  const fields = isValidObject(cancellation) ? cancellation : {};
  const record = createCancelError(CONNECTION_COMMAND);
  const message = typeof fields.message === 'string' ? fields.message : record.message;
  const error = new Error(message, { cause: cancellation });
  return Object.assign(error, record, fields, { id: record.id, message });
}

/** Runs an action of a connection as a request. An abort cancels the action, unless it has ended. */
export function runConnectionCommand<Parameters, Result>(
  action: Pick<ExecutableAction<Parameters, Result>, 'execute' | 'cancel'>,
  parameters: NoInfer<Parameters>,
  name = CONNECTION_COMMAND,
): AbortableRequest<Result> {
  const rejections = rejectionsOfCommand(name, toConnectionCancelError);
  let isOver = false;
  let abort = () => {};
  // The first report counts. What the action says of an abort comes after it, and is dropped.
  const first =
    <Value>(report?: (value: Value) => void) =>
    (value: Value) => {
      if (isOver) return;
      isOver = true;
      report?.(value);
    };

  const promise = settleAction<Result>(({ onSuccess, onError, onCanceled, onValidationError }) => {
    abort = first<void>(() => {
      try {
        action.cancel();
        onCanceled?.(undefined);
      } catch (failure) {
        onError?.(failure);
      }
    });
    try {
      action.execute(parameters, {
        onSuccess: first(onSuccess),
        onError: first(onError),
        onCanceled: first(onCanceled),
        onValidationError: first<void>(onValidationError),
      });
    } catch (failure) {
      first(onError)(failure);
    }
  }, rejections);
  return { promise, abort };
}

/** Runs an action for the coordinator of a call's media. `signal` releases whoever waits: the action goes on. */
export function runCallMediaCommand<Parameters, Result>(
  action: Action<Parameters, Result>,
  parameters: NoInfer<Parameters>,
  signal?: AbortSignal,
): Promise<Result> {
  let handleAbort = () => {};
  const promise = settleAction<Result>(
    (callbacks) => {
      handleAbort = () => callbacks.onCanceled?.(signal?.reason);
      if (signal?.aborted) {
        handleAbort();
        return;
      }
      signal?.addEventListener('abort', handleAbort);
      action.execute(parameters, callbacks);
    },
    rejectionsOfCommand('Call media command', createOperationCanceledError),
  );
  return signal ? promise.finally(() => signal.removeEventListener('abort', handleAbort)) : promise;
}
