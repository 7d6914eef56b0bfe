import { useState } from 'react';

import type { Member } from '../contracts';

/** Of every list of people here. */
export const ROW_LIMITS = { baseLimit: 10, incrementValue: 5 };

export type ServerPaging = {
  isInitialLoading: boolean;
  isLoadingMore: boolean;
  canLoadMore: boolean;
  onLoadMore: () => void;
};

/** Shows loaded rows a few at a time, and asks the server when they run out. */
export function useShowMorePaging<Row>(rows: readonly Row[], paging: ServerPaging) {
  const { baseLimit, incrementValue } = ROW_LIMITS;
  const [limit, setLimit] = useState(baseLimit);
  if (paging.isInitialLoading && limit !== baseLimit) setLimit(baseLimit);

  // The last few loaded rows wait for the others, so that the list grows in one step.
  const isWaiting = paging.isLoadingMore && rows.length < limit;
  return {
    shownRows: rows.slice(0, isWaiting ? Math.max(baseLimit, limit - incrementValue) : limit),
    isShowMoreAvailable: limit < rows.length || paging.canLoadMore,
    onShowMore() {
      setLimit(limit + incrementValue);
      if (limit + incrementValue > rows.length && paging.canLoadMore) paging.onLoadMore();
    },
  };
}

/** The same for a list with rows that the server doesn't know, and so can't search. */
export function useFilteredShowMorePaging(rows: readonly Member[], search: string, paging: ServerPaging) {
  const wanted = search.trim().toLowerCase();
  const holds = (text: string) => text.toLowerCase().includes(wanted);
  return useShowMorePaging(
    rows.filter(({ name, number }) => holds(name) || holds(number)),
    paging,
  );
}
