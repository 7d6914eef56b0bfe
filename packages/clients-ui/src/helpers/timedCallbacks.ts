import { TimeoutRequester } from '@pelora/timeout-requester';
import { type DependencyList, useEffect, useMemo } from 'react';

import { throttle, type Throttled } from './throttle';

/** Runs `ms` after the last call, with what that was given. The end of the component drops a run that is still to come. */
export function useDebouncedCallback<Parameters extends unknown[]>(
  run: (...parameters: Parameters) => void,
  ms: number,
  dependencies: DependencyList,
): Throttled<Parameters> {
  const debounced = useMemo(() => {
    const timeout = new TimeoutRequester();
    return Object.assign((...parameters: Parameters) => timeout.request(() => run(...parameters), ms), {
      cancel: () => timeout.cancelRequest(),
    });
    // oxlint-disable-next-line react/use-memo, react-hooks/exhaustive-deps -- the caller names them
  }, dependencies);
  useEffect(() => debounced.cancel, [debounced]);
  return debounced;
}

/** Like `throttle`. A last run may come after the end of the component: where that does harm, cancel it. */
export function useThrottledCallback<Parameters extends unknown[]>(
  run: (...parameters: Parameters) => void,
  ms: number,
  dependencies: DependencyList,
): Throttled<Parameters> {
  // oxlint-disable-next-line react/use-memo, react-hooks/exhaustive-deps -- the caller names them
  return useMemo(() => throttle(run, ms), dependencies);
}
