import { useCallback, useState } from 'react';

import { useTextValue } from './state';

export type SearchableListOptions<Item> = {
  /** Where to look for the text: names of fields, or functions that take it from an item. */
  props: readonly (keyof Item | ((item: Item) => unknown))[];
  items: readonly Item[];
  /** How many items are shown at first. */
  baseLimit: number;
  /** How many more each "show more" brings. */
  incrementValue: number;
};

function filterItems<Item>(
  { items, props }: Pick<SearchableListOptions<Item>, 'items' | 'props'>,
  filter: string,
): readonly Item[] {
  if (filter === '') return items;
  const wanted = filter.trim().toLowerCase();
  return items.filter((item) =>
    props.some((prop) => {
      const text = typeof prop === 'function' ? prop(item) : item[prop];
      return typeof text === 'string' && text !== '' && text.toLowerCase().includes(wanted);
    }),
  );
}

/** The items that hold the text of `filter`, a page at a time: [showMore, shown items, is all shown, total]. */
export function useLimitedFilteredItems<Item>({
  baseLimit,
  incrementValue,
  filter,
  ...list
}: SearchableListOptions<Item> & { filter: string }) {
  const [limit, setLimit] = useState(baseLimit);
  const [hadFilter, setHadFilter] = useState(false);
  const hasFilter = filter !== '';
  if (hasFilter !== hadFilter) {
    setHadFilter(hasFilter);
    if (!hasFilter) setLimit(baseLimit);
  }
  const showMore = useCallback(() => setLimit((current) => current + incrementValue), [incrementValue]);

  const matching = filterItems(list, filter);
  return [showMore, matching.slice(0, limit), matching.length <= limit, matching.length] as const;
}

/** The same with a filter of its own: [filter, setFilter, clearFilter, showMore, shown items, is all shown, total]. */
export function useSearchableList<Item>(options: SearchableListOptions<Item>) {
  const [filter, setFilter, clearFilter] = useTextValue();
  return [filter, setFilter, clearFilter, ...useLimitedFilteredItems({ ...options, filter })] as const;
}
