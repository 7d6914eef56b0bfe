/*
 * Turns pointer movement and page visibility into reports of 'active', 'idle' or 'away'. The
 * handlers share two timers: a timeout that movement restarts, and an interval that repeats
 * 'active' until the timeout or a hidden page stops both. The first report goes out before the
 * function returns.
 */
import type { UserState } from '@pelora/whiteboard-editor/scene';

const IDLE_TIMEOUT_MS = 60_000;
const ACTIVE_INTERVAL_MS = 3000;

export type WatchedDocument = EventTarget & { readonly hidden: boolean };

/** Tells whether the user is at the page, again and again while so. Gives the function that ends it. */
export function watchIdleness(page: WatchedDocument, report: (state: UserState) => void): () => void {
  let idleTimeout: ReturnType<typeof setTimeout> | undefined;
  let activeInterval: ReturnType<typeof setInterval> | undefined;

  const stopTimers = () => {
    clearTimeout(idleTimeout);
    clearInterval(activeInterval);
    // `clearInterval` leaves the variable set, and `??=` below would then start no new interval.
    activeInterval = undefined;
  };
  const noteActivity = () => {
    clearTimeout(idleTimeout);
    idleTimeout = setTimeout(() => {
      stopTimers();
      report('idle');
    }, IDLE_TIMEOUT_MS);
    // A running interval is kept, since restarting it at each movement would hold back its report
    // for as long as the pointer moves.
    activeInterval ??= setInterval(() => report('active'), ACTIVE_INTERVAL_MS);
  };
  const noteVisibility = () => {
    stopTimers();
    if (!page.hidden) noteActivity();
    report(page.hidden ? 'away' : 'active');
  };

  page.addEventListener('pointermove', noteActivity);
  page.addEventListener('visibilitychange', noteVisibility);
  noteVisibility();
  return () => {
    page.removeEventListener('pointermove', noteActivity);
    page.removeEventListener('visibilitychange', noteVisibility);
    stopTimers();
  };
}
