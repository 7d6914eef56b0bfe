// Flags that fall back by themselves. All timers end with their component.
import { createCancelableDelay, isCancelError } from '@pelora/async';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { useCallback, useEffect, useState } from 'react';

/** Runs `action` and raises the flag for `delay` ms once it has settled, well or badly. */
export function useDoneFlag<Result>(action: () => Promise<Result>, delay = 5000) {
  const [isDone, setIsDone] = useState(false);

  useEffect(() => {
    if (!isDone) return undefined;
    const pause = createCancelableDelay(delay);
    pause.then(
      () => setIsDone(false),
      (error: unknown) => {
        if (!isCancelError(error)) throw error;
      },
    );
    return () => pause.cancel();
  }, [isDone, delay]);

  const run = useCallback(() => action().finally(() => setIsDone(true)), [action]);
  return [isDone, run] as const;
}

function useTimeoutRequester(): TimeoutRequester {
  const [requester] = useState(() => new TimeoutRequester());
  useEffect(() => () => requester.cancelRequest(), [requester]);
  return requester;
}

export function useTimedActive(delay = 2000) {
  const [isActive, setIsActive] = useState(false);
  const requester = useTimeoutRequester();

  const activate = useCallback(() => setIsActive(true), []);
  const deactivate = useCallback(() => {
    requester.cancelRequest();
    setIsActive(false);
  }, [requester]);
  const deactivateByTimeout = useCallback(
    (onDeactivated: () => void) =>
      requester.request(() => {
        setIsActive(false);
        onDeactivated();
      }, delay),
    [requester, delay],
  );
  return { isActive, activate, deactivate, deactivateByTimeout };
}

/** `activate` raises the flag for `duration` ms, counted anew with each call. */
export function useTimedFlag(initial: boolean, duration: number) {
  const [flag, setFlag] = useState(initial);
  const requester = useTimeoutRequester();

  const deactivate = useCallback(() => {
    requester.cancelRequest();
    setFlag(initial);
  }, [requester, initial]);
  const activate = useCallback(() => {
    setFlag(true);
    requester.request(deactivate, duration);
  }, [requester, deactivate, duration]);
  return [flag, activate, deactivate] as const;
}
