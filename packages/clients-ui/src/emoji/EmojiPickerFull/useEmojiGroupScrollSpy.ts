import { TimeoutRequester } from '@pelora/timeout-requester';
import { type RefCallback, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';

/** How far below the top of the container a group may begin and already count as the one in view, in pixels. */
const ACTIVE_GROUP_TOP_OFFSET = 16;
/** A container that doesn't tell when its scrolling ends has ended it after so many ms of rest. */
const SCROLL_END_FALLBACK_DELAY = 120;

const getTop = (element: Element) => element.getBoundingClientRect().top;

/** Calls `onEnd` when the scrolling that is about to begin has come to rest. Returns what stops waiting for that. */
function waitForScrollEnd(container: HTMLElement, onEnd: () => void): () => void {
  const waiting = new AbortController();
  const { signal } = waiting;
  if ('onscrollend' in container) {
    container.addEventListener('scrollend', onEnd, { once: true, signal });
  } else {
    const timer = new TimeoutRequester();
    const restart = () => timer.request(onEnd, SCROLL_END_FALLBACK_DELAY);
    (container as HTMLElement).addEventListener('scroll', restart, { passive: true, signal });
    signal.addEventListener('abort', () => timer.cancelRequest());
  }
  return () => waiting.abort();
}

/** Follows which of the groups in a scrolling container is in view, and scrolls to one. */
export function useEmojiGroupScrollSpy(groupIds: readonly string[]) {
  const [activeGroupId, setActiveGroupId] = useState(groupIds[0]);
  const containerRef = useRef<HTMLDivElement>(null);
  const sectionsRef = useRef(new Map<string, Element>());
  /** There while a scroll of our own is under way: the groups that pass by don't count then. */
  const stopWaitingRef = useRef<(() => void) | undefined>(undefined);

  const endOwnScroll = useCallback(() => {
    stopWaitingRef.current?.();
    stopWaitingRef.current = undefined;
  }, []);

  const findActiveGroup = useEffectEvent(() => {
    const container = containerRef.current;
    if (!container || stopWaitingRef.current) return;
    const lowestTop = getTop(container) + ACTIVE_GROUP_TOP_OFFSET;
    const hasBegun = (id: string) => {
      const section = sectionsRef.current.get(id);
      return section !== undefined && getTop(section) <= lowestTop;
    };
    setActiveGroupId(groupIds.findLast(hasBegun) ?? groupIds[0]);
  });

  useEffect(() => {
    const container = containerRef.current;
    const onScroll = () => findActiveGroup();
    container?.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      container?.removeEventListener('scroll', onScroll);
      endOwnScroll();
    };
  }, [endOwnScroll]);

  const allIds = groupIds.join();
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- other groups, other positions
  useEffect(() => findActiveGroup(), [allIds]);

  const setRef = useCallback(
    (id: string): RefCallback<Element> =>
      (section) => {
        if (section) sectionsRef.current.set(id, section);
        else sectionsRef.current.delete(id);
      },
    [],
  );

  const scrollToGroup = useCallback(
    (id: string) => {
      const container = containerRef.current;
      if (!container) return;
      endOwnScroll();
      setActiveGroupId(id);
      const section = sectionsRef.current.get(id);
      if (!section) {
        container.scrollTo({ top: 0, behavior: 'smooth' });
        return;
      }
      const { scrollTop, scrollHeight, clientHeight } = container;
      const distance = getTop(section) - getTop(container);
      const possibleDistance = Math.min(distance, scrollHeight - clientHeight - scrollTop);
      // What doesn't move reports no end.
      if (Math.abs(possibleDistance) < 1) return;
      stopWaitingRef.current = waitForScrollEnd(container, endOwnScroll);
      container.scrollBy({ top: distance, behavior: 'smooth' });
    },
    [endOwnScroll],
  );

  return { activeGroupId, containerRef, setRef, scrollToGroup };
}
