import { isValidString } from '@pelora/utils';
import { getEnv, types, type Instance } from 'mobx-state-tree';

import { type CallHistoryGroup, groupByDay } from './CallHistoryGroup';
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
  .model('CallHistoryStore', { _items: types.map(CallHistoryItemModel) })
  .views((self) => ({
    get isEmptyHistory() {
      return self._items.size === 0;
    },
    /** The newest first, and only as many as are stored. */
    get items(): CallHistoryItem[] {
      return [...self._items.values()].toSorted((a, b) => b.startTime - a.startTime).slice(0, MAX_ITEMS);
    },
    get groupedItems(): CallHistoryGroup[] {
      return groupByDay(this.items);
    },
    getContactsNamesOrNumbers: (numbers: readonly string[]) =>
      resolveNamesOrNumbers(numbers, getEnv<Directories>(self)),
  }))
  .views((self) => ({
    getPreviousCallInfo: ({ startTime, number, serverUrl }: Pick<StartedCall, 'startTime' | 'number' | 'serverUrl'>) =>
      self.items.find((item) => item.startTime < startTime && item.number === number && item.serverUrl === serverUrl),
  }))
  .actions((self) => {
    /** Somebody who is called back keeps the name under which they called. */
    function fillMissingCallerIds() {
      for (const item of self.items) {
        if (isValidString(item.callerId)) continue;
        const callerId = self.getPreviousCallInfo(item)?.callerId;
        if (isValidString(callerId)) item.setCallerId(callerId);
      }
    }

    return {
      removeFromHistory(id: string) {
        self._items.delete(id);
      },
      startCall({ groupCallNumbers = [], ...call }: StartedCall) {
        const id = String(call.startTime);
        self._items.delete(id);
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
        const group = self.groupedItems.find(({ items }) => items.some((item) => item.id === id));
        for (const item of group?.items ?? []) self._items.delete(item.id);
      },
      clear() {
        self._items.clear();
      },
    };
  });

export interface CallHistoryStore extends Instance<typeof CallHistoryStoreModel> {}
