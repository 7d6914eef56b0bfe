import { types } from 'mobx-state-tree';

import type { VisibilityChange } from '../contracts';

/** Counts the rows on the screen for each key: one number may have several. */
export const VisibilityEntriesModel = types
  .model('VisibilityEntries', { entries: types.map(types.number) })
  .views((self) => ({
    get visibleEntries(): string[] {
      return [...self.entries.keys()];
    },
  }))
  .actions((self) => ({
    markVisible(key: string) {
      self.entries.set(key, (self.entries.get(key) ?? 0) + 1);
    },
    markHidden(key: string) {
      const subscriberCount = (self.entries.get(key) ?? 0) - 1;
      if (subscriberCount > 0) self.entries.set(key, subscriberCount);
      else self.entries.delete(key);
    },
  }))
  .actions((self) => ({
    markVisibility({ visible, hidden }: VisibilityChange) {
      for (const key of visible) self.markVisible(key);
      for (const key of hidden) self.markHidden(key);
    },
  }));

/** For a list that follows the presence of the rows in view. */
export const RowsInViewModel = types
  .model('RowsInView', { visibility: types.optional(VisibilityEntriesModel, {}) })
  .views((self) => ({
    get visibleNumbers() {
      return self.visibility.visibleEntries;
    },
  }))
  .actions((self) => ({
    markVisibility: (change: VisibilityChange) => self.visibility.markVisibility(change),
  }));
