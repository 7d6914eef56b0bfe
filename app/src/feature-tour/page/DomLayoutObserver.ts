import { noop } from '@pelora/utils';
import { compareStructural } from 'mobx';

import {
  findAllByTestIds,
  findElementByTestIds,
  findVisibleElementByTestIds,
  isElementVisible,
  selectorOf,
} from './lookups';

/** Only Chromium's events name the device that they come from. */
declare const InputDeviceCapabilities: (new () => object) | undefined;

export type LayoutQuery = Record<'testIds' | 'contentTestIds' | 'containerTestIds', readonly string[]>;
type Relations = { containsContent: boolean; isInsideContainer: boolean };
type FoundElement = Relations & { element: HTMLElement };
/** For each of the query's `testIds`, the elements that carry it. */
export type LayoutReading = (Relations & { isVisible: boolean })[][];

/** Marks the clicks that the tour makes itself. */
const preparationClick = Symbol('FeatureTour preparation click');

/** All that the tour does to the live page, and learns from it. */
export class DomLayoutObserver {
  /** Tells of the user's clicks once the page has handled them. */
  observeClicks(testIds: readonly string[], callback: (testId: string) => void): () => void {
    const timers = new Set<ReturnType<typeof setTimeout>>();
    const handleClick = (event: MouseEvent) => {
      const { target } = event;
      if (preparationClick in event || !(target instanceof Element)) return;
      const clicked = testIds.find((testId) => target.closest(selectorOf(testId)));
      if (clicked !== undefined) timers.add(setTimeout(() => callback(clicked)));
    };
    document.addEventListener('click', handleClick, true);
    return () => {
      document.removeEventListener('click', handleClick, true);
      for (const timer of timers) clearTimeout(timer);
    };
  }

  tryClickOnNestedButton(testIds: readonly string[]): boolean {
    const element = findVisibleElementByTestIds(testIds);
    if (!element) return false;
    const button = element.querySelector('button') ?? element;
    // A menu takes a click without a count or a device for a key, and would close as soon as the tooltip takes the focus.
    const sourceCapabilities =
      typeof InputDeviceCapabilities === 'undefined' ? undefined : new InputDeviceCapabilities();
    const options = { bubbles: true, cancelable: true, detail: 1, sourceCapabilities };
    const click = new MouseEvent('click', options);
    if (!button.matches(':disabled')) button.dispatchEvent(Object.assign(click, { [preparationClick]: true }));
    return true;
  }

  /** Calls back once all elements that carry the identifier now have left the document. */
  subscribeUnmountItemByTestId(testId: string, callback: () => void): () => void {
    const elements = findAllByTestIds([testId]);
    if (elements.length === 0) {
      callback();
      return noop;
    }
    const observer = new MutationObserver(() => {
      if (elements.some(({ isConnected }) => isConnected)) return;
      observer.disconnect();
      callback();
    });
    observer.observe(document, { childList: true, subtree: true });
    return () => observer.disconnect();
  }

  /** Reads the visibility in every frame, but searches the document only after a change. */
  observeLayout(getQuery: () => LayoutQuery, callback: (reading: LayoutReading) => void): () => void {
    let searched: { query: LayoutQuery; found: FoundElement[][] } | undefined;
    const observer = new MutationObserver(() => (searched = undefined));
    const attributeFilter = ['data-testid', 'class', 'style', 'hidden'];
    observer.observe(document, { childList: true, subtree: true, attributeFilter });

    const stopFrames = this.observeFrames(() => {
      const query = getQuery();
      if (observer.takeRecords().length > 0 || !searched || !compareStructural(query, searched.query))
        searched = { query: structuredClone(query), found: this.findElements(query) };
      callback(this.readLayout(searched.found));
      if (query.testIds.length === 0) observer.disconnect();
      return query.testIds.length > 0;
    });
    return () => {
      stopFrames();
      observer.disconnect();
    };
  }

  findElements({ testIds, contentTestIds, containerTestIds }: LayoutQuery): FoundElement[][] {
    const container = findElementByTestIds(containerTestIds);
    const contents = findAllByTestIds(contentTestIds);
    const elements = findAllByTestIds(testIds);
    return testIds.map((testId) =>
      elements
        .filter(({ dataset }) => dataset.testid === testId)
        .map((element) => ({
          element,
          containsContent: contents.some((content) => element.contains(content)),
          isInsideContainer: container?.contains(element) ?? false,
        })),
    );
  }

  readLayout(found: FoundElement[][]): LayoutReading {
    return found.map((elements) =>
      elements.map(({ element, ...relations }) => ({ ...relations, isVisible: isElementVisible(element) })),
    );
  }

  /** Runs `step` at once, and then in every frame for as long as it returns true. */
  observeFrames(step: () => boolean): () => void {
    let frame = 0;
    let isDisposed = false;
    const run = () => {
      if (step() && !isDisposed) frame = requestAnimationFrame(run);
    };
    run();
    return () => {
      isDisposed = true;
      cancelAnimationFrame(frame);
    };
  }
}

export const domLayoutObserver = new DomLayoutObserver();
