import { types, type Instance } from 'mobx-state-tree';

import { type CallHistoryItem, CallHistoryItemModel } from './CallHistoryItem';

export function toGroupKey({ number = '', serverIp, startTime }: CallHistoryItem): string {
  const day = new Date(startTime);
  return JSON.stringify([number, serverIp, day.getDate(), day.getMonth(), day.getFullYear()]);
}

/** The calls of one day with one number on one server. */
export const CallHistoryGroupModel = types
  .model('CallHistoryGroup', {
    id: types.identifier,
    items: types.map(types.safeReference(CallHistoryItemModel, { acceptsUndefined: false })),
  })
  .views((self) => ({
    get size() {
      return self.items.size;
    },
    /** The store keeps no empty group. */
    get lastCallItem(): CallHistoryItem {
      return [...self.items.values()].reduce((last, item) => (item.startTime > last.startTime ? item : last));
    },
    getItemsFlattened: (): CallHistoryItem[] => [...self.items.values()],
    hasIncludesCallInfo: (id: string) => self.items.has(id),
  }))
  .actions((self) => ({
    setItem(id: string) {
      self.items.set(id, id);
    },
  }));

export interface CallHistoryGroup extends Instance<typeof CallHistoryGroupModel> {}
