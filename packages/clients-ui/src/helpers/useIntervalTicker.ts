import { useEffect, useState } from 'react';

import { useBoolean } from './state';

/** The time, brought up to date each `interval` ms between `start` and `stop`. */
export function useIntervalTicker({ interval, initialState }: { interval: number; initialState?: number }) {
  const [now, setNow] = useState(() => initialState ?? Date.now());
  const [isStarted, start, stop] = useBoolean();
  useEffect(() => {
    if (!isStarted) return undefined;
    const timer = setInterval(() => setNow(Date.now()), interval);
    return () => clearInterval(timer);
  }, [isStarted, interval]);
  return { now, start, stop };
}
