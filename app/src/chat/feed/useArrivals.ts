import { useEffect, useState } from 'react';

import type { ChatFeedItem } from '../contracts';
import { idOf } from './RowLayout';

/** More than these at once are history, not news. */
const MAX_ARRIVALS = 10;

function findArrivals(before: readonly ChatFeedItem[], items: readonly ChatFeedItem[]): readonly ChatFeedItem[] {
  const known = new Set(before.slice(-2 * MAX_ARRIVALS).map(idOf));
  const isKnown = (item: ChatFeedItem) => known.has(idOf(item));
  const arrived = items.slice(items.findIndex(isKnown) + 1).filter((item) => !isKnown(item));
  return arrived.length > MAX_ARRIVALS ? [] : arrived;
}

/**
 * What the last change has added at the end of the feed, or just before a message that came sooner. Only that fades in
 * and is read out: rows also enter the page by scrolling. `isFresh` holds while the change is being drawn.
 */
export function useArrivals(items: readonly ChatFeedItem[]) {
  const [{ freshIds, isFresh }] = useState(() => {
    const ids = new Set<string>();
    return { freshIds: ids, isFresh: (id: string) => ids.has(id) };
  });
  const [seen, setSeen] = useState({ items, arrived: [] as readonly ChatFeedItem[] });
  if (seen.items !== items) {
    const arrived = findArrivals(seen.items, items);
    for (const item of arrived) freshIds.add(idOf(item));
    setSeen({ items, arrived });
  }
  useEffect(() => freshIds.clear());
  return { arrived: seen.arrived, isFresh };
}
