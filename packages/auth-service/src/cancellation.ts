import { createCancelError, isCancelError } from '@pelora/async';
import { hasAborted } from '@pelora/fetch-json';

export const createAuthorizationCanceledError = () => createCancelError('AuthorizationService');

/** Gives up work that something newer has overtaken. */
export function assertOrCancel(condition: unknown): asserts condition {
  if (!condition) throw createAuthorizationCanceledError();
}

export const isAbortedOrCanceled = (error: unknown): boolean => hasAborted(error) || isCancelError(error);
