import type { AbortableRequest } from '@pelora/async';
import { useEffect, useRef } from 'react';

import { useRequestState } from './useRequestState';

export type RequestCallbacks<Result> = {
  /** Not called for an answer without a value. */
  onSuccess?: (result: NonNullable<Result>) => void;
  /** Gets the identifier of the error, which `serverError` then holds too. */
  onFail?: (errorId: string | undefined) => void;
};

/**
 * Runs a request for a screen and tells how it stands. A second run shows its state only after `resetCurrentState`; its
 * callbacks come in any case.
 */
export function useRequest<Result, Parameters = void>(
  request: (parameters: Parameters) => Promise<Result>,
  { onSuccess, onFail }: RequestCallbacks<Result> = {},
) {
  const state = useRequestState<Result, string | undefined>();
  const perform = async (parameters: Parameters) => {
    state.sendPending();
    try {
      const result = await request(parameters);
      if (result != null) onSuccess?.(result);
      state.sendResolve(result);
    } catch (error) {
      const errorId = (error as { id?: string } | undefined)?.id;
      try {
        onFail?.(errorId);
      } finally {
        state.sendReject(errorId);
      }
    }
  };
  return {
    run: (parameters: Parameters): void => void perform(parameters),
    response: state.response,
    serverError: state.error,
    resetCurrentState: state.sendIdle,
    isIdle: state.isIdle,
    isLoading: state.isPending,
  };
}

/** The same for requests that can be aborted; the newest one is when the view goes. */
export function useAbortableRequest<Result, Parameters = void>(
  request: (parameters: Parameters) => AbortableRequest<Result>,
  callbacks?: RequestCallbacks<Result>,
) {
  const abortLatest = useRef<() => void>(undefined);
  useEffect(() => () => abortLatest.current?.(), []);
  return useRequest((parameters: Parameters) => {
    const { promise, abort } = request(parameters);
    abortLatest.current = abort;
    return promise;
  }, callbacks);
}
