import { useDebouncedCallback } from '@pelora/clients-ui';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import type { ChatFeedItem } from '../contracts';
import { RowLayout } from './RowLayout';

const SCROLL_TO_BOTTOM_DELAY = 300;
/** Pixels above and below the view whose rows are drawn too. */
const MARGIN = 300;
/** So near to the end, in pixels, the user counts as being there. */
const END_TOLERANCE = 8;

/** Without a `top` it is at the end of the list, wherever that turns out to be. */
type View = { top?: number; height: number };

/**
 * Picks the rows in and near the view. The list opens at its end and follows it, unless the user looks further up and
 * has not just written something. When rows above turn out higher than reckoned, the browser's scroll anchoring keeps the
 * view still.
 */
export function useDrawnRows(items: readonly ChatFeedItem[], arrived: readonly ChatFeedItem[]) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const aboveRef = useRef<HTMLDivElement>(null);
  const reading = useRef({ isFollowing: true, top: 0 });
  const [layout] = useState(() => new RowLayout());
  const [view, setView] = useState<View>({ height: innerHeight });

  const { start, end, above, below } =
    view.top === undefined
      ? layout.findLastRange(items, view.height)
      : layout.findRange(items, view.top - MARGIN, view.top + view.height + MARGIN);
  const drawn = items.slice(start, end);

  useLayoutEffect(() => {
    const scroller = scrollerRef.current;
    if (aboveRef.current) layout.measure(drawn, aboveRef.current);
    if (scroller && view.top === undefined) scroller.scrollTop = scroller.scrollHeight;
  });

  useEffect(() => {
    const scroller = scrollerRef.current;
    if (!scroller) return undefined;
    const resizing = new ResizeObserver(() =>
      setView({ top: reading.current.isFollowing ? undefined : scroller.scrollTop, height: scroller.clientHeight }),
    );
    resizing.observe(scroller);
    return () => resizing.disconnect();
  }, []);

  const followEnd = useDebouncedCallback(
    () => {
      if (reading.current.isFollowing) setView(({ height }) => ({ height }));
    },
    SCROLL_TO_BOTTOM_DELAY,
    [],
  );
  // Each change of the list comes with arrivals of its own, be they none.
  useEffect(() => {
    if (arrived.some(({ isDeletable }) => isDeletable)) reading.current.isFollowing = true;
    followEnd();
  }, [arrived, followEnd]);

  const onScroll = ({ currentTarget }: { currentTarget: Element }) => {
    const { scrollTop: top, scrollHeight, clientHeight: height } = currentTarget;
    const isAtEnd = scrollHeight - top - height < END_TOLERANCE;
    // A list that has grown leaves the view behind without anybody scrolling up.
    reading.current = { isFollowing: isAtEnd || (reading.current.isFollowing && top >= reading.current.top), top };
    setView({ top, height });
  };

  return { drawn, above, below, scrollerRef, aboveRef, onScroll };
}
