/*
 * Puts a confirmation before the removal of one call and before the clearing of all. The store is
 * touched only after the promise of `show()` resolves. Neither method returns a promise, so a
 * caller can't wait for the outcome, and a failure of the store also ends in the debug log.
 */
import { createDebugLogger } from '@pelora/features';

import type { Notificator } from '../../shared';
import type { CallHistoryStore } from '../store/CallHistoryStore';

const debugRemoval = createDebugLogger('removeFromHistoryWithConfirmation');
const debugClearing = createDebugLogger('clearHistoryWithConfirmation');

/** Both ask first. A "no" only reaches the log. */
export function createConfirmedRemovals(callHistoryStore: CallHistoryStore, { confirms }: Notificator) {
  return {
    removeFromHistoryWithConfirmation(id: string): void {
      confirms.confirmRemoveHistoryItem
        .show()
        .then(() => callHistoryStore.removeFromHistory(id))
        .catch((error: unknown) => debugRemoval('error', error));
    },
    clearHistoryWithConfirmation(): void {
      confirms.confirmClearHistory
        .show()
        .then(() => callHistoryStore.clear())
        .catch((error: unknown) => debugClearing('error', error));
    },
  };
}
