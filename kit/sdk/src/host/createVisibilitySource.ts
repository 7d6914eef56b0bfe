/*
 * Turns the page's `visibilitychange` events into calls of listeners, each with the state read at
 * that moment. `isActive` is asked when somebody subscribes and again at each event, and a change
 * that comes while it is false isn't told later.
 */
import { runCleanups } from '@pelora/async';

interface VisibilityState {
  /**
   * Constantly false in the states made here.
   */
  isSuspended: boolean;
  isVisible: boolean;
}

export interface VisibilitySource {
  getState(): VisibilityState;
  subscribe(listener: (state: VisibilityState) => void): () => void;
  dispose(): void;
}

/** Whether the page is seen. Nobody hears of it while `isActive` is false. */
export function createVisibilitySource(
  page: Pick<Document, 'visibilityState' | 'addEventListener' | 'removeEventListener'>,
  isActive: () => boolean = () => true,
): VisibilitySource {
  const subscriptions = new Set<() => void>();
  let isDisposed = false;
  const getState = () => ({ isSuspended: false, isVisible: page.visibilityState !== 'hidden' });
  return {
    getState,
    subscribe(listener) {
      if (isDisposed || !isActive()) throw new Error('Application visibility source is disposed');
      const tell = () => {
        if (isActive()) listener(getState());
      };
      // Leaves the set too, so that `dispose` has only living subscriptions to end.
      const unsubscribe = () => {
        subscriptions.delete(unsubscribe);
        page.removeEventListener('visibilitychange', tell);
      };
      subscriptions.add(unsubscribe);
      page.addEventListener('visibilitychange', tell);
      return unsubscribe;
    },
    dispose() {
      // Set before the cleanups, so a listener can't be added while they run.
      isDisposed = true;
      runCleanups(subscriptions, 'Failed to dispose application visibility subscriptions');
    },
  };
}
