import { TimeoutRequester } from '@pelora/timeout-requester';

export type ThrottleWindow<Parameters extends unknown[]> = ((...parameters: Parameters) => void) & { cancel(): void };

/**
 * A call that finds no window open opens one of `ms`; at its end `run` gets the arguments of the latest call. Later calls
 * never postpone that. With `isLeading` the opening call runs at once, and `run` is never called twice within `ms`.
 */
export function throttleWindow<Parameters extends unknown[]>(
  run: (...parameters: Parameters) => void,
  ms: number,
  { isLeading = false } = {},
): ThrottleWindow<Parameters> {
  const timer = new TimeoutRequester();
  let waiting: Parameters | undefined;

  function cancel() {
    timer.cancelRequest();
    waiting = undefined;
  }

  function close() {
    const parameters = waiting;
    cancel();
    if (!parameters) return;
    if (isLeading) timer.request(close, ms);
    run(...parameters);
  }

  function call(...parameters: Parameters) {
    const isOpening = !timer.requested;
    if (isOpening) timer.request(close, ms);
    if (isOpening && isLeading) run(...parameters);
    else waiting = parameters;
  }

  return Object.assign(call, { cancel });
}
