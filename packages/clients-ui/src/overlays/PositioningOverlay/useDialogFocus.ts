import { type RefObject, useCallback, useEffect, useRef } from 'react';

const openDialogs = new Set<Element>();
let blocked: Element[] = [];

const getLayer = (content: Element) => Number(getComputedStyle(content.parentElement ?? content).zIndex) || 0;

/** As they are painted, the lowest first. That needn't be the order in which they opened. */
const compareStacking = (one: Element, other: Element) =>
  getLayer(one) - getLayer(other) || (one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1);

/** While a dialog is open, the page and the dialogs under it are out of reach. What else floats, such as menus and toasts, is not. */
function updatePage(floatingRoot: Element) {
  for (const element of blocked) element.removeAttribute('inert');
  // Some are always out of reach, and stay so.
  const isReachable = (element: Element) => element !== floatingRoot && !element.hasAttribute('inert');
  blocked = openDialogs.size > 0 ? [...document.body.children].filter(isReachable) : [];
  blocked.push(...[...openDialogs].toSorted(compareStacking).slice(0, -1));
  for (const element of blocked) element.setAttribute('inert', '');
}

/** Takes the focus into an open dialog and gives it back at the end. Call `rememberFocus` before the content appears. */
export function useDialogFocus(contentRef: RefObject<HTMLElement | null>, isOpen: boolean) {
  const previousRef = useRef<Element | null>(null);
  const rememberFocus = useCallback(() => {
    previousRef.current = document.activeElement;
  }, []);

  useEffect(() => {
    const content = contentRef.current;
    if (!isOpen || !content) return undefined;
    const floatingRoot = content.closest('#portals-root');
    if (floatingRoot) {
      openDialogs.add(content);
      updatePage(floatingRoot);
    }
    if (!content.contains(document.activeElement)) content.focus({ preventScroll: true });

    return () => {
      if (floatingRoot) {
        openDialogs.delete(content);
        updatePage(floatingRoot);
      }
      const { activeElement, body } = document;
      const isFocusLost = activeElement === body || content.contains(activeElement);
      if (isFocusLost && previousRef.current instanceof HTMLElement) previousRef.current.focus({ preventScroll: true });
    };
  }, [contentRef, isOpen]);
  return { rememberFocus };
}
