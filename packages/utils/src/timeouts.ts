import { CancelableRequest } from '@pelora/async';

import { deferred } from './deferred';

type Timer = ReturnType<typeof setTimeout>;

const TIMEOUT_MESSAGE = 'Time is ended';
const DEFAULT_TIMEOUT = 5000;

export function hasTimeoutError(error: unknown): error is Error {
  return error instanceof Error && error.message === TIMEOUT_MESSAGE;
}

/** Gives `run` so many ms for each request. A request that is still running is cancelled by the next one. */
export function resolveAwaitedPromiseWithTimeout<Result>(
  run: () => Promise<Result>,
  timeoutMs: number,
): CancelableRequest<[], Result> {
  let timer: Timer | undefined;
  const runInTime = async () => {
    const { promise: timeIsOver, reject } = deferred<never>();
    const ownTimer = setTimeout(() => reject(new Error(TIMEOUT_MESSAGE)), timeoutMs);
    timer = ownTimer;
    try {
      return await Promise.race([run(), timeIsOver]);
    } finally {
      clearTimeout(ownTimer);
    }
  };
  return new CancelableRequest(runInTime, {
    moduleName: 'cancelableAwaitedPromise',
    afterCancelRequest: () => clearTimeout(timer),
  });
}

/** A request that only ever fails, with the time-out error: to race against something that may take too long. */
export function resolveRejectionPromise({
  onRejected,
  timeout = DEFAULT_TIMEOUT,
}: { onRejected?: () => void; timeout?: number } = {}): CancelableRequest<[], never> {
  let timer: Timer | undefined;
  const rejectInTime = () =>
    new Promise<never>((_resolve, reject) => {
      timer = setTimeout(() => {
        reject(new Error(TIMEOUT_MESSAGE));
        onRejected?.();
      }, timeout);
    });
  return new CancelableRequest(rejectInTime, {
    moduleName: 'cancelableRejectionPromise',
    afterCancelRequest: () => clearTimeout(timer),
  });
}
