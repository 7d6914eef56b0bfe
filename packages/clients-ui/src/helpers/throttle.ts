export type Throttled<Parameters extends unknown[]> = ((...parameters: Parameters) => void) & { cancel(): void };

/** Runs at once, then at most once in `ms`. What was asked last is never lost: it runs when the time is over. */
export function throttle<Parameters extends unknown[]>(
  run: (...parameters: Parameters) => void,
  ms: number,
): Throttled<Parameters> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: Parameters | undefined;

  const runNow = (parameters: Parameters) => {
    waiting = undefined;
    timer = setTimeout(() => {
      timer = undefined;
      if (waiting) runNow(waiting);
    }, ms);
    run(...parameters);
  };
  const throttled = (...parameters: Parameters) => {
    if (timer === undefined) runNow(parameters);
    else waiting = parameters;
  };
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
    waiting = undefined;
  };
  return Object.assign(throttled, { cancel });
}
