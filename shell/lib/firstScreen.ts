import type { ShellWindow } from '@pelora/desktop';
import { FIRST_SCREEN } from '@pelora/shell-bridge';

/** When the page came that far, in ms since 1970. */
export interface PageMarks {
  pageStarted: number;
  firstPaint: number;
  firstScreen: number;
}

/** Resolves once the page's first screen is painted and takes input. */
export function waitForFirstScreen(window: ShellWindow): Promise<PageMarks> {
  return window.page.run(watchFirstScreen, [FIRST_SCREEN]);
}

/** Runs inside the page: it can use nothing from outside. */
async function watchFirstScreen(markName: string): Promise<PageMarks> {
  await new Promise<void>((resolve) => {
    new PerformanceObserver((entries, observer) => {
      if (entries.getEntriesByName(markName).length === 0) return;
      observer.disconnect();
      resolve();
    }).observe({ type: 'mark', buffered: true });
  });
  // The frame that shows it is drawn, and after it the page is free for the first key or click.
  await new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
  });
  const [paint] = performance.getEntriesByName('first-contentful-paint');
  return {
    pageStarted: performance.timeOrigin,
    firstPaint: performance.timeOrigin + (paint?.startTime ?? performance.now()),
    firstScreen: performance.timeOrigin + performance.now(),
  };
}
