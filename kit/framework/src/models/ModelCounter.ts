/*
 * Holds a count that `increment` raises by one while it is below `limit`; `reset` restores
 * `initialCount` without comparing it with the limit.
 */
import { types } from 'mobx-state-tree';

/** Counts up to a limit and stays there. */
export const ModelCounter = types
  .model('ModelCounter', { count: types.number, initialCount: types.number, limit: types.number })
  .views((self) => ({
    hasLimitReached() {
      return self.count >= self.limit;
    },
  }))
  .actions((self) => ({
    increment() {
      if (!self.hasLimitReached()) self.count += 1;
    },
    reset() {
      self.count = self.initialCount;
    },
  }));
