import { createCancelError, type CancelError } from '@pelora/async';

export type OperationCanceledError = Error & Omit<CancelError, 'name' | 'message'>;

/** The framework's cancel error: a real error, which every test for a cancellation knows by its id. */
export function createOperationCanceledError(cause?: unknown): OperationCanceledError {
  const record = createCancelError('OperationRelevance', Promise.resolve());
  const error = new Error(record.message, cause === undefined ? undefined : { cause });
  return Object.assign(error, record, { name: 'AbortError' });
}
