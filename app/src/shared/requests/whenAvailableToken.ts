import type { AbortableRequest } from '@pelora/async';
import type { ApplicationPage } from '@pelora/sdk';

/** Waits until `predicate` holds. `waitFor` is the application's, whose end cancels the wait too. */
export function whenAvailableToken(predicate: () => boolean, waitFor: ApplicationPage['bindings']['waitFor']) {
  const waits = new Set<AbortableRequest<void>>();
  return {
    moduleName: 'whenAvailableToken',
    request: (): Promise<void> => {
      const wait = waitFor(predicate, { nextTick: false });
      waits.add(wait);
      return wait.promise.finally(() => waits.delete(wait));
    },
    cancelRequest: (): void => {
      for (const wait of waits) wait.abort();
    },
  };
}
