export type Scheduled<Parameters extends unknown[]> = ((...parameters: Parameters) => void) & {
  cancel(): void;
  /** Runs now what is waiting. */
  flush(): void;
};

/** "throttle" runs the first call at once, "batch" only the last of each period, "debounce" the last before a pause. */
type Pace = 'throttle' | 'batch' | 'debounce';

/** Keeps at most one call waiting, the latest. */
export function schedule<Parameters extends unknown[]>(
  pace: Pace,
  ms: number,
  run: (...parameters: Parameters) => void,
): Scheduled<Parameters> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: Parameters | undefined;

  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
    waiting = undefined;
  };
  const runWaiting = (startsPeriod: boolean) => {
    const parameters = waiting;
    cancel();
    if (!parameters) return;
    if (startsPeriod) startPeriod();
    run(...parameters);
  };
  const startPeriod = () => {
    clearTimeout(timer);
    timer = setTimeout(() => runWaiting(pace === 'throttle'), ms);
  };
  const call = (...parameters: Parameters) => {
    waiting = parameters;
    if (timer !== undefined && pace !== 'debounce') return;
    if (pace === 'throttle') runWaiting(true);
    else startPeriod();
  };
  return Object.assign(call, { cancel, flush: () => runWaiting(false) });
}
