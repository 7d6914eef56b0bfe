import type { ShellWindow } from '@pelora/desktop';
import { FIRST_SCREEN } from '@pelora/shell-bridge';

import type { StartMark } from '../utils/startMarks';

interface Parameters {
  mark: StartMark;
  onFirstScreen: () => void;
}

/** Tells once the page's first screen is painted and takes input, and notes how the page came there. */
export async function reportFirstScreen(window: ShellWindow, { mark, onFirstScreen }: Parameters): Promise<void> {
  await new Promise<void>((resolve) => {
    window.once('ready-to-show', resolve);
  });
  const { pageStarted, firstPaint, firstScreen } = await window.page.run(watchFirstScreen, [FIRST_SCREEN]);
  mark('page started', pageStarted);
  mark('first paint', firstPaint);
  mark('first screen', firstScreen);
  onFirstScreen();
}

/** Runs inside the page: it can use nothing from outside. */
async function watchFirstScreen(markName: string) {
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
