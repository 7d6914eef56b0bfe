import { when as whenObserved } from 'mobx';

import { CancelableRequest } from '@pelora/async';

/**
 * A wait for an observable condition that gives up after `limit` ms with the error "Time is ended". A new `when()`
 * cancels the wait before it; `dispose` ends it for good. Both reject the old promise with the cancel error.
 */
export function createWhenWithTimeout(predicate: () => boolean, limit: number) {
  let stopWaiting = () => {};
  const wait = new CancelableRequest(
    () =>
      new Promise<void>((resolve, reject) => {
        const timer = setTimeout(() => {
          stopWaiting();
          reject(new Error('Time is ended'));
        }, limit);
        const stopObserving = whenObserved(predicate, () => {
          clearTimeout(timer);
          resolve();
        });
        stopWaiting = () => {
          clearTimeout(timer);
          stopObserving();
        };
      }),
    { moduleName: 'createWhenWithTimeout', afterCancelRequest: () => stopWaiting() },
  );
  return {
    when: () => wait.request(),
    dispose: () => wait.cancelRequest(),
  };
}
