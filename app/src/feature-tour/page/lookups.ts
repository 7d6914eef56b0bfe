/**
 * Finds page elements by their `data-testid` and judges whether they are laid out or visible. The
 * lookups share one escaped selector, so an identifier may hold quotes or brackets, and an empty
 * list of identifiers finds nothing.
 */
export const selectorOf = (testId: string) => `[data-testid="${CSS.escape(testId)}"]`;

/**
 * An element under `display: none` has no boxes, while a transparent one or one scrolled out of
 * view still has.
 */
export const hasLayoutBox = (element: Element) => element.getClientRects().length > 0;

/** In the order of the document. */
export const findAllByTestIds = (testIds: readonly string[]): HTMLElement[] =>
  testIds.length > 0 ? [...document.querySelectorAll<HTMLElement>(testIds.map(selectorOf).join())] : [];

/**
 * Falls back to an element without a box, so a caller that needs a laid out one must check again.
 */
export function findElementByTestIds(testIds: readonly string[]): HTMLElement | undefined {
  const elements = findAllByTestIds(testIds);
  return elements.find(hasLayoutBox) ?? elements[0];
}

export const isElementVisible = (element: HTMLElement): boolean =>
  element.offsetHeight > 0 && element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

/** In the order of `testIds`. */
export function findVisibleElementByTestIds(testIds: readonly string[], containerId?: string): HTMLElement | undefined {
  // The space at the end makes it a descendant selector: the container itself never matches.
  const container = containerId === undefined ? '' : `${selectorOf(containerId)} `;
  return testIds
    .flatMap((testId) => [...document.querySelectorAll<HTMLElement>(container + selectorOf(testId))])
    .find(isElementVisible);
}

export function observeTestIdMutations(callback: () => void): () => void {
  const observer = new MutationObserver(callback);
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['data-testid'] });
  return () => observer.disconnect();
}
