/** In ms. Whoever has stopped typing for so long looks at what is there now. */
const PAUSE = 1000;

/** When a key was last meant for another program, as far as the page can tell. Undefined while every key counts. */
let lastStrayKey: number | undefined;

/**
 * The window is about to come by itself, while its user may be typing in another program. No key does anything until nobody
 * has typed for a second; Enter doesn't prolong that, or whoever means it would never get through. A press of the mouse ends
 * it.
 */
export function ignoreStrayKeys(): void {
  lastStrayKey = performance.now();
}

/** To be called before the page's own scripts run, so that none of them hears of a stray key. */
export function watchForStrayKeys(): void {
  const listenAgain = () => {
    lastStrayKey = undefined;
  };
  const isPausing = (time: number) => lastStrayKey !== undefined && time - lastStrayKey < PAUSE;
  const handleKey = (event: KeyboardEvent) => {
    if (lastStrayKey === undefined) return;
    // One that is held all the while is no news.
    if (!event.repeat && !isPausing(event.timeStamp)) {
      listenAgain();
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.key !== 'Enter') lastStrayKey = performance.now();
  };
  // Later it is the user who comes, and may press Enter at once.
  const handleFocus = ({ timeStamp }: FocusEvent) => {
    if (isPausing(timeStamp)) lastStrayKey = performance.now();
  };
  window.addEventListener('keydown', handleKey, true);
  window.addEventListener('pointerdown', listenAgain, true);
  window.addEventListener('focus', handleFocus);
}
