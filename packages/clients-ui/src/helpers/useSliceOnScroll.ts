import { type UIEvent, useCallback, useEffect, useState } from 'react';

import { useThrottledCallback } from './timedCallbacks';

export type SliceOnScrollOptions = {
  /** How many items are drawn at first, and again when the list is back at its top. */
  MIN_ITEMS_LIMIT: number;
  /** How many more each arrival at the bottom brings. */
  ITEMS_PER_SCROLL: number;
  /** How far from the bottom one has arrived, in pixels. */
  BOTTOM_SCROLL_MARGIN: number;
  /** In milliseconds. */
  THROTTLING_THRESHOLD: number;
};

/** Keeps a long list quick: draw its first `slicingThreshold` items, and let its scrolling element call `sliceOnScroll`. */
export function useSliceOnScroll({
  MIN_ITEMS_LIMIT,
  ITEMS_PER_SCROLL,
  BOTTOM_SCROLL_MARGIN,
  THROTTLING_THRESHOLD,
}: SliceOnScrollOptions) {
  const [slicingThreshold, setSlicingThreshold] = useState(MIN_ITEMS_LIMIT);

  const slice = useThrottledCallback(
    ({ scrollHeight, scrollTop, clientHeight }: Element) => {
      if (scrollTop === 0) setSlicingThreshold(MIN_ITEMS_LIMIT);
      else if (scrollHeight - scrollTop <= clientHeight + BOTTOM_SCROLL_MARGIN)
        setSlicingThreshold((current) => current + ITEMS_PER_SCROLL);
    },
    THROTTLING_THRESHOLD,
    [MIN_ITEMS_LIMIT, ITEMS_PER_SCROLL, BOTTOM_SCROLL_MARGIN, THROTTLING_THRESHOLD],
  );
  useEffect(() => slice.cancel, [slice]);

  // The event forgets its element before a delayed run comes.
  const sliceOnScroll = useCallback(({ currentTarget }: UIEvent) => slice(currentTarget), [slice]);
  return { sliceOnScroll, slicingThreshold };
}
