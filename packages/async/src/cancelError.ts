export const CANCEL_ERROR_ID = 'ERROR_CANCELED';

/**
 * What a cancelled request rejects with. It is a plain record and not an `Error`, so that its fields survive the way
 * from the shell's world into the page's.
 */
export type CancelError = {
  id: typeof CANCEL_ERROR_ID;
  name: 'Canceled';
  message: 'Promise is canceled';
  moduleName: string;
  basePromise?: Promise<unknown>;
};

export function createCancelError(moduleName = '', basePromise?: Promise<unknown>): CancelError {
  return { id: CANCEL_ERROR_ID, name: 'Canceled', message: 'Promise is canceled', moduleName, basePromise };
}

/** The one test for a cancellation: by id, since several kinds of record carry it under other names. */
export function isCancelError(error: unknown): error is { id: typeof CANCEL_ERROR_ID } {
  return typeof error === 'object' && error !== null && 'id' in error && error.id === CANCEL_ERROR_ID;
}
