/*
 * Sorts the failures of connecting into notices and effects. A failure to fetch the connection
 * info is tested first for four special cases, and the first that matches takes its one effect;
 * what matches none goes on to the plain mapping from error type to notice. That mapping also
 * stands on its own for other failures, and tells its caller whether it gave notice.
 */
import { hasNotSupportedError } from '@pelora/fetch-json';
import { connectorTools, isSilentCallEnd, type ConnectionFailure, type ErrorValues } from '@pelora/voxlane';

import { describeFailure } from '../../../shared';
import { readFields, textOrEmpty } from '../../failures';
import type { ConnectionErrorsPort, ConnectionStateServerApi } from '../../ports';

const { getTypeFromError, getValuesFromError } = connectorTools.error;

/**
 * Five seconds either way; a difference of exactly 5000 ms still passes.
 */
const ALLOWED_CLOCK_DIFFERENCE_MS = 5000;

const NOTICES = {
  BAD_MEDIA_ERROR: 'onBadMediaError',
  NOT_FOUND_ERROR: 'onNotFoundError',
  WS_CONNECTION_FAILED: 'onWsConnectionFailed',
  CONNECT_SERVER_FAILED_BY_LINK: 'onConnectServerFailedByLink',
  CONNECT_SERVER_FAILED: 'onConnectServerFailed',
} as const;

/** Turns a failed connect or call into one notice. Returns false for none, where the call ended as calls do. */
export function notifyConnectionErrorByType(error: unknown, connectionErrors: ConnectionErrorsPort): boolean {
  const failure: ConnectionFailure = readFields(error);
  const type = getTypeFromError(failure);
  // Comes before the silent check, so wrong credentials are notified whatever `isSilentCallEnd`
  // would say.
  if (type === 'WRONG_USER_OR_PASSWORD') connectionErrors.onWrongUserOrPassword();
  else if (isSilentCallEnd(error)) return false;
  else connectionErrors[NOTICES[type]](readValues(error));
  return true;
}

function readValues(error: unknown) {
  const values = getValuesFromError(readFields(error));
  return hasNotSupportedError(error) ? { ...values, message: describeFailure(error) ?? '' } : values;
}

type FetchInfoClassification = {
  classifier: Pick<ConnectionStateServerApi, 'hasUnauthorizedError' | 'hasForbiddenError'>;
  connectionErrors: ConnectionErrorsPort;
  effects: {
    onUnauthorized(): void;
    onBadAuth(values: ErrorValues): void;
    onWrongServerDateTime(): void;
    onForbidden(values: ErrorValues): void;
  };
};

export function classifyFetchInfoConnectError(
  error: unknown,
  { classifier, connectionErrors, effects }: FetchInfoClassification,
): void {
  const failure: ConnectionFailure = readFields(error);
  const isBadAuth = getTypeFromError(failure) === 'CONNECT_SERVER_FAILED' && failure.cause === 'Rejected';
  // The order decides where the tests overlap: a rejected connect whose response also carries a
  // wrong date counts as bad auth, not as a clock error.
  if (classifier.hasUnauthorizedError(error)) effects.onUnauthorized();
  else if (isBadAuth) effects.onBadAuth(getValuesFromError(failure));
  else if (hasWrongServerTime(error)) effects.onWrongServerDateTime();
  else if (classifier.hasForbiddenError(error)) effects.onForbidden(readForbiddenValues(error));
  else notifyConnectionErrorByType(error, connectionErrors);
}

function hasWrongServerTime(error: unknown): boolean {
  const { date } = readFields(readFields(readFields(error).response).headers);
  // An unreadable date parses to NaN, and NaN > 5000 is false, so it is not taken for a clock
  // error. A date 6 s behind gives 6000 and matches.
  return Math.abs(Date.parse(textOrEmpty(date)) - Date.now()) > ALLOWED_CLOCK_DIFFERENCE_MS;
}

function readForbiddenValues(error: unknown): ErrorValues {
  const { cause, message, code } = readFields(readFields(error).values);
  return {
    cause: textOrEmpty(cause),
    message: textOrEmpty(message),
    code: typeof code === 'number' ? String(code) : textOrEmpty(code),
  };
}
