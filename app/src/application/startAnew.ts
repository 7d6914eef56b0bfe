import { createCancelableDelay } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { computeBackoff } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond } from '@pelora/utils';

const debug = createDebugLogger('startAnew');

/** Counts the new starts in a row. It outlives a reload of the page, and nothing else. */
const MARK = 'pelora:started-anew';

const SHORT_PAUSE_MS = 10 * msPerSecond;

const PAUSES = {
  baseBackoffMs: 2 * msPerMinute,
  maxBackoffMs: 10 * msPerMinute,
  backoffFactor: 2,
  jitter: 'equal',
} as const;

/**
 * Loads the page anew after a failure that has ended it: at once, unless it has hardly run since the last time. What fails
 * at each start would else keep the computer and the server busy.
 */
export async function startAnew(cause: unknown, hasEnded: boolean): Promise<void> {
  const starts = performance.now() < PAUSES.maxBackoffMs ? Number(sessionStorage.getItem(MARK)) : 0;
  sessionStorage.setItem(MARK, String(starts + 1));
  if (starts > 0) {
    import('./startNotice')
      .then(({ showStartNotice }) => showStartNotice(cause, { storedLocale: document.documentElement.lang }))
      .catch(debug.resolveDebugByMessage('showStartNotice'));
    // What hasn't ended may keep a call and the camera on.
    await createCancelableDelay(hasEnded ? computeBackoff(starts, PAUSES) : SHORT_PAUSE_MS);
  }
  location.reload();
}
