import type { CallHistoryItem } from './CallHistoryItem';

/** The calls of one day with one number on one server, the newest first. */
export type CallHistoryGroup = { lastCallItem: CallHistoryItem; size: number; items: readonly CallHistoryItem[] };

function toGroupKey({ number = '', serverIp, startTime }: CallHistoryItem): string {
  const day = new Date(startTime);
  return JSON.stringify([number, serverIp, day.getDate(), day.getMonth(), day.getFullYear()]);
}

/** `newestFirst` is all of them: in another time zone they fall on other days. */
export function groupByDay(newestFirst: readonly CallHistoryItem[]): CallHistoryGroup[] {
  const groups = new Map<string, [CallHistoryItem, ...CallHistoryItem[]]>();
  for (const item of newestFirst) {
    const key = toGroupKey(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return [...groups.values()].map((items) => ({ lastCallItem: items[0], size: items.length, items }));
}
