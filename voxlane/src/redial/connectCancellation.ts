import { isCancelError, isRepeatCanceledError } from '@pelora/async';

import { isNotReadyForConnectionError } from '../connection/notReadyError';

/** Nobody wants this connection any more, so its failure is nothing to report. */
export function isConnectCancellation(error: unknown): boolean {
  return isCancelError(error) || isRepeatCanceledError(error) || isNotReadyForConnectionError(error);
}
