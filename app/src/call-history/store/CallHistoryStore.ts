import { isValidString } from '@pelora/utils';
import { reaction } from 'mobx';
import { addDisposer, getEnv, types, type Instance } from 'mobx-state-tree';

import { type CallHistoryGroup, CallHistoryGroupModel, toGroupKey } from './CallHistoryGroup';
import { type CallHistoryItem, CallHistoryItemModel, type CallHistoryType } from './CallHistoryItem';
import { type Directories, resolveNamesOrNumbers } from './directories';

export type StartedCall = {
  type: CallHistoryType;
  startTime: number;
  serverUrl: string;
  serverIp: string;
  number?: string;
  dialedPin?: string;
  callerId?: string;
  groupCallNumbers?: readonly string[];
};

const MAX_ITEMS = 200;

/** One history for all accounts. Its environment is `Directories`. */
export const CallHistoryStoreModel = types
  .model('CallHistoryStore', {
    _items: types.map(CallHistoryItemModel),
    _groupedItems: types.map(CallHistoryGroupModel),
  })
  .views((self) => ({
    get isEmptyHistory() {
      return self._items.size === 0;
    },
    get isEmptyGroupedHistory() {
      return self._groupedItems.size === 0;
    },
    /** The newest first, and only as many as are stored. */
    get items(): CallHistoryItem[] {
      return [...self._items.values()].toSorted((a, b) => b.startTime - a.startTime).slice(0, MAX_ITEMS);
    },
    get groupedItems(): CallHistoryGroup[] {
      return [...self._groupedItems.values()].toSorted((a, b) => b.lastCallItem.startTime - a.lastCallItem.startTime);
    },
    getContactsNamesOrNumbers: (numbers: readonly string[]) =>
      resolveNamesOrNumbers(numbers, getEnv<Directories>(self)),
  }))
  .views((self) => ({
    getPreviousCallInfo: ({ startTime, number, serverUrl }: Pick<StartedCall, 'startTime' | 'number' | 'serverUrl'>) =>
      self.items.find((item) => item.startTime < startTime && item.number === number && item.serverUrl === serverUrl),
  }))
  .actions((self) => {
    function removeFromHistory(id: string) {
      if (!self._items.delete(id)) return;
      for (const group of self._groupedItems.values()) if (group.size === 0) self._groupedItems.delete(group.id);
    }

    /** Somebody who is called back keeps the name under which they called. */
    function fillMissingCallerIds() {
      for (const item of self.items) {
        if (isValidString(item.callerId)) continue;
        const callerId = self.getPreviousCallInfo(item)?.callerId;
        if (isValidString(callerId)) item.setCallerId(callerId);
      }
    }

    return {
      removeFromHistory,
      startCall({ groupCallNumbers = [], ...call }: StartedCall) {
        const id = String(call.startTime);
        removeFromHistory(id);
        self._items.put({ ...call, id, groupCallNumbers: [...groupCallNumbers] });
        fillMissingCallerIds();
      },
      /** Ends the newest call that is still running. */
      endCall({ endTime }: { endTime: number }) {
        self.items.find((item) => item.endTime === undefined)?.setEndTime(endTime);
      },
      /**
       * Ends what a crash has left running. Nobody knows how long it lasted, so it gets no duration. True when the last call
       * was among it.
       */
      endLostCalls(): boolean {
        const [last] = self.items;
        const isLastLost = last !== undefined && last.endTime === undefined;
        for (const item of self.items) if (item.endTime === undefined) item.setEndTime(item.startTime);
        return isLastLost;
      },
      /** Removes the entry `id` with all others of its group. */
      removeGroupHistory(id: string) {
        const group = self.groupedItems.find((candidate) => candidate.hasIncludesCallInfo(id));
        for (const item of group?.getItemsFlattened() ?? []) removeFromHistory(item.id);
      },
      clear() {
        self._groupedItems.clear();
        self._items.clear();
      },
      setGroup(item: CallHistoryItem) {
        const id = toGroupKey(item);
        const group = self._groupedItems.get(id) ?? self._groupedItems.put({ id });
        if (!group.hasIncludesCallInfo(item.id)) group.setItem(item.id);
      },
    };
  })
  .actions((self) => ({
    afterCreate() {
      const group = (items: CallHistoryItem[]) => items.forEach((item) => self.setGroup(item));
      addDisposer(
        self,
        reaction(() => self.items, group, { fireImmediately: true }),
      );
    },
  }));

export interface CallHistoryStore extends Instance<typeof CallHistoryStoreModel> {}
