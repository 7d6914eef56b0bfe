/*
 * Moves the focus on when the element that had it is removed from the side column. Listeners on
 * the document remember the last focused element, the last one outside the column and whether a
 * key or a pointer was used last; a mutation observer on the column decides from these.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react';

const CONTROLS = ':is(button, input, textarea):enabled, [tabindex="0"]';

const focusIfThere = (element: Element | null | undefined) => {
  if (element instanceof HTMLElement && element.isConnected) element.focus({ preventScroll: true });
};

/**
 * For whoever has no mouse: what leaves the side column takes the focus along. The next panel gets it then, or, once the
 * column is closed, what had it before the column.
 */
export function useColumnFocus(columnRef: RefObject<HTMLElement | null>, hasClosed: () => boolean): void {
  const isColumnClosed = useEffectEvent(hasClosed);
  useEffect(() => {
    const column = columnRef.current!;
    const life = new AbortController();
    // Capturing hears events even if a handler further down stops them, and the one signal removes
    // all three listeners.
    const options = { capture: true, signal: life.signal };
    let isByKey = false;
    let focused: Element | undefined;
    let focusedOutside: Element | undefined;

    document.addEventListener('keydown', () => (isByKey = true), options);
    document.addEventListener('pointerdown', () => (isByKey = false), options);
    const handleFocus = ({ target }: FocusEvent) => {
      focused = target instanceof Element ? target : undefined;
      if (!column.contains(focused ?? null)) focusedOutside = focused;
    };
    document.addEventListener('focusin', handleFocus, options);

    const observer = new MutationObserver(() => {
      // The browser falls back to the body when a focused element is removed. If something else
      // has taken the focus already, it stays there.
      const isLost = focused?.isConnected === false && document.activeElement === document.body;
      if (!isLost || !isByKey) return;
      if (isColumnClosed()) focusIfThere(focusedOutside);
      else focusIfThere([...column.querySelectorAll(CONTROLS)].find((control) => control.checkVisibility()));
    });
    observer.observe(column, { childList: true, subtree: true });
    return () => {
      life.abort();
      observer.disconnect();
    };
  }, [columnRef]);
}
