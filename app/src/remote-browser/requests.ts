import { type AbortableRequest, isCancelError } from '@pelora/async';
import { hasAborted } from '@pelora/fetch-json';
import { noop } from '@pelora/utils';

export const hasAbortedError = (error: unknown): boolean => hasAborted(error) || isCancelError(error);

export const failedRequest = (message: string): AbortableRequest<never> => ({
  promise: Promise.reject(new Error(message)),
  abort: noop,
});
