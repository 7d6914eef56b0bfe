/*
 * Builds a request that has already failed, with nothing to abort.
 */
import type { AbortableRequest } from '@pelora/async';
import { noop } from '@pelora/utils';

export const failedRequest = (message: string): AbortableRequest<never> => ({
  promise: Promise.reject(new Error(message)),
  abort: noop,
});
