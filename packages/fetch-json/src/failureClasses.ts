import { isCancelError } from '@pelora/async';

import { HttpStatus } from './httpStatus';
import {
  has401Error,
  has403Error,
  has404Error,
  has408Error,
  hasAborted,
  hasDeadLockError,
  hasFailServerError,
  hasNetworkError,
  hasNotSupportedError,
} from './requestError';

/** Nobody wants the answer any more. */
export function isAbortedOrCanceled(error: unknown): boolean {
  return hasAborted(error) || isCancelError(error);
}

/** The same request may succeed later. */
export function isRetryableRequestError(error: unknown): boolean {
  return has408Error(error) || hasDeadLockError(error) || hasNetworkError(error);
}

/** The server is out of reach for now; nothing is said about the login or the token. */
export function isTemporaryFailure(error: unknown): boolean {
  // A plain fetch reports a lost network as a type error.
  return error instanceof TypeError || hasMark(error, 'hasTemporaryNetworkError') || isRetryableRequestError(error);
}

/** Out of reach, too busy or at fault itself: either way the server has said nothing about what it was asked. */
export function isServerTrouble(error: unknown): boolean {
  return hasFailServerError(error) || isTooBusy(error) || isTemporaryFailure(error);
}

/** The server has not decided what it was asked. A token that it refuses is being replaced. */
export function mayAnswerLater(error: unknown): boolean {
  return isServerTrouble(error) || has401Error(error);
}

/** About login or token. A gateway answers 404 while the server behind it starts. */
export function saysNothing(error: unknown): boolean {
  return isServerTrouble(error) || has404Error(error);
}

/** As when all clients sign in at once, after the server's restart. */
function isTooBusy(error: unknown): boolean {
  return hasNotSupportedError(error) && error.status === HttpStatus.TOO_MANY_REQUESTS_429;
}

/** The server refused the login or the token. */
export function isInvalidCredentialsFailure(error: unknown): boolean {
  return hasMark(error, 'isInvalidCredentials') || has401Error(error) || has403Error(error);
}

function hasMark(error: unknown, name: string): boolean {
  return typeof error === 'object' && error !== null && (error as Record<string, unknown>)[name] === true;
}
