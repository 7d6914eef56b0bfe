import { createCancelError } from '@pelora/async';

export const createAuthorizationCanceledError = () => createCancelError('AuthorizationService');

/** Gives up work that something newer has overtaken. */
export function assertOrCancel(condition: unknown): asserts condition {
  if (!condition) throw createAuthorizationCanceledError();
}
