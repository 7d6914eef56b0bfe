import type { ShellWindow } from '@pelora/desktop';

import { isStartAddress } from '../../utils/ownAddresses';
import type { ShellLog } from '../../utils/shellLog';

/**
 * The least time between two pages that are brought back, in ms: one that crashes at once would keep the computer busy.
 * Meanwhile the browser shows its own notice, with a button to load the page anew.
 */
const CRASH_PAUSE = 60_000;

interface Parameters {
  window: ShellWindow;
  startUrl: string;
  openExternalURL: (url: string) => void;
  /** The client has begun to quit. */
  isEnding: () => boolean;
  log: Pick<ShellLog, 'warn' | 'error'>;
}

/** Keeps the page where it belongs, and brings it back when it has crashed. Returns the end of it. */
export function guardPage({ window: { page }, startUrl, openExternalURL, isEnding, log }: Parameters): () => void {
  let lastReturn = -Infinity;
  let returning: NodeJS.Timeout | undefined;
  const stopReturning = () => clearTimeout(returning);
  /** Nobody sees a hidden window's notice, and without its page no call would come any more. */
  function bringBack() {
    stopReturning();
    returning = setTimeout(
      () => {
        if (isEnding()) return;
        lastReturn = Date.now();
        page.reload();
      },
      Math.max(0, lastReturn + CRASH_PAUSE - Date.now()),
    ).unref();
  }

  const removals = [
    page.on('open-window', openExternalURL),
    page.on('will-navigate', (request, url) => {
      // Any other address, even of the page's own origin, would put an error page in the client's place.
      if (isStartAddress(url, startUrl)) return;
      request.prevent();
      log.warn('blocked navigation outside the application');
    }),
    page.on('bridge-failed', ({ path, message }) => log.error(`bridge script ${path} failed: ${message}`)),
    page.on('process-gone', (details) => {
      log.error(`the page's process has ended: ${JSON.stringify(details)}`);
      bringBack();
    }),
    // The user was quicker.
    page.on('start-loading', stopReturning),
    stopReturning,
  ];
  return () => {
    for (const remove of removals) remove();
  };
}
